/*
 * Makes and renews the local records of bound stores, decides whether one may be used, and sends
 * SHEIN operations on its behalf. Binding writes a record as available; a lost authorization found
 * by storeCommand makes it unavailable, and usableStore then refuses it.
 */
import type { BusinessMode } from "../../../contracts/bridge";
import { type StoreCredential, STORE_UNBOUND_MESSAGE } from "../../../contracts/core/stores";
import type { SheinOperation } from "../../../desktop/gateway/shein-operations";
import { found, refuse } from "../api-error";
import type { Core } from "../core";
import { GatewayError } from "../gateway";
import { newestFirst } from "../paging";
import { recordsOf } from "../records";

/**
 * Its keys also decide which sites get a local record when the account's list is applied.
 */
export const SITE_CURRENCIES: Record<string, string> = {
  US: "USD", GB: "GBP", CA: "CAD", MX: "MXN", FR: "EUR", DE: "EUR", JP: "JPY", NZ: "NZD", GLOBAL: "CNY",
};

/**
 * An unlisted site falls back to USD. authorized_at is left to bindStore.
 */
export function newCredential(id: string, supplierId: string, name: string, site: string, mode: BusinessMode): StoreCredential {
  return {
    id,
    store_name: name,
    supplier_id: supplierId,
    market_code: site,
    site_currency: SITE_CURRENCIES[site] ?? "USD",
    supplier_business_mode: mode,
    auth_status: "已授权",
    available: true,
    error_message: "",
    remark: "",
  };
}

/** A record that only the publication history still needs. */
export const isRetired = (store: StoreCredential) =>
  store.auth_status === "已停用" || store.auth_status === "已解绑" || store.error_message === STORE_UNBOUND_MESSAGE;

/** A store keeps its record, however often it is bound: its orders, purchases and publications hang on it. */
export function bindStore(core: Core, supplierId: string, name: string, site: string, mode: BusinessMode): void {
  const { stores } = recordsOf(core.store);
  const own = newestFirst(stores.all().filter((store) => store.supplier_id === supplierId), (store) => store.authorized_at ?? "");
  // A current record wins over a retired one, even one authorized later.
  const known = own.find((store) => !isRetired(store)) ?? own[0];
  const bound = newCredential(known?.id ?? `store-${supplierId}`, supplierId, name, site, mode);
  // The order matters: known fields come first, then the fresh status and empty error message end
  // any retirement. The remark is put back because newCredential blanks it. A first binding of
  // supplier 123 gets the id store-123.
  stores.put({ ...known, ...bound, remark: known?.remark ?? "", authorized_at: core.now() });
}

/**
 * Finds retired records too; usableStore checks availability.
 */
export const findStore = (core: Core, id: string): StoreCredential =>
  found(recordsOf(core.store).stores.get(id), "店铺不存在或已解绑");

export function usableStore(core: Core, id: string): StoreCredential {
  const store = findStore(core, id);
  return store.available ? store : refuse(409, `店铺「${store.store_name}」未授权或授权已失效，请重新授权后再试`);
}

/** A SHEIN operation for a local store; a lost authorization shows on its record from then on. */
export async function storeCommand<T>(core: Core, store: StoreCredential, operation: SheinOperation, payload: object, requestId?: string): Promise<T> {
  try {
    return await core.gateway.command<T>(store.supplier_id, operation, payload, requestId ? { requestId } : undefined);
  } catch (error) {
    if (error instanceof GatewayError && error.code === "STORE_REAUTHORIZATION_REQUIRED") {
      // A patch touches only these three fields, so changes made to the record during the call
      // survive, and a removed record isn't created again.
      recordsOf(core.store).stores.patch(store.id, { auth_status: "授权失败", available: false, error_message: error.detail });
    }
    throw error;
  }
}
