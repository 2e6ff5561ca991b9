import { primitiveText } from "./loose-record";

/** In the computer's own form; a text that is no date stays as it is. */
export function displayDate(value: unknown): string {
  const text = primitiveText(value);
  const instant = new Date(text);
  return Number.isNaN(instant.getTime()) ? text || "-" : instant.toLocaleString();
}
