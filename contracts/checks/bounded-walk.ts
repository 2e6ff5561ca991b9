import { isRecord, type JsonRecord } from "./contract-values";
import { jsonBytes } from "./record-checks";

/** The bounds of one contract. They look alike and differ on purpose: each belongs to its own service. */
export interface WalkLimits {
  /** How many values may be visited, the root included. */
  values: number;
  /** How many levels may lie below the root. */
  depth: number;
  items: number;
  keys: number;
  isKey(key: string): boolean;
  isText(text: string): boolean;
  /** Any finite number when absent. */
  isNumber?(value: number): boolean;
  /** How large the compact JSON text may be; without a limit when absent. */
  bytes?: number;
}

/** A deep copy of JSON data, or nothing when it passes a limit. */
export function copyWithinLimits(root: unknown, limits: WalkLimits): JsonRecord | undefined {
  const isNumber = limits.isNumber ?? Number.isFinite;
  let visited = 0;

  // Nothing in JSON is undefined, so that stands for a refusal.
  function copy(value: unknown, depth: number): unknown {
    visited += 1;
    if (visited > limits.values || depth > limits.depth) return undefined;
    if (value === null || typeof value === "boolean") return value;
    if (typeof value === "string") return limits.isText(value) ? value : undefined;
    if (typeof value === "number") return isNumber(value) ? value : undefined;
    if (Array.isArray(value)) return value.length <= limits.items ? copyList(value, depth + 1) : undefined;
    return isRecord(value) ? copyRecord(value, depth + 1) : undefined;
  }

  function copyList(list: unknown[], depth: number): unknown[] | undefined {
    const copies: unknown[] = [];
    for (const item of list) {
      const itemCopy = copy(item, depth);
      if (itemCopy === undefined) return undefined;
      copies.push(itemCopy);
    }
    return copies;
  }

  function copyRecord(record: JsonRecord, depth: number): JsonRecord | undefined {
    const keys = Object.keys(record);
    if (keys.length > limits.keys) return undefined;
    const copies: JsonRecord = {};
    for (const key of keys) {
      // Assigning to this one would change the copy's prototype.
      if (key === "__proto__" || !limits.isKey(key)) return undefined;
      const valueCopy = copy(record[key], depth);
      if (valueCopy === undefined) return undefined;
      copies[key] = valueCopy;
    }
    return copies;
  }

  const result = copy(root, 0);
  if (!isRecord(result) || (limits.bytes !== undefined && jsonBytes(result) > limits.bytes)) return undefined;
  return result;
}
