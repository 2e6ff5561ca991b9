/**
 * Copies a value for display and leaves out entries whose key suggests a secret. Size and depth
 * are checked before each value is copied, so an oversized snapshot ends in an error and not in a
 * partial copy.
 */
const MAX_VALUES = 300_000;
const MAX_DEPTH = 64;

const SENSITIVE_KEY_PARTS = [
  "accesskey", "apikey", "authorization", "cookie", "credential", "csrf", "openkey", "password", "privatekey", "secret", "session",
  "signature", "token",
];

const isSensitive = (key: string) => {
  // Reducing the key to letters and digits lets one entry cover many spellings: "x-csrf-token"
  // becomes "xcsrftoken".
  const letters = key.toLowerCase().replace(/[^a-z0-9]/g, "");
  return SENSITIVE_KEY_PARTS.some((part) => letters.includes(part));
};

/** A copy that may be shown, searched, copied and exported. */
export function sanitizeForDisplay(root: unknown): unknown {
  let visited = 0;
  const seen = new WeakSet<object>();

  function copy(value: unknown, depth: number): unknown {
    visited += 1;
    if (visited > MAX_VALUES) throw new Error("属性模板快照超过安全显示限制");
    if (depth > MAX_DEPTH) throw new Error("属性模板快照层级超过安全显示限制");
    if (value === null || ["boolean", "number", "string"].includes(typeof value)) return value;
    if (typeof value !== "object") return String(value);
    // An object met before becomes a short text, which ends the recursion on cycles.
    if (seen.has(value)) return "<circular>";
    seen.add(value);
    if (Array.isArray(value)) return value.map((item) => copy(item, depth + 1));
    // Built from entries: a key such as "__proto__" stays a plain key.
    return Object.fromEntries(
      Object.entries(value).flatMap(([key, item]) => (isSensitive(key) ? [] : [[key, copy(item, depth + 1)]])),
    );
  }

  return copy(root, 0);
}
