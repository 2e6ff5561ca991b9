/*
 * Picks the first non-empty of store name, supplier id and id.
 */
import type { StoreCredential } from "../../../contracts/core/stores";

export function storeDisplayName(store: Pick<StoreCredential, "store_name" | "supplier_id" | "id">): string {
  return store.store_name || store.supplier_id || store.id;
}
