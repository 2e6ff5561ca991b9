import { hasOnlyOwnKeys, isBoundedInteger, isOneOf, isRecord, isSafeText, matches, UNVERSIONED_UUID, type JsonRecord } from "./contract-values";

// The rules in which both full-managed contracts are written: a table of fields states what a record may hold.

/** A missing field reaches its rule as undefined. */
export type Rule = (value: unknown) => boolean;
export type Fields = Readonly<Record<string, Rule>>;

export const anything: Rule = () => true;
export const uuid: Rule = (value) => matches(value, UNVERSIONED_UUID);
export const quantity: Rule = (value) => value === undefined || value === null || isBoundedInteger(value, 0, Number.MAX_SAFE_INTEGER);

export function text(maximum = 160): Rule {
  return (value) => isSafeText(value, 1, maximum);
}

export function integer(minimum: number, maximum = Number.MAX_SAFE_INTEGER): Rule {
  return (value) => isBoundedInteger(value, minimum, maximum);
}

export function oneOf(...choices: unknown[]): Rule {
  return (value) => isOneOf(value, choices);
}

export function optional(rule: Rule): Rule {
  return (value) => value === undefined || rule(value);
}

export function nullable(rule: Rule): Rule {
  return (value) => value === undefined || value === null || rule(value);
}

export function demand(condition: unknown, message: string): asserts condition {
  if (!condition) throw new Error(message);
}

/** A payload that holds the fields of the table and no other; a copy as plain JSON data. */
export function acceptPayload(value: unknown, fields: Fields, message: string): JsonRecord {
  demand(isRecord(value) && hasOnlyOwnKeys(value, Object.keys(fields)) && fits(value, fields), message);
  return JSON.parse(JSON.stringify(value)) as JsonRecord;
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
