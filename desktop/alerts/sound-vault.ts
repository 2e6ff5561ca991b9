import { createHash, randomUUID } from "node:crypto";
import { createReadStream, lstatSync, mkdirSync, readdirSync, readFileSync, realpathSync } from "node:fs";
import { lstat, open, rm } from "node:fs/promises";
import { basename, join, resolve } from "node:path";
import { HASH } from "../../contracts/checks/contract-values";
import { replaceFileSync } from "../shared/atomic-file";
import { requireMemberFileKey } from "../shared/member-file-key";
import { isLink, samePath } from "../shared/paths";
import { isSoundFormat, MAX_BYTES, MAX_DURATION_MS, type SoundFormat } from "./sound-bytes";

/** A sound of the member's own; the copy in the folder is what is played. */
export interface SoundEntry {
  storedName: string;
  /** Name of the file that the member chose. */
  fileName: string;
  format: SoundFormat;
  durationMs: number;
  size: number;
  sha256: string;
}

export interface SoundSelection {
  version: 1;
  current: SoundEntry | null;
  previous: SoundEntry | null;
}

const OWNED_NAME = /^sound-[0-9a-f-]{36}\.(wav|mp3)$/;
const MAX_MANIFEST_BYTES = 16_000;

export const sha256 = (bytes: Buffer): string => createHash("sha256").update(bytes).digest("hex");

/** One byte more than a sound may have is read, so that a file that grew meanwhile is noticed. */
export async function readSound(path: string): Promise<Buffer> {
  const chunks: Buffer[] = [];
  for await (const chunk of createReadStream(path, { end: MAX_BYTES })) chunks.push(chunk as Buffer);
  return Buffer.concat(chunks);
}

/** The member's folder of alert sounds. A link in its place is never followed. */
export function createSoundVault(userDataDir: string, accountId: string) {
  const key = requireMemberFileKey(accountId);
  const parent = join(resolve(userDataDir), "order-sounds");
  const folder = join(parent, key);
  const manifest = join(folder, "selection.json");

  const refuseLinks = () => {
    if (isLink(parent) || isLink(folder)) throw new Error("账号提示音目录不可用");
  };

  function verify(): void {
    refuseLinks();
    if (!samePath(realpathSync(folder), join(realpathSync(userDataDir), "order-sounds", key))) throw new Error("账号提示音目录不可用");
  }

  return {
    /** Without a sound whenever anything is wrong with the record: the alert then speaks. */
    load(): SoundSelection {
      try {
        verify();
        const file = lstatSync(manifest);
        if (!file.isFile() || file.size > MAX_MANIFEST_BYTES) throw new Error("Not a selection");
        const saved = JSON.parse(readFileSync(manifest, "utf8")) as Partial<SoundSelection>;
        if (saved.version === 1) return { version: 1, current: validEntry(saved.current), previous: validEntry(saved.previous) };
      } catch {
        // Told above.
      }
      return { version: 1, current: null, previous: null };
    },
    ensure(): void {
      refuseLinks();
      mkdirSync(folder, { recursive: true });
      verify();
    },
    save(selection: SoundSelection): void {
      const temporaryName = `.selection-${randomUUID()}.tmp`;
      replaceFileSync(manifest, JSON.stringify(selection), { temporaryName, exclusive: true, mode: 0o600 });
    },
    pathOf: (storedName: string) => join(folder, storedName),
    /** Returns the name of the new copy. */
    async store(bytes: Buffer, format: SoundFormat): Promise<string> {
      const storedName = `sound-${randomUUID()}.${format}`;
      const file = await open(join(folder, storedName), "wx", 0o600);
      try {
        await file.writeFile(bytes);
      } finally {
        await file.close();
      }
      return storedName;
    },
    /** Path of a copy that is still what was chosen. */
    async verifiedCopy({ storedName, size, sha256: expected }: SoundEntry): Promise<string> {
      verify();
      const path = join(folder, storedName);
      const found = await lstat(path).catch(() => undefined);
      if (!found?.isFile() || found.size !== size) throw new Error("保存的提示音不可用");
      if (sha256(await readSound(path)) !== expected) throw new Error("保存的提示音已发生变化");
      return path;
    },
    /** Deletes the copies that the selection does not name. */
    async clean({ current, previous }: SoundSelection): Promise<void> {
      verify();
      const kept = [current?.storedName, previous?.storedName];
      const unused = readdirSync(folder).filter((name) => OWNED_NAME.test(name) && !kept.includes(name));
      await Promise.allSettled(unused.map((name) => rm(join(folder, name), { force: true })));
    },
  };
}

function validEntry(value: Partial<SoundEntry> | null | undefined): SoundEntry | null {
  const { storedName = "", fileName, format, durationMs = 0, size = 0, sha256: hash = "" } = value ?? {};
  const isValid =
    isSoundFormat(format) &&
    OWNED_NAME.test(storedName) &&
    storedName.endsWith(`.${format}`) &&
    typeof fileName === "string" &&
    fileName === basename(fileName) &&
    HASH.test(hash) &&
    Number.isInteger(size) && size >= 1 && size <= MAX_BYTES &&
    durationMs > 0 && durationMs <= MAX_DURATION_MS;
  return isValid ? { storedName, fileName, format, durationMs, size, sha256: hash } : null;
}
