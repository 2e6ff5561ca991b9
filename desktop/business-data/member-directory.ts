import { existsSync, readFileSync, mkdirSync, writeFileSync } from "node:fs";
import { basename, join } from "node:path";
import { accountKeyOf, accountMarkerPath, ensureAccountMarker } from "./account-marker";
import { accountRootsFolder, businessNamespaceFolder, requireDirectChild } from "./business-folders";
import { OWNER_RECORD_NAME } from "./relocation-pointer";
import { isLink, samePath } from "../shared/paths";
import { isUuid } from "../../contracts/checks/uuid";
import { createAccountDirectoryName, createAccountKey, resolveUsernameDirectory } from "./username-directory";

/** Ties a data id to its directory for good. */
interface DataIdIndex {
  schemaVersion: 1;
  dataId: string;
  directoryName: string;
  accountKey: string;
}

function readIndex(path: string, dataId: string): DataIdIndex {
  if (isLink(path)) throw new Error("会员数据 ID 映射无效");
  let record: Partial<DataIdIndex> | null;
  try {
    record = JSON.parse(readFileSync(path, "utf8")) as Partial<DataIdIndex> | null;
  } catch (error) {
    throw new Error("会员数据 ID 映射无效，请联系管理员核对", { cause: error });
  }
  const name = record?.directoryName;
  const isValid =
    record?.schemaVersion === 1 &&
    record.dataId === dataId &&
    typeof name === "string" &&
    name !== "" &&
    name === basename(name) &&
    !/[<>:"/\\|?*\u0000-\u001f]/.test(name) &&
    name !== "." &&
    name !== ".." &&
    typeof record.accountKey === "string" &&
    /^[0-9a-f]{64}$/.test(record.accountKey);
  if (!isValid) throw new Error("会员数据 ID 映射无效");
  return record as DataIdIndex;
}

/** Creates a file unless another writer was first; the other's file then stands. */
function createOnce(path: string, record: object): void {
  try {
    writeFileSync(path, JSON.stringify(record), { flag: "wx", mode: 0o600 });
  } catch (error) {
    if (!(error instanceof Error && "code" in error && error.code === "EEXIST")) throw error;
  }
}

function checkOwner(path: string, dataId: string): void {
  let owner: { schemaVersion?: unknown; dataId?: unknown } | null;
  try {
    if (isLink(path)) throw new Error("The owner record is a link");
    owner = JSON.parse(readFileSync(path, "utf8")) as typeof owner;
  } catch (error) {
    throw new Error("会员数据归属无效", { cause: error });
  }
  if (owner?.schemaVersion !== 1 || owner.dataId !== dataId) throw new Error("此数据目录已归属其他会员数据 ID，已停止启动");
}

export interface MemberDirectoryOptions {
  appDataDir: string;
  authorizationUserDataDir: string;
  dataId: string;
  /** Normalised; "" when unknown. */
  accountUsername: string;
}

/** A member without an index keeps the directory of an earlier version, or gets a new one. */
function chooseDirectory(options: MemberDirectoryOptions, dataId: string): DataIdIndex {
  const { accountUsername } = options;
  if (accountUsername) {
    const accounts = accountRootsFolder(options.appDataDir);
    const older = [createAccountDirectoryName(accountUsername), createAccountKey(accountUsername)].map((name) => join(accounts, name));
    if (older.some(isLink)) throw new Error("旧会员数据目录不可用");
    if (older.some((path) => existsSync(path))) {
      const { directoryName, accountKey } = resolveUsernameDirectory(options);
      return { schemaVersion: 1, dataId, directoryName, accountKey };
    }
  }
  return { schemaVersion: 1, dataId, directoryName: `member-${dataId}`, accountKey: accountKeyOf(`data-id:${dataId}`) };
}

export function resolveMemberDirectory(
  options: MemberDirectoryOptions,
): { dataId: string; dataDir: string; accountKey: string; directoryName: string } {
  if (!isUuid(options.dataId)) throw new Error("会员数据 ID 无效");
  const dataId = options.dataId.toLowerCase();
  const accounts = accountRootsFolder(options.appDataDir);
  const indexFolder = join(accounts, "by-data-id");
  const requireUsable = (folder: string) => {
    if (samePath(folder, options.authorizationUserDataDir) || isLink(folder)) throw new Error("会员数据目录不可用");
  };
  [businessNamespaceFolder(options.appDataDir), accounts, indexFolder].forEach(requireUsable);

  const indexPath = join(indexFolder, `${dataId}.json`);
  const isIndexed = existsSync(indexPath) || isLink(indexPath);
  const record = isIndexed ? readIndex(indexPath, dataId) : chooseDirectory(options, dataId);

  const dataDir = join(accounts, record.directoryName);
  const ownerPath = join(dataDir, OWNER_RECORD_NAME);
  requireDirectChild(dataDir, accounts, "member data root");
  requireUsable(dataDir);
  if (isIndexed && !(existsSync(accountMarkerPath(dataDir)) && existsSync(ownerPath))) {
    throw new Error("会员数据目录或归属记录缺失，请联系管理员核对");
  }

  ensureAccountMarker(dataDir, record.accountKey);
  createOnce(ownerPath, { schemaVersion: 1, dataId });
  checkOwner(ownerPath, dataId);

  // The index comes last: until it exists, an interrupted first start simply repeats.
  mkdirSync(indexFolder, { recursive: true });
  createOnce(indexPath, record);
  if (JSON.stringify(readIndex(indexPath, dataId)) !== JSON.stringify(record)) {
    throw new Error("会员数据 ID 映射存在冲突，请联系管理员核对");
  }
  return { dataId, dataDir, accountKey: record.accountKey, directoryName: record.directoryName };
}
