/*
 * Keeps open layout operations in localStorage as JSON, one entry per context key.
 */
import type { ImageLayoutOperation } from "../../../contracts/core/packs";
import type { PendingStore } from "./pending-operations";

const PREFIX = "corvel:image-layout:pending:v1:";

export const pendingStorage: PendingStore = {
  get(key) {
    try {
      return JSON.parse(localStorage.getItem(PREFIX + key) ?? "null") as ImageLayoutOperation | null;
    } catch {
      // Broken JSON counts as no entry.
      return null;
    }
  },
  // Lets a quota error through, since the caller needs it to hold back the request.
  set: (key, operation) => localStorage.setItem(PREFIX + key, JSON.stringify(operation)),
  remove: (key) => localStorage.removeItem(PREFIX + key),
};
