/**
 * Turns loosely spelled permissions into true, false or undefined, and gives them and their
 * sources the words to show. A word in neither list stays undefined, so it is presented as unknown
 * and not as a denial.
 */
const ALLOWED = ["1", "true", "yes", "y", "allow", "allowed"];
const DENIED = ["0", "false", "no", "n", "deny", "denied"];

/** Nothing when the platform has not settled it. */
export type Permission = boolean | undefined;

export function normalizePermission(value: unknown): Permission {
  const word = String(value ?? "").trim().toLowerCase();
  if (ALLOWED.includes(word)) return true;
  return DENIED.includes(word) ? false : undefined;
}

export function permissionPresentation(permission: Permission) {
  if (permission === undefined) return { text: "未知（未确认）", look: "unknown", state: "unknown" };
  return permission ? { text: "允许", look: "allow", state: "true" } : { text: "不允许", look: "deny", state: "false" };
}

export function permissionSourceText(value: unknown): string {
  const source = String(value ?? "").trim();
  const names: Readonly<Record<string, string>> = { "permission-config": "权限配置", "attribute-template": "属性模板", unknown: "未知", "": "未知" };
  const key = source.toLowerCase();
  // hasOwn keeps a source such as "constructor" from finding an inherited member; an unlisted
  // source keeps its own spelling.
  return Object.hasOwn(names, key) ? names[key]! : source;
}
