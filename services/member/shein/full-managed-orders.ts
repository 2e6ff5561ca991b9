/*
 * Keeps one list of purchase orders per store in the service state, filled with samples on first
 * use, and refuses stores of another business mode.
 */
import type { FullManagedPurchaseOrder } from "../../../contracts/core/full-managed";
import type { ServiceContext } from "../context";
import { refuse } from "../errors";
import type { BoundStore } from "../stores";
import { samplePurchaseOrders } from "./purchase-order-samples";

export interface PurchaseOrders {
  /** Only SHEIN's full-managed stores have purchase orders. */
  of(store: BoundStore): FullManagedPurchaseOrder[];
  known(store: BoundStore, orderNo: unknown): FullManagedPurchaseOrder;
}

export function createPurchaseOrders({ state, now }: ServiceContext): PurchaseOrders {
  const lists = state.section<Record<string, FullManagedPurchaseOrder[]>>("purchase-orders", () => ({}));
  const of = (store: BoundStore) => {
    if (store.businessMode !== "FULL_MANAGED") refuse("STORE_UNAVAILABLE");
    // Samples are made once per store; later calls return the same array, so changes made to its
    // orders persist.
    return (lists[store.externalStoreId] ??= samplePurchaseOrders(store.externalStoreId, now()));
  };
  // Goes through the store check first, so a wrong store and an unknown order number give
  // different errors.
  return { of, known: (store, orderNo) => of(store).find((order) => order.orderNo === orderNo) ?? refuse("SHEIN_UPSTREAM_REJECTED") };
}
