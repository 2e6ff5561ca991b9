/*
 * Holds the rules that order views share for identifying, naming, counting and filtering orders.
 * The table of states ties each filter value to the status codes it covers and to a tone, and
 * statusTone looks codes up in that same table. The other helpers are pure functions over a
 * record, a summary or a set of filters.
 */
import type { OrderFilters, OrderRecord, OrderReference, OrderSummary } from "../../../contracts/core/orders";
import { someNames } from "../../shared/some-names";

/**
 * Cuts a full record down to the pair, so that nothing else of it travels in a request.
 */
export const reference = ({ credential_id, order_no }: OrderReference): OrderReference => ({ credential_id, order_no });

/** Order numbers repeat across stores, so selections and list keys use the pair. */
export const keyOf = ({ credential_id, order_no }: OrderReference): string => JSON.stringify([credential_id, order_no]);

/** What a question about orders acts on, by name. */
export const subjectOf = (orders: readonly OrderRecord[]): string =>
  someNames(orders.map(({ store_name, order_no }) => `${store_name || "—"} · ${order_no}`));

export type StatusTone = "warning" | "normal" | "alert";

interface OrderState {
  label: string;
  /** What the status filter sends. */
  value: string;
  /**
   * Differs from the filter value for the abnormal orders, where one value stands for the codes 8
   * and 9.
   */
  codes: readonly string[];
  tone?: StatusTone;
}

export const orderStates: readonly OrderState[] = [
  { label: "全部", value: "", codes: [] },
  { label: "待处理", value: "1", codes: ["1"], tone: "warning" },
  { label: "待打单发货", value: "2", codes: ["2"], tone: "warning" },
  { label: "待 SHEIN 发货", value: "3", codes: ["3"], tone: "warning" },
  { label: "待揽收", value: "7", codes: ["7"], tone: "normal" },
  { label: "已发货", value: "4", codes: ["4"], tone: "normal" },
  { label: "已签收", value: "5", codes: ["5"], tone: "normal" },
  { label: "平台售后", value: "6", codes: ["6"], tone: "alert" },
  { label: "异常订单", value: "__abnormal__", codes: ["8", "9"], tone: "alert" },
];

export function statusTone(code: string): StatusTone | undefined {
  // Looks at the codes, not the filter value: "9" gives "alert", while "__abnormal__" or an
  // unknown code gives undefined, and the caller has to choose a fallback.
  return orderStates.find(({ codes }) => codes.includes(code))?.tone;
}

/** A dash before the first answer. */
export function countOf(summary: OrderSummary | undefined, ...codes: string[]): number | "—" {
  if (!summary) return "—";
  // A code without a count adds 0: with counts of { "8": 2 }, asking for "8" and "9" gives 2.
  return codes.reduce((sum, code) => sum + (summary.counts[code] ?? 0), 0);
}

export function emptyFilters(): OrderFilters {
  // A new object on each call, so one view's changes cannot reach another's filters.
  return {
    credential_id: "",
    market: "",
    status: "",
    keyword: "",
    note_status: "",
    purchase_status: "",
    after_sale: "",
    time_type: "created",
    start_date: "",
    end_date: "",
  };
}

export function sameFilters(one: OrderFilters, other: OrderFilters): boolean {
  // Compares by value over the names in the first set, so a fresh copy with equal fields counts as
  // the same.
  return (Object.keys(one) as (keyof OrderFilters)[]).every((name) => one[name] === other[name]);
}

export const marketOf = (order: OrderRecord): string => order.market_code || order.sales_site || "—";

export const createdAt = (order: OrderRecord): string | undefined => order.order_create_time || order.order_time;
