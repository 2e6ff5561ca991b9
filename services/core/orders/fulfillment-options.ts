/*
 * Gathers in one answer what is needed to ship an order: what SHEIN allows now, its warehouses and
 * channels, and the notes and past attempts kept locally. The three readings from SHEIN run side
 * by side, and if one fails the whole answer fails. One of them also refreshes the stored order,
 * so the order is looked up a second time before it is presented.
 */
import type { ShippingChannel, ShippingWarehouse } from "../../../contracts/core/order-fulfillment";
import type { OrderReference } from "../../../contracts/core/orders";
import type { Core } from "../core";
import { findStore, storeCommand } from "../stores/credentials";
import { attemptsOf } from "./fulfillment-attempts";
import { readCapability } from "./fulfillment-capability";
import { findOrder, orderId } from "./order-store";
import { orderPresenter } from "./present-order";

/** What the seller keeps of an order's shipping on this computer. */
export interface ShippingNotes {
  /**
   * The text that `orderId` makes of store and order number, so notes are found by the order's own
   * key.
   */
  id: string;
  reviewed?: boolean;
  self_draft?: SelfShippingDraft;
}

export interface SelfShippingDraft {
  carrier: string;
  channel: string;
  tracking: string;
  goods_ids: string[];
}

export const shippingNotesOf = (core: Core) => core.store.collection<ShippingNotes>("shipping-notes");

export async function readFulfillmentOptions(core: Core, reference: Partial<OrderReference>) {
  const order = findOrder(core, reference);
  const store = findStore(core, order.credential_id);
  // `label_packages` is taken out of the capabilities because the answer carries it as a field of
  // its own.
  const [{ label_packages, ...capabilities }, { warehouses }, { channels }] = await Promise.all([
    readCapability(core, store, order.order_no),
    storeCommand<{ warehouses: ShippingWarehouse[] }>(core, store, "query_order_warehouses", { orderNo: order.order_no }),
    storeCommand<{ channels: ShippingChannel[] }>(core, store, "query_order_channels", {}),
  ]);
  // An order without notes counts as not reviewed, and its answer has no `self_draft` at all.
  const notes = shippingNotesOf(core).get(orderId(order));
  // As it has just been read.
  const fresh = findOrder(core, order);
  return {
    order: orderPresenter(core)(fresh),
    capabilities,
    reviewed: notes?.reviewed ?? false,
    ...(notes?.self_draft && { self_draft: notes.self_draft }),
    label_packages,
    warehouses,
    channels,
    region: fresh.recipient_region ?? {},
    history: attemptsOf(core).all()
      .filter((attempt) => attempt.order_no === order.order_no && attempt.credential_id === order.credential_id)
      .map(({ id, action, status, error, result }) => ({ id, action, status, error, result: result ?? null }))
      .toReversed(),
  };
}
