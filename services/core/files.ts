/*
 * Reads, writes, removes and measures files under one root folder, which is created on opening.
 * Paths are joined to that root as they come, without any check here, so callers must pass only
 * paths they built themselves.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { basename, dirname, join } from "node:path";
import { drawNamedPicture } from "../shared/pictures/named-picture";

export interface AssetFiles {
  /** Paths are relative to the asset folder and made by the Core alone, never from a request. */
  /** A sample picture is drawn when it is first read. */
  read(path: string): Uint8Array;
  write(path: string, bytes: Uint8Array | string): void;
  remove(path: string): void;
  usage(folder: string): { bytes: number; files: number };
}

export function openAssetFiles(root: string): AssetFiles {
  mkdirSync(root, { recursive: true });

  function write(path: string, bytes: Uint8Array | string): void {
    const target = join(root, path);
    mkdirSync(dirname(target), { recursive: true });
    writeFileSync(target, bytes);
  }

  return {
    read(path) {
      const file = join(root, path);
      if (!existsSync(file)) {
        // Only the file name decides the drawing, not its folder. The result is saved, so later
        // reads take it from disk; if nothing can be drawn, the read below throws.
        const drawing = drawNamedPicture(basename(path));
        if (drawing) write(path, drawing);
      }
      return readFileSync(file);
    },
    write,
    remove(path) {
      // A missing path is no error, and a folder goes with everything in it.
      rmSync(join(root, path), { recursive: true, force: true });
    },
    usage(folder) {
      let bytes = 0;
      let files = 0;
      const top = join(root, folder);
      // Created first, because listing a missing folder would throw; a folder never used counts as
      // 0 bytes and 0 files.
      mkdirSync(top, { recursive: true });
      for (const entry of readdirSync(top, { recursive: true, withFileTypes: true })) {
        if (!entry.isFile()) continue;
        files += 1;
        bytes += statSync(join(entry.parentPath, entry.name)).size;
      }
      return { bytes, files };
    },
  };
}
