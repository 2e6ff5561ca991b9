/*
 * Checks the request to unbind a store and the answer to it. Input is trimmed before its rules
 * apply, while the answer must match exactly; either gives a frozen object or null.
 */
import type { SheinStoreUnbindResult } from "../../../contracts/bridge";
import { hasOnlyOwnKeys, isRecord, matches, STORE_ID } from "../../../contracts/checks/contract-values";

export interface SheinStoreUnbind {
  readonly storeId: string;
  readonly reason: string;
}

export function normalizeSheinStoreUnbind(value: unknown): SheinStoreUnbind | null {
  if (!isRecord(value) || !hasOnlyOwnKeys(value, ["storeId", "reason"])) return null;
  // A missing key gives undefined and is refused here, before trim is called on it.
  if (typeof value.storeId !== "string" || typeof value.reason !== "string") return null;
  const storeId = value.storeId.trim();
  const reason = value.reason.trim();
  // The 500 characters are counted after trimming.
  if (!STORE_ID.test(storeId) || reason === "" || reason.length > 500) return null;
  return Object.freeze({ storeId, reason });
}

export function normalizeSheinStoreUnbindResult(value: unknown): Readonly<SheinStoreUnbindResult> | null {
  if (!isRecord(value) || !hasOnlyOwnKeys(value, ["externalStoreId", "bindingStatus"])) return null;
  const { externalStoreId, bindingStatus } = value;
  if (!matches(externalStoreId, STORE_ID) || bindingStatus !== "unbound") return null;
  return Object.freeze({ externalStoreId, bindingStatus });
}
