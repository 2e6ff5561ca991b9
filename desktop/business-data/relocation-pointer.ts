import { randomUUID } from "node:crypto";
import { readFileSync, statSync } from "node:fs";
import { basename, dirname, isAbsolute, join, resolve } from "node:path";
import { accountMarkerPath, type AccountMarker } from "./account-marker";
import { replaceFile } from "../shared/atomic-file";
import { isLink } from "../shared/paths";
import { isLowerCaseUuid } from "../../contracts/checks/uuid";

export const OWNER_RECORD_NAME = "member-data-id.v1.json";

/** A path on a local disk that no link can lead elsewhere. */
export function safeLocal(path: unknown): string {
  if (typeof path !== "string" || !isAbsolute(path) || /^(?:\\\\|\/\/)/.test(path)) throw new Error("请选择本机磁盘目录");
  const resolved = resolve(path);
  for (let folder = resolved; ; folder = dirname(folder)) {
    if (isLink(folder)) throw new Error("目录不能经过链接或重解析点");
    if (folder === dirname(folder)) return resolved;
  }
}

const readRecord = (path: string) => JSON.parse(readFileSync(safeLocal(path), "utf8")) as Record<string, unknown> | null;

export function validateOwner(root: string, dataId: string): AccountMarker {
  const folder = safeLocal(root);
  const owner = readRecord(join(folder, OWNER_RECORD_NAME));
  const marker = readRecord(accountMarkerPath(folder));
  const isOwned =
    owner?.["schemaVersion"] === 1 &&
    owner["dataId"] === dataId &&
    marker?.["schemaVersion"] === 1 &&
    marker["state"] === "active" &&
    marker["directoryName"] === basename(folder) &&
    typeof marker["accountKey"] === "string" &&
    /^[0-9a-f]{64}$/.test(marker["accountKey"]);
  if (!isOwned) throw new Error("迁移目录的账号归属校验失败");
  const database = safeLocal(join(folder, "db", "app.sqlite3"));
  if (!statSync(database, { throwIfNoEntry: false })?.isFile()) throw new Error("迁移目录缺少数据库");
  return marker as unknown as AccountMarker;
}

function pointerPath(userDataDir: string, dataId: string): string {
  if (!isLowerCaseUuid(dataId)) throw new Error("账号数据 ID 无效");
  return safeLocal(join(safeLocal(userDataDir), "data-locations", `${dataId}.json`));
}

/** The directory that a member moved the data to, if any. It never falls back to the old one. */
export function resolveRelocatedRoot(userDataDir: string, dataId: string): { root: string; marker: AccountMarker } | undefined {
  const path = pointerPath(userDataDir, dataId);
  if (!statSync(path, { throwIfNoEntry: false })) return undefined;

  let pointer: Record<string, unknown> | null = null;
  try {
    pointer = JSON.parse(readFileSync(path, "utf8")) as Record<string, unknown> | null;
  } catch {
    // Judged with the other invalid forms below.
  }
  const root = pointer?.["activeRoot"];
  if (pointer?.["schemaVersion"] !== 1 || pointer["dataId"] !== dataId || typeof root !== "string") {
    throw new Error("自定义数据目录配置无效；不会自动改用旧目录");
  }
  try {
    return { root, marker: validateOwner(root, dataId) };
  } catch (error) {
    throw new Error("自定义数据磁盘不可用或归属校验失败；请接回原磁盘，软件不会切回旧数据目录", { cause: error });
  }
}

/** Makes a checked copy the member's data directory from the next start on. */
export async function activateRoot(userDataDir: string, dataId: string, source: string, target: string): Promise<void> {
  validateOwner(target, dataId);
  const path = pointerPath(userDataDir, dataId);
  const pointer = { schemaVersion: 1, dataId, activeRoot: target, previousRoot: source, activatedAt: new Date().toISOString() };
  await replaceFile(path, JSON.stringify(pointer), {
    temporaryName: `${basename(path)}.${randomUUID()}.tmp`,
    exclusive: true,
    flush: true,
    mode: 0o600,
  });
}
