import { join } from "node:path";

/** A file that ships in `account` beside the built host, which is one script. */
export const shippedFile = (...names: string[]): string => join(import.meta.dirname, "account", ...names);
