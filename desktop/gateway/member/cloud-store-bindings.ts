/*
 * Checks lists of stores, with one normalizer for the input and one for the result. Both check the
 * wrapper and the length of the list, then read each row into a fresh object through a row reader
 * that answers null for a row it refuses. A null from either normalizer means that the whole value
 * was refused.
 */
import type { BusinessMode } from "../../../contracts/bridge";
import type { CloudStoreBinding } from "../../../contracts/core/stores";
import { hasExactOwnKeys, isBusinessMode, isListOf, isOneOf, isRecord, matches, SITE_CODE, STORE_ID } from "../../../contracts/checks/contract-values";
import { MARKET_CODES } from "../../../contracts/core/markets";

const BINDING_SITES = [...MARKET_CODES, "JP", "GLOBAL"] as const;

export interface StoreBindingMetadata {
  externalStoreId: string;
  businessMode: BusinessMode;
  siteCode: (typeof BINDING_SITES)[number];
}

function bindingMetadata(row: unknown): StoreBindingMetadata | null {
  if (!isRecord(row) || !hasExactOwnKeys(row, ["externalStoreId", "businessMode", "siteCode"])) return null;
  const { externalStoreId, businessMode, siteCode } = row;
  if (!matches(externalStoreId, STORE_ID) || !isBusinessMode(businessMode) || !isOneOf(siteCode, BINDING_SITES)) return null;
  return { externalStoreId, businessMode, siteCode };
}

/**
 * Extra fields of a row are dropped here, not refused as in bindingMetadata, since just the named
 * ones are copied out.
 */
function storeBinding(row: unknown): CloudStoreBinding | null {
  if (!isRecord(row)) return null;
  const { externalStoreId, displayName, siteCode, status, configured } = row;
  // A missing mode and an explicit null both become null, which is accepted; another value has to
  // pass isBusinessMode.
  const businessMode = row.businessMode ?? null;
  if (!matches(externalStoreId, STORE_ID) || !matches(siteCode, SITE_CODE)) return null;
  if (typeof displayName !== "string" || displayName === "" || displayName.length > 255) return null;
  if (!isOneOf(status, ["active", "disabled"] as const) || typeof configured !== "boolean") return null;
  if (businessMode !== null && !isBusinessMode(businessMode)) return null;
  return { externalStoreId, displayName, siteCode, status, configured, businessMode };
}

/** One bad row refuses the whole list: a shortened list would read as removed stores. */
function everyRow<T>(rows: unknown[], read: (row: unknown) => T | null): T[] | null {
  // Null marks a refusal, so a reader must not return it for a good row.
  const accepted = rows.map(read).filter((row) => row !== null);
  return accepted.length === rows.length ? accepted : null;
}

export function normalizeBindingsInput(value: unknown): { stores: StoreBindingMetadata[] } | null {
  if (!isRecord(value) || !hasExactOwnKeys(value, ["stores"]) || !isListOf(value.stores, 0, 200)) return null;
  const stores = everyRow(value.stores, bindingMetadata);
  // An empty list is truthy and passes as an empty result; null is handed through.
  return stores && { stores };
}

export function normalizeBindingsResult(value: unknown): { stores: CloudStoreBinding[] } | null {
  if (!isRecord(value) || !isListOf(value.stores, 0, 1_000)) return null;
  const stores = everyRow(value.stores, storeBinding);
  // Two rows with the same externalStoreId make the set smaller than the list, which refuses it.
  if (!stores || new Set(stores.map((store) => store.externalStoreId)).size !== stores.length) return null;
  return { stores };
}
