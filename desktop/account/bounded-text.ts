/** Text of the given number of characters as people count them, not as UTF-16 does. */
export function isBoundedText(value: unknown, least: number, most: number): value is string {
  if (typeof value !== "string") return false;
  const { length } = Array.from(value);
  return length >= least && length <= most;
}
