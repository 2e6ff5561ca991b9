/*
 * Declares the callbacks through which an order view hands a seller's action back to its owner,
 * and the four sections a fulfilment can be opened at.
 */
import type { OrderRecord } from "../../../contracts/core/orders";

export type FulfillmentFocus = "shipping" | "tracking" | "label" | "address";

export interface OrderActions {
  onDetail: (order: OrderRecord) => void;
  /**
   * Takes a list, so one note can go to several orders at once.
   */
  onNote: (orders: OrderRecord[]) => void;
  onPurchase: (order: OrderRecord) => void;
  onFulfill: (order: OrderRecord, focus?: FulfillmentFocus) => void;
  onCopy: (value: string, label?: string) => void;
  onPreview: (url: string) => void;
}
