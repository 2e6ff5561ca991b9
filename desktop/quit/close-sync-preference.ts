import { randomUUID } from "node:crypto";
import { readFileSync } from "node:fs";
import { join } from "node:path";
import type { CloseSyncMode } from "../../contracts/bridge";
import { replaceFile } from "../shared/atomic-file";
import { requireMemberFileKey } from "../shared/member-file-key";

/** The member's file in the user-data folder. Throws while nobody with a data id is signed in. */
export const preferenceFileForDataId = (directory: string, dataId: unknown): string =>
  join(directory, `cloud-close-sync-${requireMemberFileKey(dataId)}.json`);

/** Anything but a readable "always" means that the member is asked. */
export function readCloseSyncPreference(file: string): CloseSyncMode {
  try {
    const { version, mode } = JSON.parse(readFileSync(file, "utf8")) as { version?: unknown; mode?: unknown };
    return version === 1 && mode === "always" ? "always" : "ask";
  } catch {
    return "ask";
  }
}

export async function writeCloseSyncPreference(file: string, mode: unknown): Promise<CloseSyncMode> {
  if (mode !== "ask" && mode !== "always") throw new TypeError("Invalid close-sync preference");
  const temporaryName = `.cloud-close-${randomUUID()}.tmp`;
  await replaceFile(file, `${JSON.stringify({ version: 1, mode })}\n`, { temporaryName, exclusive: true, mode: 0o600 });
  return mode;
}
