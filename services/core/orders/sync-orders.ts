import type { OrderRecord } from "../../../contracts/core/orders";
import type { StoreCredential } from "../../../contracts/core/stores";
import type { SheinOperation } from "../../../desktop/gateway/shein-operations";
import { beijingInstant, beijingText } from "../../shared/beijing-time";
import type { Core } from "../core";
import { GatewayError } from "../gateway";
import { announceOrder } from "./order-announcements";
import { storeCommand } from "../stores/credentials";
import { orderId, ordersOf, storeOrder } from "./order-store";

export interface OrderWindow {
  from: number;
  /** Later than now means up to now. */
  to: number;
}

interface OrderRow {
  order_no: string;
  updated_at: string;
}

/** How often a query may wait in vain behind those of other stores, half a minute each time: the host sends one at a time. */
const MOST_WAITS = 5;
const WINDOW_MS = 48 * 3_600_000;
const PAGE_SIZE = 30;
const CREATED = 1;
const CHANGED = 2;
/** With those that SHEIN holds: once released they are no longer new. */
const TO_SHIP = ["1", "2", "3", "9"];

/** Reads a store's orders of a period from SHEIN; tells which it met. */
export async function syncOrders(core: Core, store: StoreCredential, { from, to }: OrderWindow): Promise<string[]> {
  const end = Math.min(to, Date.parse(core.now()));
  const rows = new Map<string, OrderRow>();
  // An order's creation is its first change: up to now, the changed orders are all there are.
  const queryTypes = to > end ? [CHANGED] : [CREATED, CHANGED];
  for (let start = from; start < end; start += WINDOW_MS) {
    const times = { startTime: beijingText(start), endTime: beijingText(Math.min(start + WINDOW_MS, end)) };
    for (const queryType of queryTypes) {
      for (let page = 1, left = 1; left > 0; page += 1) {
        const reply = await query<{ count: number; items: OrderRow[] }>(core, store, "query_orders", { queryType, ...times, page, pageSize: PAGE_SIZE });
        for (const row of reply.items) rows.set(row.order_no, row);
        left = reply.items.length ? reply.count - page * PAGE_SIZE : 0;
      }
    }
  }
  await refreshOrders(core, store, [...rows.values()]);
  return [...rows.keys()];
}

/** Reads orders again; the host is told of new ones that are still to be shipped, but not of those that a store's first reading brings. */
export async function refreshOrders(core: Core, store: StoreCredential, rows: OrderRow[]): Promise<void> {
  // An unknown order of an earlier time isn't new: it was made before the store was first read. Some appear late.
  const newSince = Date.parse(store.last_synced_at ?? "") - WINDOW_MS;
  for (let start = 0; start < rows.length; start += PAGE_SIZE) {
    const part = rows.slice(start, start + PAGE_SIZE);
    const records = await query<Omit<OrderRecord, "credential_id">[]>(core, store, "query_order_detail", { orderNoList: part.map((row) => row.order_no) });
    core.store.transaction(() => {
      for (const record of records) {
        const isNew = !ordersOf(core).get(orderId({ credential_id: store.id, order_no: record.order_no }));
        const ordered = beijingInstant(record.order_create_time ?? "");
        if (isNew && TO_SHIP.includes(record.status_code) && ordered >= newSince) announceOrder(core, store.id, record.order_no, new Date(ordered).toISOString());
        storeOrder(core, store.id, record, part.find((row) => row.order_no === record.order_no)?.updated_at ?? beijingText(Date.parse(core.now())));
      }
    });
  }
}

async function query<T>(core: Core, store: StoreCredential, operation: SheinOperation, payload: object): Promise<T> {
  for (let waits = 1; ; waits += 1) {
    try {
      return await storeCommand<T>(core, store, operation, payload);
    } catch (error) {
      if (!(error instanceof GatewayError) || error.code !== "QUEUE_TIMEOUT" || waits === MOST_WAITS) throw error;
    }
  }
}
