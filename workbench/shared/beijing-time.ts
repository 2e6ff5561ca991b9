import { dateFormatter } from "./date-formatter";

const ZONE = /(?:Z|[+-]\d{2}:?\d{2})$/;

/** Milliseconds of a time of the Core; without a zone it is Beijing time. */
export function instant(time: string | undefined): number {
  if (!time) return Number.NaN;
  const text = time.replace(" ", "T");
  return Date.parse(ZONE.test(text) ? text : `${text}+08:00`);
}

/** Day and time to the minute on a Beijing clock. */
export const formatBeijingTime = dateFormatter({
  timeZone: "Asia/Shanghai",
  year: "numeric",
  month: "2-digit",
  day: "2-digit",
  hour: "2-digit",
  minute: "2-digit",
});
