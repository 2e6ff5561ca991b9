/*
 * Small checks that take an unknown value and answer true or false without throwing, and an
 * address parser that returns a URL or undefined. The single-line check builds on the general text
 * check and refuses line breaks and tabs as well.
 */
import type { Check } from "../shared/checks";

/** Versions 1 to 8, in either letter case. */
export const UUID = /^[0-9a-f]{8}-[0-9a-f]{4}-[1-8][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i;

/**
 * Tab, line feed and carriage return are left out, so text accepts them.
 */
const CONTROLS = /[\u0000-\u0008\u000b\u000c\u000e-\u001f\u007f]/;

export const text =
  (most: number, least = 0): Check =>
  (value) =>
    typeof value === "string" && value.length >= least && value.length <= most && !CONTROLS.test(value);

export const lineText =
  (most: number): Check =>
  (value) =>
    text(most)(value) && !/[\r\n\t]/.test(value as string);

export const isUuidText: Check = (value) => typeof value === "string" && UUID.test(value);

/**
 * Nineteen digits can still exceed the signed 64-bit maximum, which isCursor tests in addition.
 */
export const isCursorDigits: Check = (value) => typeof value === "string" && /^\d{1,19}$/.test(value);

/** A place in a list of the member service, which counts in signed 64-bit numbers. */
export const isCursor: Check = (value) => isCursorDigits(value) && BigInt(value as string) <= 9223372036854775807n;

export function webAddress(value: unknown): URL | undefined {
  if (typeof value !== "string" || !URL.canParse(value)) return undefined;
  const url = new URL(value);
  const plain = ["http:", "https:"].includes(url.protocol) && !url.username && !url.password && !url.hash;
  return plain ? url : undefined;
}
