import { existsSync, readFileSync, renameSync } from "node:fs";
import { basename, join } from "node:path";
import {
  accountKeyOf,
  accountMarkerPath,
  ensureAccountMarker,
  validateAccountMarker,
  writeAccountMarker,
  type AccountMarker,
} from "./account-marker";
import { accountRootsFolder, businessNamespaceFolder, requireDirectChild } from "./business-folders";
import { samePath } from "../shared/paths";

// Earlier versions kept a member's data under the user name, still earlier ones under its hash.

const RESERVED_DEVICE = /^(?:con|prn|aux|nul|com[1-9]|lpt[1-9])(?:\..*)?$/i;

/** Brings a user name to the one form that names directories; "" when there is none. */
export function normalizeAccountUsername(value: unknown): string {
  if (value === undefined || value === null || value === "") return "";
  if (typeof value === "string" && value === value.trim()) {
    const name = value.normalize("NFKC");
    const length = [...name].length;
    if (length >= 1 && length <= 128 && !/[\u0000-\u001f\u007f]/.test(name)) return name;
  }
  throw new Error("会员账号标识无效");
}

export const createAccountKey = (username: string): string => accountKeyOf(normalizeAccountUsername(username));

export function createAccountDirectoryName(username: string): string {
  const readable = normalizeAccountUsername(username)
    .replace(/[<>:"/\\|?*\u0000-\u001f\u007f]/g, "_")
    .replace(/\s+/g, " ")
    .trim();
  const name = [...readable].slice(0, 48).join("").replace(/[. ]+$/, "") || "member";
  return `${RESERVED_DEVICE.test(name) ? "_" : ""}${name}--${createAccountKey(username).slice(0, 12)}`;
}

export function migrateLegacyHashedAccountRoot(hashedDir: string, accountDir: string, accountKey: string): void {
  if (!existsSync(hashedDir) || samePath(hashedDir, accountDir)) return;
  if (existsSync(accountDir)) throw new Error("账号业务数据目录同时存在旧目录和新目录，请联系软件提供方核对");
  validateAccountMarker(hashedDir, accountKey);
  renameSync(hashedDir, accountDir);
  writeAccountMarker(accountDir, accountKey);
}

/** A move that was cut short leaves a marker that still names the hashed directory. */
function repairRenamedAccountMarker(directory: string, accountKey: string): void {
  let marker: Partial<AccountMarker> | null;
  try {
    marker = JSON.parse(readFileSync(accountMarkerPath(directory), "utf8")) as Partial<AccountMarker> | null;
  } catch {
    // Missing or damaged: the marker check that follows decides.
    return;
  }
  const namesHashedDirectory =
    marker?.schemaVersion === 1 &&
    marker.state === "active" &&
    marker.accountKey === accountKey &&
    marker.directoryName === accountKey;
  if (namesHashedDirectory && basename(directory) !== accountKey) writeAccountMarker(directory, accountKey);
}

export function resolveUsernameDirectory(options: {
  appDataDir: string;
  authorizationUserDataDir: string;
  accountUsername: string;
}): { dataDir: string; accountKey: string; directoryName: string } {
  const { appDataDir, authorizationUserDataDir, accountUsername } = options;
  const accountKey = createAccountKey(accountUsername);
  const directoryName = createAccountDirectoryName(accountUsername);
  const namespace = businessNamespaceFolder(appDataDir);
  const accounts = accountRootsFolder(appDataDir);
  const dataDir = join(accounts, directoryName);
  const hashedDir = join(accounts, accountKey);

  requireDirectChild(namespace, appDataDir, "business data namespace");
  requireDirectChild(accounts, namespace, "account roots namespace");
  requireDirectChild(dataDir, accounts, "account business data root");
  requireDirectChild(hashedDir, accounts, "legacy account business data root");
  if ([namespace, accounts, dataDir].some((folder) => samePath(folder, authorizationUserDataDir))) {
    throw new Error("会员授权目录不能作为账号业务数据目录");
  }

  migrateLegacyHashedAccountRoot(hashedDir, dataDir, accountKey);
  repairRenamedAccountMarker(dataDir, accountKey);
  ensureAccountMarker(dataDir, accountKey);
  return { dataDir, accountKey, directoryName };
}
