// Reading records whose keys are spelled in several ways.
export type LooseRecord = Readonly<Record<string, unknown>>;

/**
 * Booleans, null and objects give an empty text, while 0 gives "0", which still counts as found.
 */
export const primitiveText = (value: unknown): string =>
  typeof value === "string" || typeof value === "number" ? String(value).trim() : "";

/**
 * Blank texts are passed over, so a later key can still answer.
 */
export function firstPrimitive(record: LooseRecord, keys: readonly string[]): string {
  return keys.map((key) => primitiveText(record[key])).find(Boolean) ?? "";
}

/**
 * The first array wins, even an empty one.
 */
export const firstList = (record: LooseRecord, keys: readonly string[]): unknown[] | undefined =>
  keys.map((key) => record[key]).find((value) => Array.isArray(value));
