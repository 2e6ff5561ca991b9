import type { OrderRecord, OrderReference, PurchaseEntry } from "../../../contracts/core/orders";
import { found } from "../api-error";
import type { Core } from "../core";

/** An order as SHEIN last told it, with what the seller keeps beside it. */
export interface StoredOrder extends Omit<OrderRecord, "purchases"> {
  id: string;
  /** SHEIN's last change, Beijing time. */
  updated_at: string;
  entries: PurchaseEntry[];
  purchases_version: number;
}

export const ordersOf = (core: Core) => core.store.collection<StoredOrder>("orders");

export const orderId = ({ credential_id, order_no }: OrderReference) => JSON.stringify([credential_id, order_no]);

/** Cancelled, or held by SHEIN for another reason: nothing of it may be shipped. */
export const isAbnormal = ({ status_code }: StoredOrder): boolean => status_code === "8" || status_code === "9";

export const findOrder = (core: Core, reference: Partial<OrderReference>): StoredOrder =>
  found(ordersOf(core).get(orderId({ credential_id: reference.credential_id ?? "", order_no: reference.order_no ?? "" })), "订单不存在，请重新同步订单");

/** SHEIN's record replaces the old one; notes and purchases are the seller's and stay. */
export function storeOrder(core: Core, credentialId: string, record: Omit<OrderRecord, "credential_id">, updated_at: string): StoredOrder {
  const reference = { credential_id: credentialId, order_no: record.order_no };
  const id = orderId(reference);
  const known = ordersOf(core).get(id);
  const { entries, purchases_version, note, note_version, note_updated_at } = known ?? { entries: [], purchases_version: 0 };
  return ordersOf(core).put({
    ...record, ...reference, id, updated_at, synced_at: core.now(), entries, purchases_version,
    ...(note !== undefined && { note, note_version }), ...(note_updated_at && { note_updated_at }),
  });
}
