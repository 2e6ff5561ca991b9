// Who a store is: its SHEIN id, its business mode and its site, read from whichever record describes it.
import type { BusinessMode } from "../../contracts/bridge";
import { STORE_SITES } from "../../contracts/core/markets";
import { STORE_UNBOUND_MESSAGE } from "../../contracts/core/stores";
import { BUSINESS_MODE_LABELS } from "../shared/business-mode";

/** The fields that tell a store's identity; records carry some of them, and from outside any value. */
export interface StoreRecord {
  externalStoreId?: unknown;
  supplier_id?: unknown;
  store_id?: unknown;
  supplier_business_mode?: unknown;
  businessMode?: unknown;
  market_code?: unknown;
  localSite?: unknown;
  siteCode?: unknown;
  site_abbr?: unknown;
  main_site?: unknown;
  _siteConflict?: boolean;
}

type MaybeRecord = StoreRecord | null | undefined;

const textOf = (value: unknown) => (value === undefined || value === null ? "" : String(value).trim());

/** The store's id at SHEIN, or "" when the record holds no valid one. */
export function externalStoreId(record: MaybeRecord): string {
  const id = textOf(record?.externalStoreId ?? record?.supplier_id ?? record?.store_id);
  return /^[1-9][0-9]{0,31}$/.test(id) ? id : "";
}

export function storeMode(record: MaybeRecord): BusinessMode | "" {
  const mode = textOf(record?.supplier_business_mode ?? record?.businessMode);
  return Object.hasOwn(BUSINESS_MODE_LABELS, mode) ? (mode as BusinessMode) : "";
}

export const isFullManagedStore = (record: MaybeRecord): boolean => storeMode(record) === "FULL_MANAGED";

/** The one site that all site fields agree on. Only a full-managed store belongs to GLOBAL. */
export function siteIdentity(record: MaybeRecord): { site: string; conflict: boolean } {
  const codes = [record?.market_code, record?.localSite, record?.siteCode, record?.site_abbr, record?.main_site].map((code) =>
    textOf(code).toUpperCase(),
  );
  const known = [...new Set(codes.filter((code) => STORE_SITES.includes(code)))];
  const hasUnsupported = codes.some((code) => /^[A-Z]{2}$/.test(code) && !STORE_SITES.includes(code));
  const isGlobal = isFullManagedStore(record) && codes.includes("GLOBAL");
  const conflict = known.length > 1 || hasUnsupported || (isGlobal && known.length > 0);
  return { site: conflict ? "" : isGlobal ? "GLOBAL" : (known[0] ?? ""), conflict };
}

export const storeSite = (record: MaybeRecord): string => (record?._siteConflict ? "" : siteIdentity(record).site);

/** Kept for the publication history only: such a record is no store of today. */
export function isRetiredStore(record: { auth_status?: unknown; error_message?: unknown } | null | undefined): boolean {
  return ["已停用", "已解绑"].includes(textOf(record?.auth_status)) || textOf(record?.error_message) === STORE_UNBOUND_MESSAGE;
}
