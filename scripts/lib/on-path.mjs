import { delimiter, join } from "node:path";

/** Where programs of these names would lie in the folders of the search path. */
export function onPath(...names) {
  const suffix = process.platform === "win32" ? ".exe" : "";
  const folders = (process.env.PATH ?? "").split(delimiter).filter(Boolean);
  return names.flatMap((name) => folders.map((folder) => join(folder, name + suffix)));
}
