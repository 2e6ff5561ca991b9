/*
 * Holds the orders of each store and the changes that other operations make to them. `of` fills a
 * store's list from samples on first use and returns the same objects afterwards, so edits stay
 * visible to later readers. Status and parcel changes go through the methods here, which also move
 * `updated_at`, the time that order queries filter by.
 */
import { beijingText } from "../../shared/beijing-time";
import type { OrderPackage } from "../../../contracts/core/orders";
import { ORDER_STATUS_LABELS, type SampleOrder, sampleOrders } from "../../shared/sample-orders";
import type { ServiceContext } from "../context";
import { refuse } from "../errors";
import type { BoundStore } from "../stores";

export interface Placement {
  placeRequestId: string;
  deliveryNo: string;
  waybillNo: string;
  looks: number;
  isTooHeavy: boolean;
}

/** The carrier's word comes later than the placement. */
export function placementState({ looks, isTooHeavy }: Placement): "pending" | "failed" | "succeeded" {
  // A parcel that is too heavy is pending at 0 looks and failed from 1 on. Any other is pending at
  // 0 and 1 and succeeded from 2.
  if (looks > 0 && isTooHeavy) return "failed";
  return looks > 1 ? "succeeded" : "pending";
}

export interface SheinStoreOrder extends SampleOrder {
  updated_at: string;
  quote?: { id: string; grams: number };
  placement?: Placement;
  /** Goods whose tracking number SHEIN has taken, with their parcels. */
  tracked: ({ goodsId: string } & OrderPackage)[];
  refused: string[];
}

export interface SheinOrders {
  of(store: BoundStore): SheinStoreOrder[];
  /** The order, or SHEIN's refusal of an unknown number. */
  known(store: BoundStore, orderNo: unknown): SheinStoreOrder;
  setStatus(order: SheinStoreOrder, status: string): void;
  /** The parcels of which SHEIN knows the numbers. */
  setPackages(order: SheinStoreOrder, packages: OrderPackage[]): void;
  dispatch(order: SheinStoreOrder): void;
}

export function createSheinOrders({ state, now }: ServiceContext): SheinOrders {
  const lists = state.section<Record<string, SheinStoreOrder[]>>("orders", () => ({}));
  const of = (store: BoundStore) =>
    (lists[store.externalStoreId] ??= sampleOrders(store, now()).map((order) => {
      const { collected_at, dispatched_at } = order.record.workspace ?? {};
      // Uses `||`, so that an empty time falls through to the next one as a missing one does.
      return { ...order, updated_at: collected_at || dispatched_at || order.record.order_create_time || "", tracked: [], refused: [] };
    }));

  function setStatus(order: SheinStoreOrder, status: string) {
    Object.assign(order.record, { status_code: status, status_label: ORDER_STATUS_LABELS[status] });
    order.updated_at = beijingText(now());
  }

  return {
    of,
    known: (store, orderNo) => of(store).find((order) => order.record.order_no === orderNo) ?? refuse("SHEIN_UPSTREAM_REJECTED"),
    setStatus,
    setPackages(order, packages) {
      // The first parcel's fields are also copied onto the record itself. An empty list copies
      // none, so the earlier values stay there.
      Object.assign(order.record, packages[0], { packages });
      if (order.record.workspace) order.record.workspace.packages = packages;
      order.updated_at = beijingText(now());
    },
    dispatch(order) {
      if (order.record.workspace) order.record.workspace.dispatched_at = beijingText(now());
      // Status 7 marks the order as shipped; `setStatus` also renews the label and `updated_at`.
      setStatus(order, "7");
    },
  };
}
