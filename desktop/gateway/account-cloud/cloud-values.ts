import { hasControlBeyondLayout, matches } from "../../../contracts/checks/contract-values";
import type { Check } from "../../../contracts/checks/record-checks";
import { webAddress } from "../../../contracts/checks/web-address";

/** Text that may hold tabs and line breaks; an empty one passes unless a least length is given. */
export const text =
  (most: number, least = 0): Check =>
  (value) =>
    typeof value === "string" && value.length >= least && value.length <= most && !hasControlBeyondLayout(value);

export const lineText =
  (most: number): Check =>
  (value) =>
    text(most)(value) && !/[\r\n\t]/.test(value as string);

export const isCursorDigits: Check = (value) => matches(value, /^\d{1,19}$/);

/** A place in a list of the member service, which counts in signed 64-bit numbers. */
export const isCursor: Check = (value) => isCursorDigits(value) && BigInt(value as string) <= 9223372036854775807n;

/** The URL of a web address that names no place within its page. */
export function pageAddress(value: unknown): URL | undefined {
  const url = webAddress(value);
  return url?.hash === "" ? url : undefined;
}
