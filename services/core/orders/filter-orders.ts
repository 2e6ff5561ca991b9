/*
 * Turns the query of a list request into filters and applies them to orders already held in
 * memory. A parameter that is absent reads as empty text, and an empty filter lets an order pass,
 * so a request without parameters returns the full list. Filtering makes a new array, so the
 * sorting leaves the caller's own untouched.
 */
import { searchText } from "../../../contracts/checks/search-text";
import type { OrderFilters } from "../../../contracts/core/orders";
import { isAbnormal, type StoredOrder } from "./order-store";

const TIMES: Record<OrderFilters["time_type"], (order: StoredOrder) => string> = {
  created: (order) => order.order_create_time ?? "",
  paid: (order) => order.payment_time ?? "",
  deadline: (order) => order.request_delivery_time ?? "",
  updated: (order) => order.updated_at,
};

export function readOrderFilters(query: URLSearchParams): OrderFilters {
  const text = (name: string) => query.get(name) ?? "";
  return {
    credential_id: text("credential_id"),
    market: text("market"),
    status: text("status"),
    keyword: text("keyword"),
    note_status: text("note_status") as OrderFilters["note_status"],
    purchase_status: text("purchase_status") as OrderFilters["purchase_status"],
    after_sale: text("after_sale") as OrderFilters["after_sale"],
    time_type: (text("time_type") || "created") as OrderFilters["time_type"],
    start_date: text("start_date"),
    end_date: text("end_date"),
  };
}

/** The latest payment first. */
export function filterOrders(orders: StoredOrder[], filters: OrderFilters): StoredOrder[] {
  const { credential_id, market, status, note_status, purchase_status, after_sale, start_date, end_date } = filters;
  const keyword = searchText(filters.keyword);
  // The query's text is cast without a check, so an unknown time type ends up here and counts as
  // "created".
  const timeOf = TIMES[filters.time_type] ?? TIMES.created;
  // An unset filter passes; `yes` asks for a true value and any other text for a false one. With
  // wanted "marked" and no note, true === false drops the order.
  const holds = (wanted: string, yes: string, value: boolean) => !wanted || (wanted === yes) === value;
  return orders
    .filter((order) => {
      // An order without the chosen time gives "", which fails a start date by itself. It would
      // pass as earlier than any end date, hence the extra test there.
      const day = timeOf(order).slice(0, 10);
      return (
        (!credential_id || order.credential_id === credential_id) &&
        (!market || order.market_code === market) &&
        (!status || (status === "__abnormal__" ? isAbnormal(order) : order.status_code === status)) &&
        (!keyword || textOf(order).includes(keyword)) &&
        holds(note_status, "marked", Boolean(order.note)) &&
        holds(purchase_status, "recorded", order.entries.length > 0) &&
        holds(after_sale, "yes", order.status_code === "6") &&
        (!start_date || day >= start_date) &&
        (!end_date || (day !== "" && day <= end_date))
      );
    })
    .sort((a, b) => (b.payment_time ?? "").localeCompare(a.payment_time ?? "") || a.id.localeCompare(b.id));
}

/**
 * Lines can be found by number too: the second line of order A is searchable as "A_2".
 */
function textOf({ order_no, waybill_no, items = [], entries, packages = [] }: StoredOrder): string {
  return searchText(
    order_no, waybill_no,
    ...items.flatMap((item, line) => [`${order_no}_${line + 1}`, item.display_title, item.seller_sku, item.sku_code, item.spu_name, item.skc, item.goods_id]),
    ...entries.flatMap((entry) => [entry.purchase_no, entry.tracking_no]),
    ...packages.map((entry) => entry.waybill_no),
  );
}
