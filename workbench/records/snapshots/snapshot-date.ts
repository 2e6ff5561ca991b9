/** In the computer's own form; a text that is no date stays as it is. */
export function displayDate(value: unknown): string {
  const text = typeof value === "string" || typeof value === "number" ? String(value).trim() : "";
  const instant = new Date(text);
  return Number.isNaN(instant.getTime()) ? text || "-" : instant.toLocaleString();
}
