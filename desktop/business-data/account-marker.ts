/*
 * Ties a data directory to one account by a small JSON file inside it. ensureAccountMarker makes
 * the directory, writes a marker only where none exists and no other content is found, and
 * validates in either case. An existing marker of another account is therefore refused, not
 * overwritten. writeAccountMarker makes none of these checks itself.
 */
import { createHash, randomBytes } from "node:crypto";
import { existsSync, mkdirSync, readdirSync, readFileSync } from "node:fs";
import { basename, join } from "node:path";
import { replaceFileSync } from "../shared/atomic-file";

export const ACCOUNT_MARKER_NAME = "account-business-data.v1.json";

/** Proof inside a data directory of whose it is. */
export interface AccountMarker {
  schemaVersion: 1;
  state: "active";
  accountKey: string;
  /**
   * Last part of the path. A directory renamed without a new marker no longer validates.
   */
  directoryName: string;
}

const ACCOUNT_ROOT_TAG = "corvel-account-data-root-v1:";
/**
 * In sorted order, as the check sorts the keys it finds; a missing or extra field fails.
 */
const MARKER_KEYS = "accountKey,directoryName,schemaVersion,state";

/**
 * The tag and the zero character go into the hash, so changing either would make existing markers
 * mismatch.
 */
export const accountKeyOf = (name: string): string =>
  createHash("sha256").update(`${ACCOUNT_ROOT_TAG}\0${name}`).digest("hex");

export const accountMarkerPath = (directory: string): string => join(directory, ACCOUNT_MARKER_NAME);

export function validateAccountMarker(directory: string, accountKey: string): AccountMarker {
  // null is valid JSON, hence the check below before any field is read.
  let marker: Partial<AccountMarker> | null;
  try {
    marker = JSON.parse(readFileSync(accountMarkerPath(directory), "utf8")) as Partial<AccountMarker> | null;
  } catch (error) {
    throw new Error("账号业务数据目录归属标记缺失或无效", { cause: error });
  }
  const isValid =
    marker !== null &&
    typeof marker === "object" &&
    Object.keys(marker).sort().join() === MARKER_KEYS &&
    marker.schemaVersion === 1 &&
    marker.state === "active" &&
    marker.accountKey === accountKey &&
    marker.directoryName === basename(directory);
  if (!isValid) throw new Error("账号业务数据目录归属标记与当前会员不匹配");
  return marker as AccountMarker;
}

export function writeAccountMarker(directory: string, accountKey: string): void {
  const marker: AccountMarker = { schemaVersion: 1, state: "active", accountKey, directoryName: basename(directory) };
  // The temporary name must keep the prefix that ensureAccountMarker ignores, or a write that was
  // cut short would block the next start.
  replaceFileSync(accountMarkerPath(directory), JSON.stringify(marker), {
    temporaryName: `${ACCOUNT_MARKER_NAME}.tmp-${process.pid}-${randomBytes(6).toString("hex")}`,
    mode: 0o600,
  });
}

/** Accepts a directory with a valid marker and marks a new one; a directory with unmarked content is nobody's to take. */
export function ensureAccountMarker(directory: string, accountKey: string): void {
  mkdirSync(directory, { recursive: true });
  if (!existsSync(accountMarkerPath(directory))) {
    // A first start that was cut short may have left its temporary marker, which is no data.
    const content = readdirSync(directory).filter((name) => !name.startsWith(`${ACCOUNT_MARKER_NAME}.tmp-`));
    if (content.length > 0) throw new Error("账号业务数据目录缺少有效归属标记");
    writeAccountMarker(directory, accountKey);
  }
  validateAccountMarker(directory, accountKey);
}
