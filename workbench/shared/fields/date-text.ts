import { plainCode } from "../../../contracts/checks/plain-code";

const DATE = /^(\d{4})-(\d{1,2})-(\d{1,2})(?:[ T]+(\d{1,2}):(\d{1,2})(?::(\d{1,2}))?)?$/;

/**
 * "2026-12-01 10:30:00" from a date as people write it: "2026/12/1 10：30", "2026年12月1日", "20261201". Without a time it
 * takes `timeOfDay`. Undefined where it can't be read.
 */
export function readDateTime(text: string, timeOfDay = "00:00:00"): string | undefined {
  const plain = plainCode(text.replace(/\s+/g, " "))
    .replace(/^(\d{4})(\d\d)(\d\d)(?!\d)/, "$1-$2-$3")
    .replace(/[年月/.。]/g, "-")
    .replace(/日 ?/, " ")
    .trim();
  const [, year, month = "", day = "", hour, minute = "", second = "0"] = DATE.exec(plain) ?? [];
  if (!year) return undefined;
  const two = (...parts: string[]) => parts.map((part) => part.padStart(2, "0"));
  const date = [year, ...two(month, day)].join("-");
  const time = hour ? two(hour, minute, second).join(":") : timeOfDay;
  // The 30th of February would count as the 2nd of March.
  const instant = Date.parse(`${date}T${time}Z`);
  const exists = !Number.isNaN(instant) && new Date(instant).toISOString().startsWith(`${date}T${time}`);
  return exists ? `${date} ${time}` : undefined;
}

/** The same as a day alone. */
export const readDay = (text: string): string | undefined => readDateTime(text)?.slice(0, 10);

const problem = (read: (text: string) => string | undefined, sentence: string) => (text: string | null | undefined) =>
  text && !read(text) ? sentence : undefined;

/** What is wrong with a date field's value, as a sentence for the seller. An empty one is no fault. */
export const dateTimeProblem = problem(readDateTime, "请填日期和时间，如 2026-12-01 10:30");
export const dayProblem = problem(readDay, "请填日期，如 2026-12-01");
