const MAX_DEPTH = 10;

const REFUSED_KEYS = new Set([
  "__proto__", "constructor", "prototype",
  "user_id", "userId", "account_id", "accountId", "dataId", "memberId",
  "accessToken", "refreshToken", "password",
  "file_path", "filePath", "base64", "dataBase64", "downloadUrl",
]);

/**
 * Nothing that travels through the account cloud may name an account, carry a session secret, point at a local file or
 * hold file content: the account is always that of the bearer.
 */
export function noInjectedIdentity(value: unknown, depth = 0): boolean {
  if (depth > MAX_DEPTH) return false;
  if (Array.isArray(value)) return value.every((item) => noInjectedIdentity(item, depth + 1));
  if (typeof value === "object" && value !== null) {
    return Object.entries(value).every(([key, item]) => !REFUSED_KEYS.has(key) && noInjectedIdentity(item, depth + 1));
  }
  return value === null || ["string", "number", "boolean"].includes(typeof value);
}
