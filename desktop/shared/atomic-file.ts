import { closeSync, fsyncSync, mkdirSync, openSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { mkdir, open, rename, rm } from "node:fs/promises";
import { basename, dirname, join } from "node:path";

export interface ReplaceOptions {
  /** Name of the temporary file, which lies in the folder of the target. */
  temporaryName?: string;
  /** Fails when the temporary file exists already. */
  exclusive?: boolean;
  mode?: number;
  /** Writes the content through to the disk before the target is replaced. */
  flush?: boolean;
}

const temporaryFor = (path: string, options: ReplaceOptions) =>
  join(dirname(path), options.temporaryName ?? `${basename(path)}.tmp`);

const openFlags = (options: ReplaceOptions) => (options.exclusive ? "wx" : "w");

/** Writes a file so that a reader sees the old or the new content, never a part. Makes missing folders. */
export async function replaceFile(path: string, content: string | Uint8Array, options: ReplaceOptions = {}): Promise<void> {
  const temporary = temporaryFor(path, options);
  await mkdir(dirname(path), { recursive: true });
  const file = await open(temporary, openFlags(options), options.mode);
  try {
    try {
      await file.writeFile(content);
      if (options.flush) await file.sync();
    } finally {
      await file.close();
    }
    await rename(temporary, path);
  } catch (error) {
    await rm(temporary, { force: true }).catch(() => undefined);
    throw error;
  }
}

/** The same for callers that must have written before they return. */
export function replaceFileSync(path: string, content: string | Uint8Array, options: ReplaceOptions = {}): void {
  const temporary = temporaryFor(path, options);
  mkdirSync(dirname(path), { recursive: true });
  const file = openSync(temporary, openFlags(options), options.mode);
  try {
    try {
      writeFileSync(file, content);
      if (options.flush) fsyncSync(file);
    } finally {
      closeSync(file);
    }
    renameSync(temporary, path);
  } catch (error) {
    try {
      rmSync(temporary, { force: true });
    } catch {
      // The first failure is the one that tells the cause.
    }
    throw error;
  }
}
