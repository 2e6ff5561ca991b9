import { isBoundedInteger, isListOf, isOneOf, isRecord, matches } from "./contract-values";

export { isBoolean } from "./contract-values";

// Checks as values, so that a contract reads like the table it implements.

export type Check = (value: unknown) => boolean;

/** A record with all the required keys, any of the optional ones and no others, each value passing its check. */
export function record(required: Record<string, Check>, optional: Record<string, Check> = {}): Check {
  const checks = new Map(Object.entries({ ...optional, ...required }));
  const names = Object.keys(required);
  return (value) =>
    isRecord(value) &&
    names.every((name) => Object.hasOwn(value, name)) &&
    Reflect.ownKeys(value).every((key) => typeof key === "string" && checks.get(key)?.(value[key]) === true);
}

export const anything: Check = () => true;

export const oneOf =
  (...choices: unknown[]): Check =>
  (value) =>
    isOneOf(value, choices);

export const integer =
  (least: number, most = Number.MAX_SAFE_INTEGER): Check =>
  (value) =>
    isBoundedInteger(value, least, most);

export const listOf =
  (check: Check, least: number, most: number): Check =>
  (value) =>
    isListOf(value, least, most) && value.every(check);

export const matching =
  (pattern: RegExp): Check =>
  (value) =>
    matches(value, pattern);

/** Size of the compact JSON text in bytes; a value without one counts as endless. */
export function jsonBytes(value: unknown): number {
  try {
    return Buffer.byteLength(JSON.stringify(value));
  } catch {
    return Infinity;
  }
}

export const copyJson = <T>(value: T): T => JSON.parse(JSON.stringify(value)) as T;
