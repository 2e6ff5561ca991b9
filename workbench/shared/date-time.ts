import { dateFormatter } from "./date-formatter";

const localDateTime = dateFormatter({
  year: "numeric",
  month: "2-digit",
  day: "2-digit",
  hour: "2-digit",
  minute: "2-digit",
  second: "2-digit",
});

/**
 * A date-time text of the Core in the user's local date and time.
 * `missing` stands for an absent value, `invalid` for one that does not parse; without `invalid` the latter reads as `missing`.
 */
export function formatDateTime(value: string | null | undefined, missing = "—", invalid = missing): string {
  if (!value) return missing;
  const instant = new Date(value);
  return Number.isNaN(instant.getTime()) ? invalid : localDateTime(instant);
}
