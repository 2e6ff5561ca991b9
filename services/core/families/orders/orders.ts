/*
 * Serves the seller's order pages: listing, counts by status, one order in detail, notes,
 * purchases, CSV export and fetching from stores. List, detail and export pass records through
 * orderPresenter before they leave. Notes and purchases each carry their own version number; a
 * save must name the version the page saw, or it is refused with 409 and nothing is written.
 * Syncing runs the chosen stores side by side and answers after about 50 seconds even when some
 * are still reading; those carry on in the background.
 */
import { setTimeout } from "node:timers/promises";
import type { OrderFilters, OrderPackage, OrderRecord, OrderReference, PurchaseEntry } from "../../../../contracts/core/orders";
import type { StoreCredential } from "../../../../contracts/core/stores";
import { purchaseFault } from "../../../../contracts/checks/purchase-fault";
import { beijingInstant } from "../../../shared/beijing-time";
import { ApiError, FieldError, refuse } from "../../api-error";
import type { Core, Family } from "../../core";
import { csvName, csvText } from "../../formats/csv";
import { filterOrders, readOrderFilters } from "../../orders/filter-orders";
import { findOrder, ordersOf } from "../../orders/order-store";
import { orderPresenter } from "../../orders/present-order";
import { syncOrders } from "../../orders/sync-orders";
import { pageOf } from "../../paging";
import type { CoreRequest } from "../../router";
import { seedOrders } from "../../samples/seed-orders";
import { findStore } from "../../stores/credentials";

const BASE = "/api/shein/orders";
const DAY = 86_400_000;
const LONGEST_RANGE_DAYS = 31;
/** The page gives up after a minute. */
const ANSWER_MS = 50_000;
const LONGEST_NOTE = 2000;
const STATUSES = ["1", "2", "3", "4", "5", "6", "7", "8", "9"];

interface NoteOrder {
  orders: (OrderReference & { note_version: number })[];
  mode: "replace" | "append";
  note: string;
}

interface SyncOrder {
  store_credential_ids: string[];
  start_time: string;
  end_time: string;
}

/** Consumer orders, with the notes and purchases that the seller keeps beside them. */
export function ordersFamily(core: Core): Family {
  const orders = ordersOf(core);

  function list({ query }: CoreRequest) {
    const all = filterOrders(orders.all(), readOrderFilters(query));
    // Orders that leave a status while the page shows its last sheet must not leave it empty.
    const size = Number(query.get("page_size")) || 20;
    // With 41 orders and 20 to a sheet the last sheet is 3, so a request for page 7 is served page
    // 3. Without orders the last sheet is still 1.
    const last = Math.max(1, Math.ceil(all.length / size));
    const served = new URLSearchParams({ page: String(Math.min(Number(query.get("page")) || 1, last)), page_size: String(size) });
    const page = pageOf(all, served);
    return { ...page, items: page.items.map(orderPresenter(core)) };
  }

  function summary({ query }: CoreRequest) {
    // The chosen status is blanked so that it does not narrow the counts. The other filters still
    // apply, and total also includes orders whose code is not in STATUSES.
    const all = filterOrders(orders.all(), { ...readOrderFilters(query), status: "" });
    const countOf = (status: string) => all.filter((order) => order.status_code === status).length;
    return { total: all.length, counts: Object.fromEntries(STATUSES.map((status) => [status, countOf(status)])) };
  }

  function saveNotes(request: CoreRequest) {
    const { orders: references = [], mode, note = "" } = request.json<NoteOrder>();
    const found = references.map((reference) => ({ order: findOrder(core, reference), seen: reference.note_version }));
    // An order without a note version counts as version 0. One stale order refuses the whole
    // selection, because nothing is stored before the checks are through.
    const changed = found.find(({ order, seen }) => (order.note_version ?? 0) !== seen);
    if (changed) refuse(409, `订单 ${changed.order.order_no} 的备注已在别处修改，请核对后重试；所选订单均未修改`);
    // The line break between old and new note counts towards the limit: 1500 characters plus 500
    // appended make 2001 and are refused. An order without a note gets the new text without a
    // leading break.
    const noted = found.map(({ order, seen }) => ({
      ...order, note: mode === "append" && order.note ? `${order.note}\n${note}` : note, note_version: seen + 1, note_updated_at: core.now(),
    }));
    if (note.length > LONGEST_NOTE) refuse(422, `备注最多 ${LONGEST_NOTE} 个字符`);
    const full = noted.find((order) => order.note.length > LONGEST_NOTE);
    if (full) refuse(422, `订单 ${full.order_no} 的备注追加后超过 ${LONGEST_NOTE} 个字符，请缩短内容；所选订单均未修改`);
    core.store.transaction(() => noted.forEach((order) => orders.put(order)));
    return { updated: found.length };
  }

  function savePurchases(request: CoreRequest) {
    const { version, entries = [], ...reference } = request.json<OrderReference & { version: number; entries: PurchaseEntry[] }>();
    const order = findOrder(core, reference);
    if (order.purchases_version !== version) refuse(409, "采购记录已在别处修改，请核对后重试");
    // Trimming comes first, so purchaseFault judges the values that will be stored. The entries
    // sent replace the whole list, so one that is left out is gone.
    const trimmed = entries.map((entry) =>
      Object.fromEntries(Object.entries(entry).map(([name, value]) => [name, typeof value === "string" ? value.trim() : value])));
    const fault = purchaseFault(trimmed, order.entries);
    if (fault) throw new FieldError(fault);
    orders.put({ ...order, entries: trimmed, purchases_version: version + 1 });
  }

  function exportCsv(request: CoreRequest) {
    const { filters, selected = [] } = request.json<{ filters: OrderFilters; selected: OrderReference[] }>();
    const chosen = selected.length
      ? selected.map((reference) => findOrder(core, reference))
      : filterOrders(orders.all(), readOrderFilters(new URLSearchParams({ ...filters })));
    // An order may travel in several parcels.
    const ofParcels = (order: OrderRecord, field: keyof OrderPackage) =>
      [...new Set([order[field], ...(order.packages ?? []).map((parcel) => parcel[field])])].filter(Boolean).join("、");
    // There is one row per item, so an order without items adds to order_count but has no row. The
    // cells must stay in the same order as the header below.
    const rows = chosen.map(orderPresenter(core)).flatMap((order) => (order.items ?? []).map((item) => [
      order.store_name, order.order_no, order.status_label, order.order_create_time, order.payment_time, order.request_delivery_time,
      item.display_title, item.attribute_text, item.seller_sku, item.sku_code, item.quantity,
      item.order_item_price_currency, item.order_item_price, ofParcels(order, "carrier"), ofParcels(order, "waybill_no"), order.note,
    ]));
    const header = [
      "店铺", "订单号", "状态", "下单时间", "付款时间", "要求发货时间", "商品", "规格", "货号", "平台 SKU", "数量", "币种", "单价", "物流商", "运单号", "备注",
    ];
    return { csv: csvText([header, ...rows]), filename: csvName(core, "消费者订单"), order_count: chosen.length, row_count: rows.length };
  }

  async function sync(request: CoreRequest) {
    const { store_credential_ids = [], start_time, end_time } = request.json<SyncOrder>();
    const now = Date.parse(core.now());
    const from = start_time ? beijingInstant(start_time) : now - 2 * DAY;
    const to = end_time ? beijingInstant(end_time) : Infinity;
    // The end is capped at now for measuring only; syncOrders still gets the uncapped end. A start
    // 40 days back with an end 10 days back makes 30 days and passes.
    const length = Math.min(to, now) - from;
    // Written as a negation so that NaN is refused too, along with a start in the future or an end
    // before the start.
    if (!(length > 0) || length > LONGEST_RANGE_DAYS * DAY) refuse(422, `同步时间范围无效，最多可选 ${LONGEST_RANGE_DAYS} 天`);
    const stores = store_credential_ids.map((id) => findStore(core, id));
    const unusable = stores.find((store) => !store.available);
    if (unusable) refuse(422, `店铺「${unusable.store_name}」未授权，无法同步订单`);

    // An ApiError becomes a failed row for its store alone. Another kind of error rejects the
    // whole answer, unless the answer has already gone out; then it is logged here.
    const syncStore = async (store: StoreCredential) => {
      const result = { credential_id: store.id, store_name: store.store_name };
      try {
        return { ...result, count: (await syncOrders(core, store, { from, to })).length, status: "succeeded", error: "" };
      } catch (error) {
        if (answered.signal.aborted) console.error("后台读取订单失败", error);
        if (!(error instanceof ApiError)) throw error;
        return { ...result, count: 0, status: "failed", error: error.detail };
      }
    };
    // What takes longer than the page waits goes on behind the answer.
    const answered = new AbortController();
    // Aborting makes this timer reject, and the catch turns that into a plain undefined. With ref
    // off, a pending timer does not keep the process alive.
    const timeIsUp = setTimeout(ANSWER_MS, undefined, { signal: answered.signal, ref: false }).catch(() => undefined);
    const late = ({ id, store_name }: StoreCredential) => ({ credential_id: id, store_name, count: 0, status: "running", error: "" });
    // Losing the race does not cancel syncStore; it keeps running, but its later result or error
    // no longer reaches the answer.
    const results = await Promise.all(stores.map((store) => Promise.race([syncStore(store), timeIsUp.then(() => late(store))])));
    answered.abort();
    return {
      synced_order_count: results.reduce((sum, { count }) => sum + count, 0),
      stores: results.map(({ count: _count, ...result }) => result),
    };
  }

  return {
    seed: () => seedOrders(core),
    routes: {
      [`GET ${BASE}`]: list,
      [`GET ${BASE}/summary`]: summary,
      [`GET ${BASE}/detail`]: ({ query }) => {
        const order = orderPresenter(core)(findOrder(core, Object.fromEntries(query)));
        return { ...order, packages: order.packages ?? [], recipient_region: order.recipient_region ?? {} };
      },
      [`POST ${BASE}/notes`]: saveNotes,
      [`POST ${BASE}/purchases`]: savePurchases,
      [`POST ${BASE}/export`]: exportCsv,
      [`POST ${BASE}/sync`]: sync,
    },
  };
}
