/*
 * Skips work whose sources look the same as after its last success. A hash over their paths, sizes
 * and modification times is kept in a stamp file under dist.
 */
import { createHash } from "node:crypto";
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { inRepository, root } from "./repository.mjs";

/** Does the work only when a source has changed since it last succeeded. Sources are files and folders. */
export async function whenChanged(name, sources, work) {
  const stamp = inRepository("dist", `${name}.stamp`);
  // Taken before the work, so a source that changes meanwhile leads to another run next time.
  const state = fingerprint(sources);
  if (existsSync(stamp) && readFileSync(stamp, "utf8") === state) return;
  // Removed first, so that work that fails leaves no stamp behind.
  rmSync(stamp, { force: true });
  await work();
  mkdirSync(inRepository("dist"), { recursive: true });
  writeFileSync(stamp, state);
}

function fingerprint(paths) {
  const hash = createHash("sha256");
  const add = (path) => {
    const info = statSync(path, { throwIfNoEntry: false });
    if (info?.isDirectory()) for (const name of readdirSync(path).sort()) add(join(path, name));
    else if (!path.endsWith(".pyc")) hash.update(`${path}\0${info?.size}\0${info?.mtimeMs}\n`);
  };
  for (const path of paths) add(resolve(root, path));
  return hash.digest("hex");
}
