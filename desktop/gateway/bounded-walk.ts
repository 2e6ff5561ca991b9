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
    if (Array.isArray(value)) return value.length <= limits.items && value.every((item) => visit(item, depth + 1));
    if (!isRecord(value)) return false;
    const keys = Reflect.ownKeys(value);
    return (
      keys.length <= limits.keys &&
      keys.every((key) => typeof key === "string" && limits.isKey(key) && visit(value[key], depth + 1))
    );
  }

  return visit(root, 0);
}
