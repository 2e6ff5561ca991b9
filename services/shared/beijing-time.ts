import { beijingClock } from "../../contracts/checks/beijing-clock";

/** SHEIN's own way of writing a time: Beijing time without a zone. */
export function beijingText(milliseconds: number): string {
  return beijingClock(milliseconds).slice(0, 19).replace("T", " ");
}

/** Milliseconds of such a time; not a number when the text is none. */
export const beijingInstant = (text: string): number => Date.parse(`${text.replace(" ", "T")}+08:00`);

/** The day on a Beijing calendar. */
export const beijingDay = (milliseconds: number): string => beijingText(milliseconds).slice(0, 10);
