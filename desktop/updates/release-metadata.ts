/*
 * Decides whether release data describes an installer for this application and whether a file on
 * disk is that installer. One reader checks the untyped data and splits it into a summary for
 * display and the installer's details; validation and file verification both go through it.
 * Failures found here are thrown as errors whose message can be shown as it stands.
 */
import { createHash } from "node:crypto";
import { createReadStream } from "node:fs";
import { lstat } from "node:fs/promises";
import { pipeline } from "node:stream/promises";

const APP_ID = "com.quenta.fernlow";
/**
 * Three numbers of at most six digits without leading zeros: 2.1.275 passes, while 02.1.275,
 * v2.1.275 and 2.1.275-beta do not.
 */
const STABLE_VERSION = /^(?:0|[1-9]\d{0,5})(?:\.(?:0|[1-9]\d{0,5})){2}$/;
const MAX_INSTALLER_BYTES = 2 ** 31;
const MAX_NOTES_LENGTH = 20_000;
const SHA512_BYTES = 64;
const DAMAGED_INSTALLER = "安装包完整性校验失败，请重新下载。";

/** Carries a finished sentence for the member. */
export class UpdateError extends Error {
  readonly code = "INVALID_WORKBENCH_UPDATE";

  constructor(message = "更新信息不完整，请稍后重新检查。") {
    super(message);
  }
}

export interface ReleaseSummary {
  version: string;
  size: number;
  releaseNotes: string;
  releaseDate: string;
}

interface Installer {
  url: string;
  size: number;
  sha512: string;
}

/**
 * Anything that is not an object becomes an empty record, so later field reads give undefined and
 * fail the checks instead of throwing a TypeError.
 */
const asRecord = (value: unknown): Record<string, unknown> =>
  typeof value === "object" && value !== null ? (value as Record<string, unknown>) : {};

function isSha512(value: unknown): value is string {
  if (typeof value !== "string") return false;
  // Node's base64 decoder skips stray characters and missing padding. Encoding the 64 bytes again
  // and comparing rejects a text that merely decodes to the right length.
  const digest = Buffer.from(value, "base64");
  return digest.length === SHA512_BYTES && digest.toString("base64") === value;
}

function readRelease(value: unknown): { summary: ReleaseSummary; installer: Installer } {
  const release = asRecord(value);
  const { version, releaseNotes, releaseDate, files } = release;
  // Identity is checked before completeness, so a release for another system gets the message
  // about a mismatch, not the one about missing data.
  const isOurs = release["appId"] === APP_ID && release["platform"] === "win32" && release["arch"] === "x64";
  if (!isOurs || typeof version !== "string" || !STABLE_VERSION.test(version)) {
    throw new UpdateError("更新包与当前软件不匹配，请联系管理员核对发布版本。");
  }
  if (!Array.isArray(files) || files.length !== 1) throw new UpdateError();
  const { url, size, sha512 } = asRecord(files[0]);
  // The address must be built from the version itself, so the two cannot disagree. The outer
  // `path` and `sha512` may be absent but must otherwise repeat the file's values; `packages` may
  // also be null.
  const isComplete =
    url === `${version}/QUENTA-workbench-Setup-${version}.exe` &&
    Number.isInteger(size) &&
    Number(size) >= 1 &&
    Number(size) <= MAX_INSTALLER_BYTES &&
    isSha512(sha512) &&
    (release["path"] === undefined || release["path"] === url) &&
    (release["sha512"] === undefined || release["sha512"] === sha512) &&
    (release["packages"] ?? undefined) === undefined &&
    release["stagingPercentage"] === undefined &&
    typeof releaseNotes === "string" &&
    releaseNotes.length <= MAX_NOTES_LENGTH &&
    typeof releaseDate === "string" &&
    Number.isFinite(Date.parse(releaseDate));
  if (!isComplete) throw new UpdateError();
  return {
    summary: { version, size: Number(size), releaseNotes, releaseDate },
    installer: { url, size: Number(size), sha512 },
  };
}

export const validateRelease = (release: unknown): ReleaseSummary => readRelease(release).summary;

export function isNewerVersion(version: string, than: string): boolean {
  const current = than.split(".").map(Number);
  const difference = version.split(".").map((part, index) => Number(part) - (current[index] ?? 0));
  // The first part that differs decides. For 2.1.10 against 2.1.9 the differences are 0, 0, 1, so
  // it is newer; for 2.0.99 they are 0, -1, 90, so it is not. Equal versions give 0 and count as
  // not newer.
  return (difference.find((value) => value !== 0) ?? 0) > 0;
}

/** Nothing is ever installed that is not, byte for byte, what the release announces. */
export async function verifyInstaller(path: string | undefined, release: unknown): Promise<void> {
  const { installer } = readRelease(release);
  if (!path || !/\.exe$/i.test(path)) throw new UpdateError("安装包不存在，请重新下载。");
  // `lstat` does not follow links, so a symbolic link is refused as not being a file. The size is
  // compared first, which spares hashing a file of the wrong length.
  const status = await lstat(path);
  if (!status.isFile() || status.size !== installer.size) throw new UpdateError(DAMAGED_INSTALLER);
  const hash = createHash("sha512");
  // Streamed, because an installer may be as large as 2 GiB and need not fit in memory.
  await pipeline(createReadStream(path), hash);
  if (hash.digest("base64") !== installer.sha512) throw new UpdateError(DAMAGED_INSTALLER);
}
