// The values that the contracts between Core, host and member service have in common.
// Each test answers for one value; nothing here ever throws.

import type { BusinessMode } from "../bridge";

import { beijingClock } from "./beijing-clock";
export { LOWER_CASE_UUID, UUID } from "./uuid";

export type JsonRecord = Record<string, unknown>;

export const STORE_ID = /^[1-9][0-9]{0,31}$/;
export const SITE_CODE = /^[A-Z0-9_-]{2,16}$/;
/** 32 bytes in base64url: capabilities, nonces and authorization states. */
export const BASE64URL_43 = /^[A-Za-z0-9_-]{43}$/;
export const HASH = /^[0-9a-f]{64}$/;
/** Full-managed ids leave version and variant free. */
export const UNVERSIONED_UUID = /^[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}$/i;

const CONTROL_CHARACTER = /[\u0000-\u001f\u007f]/;
const CONTROL_BEYOND_LAYOUT = /[\u0000-\u0008\u000b\u000c\u000e-\u001f\u007f]/;
const BUSINESS_MODES: readonly BusinessMode[] = ["SEMI_MANAGED", "SELF_OPERATED", "FULL_MANAGED"];

/** A plain record, also one that was made in another realm, whose prototype is not this realm's. */
export function isRecord(value: unknown): value is JsonRecord {
  if (typeof value !== "object" || value === null || Array.isArray(value)) return false;
  const prototype: unknown = Object.getPrototypeOf(value);
  return prototype === null || Object.getPrototypeOf(prototype) === null;
}

/** Those of a list's entries that are records. */
export const recordsIn = (value: unknown): JsonRecord[] => (Array.isArray(value) ? value.filter(isRecord) : []);

export function hasExactOwnKeys(value: JsonRecord, expected: readonly string[]): boolean {
  return Reflect.ownKeys(value).length === expected.length && expected.every((key) => Object.hasOwn(value, key));
}

export function hasOnlyOwnKeys(value: JsonRecord, allowed: readonly string[]): boolean {
  return Reflect.ownKeys(value).every((key) => typeof key === "string" && allowed.includes(key));
}

/** All required keys, any of the optional ones, nothing else. */
export function hasOwnKeys(value: JsonRecord, required: readonly string[], optional: readonly string[] = []): boolean {
  return required.every((key) => Object.hasOwn(value, key)) && hasOnlyOwnKeys(value, [...required, ...optional]);
}

export function matches(value: unknown, pattern: RegExp): value is string {
  return typeof value === "string" && pattern.test(value);
}

export function isOneOf<T>(value: unknown, choices: readonly T[]): value is T {
  return (choices as readonly unknown[]).includes(value);
}

export function isBoolean(value: unknown): value is boolean {
  return typeof value === "boolean";
}

/** Absent, or as the rule wants it. */
export function isOptional(value: unknown, holds: (value: unknown) => boolean): boolean {
  return value === undefined || holds(value);
}

export function isBusinessMode(value: unknown): value is BusinessMode {
  return isOneOf(value, BUSINESS_MODES);
}

export function isTrimmed(text: string): boolean {
  return text === text.trim();
}

export function hasControlCharacter(text: string): boolean {
  return CONTROL_CHARACTER.test(text);
}

export function hasControlBeyondLayout(text: string): boolean {
  return CONTROL_BEYOND_LAYOUT.test(text);
}

/** As the contracts take it, such as a title that was copied from slides with their soft line breaks. */
export const sendableText = (text: string): string => text.replace(new RegExp(CONTROL_BEYOND_LAYOUT, "g"), " ").trim();

/** Text without control characters; the length counts UTF-16 units. */
export function isCleanText(value: unknown, minimum: number, maximum: number): value is string {
  return typeof value === "string" && value.length >= minimum && value.length <= maximum && !hasControlCharacter(value);
}

/** Clean text without white space at either end; the length counts UTF-16 units. */
export function isSafeText(value: unknown, minimum: number, maximum: number): value is string {
  return isCleanText(value, minimum, maximum) && isTrimmed(value);
}

/** Text of the given number of characters as people count them, not as UTF-16 does. */
export function isBoundedText(value: unknown, minimum: number, maximum: number): value is string {
  // A code point takes one or two units, so most texts need no count.
  if (typeof value !== "string" || value.length < minimum || value.length > maximum * 2) return false;
  if (value.length <= maximum && minimum <= 1) return true;
  const count = Array.from(value).length;
  return count >= minimum && count <= maximum;
}

/** Like `isSafeText`, but the length counts code points. */
export function isBoundedSafeString(value: unknown, minimum: number, maximum: number): value is string {
  return isBoundedText(value, minimum, maximum) && isTrimmed(value) && !hasControlCharacter(value);
}

/** Trimmed text that may hold tabs and line breaks; the length counts code points. */
export function isBoundedJsonString(value: unknown, maximum: number): value is string {
  return isBoundedText(value, 0, maximum) && isTrimmed(value) && !hasControlBeyondLayout(value);
}

export function isBoundedInteger(value: unknown, minimum: number, maximum: number): value is number {
  return Number.isSafeInteger(value) && (value as number) >= minimum && (value as number) <= maximum;
}

export function isListOf(value: unknown, minimum: number, maximum: number): value is unknown[] {
  return Array.isArray(value) && value.length >= minimum && value.length <= maximum;
}

/** Milliseconds since the epoch of a SHEIN time, or NaN unless it reads back unchanged in UTC+8. */
export function beijingTimestamp(value: unknown): number {
  if (!matches(value, /^\d{4}-\d{2}-\d{2} \d{2}:\d{2}:\d{2}$/)) return Number.NaN;
  const instant = Date.parse(`${value.replace(" ", "T")}+08:00`);
  if (Number.isNaN(instant)) return Number.NaN;
  const readBack = beijingClock(instant).slice(0, 19).replace("T", " ");
  return readBack === value ? instant : Number.NaN;
}

/** A SHEIN time as the open API takes it in searches: real, and not before the year 1. */
export function isValidSearchTimestamp(value: unknown): value is string {
  return !Number.isNaN(beijingTimestamp(value)) && !(value as string).startsWith("0000");
}

/** A copy as plain JSON data, or nothing when the compact text passes the limit or cannot be written. */
export function boundedJsonCopy<T>(value: T, maximumBytes: number): T | undefined {
  try {
    const text = JSON.stringify(value);
    return Buffer.byteLength(text) <= maximumBytes ? (JSON.parse(text) as T) : undefined;
  } catch {
    // Nested too deeply to be written, or no JSON data at all.
    return undefined;
  }
}
