import { hasOnlyOwnKeys, isBoundedInteger, isOptional, isRecord, isSafeText, type JsonRecord, matches, UNVERSIONED_UUID } from "../../../contracts/checks/contract-values";
import { type Check, copyJson } from "../../../contracts/checks/record-checks";

// The rules in which both full-managed contracts are written: a table of fields states what a record may hold.

/** A missing field reaches its rule as undefined. */
export type Fields = Readonly<Record<string, Check>>;

export const uuid: Check = (value) => matches(value, UNVERSIONED_UUID);
export const quantity: Check = (value) => value === undefined || value === null || isBoundedInteger(value, 0, Number.MAX_SAFE_INTEGER);

export function text(maximum = 160): Check {
  return (value) => isSafeText(value, 1, maximum);
}

export function optional(rule: Check): Check {
  return (value) => isOptional(value, rule);
}

export function nullable(rule: Check): Check {
  return (value) => value === undefined || value === null || rule(value);
}

export function demand(condition: unknown, message: string): asserts condition {
  if (!condition) throw new Error(message);
}

/** A payload that holds the fields of the table and no other; a copy as plain JSON data. */
export function acceptPayload(value: unknown, fields: Fields, message: string): JsonRecord {
  demand(isRecord(value) && hasOnlyOwnKeys(value, Object.keys(fields)) && fits(value, fields), message);
  return copyJson(value);
}

/** The fields of the table, in its order; whatever else a reply holds is dropped. */
export function projectFields(value: unknown, fields: Fields, message: string): JsonRecord {
  demand(isRecord(value) && fits(value, fields), message);
  return Object.fromEntries(
    Object.keys(fields)
      .filter((field) => value[field] !== undefined)
      .map((field) => [field, value[field]]),
  );
}

export function fits(value: JsonRecord, fields: Fields): boolean {
  return Object.entries(fields).every(([field, rule]) => rule(value[field]));
}

export function areDistinct(values: readonly unknown[]): boolean {
  return new Set(values).size === values.length;
}

/** Whether a contract accepts, for callers that need no copy. */
export function succeeds(accepting: () => unknown): boolean {
  try {
    accepting();
    return true;
  } catch {
    return false;
  }
}
