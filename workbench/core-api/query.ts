export type QueryValue = string | number | boolean | readonly string[] | null | undefined;

/** The query text with its "?", or nothing when no value is present. A list repeats its key. */
export function queryString(values: Record<string, QueryValue>): string {
  const query = new URLSearchParams();
  for (const [key, value] of Object.entries(values)) {
    for (const item of Array.isArray(value) ? value : [value]) {
      if (item !== undefined && item !== null && item !== "") query.append(key, String(item));
    }
  }
  return query.size ? `?${query}` : "";
}

/** Filters offer "all" as a choice; the Core knows it as an absent value. */
export function unlessAll<T extends string>(value: T | undefined): Exclude<T, "all"> | undefined {
  return value === "all" ? undefined : (value as Exclude<T, "all"> | undefined);
}
