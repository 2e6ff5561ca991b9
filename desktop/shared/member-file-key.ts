import { createHash } from "node:crypto";
import { isUuid } from "../../contracts/checks/uuid";

/** Names the files of one member in the user-data folder without showing the data id. */
export const memberFileKey = (dataId: string): string =>
  createHash("sha256").update(dataId.toLowerCase()).digest("hex").slice(0, 24);

/** The same for whoever is signed in. Throws while nobody with a data id is. */
export function requireMemberFileKey(dataId: unknown): string {
  if (!isUuid(dataId)) throw new TypeError("Member data identity unavailable");
  return memberFileKey(dataId);
}
