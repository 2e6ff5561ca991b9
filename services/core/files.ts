import { mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";

export interface AssetFiles {
  /** Paths are relative to the asset folder and made by the Core alone, never from a request. */
  read(path: string): Uint8Array;
  write(path: string, bytes: Uint8Array | string): void;
  remove(path: string): void;
  usage(folder: string): { bytes: number; files: number };
}

export function openAssetFiles(root: string): AssetFiles {
  mkdirSync(root, { recursive: true });
  return {
    read: (path) => readFileSync(join(root, path)),
    write(path, bytes) {
      const target = join(root, path);
      mkdirSync(dirname(target), { recursive: true });
      // A new file instead of new content: whoever still reads or links the old one keeps it whole.
      rmSync(target, { force: true });
      writeFileSync(target, bytes);
    },
    remove(path) {
      rmSync(join(root, path), { recursive: true, force: true });
    },
    usage(folder) {
      let bytes = 0;
      let files = 0;
      const top = join(root, folder);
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
