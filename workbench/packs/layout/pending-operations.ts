// Layout operations whose outcome is not known yet: in memory, and in a store that survives a reload.
import type { ImageLayoutOperation } from "../../../contracts/core/packs";
import { coreScopeKey } from "../slots";
import { contextKey, type ImageDragContext } from "./drag-context";

export interface PendingStore {
  get(key: string): ImageLayoutOperation | null;
  /** May fail, for instance when the storage is full. */
  set(key: string, operation: ImageLayoutOperation): void;
  remove(key: string): void;
}

export interface PendingOperation {
  context: ImageDragContext;
  body: ImageLayoutOperation;
}

export function createPendingOperations(store: PendingStore | undefined) {
  const operations = new Map<string, PendingOperation>();

  function stored(context: ImageDragContext): ImageLayoutOperation | null {
    try {
      const body = store?.get(contextKey(context));
      const usable =
        body?.request_id &&
        (body.action === "swap" || body.action === "replace") &&
        typeof body.scope_key === "string" &&
        coreScopeKey(body.scope_key) === coreScopeKey(context.scopeKey);
      return usable ? body : null;
    } catch {
      return null; // A store that cannot be read holds nothing.
    }
  }

  return {
    get: (key: string) => operations.get(key),
    /** False when only this page's memory holds the operation. */
    keep(operation: PendingOperation): boolean {
      const key = contextKey(operation.context);
      operations.set(key, operation);
      try {
        store?.set(key, operation.body);
        return true;
      } catch {
        return false;
      }
    },
    forget(key: string): void {
      operations.delete(key);
      try {
        store?.remove(key);
      } catch {
        // The Core recognises the request id should the entry come back.
      }
    },
    /** Takes up what an earlier visit of this context left behind. */
    recall(context: ImageDragContext): void {
      const key = contextKey(context);
      const body = operations.has(key) ? null : stored(context);
      if (body) operations.set(key, { context: { ...context }, body });
    },
  };
}
