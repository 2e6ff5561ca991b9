/** SHEIN's own way of writing a time: Beijing time without a zone. */
export function beijingText(milliseconds: number): string {
  return new Date(milliseconds + 8 * 3_600_000).toISOString().slice(0, 19).replace("T", " ");
}
