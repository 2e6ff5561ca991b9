import { createHash } from "node:crypto";

/** Names the files of one member in the user-data folder without showing the data id. */
export const memberFileKey = (dataId: string): string =>
  createHash("sha256").update(dataId.toLowerCase()).digest("hex").slice(0, 24);
