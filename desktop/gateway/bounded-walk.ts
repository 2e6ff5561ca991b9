import { isRecord } from "./contract-values";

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
}

export function isWithinLimits(root: unknown, limits: WalkLimits): boolean {
  const isNumber = limits.isNumber ?? Number.isFinite;
  let visited = 0;

  function visit(value: unknown, depth: number): boolean {
    visited += 1;
    if (visited > limits.values || depth > limits.depth) return false;
    if (value === null || typeof value === "boolean") return true;
    if (typeof value === "string") return limits.isText(value);
    if (typeof value === "number") return isNumber(value);
    if (Array.isArray(value)) {
      if (value.length > limits.items) return false;
      for (const item of value) if (!visit(item, depth + 1)) return false;
      return true;
    }
    if (!isRecord(value)) return false;
    const keys = Object.keys(value);
    if (keys.length > limits.keys) return false;
    for (const key of keys) if (!limits.isKey(key) || !visit(value[key], depth + 1)) return false;
    return true;
  }

  return visit(root, 0);
}
