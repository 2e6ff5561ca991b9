import { beijingText } from "../../shared/beijing-time";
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
  if (looks > 0 && isTooHeavy) return "failed";
  return looks > 1 ? "succeeded" : "pending";
}

export interface SheinStoreOrder extends SampleOrder {
  updated_at: string;
  quote?: { id: string; grams: number };
  placement?: Placement;
  /** Goods whose tracking number SHEIN has taken. */
  tracked: string[];
  refused: string[];
}

export interface SheinOrders {
  of(store: BoundStore): SheinStoreOrder[];
  /** The order, or SHEIN's refusal of an unknown number. */
  known(store: BoundStore, orderNo: unknown): SheinStoreOrder;
  setStatus(order: SheinStoreOrder, status: string): void;
  dispatch(order: SheinStoreOrder, carrier: string, waybill_no: string): void;
}

export function createSheinOrders({ state, now }: ServiceContext): SheinOrders {
  const lists = state.section<Record<string, SheinStoreOrder[]>>("orders", () => ({}));
  const of = (store: BoundStore) =>
    (lists[store.externalStoreId] ??= sampleOrders(store, now()).map((order) => {
      const { collected_at, dispatched_at } = order.record.workspace ?? {};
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
    dispatch(order, carrier, waybill_no) {
      const packages = [{ carrier, waybill_no }];
      Object.assign(order.record, { carrier, waybill_no, packages });
      Object.assign(order.record.workspace ?? {}, { packages, dispatched_at: beijingText(now()) });
      setStatus(order, "7");
    },
  };
}
