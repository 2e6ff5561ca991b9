import { createHash } from "node:crypto";

/** Equal content gives the same text: a preview and its later confirmation are compared by it. */
export const fingerprintOf = (content: unknown): string =>
  createHash("sha256").update(JSON.stringify(content)).digest("hex").slice(0, 32);
