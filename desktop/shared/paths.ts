import { lstatSync } from "node:fs";
import { dirname, resolve } from "node:path";

/** Letter case never makes two folders here: the same data must not be opened twice under two spellings. */
export const samePath = (a: string, b: string): boolean => resolve(a).toLowerCase() === resolve(b).toLowerCase();

export const isDirectChild = (path: string, folder: string): boolean => samePath(dirname(resolve(path)), folder);

/** Symbolic links, and junctions on Windows. */
export const isLink = (path: string): boolean => lstatSync(path, { throwIfNoEntry: false })?.isSymbolicLink() ?? false;
