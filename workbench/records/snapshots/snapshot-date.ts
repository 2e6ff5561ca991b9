/*
 * Reduces a loosely typed date to trimmed text for the shared formatter.
 */
import { formatDateTime } from "../../shared/date-time";
import { primitiveText } from "./loose-record";

export function displayDate(value: unknown): string {
  const text = primitiveText(value);
  return formatDateTime(text, "-", text);
}
