/*
 * Wraps the Core's order endpoints in typed calls: lists, counts and details are read, while
 * notes, purchases and syncs are posted, and exports are asked for. The reading and exporting
 * calls, and some of the posts, hand the client an empty reply of the expected shape along with
 * the path. Saves can go through saveToOrders, which rereads the affected orders through
 * getOrderDetail when a save fails, to learn whether it took effect after all.
 */
import type { OrderFilters, OrderListPage, OrderRecord, OrderReference, OrderSummary, PurchaseEntry } from "../../../contracts/core/orders";
import type { StoreCredential } from "../../../contracts/core/stores";
import { ask, get, request } from "../../core-api/client";

const ORDERS = "/api/shein/orders";
/**
 * Three minutes, passed for the address export alone; the other calls here name no timeout.
 */
const ADDRESS_EXPORT_TIMEOUT_MS = 180_000;

/** Every field is sent, the empty ones too. */
const query = (fields: object) => new URLSearchParams(fields as Record<string, string>).toString();

export const listOrders = (filters: OrderFilters, page: number, pageSize: number, signal?: AbortSignal) =>
  get<OrderListPage>(`${ORDERS}?${query({ ...filters, page, page_size: pageSize })}`, { items: [], total: 0, page: 1, page_size: 0 }, signal);

export const getOrderSummary = (filters: OrderFilters, signal?: AbortSignal) =>
  get<OrderSummary>(`${ORDERS}/summary?${query(filters)}`, { total: 0, counts: {} }, signal);

export const getOrderDetail = ({ credential_id, order_no }: OrderReference) =>
  get<OrderRecord>(`${ORDERS}/detail?${query({ credential_id, order_no })}`, { order_no: "", items: [] });

/** Stores of every market and state. */
export const listOrderStores = () => get<StoreCredential[]>("/api/shein/stores", []);

interface OrderSave<Reply> {
  orders: readonly OrderReference[];
  /**
   * Called once; a failure leads to a reread, not to a second call.
   */
  save: () => Promise<Reply>;
  /** Asked of the first order: all are saved or none. */
  isSaved: (order: OrderRecord) => boolean;
  /** The orders as they stand after a failure, for the next try to rest on. */
  onReread: (orders: OrderRecord[]) => void;
}

/** A save whose answer was lost may have succeeded, and would be refused as outdated when tried again: the orders themselves tell. */
export async function saveToOrders<Reply>({ orders, save, isSaved, onReread }: OrderSave<Reply>): Promise<Reply | undefined> {
  // Resolves to undefined when the save took effect but its reply was lost, so a caller must not
  // take a missing reply for a failure.
  try {
    return await save();
  } catch (cause) {
    // If even one reread fails the whole list becomes empty: neither check below applies then, and
    // the first failure is thrown on.
    const stored = await Promise.all(orders.map(getOrderDetail)).catch(() => []);
    if (stored[0] && isSaved(stored[0])) return undefined;
    // Handed over before the throw, so the caller holds the current versions by the time it
    // reports the failure.
    if (stored.length > 0) onReread(stored);
    throw cause;
  }
}

export interface OrderNotes {
  /**
   * The note version travels with each order, since one request can cover orders at different
   * versions.
   */
  orders: (OrderReference & { note_version: number })[];
  mode: "replace" | "append";
  note: string;
}

export const saveOrderNotes = (notes: OrderNotes) => request<{ updated: number }>(`${ORDERS}/notes`, "POST", notes, { shape: { updated: 0 } });

export interface PurchaseSave extends OrderReference {
  version: number;
  entries: PurchaseEntry[];
}

export const saveOrderPurchases = (purchases: PurchaseSave) => request(`${ORDERS}/purchases`, "POST", purchases);

export interface OrderSync {
  store_credential_ids: string[];
  start_time: string;
  end_time: string;
}

export interface OrderSyncResult {
  synced_order_count?: number;
  stores: { credential_id: string; store_name: string; status: string; error: string }[];
}

export const syncOrders = (sync: OrderSync) => request<OrderSyncResult>(`${ORDERS}/sync`, "POST", sync, { shape: { stores: [] } });

export interface OrderExportResult {
  csv: string;
  filename: string;
  order_count: number;
  row_count: number;
}

export const exportOrders = (filters: OrderFilters, selected: OrderReference[]) =>
  ask<OrderExportResult>(`${ORDERS}/export`, { filters, selected }, { csv: "", filename: "", order_count: 0, row_count: 0 });

/**
 * The export fields are optional while the list of failed orders is required, so check that there
 * is a csv before offering a file.
 */
export type AddressExportResult = Partial<OrderExportResult> & { failed: OrderReference[] };

export const exportAddresses = (orders: OrderReference[]) =>
  ask<AddressExportResult>(`${ORDERS}/fulfillment/address-export`, { orders }, { failed: [] }, { timeoutMs: ADDRESS_EXPORT_TIMEOUT_MS });
