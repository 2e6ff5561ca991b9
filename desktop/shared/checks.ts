// Building blocks for the pure checks of records that cross a process border.

export type Check = (value: unknown) => boolean;

export type PlainRecord = Record<string, unknown>;

/** An ordinary key-value object. Looks at the shape of the prototype chain, since a record may come from another realm. */
export function isPlainRecord(value: unknown): value is PlainRecord {
  if (typeof value !== "object" || value === null || Array.isArray(value)) return false;
  const prototype: unknown = Object.getPrototypeOf(value);
  return prototype === null || Object.getPrototypeOf(prototype) === null;
}

export function hasExactKeys(value: unknown, names: readonly string[]): boolean {
  if (typeof value !== "object" || value === null) return false;
  const keys = Reflect.ownKeys(value);
  return keys.length === names.length && names.every((name) => Object.hasOwn(value, name));
}

/** A record with all the required keys, any of the optional ones and no others, each value passing its check. */
export function record(required: Record<string, Check>, optional: Record<string, Check> = {}): Check {
  const checks = new Map(Object.entries({ ...optional, ...required }));
  const names = Object.keys(required);
  return (value) =>
    isPlainRecord(value) &&
    names.every((name) => Object.hasOwn(value, name)) &&
    Reflect.ownKeys(value).every((key) => typeof key === "string" && checks.get(key)?.(value[key]) === true);
}

export const anything: Check = () => true;
export const isBoolean: Check = (value) => typeof value === "boolean";

export const oneOf =
  (...values: unknown[]): Check =>
  (value) =>
    values.includes(value);

export const integer =
  (least: number, most = Number.MAX_SAFE_INTEGER): Check =>
  (value) =>
    Number.isSafeInteger(value) && (value as number) >= least && (value as number) <= most;

export const listOf =
  (check: Check, least: number, most: number): Check =>
  (value) =>
    Array.isArray(value) && value.length >= least && value.length <= most && value.every((item) => check(item));

export const matching =
  (pattern: RegExp): Check =>
  (value) =>
    typeof value === "string" && pattern.test(value);

export const codePoints = (text: string): number => Array.from(text).length;

/** Size of the compact JSON text in bytes; a value without one counts as endless. */
export function jsonBytes(value: unknown): number {
  try {
    return Buffer.byteLength(JSON.stringify(value));
  } catch {
    return Infinity;
  }
}

export const copyJson = <T>(value: T): T => JSON.parse(JSON.stringify(value)) as T;
