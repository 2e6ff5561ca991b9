/*
 * Takes a delivery of a purchase order from preview through confirmation to its result, and stores
 * each try as an attempt in the "deliveries" section of the state. A preview fixes the figures;
 * confirming checks them against the order as it then stands and leaves the attempt open or
 * rejected; looking at an open attempt often enough completes it. Only completion adds to the
 * order's delivered quantities. An order has at most one open attempt, which keeps goods from
 * being sent twice. Returned receipts are the stored objects, which later calls change in place.
 */
import { randomUUID } from "node:crypto";
import type { FullManagedDeliveryInput, FullManagedDeliveryPreview, FullManagedDeliveryReceipt, FullManagedPurchaseOrder } from "../../../contracts/core/full-managed";
import {
  type FullManagedDeliveryPreparation,
  fulfillmentDigest,
  fullManagedQuantityState,
  prepareFullManagedDelivery,
  verifyFullManagedContinuation,
} from "../../../desktop/gateway/full-managed/full-managed-delivery-preparation";
import { type ServiceContext, timeText } from "../context";
import { refuse } from "../errors";
import type { BoundStore } from "../stores";
import type { PurchaseOrders } from "./full-managed-orders";
import { RECEIVING_WAREHOUSE, shippingBasics } from "./full-managed-shipping";

export interface DeliveryAttempt {
  storeId: string;
  receipt: FullManagedDeliveryReceipt;
  preparation: FullManagedDeliveryPreparation;
  expiresAt: number;
  /** How often the seller has asked since the confirmation. */
  looks: number;
}

export interface DeliveryAttempts {
  of(store: BoundStore): DeliveryAttempt[];
  /** A preview, or the receipt of an attempt of the order that is still open. */
  preview(store: BoundStore, input: FullManagedDeliveryInput): FullManagedDeliveryPreview | FullManagedDeliveryReceipt;
  /** Creates the delivery once, however often it is confirmed. */
  confirm(store: BoundStore, previewId: unknown): FullManagedDeliveryReceipt;
  look(store: BoundStore, attemptId: unknown): FullManagedDeliveryReceipt;
}

const PREVIEW_LIFETIME = 10 * 60_000;
/** How often the seller asks before SHEIN has an answer. */
const LOOKS_UNTIL_KNOWN = { pending: 1, unknown: 2 };

export function createDeliveryAttempts({ state, now }: ServiceContext, orders: PurchaseOrders): DeliveryAttempts {
  const data = state.section("deliveries", () => ({ attempts: [] as DeliveryAttempt[] }));
  const of = (store: BoundStore) => data.attempts.filter((attempt) => attempt.storeId === store.externalStoreId);
  const isOpen = ({ receipt }: DeliveryAttempt) => Object.hasOwn(LOOKS_UNTIL_KNOWN, receipt.status);
  const attemptsOf = (store: BoundStore, orderNo: string) => of(store).filter((attempt) => attempt.receipt.orderNo === orderNo);
  const byId = (store: BoundStore, attemptId: unknown) => of(store).find((attempt) => attempt.receipt.attemptId === attemptId);

  // Recasts the earlier attempt in the field names the shared check reads. An unknown earlier
  // attempt is passed on as undefined, and the check decides on it.
  function checkContinuation(previous: DeliveryAttempt | undefined, order: FullManagedPurchaseOrder) {
    verifyFullManagedContinuation(
      previous && {
        status: previous.receipt.status,
        response_json: { deliveryCode: previous.receipt.deliveryCode },
        superseded_by: previous.receipt.nextAttemptId,
        summary_json: previous.preparation.summary,
        quantity_state_json: previous.preparation.quantity_state,
        payload_json: previous.preparation.wire,
      },
      order,
    );
  }

  /** SHEIN has made the delivery order: its quantities now count as sent. */
  function complete(store: BoundStore, attempt: DeliveryAttempt) {
    const { receipt, preparation } = attempt;
    const order = orders.known(store, receipt.orderNo);
    for (const sent of preparation.wire.list) {
      const line = order.orderExtends.find((candidate) => candidate.skuCode === sent.skuCode);
      // Adds to what earlier deliveries sent, with null counting as 0: 40 already delivered and 60
      // sent now make 100.
      if (line) line.deliveryQuantity = (line.deliveryQuantity ?? 0) + sent.tempDeliveryQuantity;
    }
    // Needs every line sent in full: with 100 ordered and 60 delivered on one line, the status
    // stays as it is.
    if (order.orderExtends.every((line) => line.deliveryQuantity === line.orderQuantity)) order.status = 4;
    const canContinue = receipt.partial === true && order.type === 2 && !receipt.nextAttemptId;
    // The code swaps the first two characters of the order number for FD and appends the batch
    // number: "PO123" in batch 1 gives "FD1231".
    Object.assign(receipt, { status: "succeeded", deliveryCode: `FD${receipt.orderNo.slice(2)}${receipt.batchNumber}`, message: "发货单已创建", canContinue });
  }

  function reject(receipt: FullManagedDeliveryReceipt, message: string) {
    // A rejected receipt is not open, so the order can be previewed again, and its quantities are
    // untouched.
    Object.assign(receipt, { status: "rejected", errorCode: "DELIVERY_REJECTED", message });
  }

  return {
    of,
    preview(store, input) {
      const order = orders.known(store, input.orderNo);
      const earlier = attemptsOf(store, input.orderNo);
      const open = earlier.find(isOpen);
      // While an attempt is open its result is undecided, so the caller gets that receipt and no
      // new preview is prepared. The new input is not looked at.
      if (open) return open.receipt;
      let preparation: FullManagedDeliveryPreparation;
      try {
        // Shares the try with the preparation, so a failure of either is logged with its message
        // and reaches the caller as INVALID_REQUEST.
        if (input.previousAttemptId) checkContinuation(byId(store, input.previousAttemptId), order);
        preparation = prepareFullManagedDelivery({ order, basic: shippingBasics(order, input.addressId), warehouse: RECEIVING_WAREHOUSE, input, now: now() });
      } catch (error) {
        console.error(`[member] delivery refused: ${(error as Error).message}`);
        refuse("INVALID_REQUEST");
      }
      const { summary, warnings } = preparation;
      // Only succeeded attempts count, so rejected or abandoned ones use up no number: after two
      // successes and one rejection this is 3.
      const batchNumber = earlier.filter((attempt) => attempt.receipt.status === "succeeded").length + 1;
      const previousAttemptId = input.previousAttemptId ?? null;
      const expiresAt = now() + PREVIEW_LIFETIME;
      const receipt: FullManagedDeliveryReceipt = {
        attemptId: randomUUID(), previewId: randomUUID(), orderNo: order.orderNo, status: "preview", message: "待确认", batchNumber,
        quantity: summary.quantity, remainingAfter: summary.remainingAfter, partial: summary.partial, canContinue: false,
        previousAttemptId, nextAttemptId: null, createdAt: timeText(now()),
      };
      // The whole preparation is kept, so that confirm works with the figures the seller was
      // shown.
      data.attempts.push({ storeId: store.externalStoreId, receipt, preparation, expiresAt, looks: 0 });
      const { previewId, attemptId } = receipt;
      return { previewId, attemptId, expiresAt: timeText(expiresAt), summary: { ...summary, batchNumber, previousAttemptId }, warnings };
    },

    confirm(store, previewId) {
      const attempt = of(store).find((candidate) => candidate.receipt.previewId === previewId) ?? refuse("INVALID_REQUEST");
      const { receipt, preparation, expiresAt } = attempt;
      // Makes a repeated confirmation harmless: it returns the receipt as it stands and starts
      // nothing.
      if (receipt.status !== "preview") return receipt;
      // Compares the order's quantities now with those at the preview. A delivery completed in
      // between shows up here; one still open has not changed them yet, which is why open attempts
      // are tested separately below.
      const isUnchanged = fulfillmentDigest(fullManagedQuantityState(orders.known(store, receipt.orderNo))) === fulfillmentDigest(preparation.quantity_state);
      const tracking = preparation.summary.trackingNumber;
      // The first reason that applies sets the message. A confirmation at the exact moment of
      // expiry still counts.
      if (now() > expiresAt) reject(receipt, "预览已过期，请重新核对发货信息");
      else if (!isUnchanged || attemptsOf(store, receipt.orderNo).some(isOpen)) reject(receipt, "采购单已有其他发货，请重新核对数量");
      else if (tracking.startsWith("REJECT")) reject(receipt, "平台未接受该运单号，请核对后重新发货");
      else {
        // The start of the tracking number picks the outcome: UNKNOWN gives an unknown result,
        // REJECT was refused just above, and anything else is pending.
        const isLost = tracking.startsWith("UNKNOWN");
        Object.assign(receipt, isLost ? { status: "unknown", message: "平台未返回结果，请查询核对，不要重复发货" } : { status: "pending", message: "平台处理中" });
        const previous = byId(store, receipt.previousAttemptId);
        // The earlier attempt is linked only now, so a preview that is never confirmed does not
        // use up its one continuation.
        if (previous) Object.assign(previous.receipt, { nextAttemptId: receipt.attemptId, canContinue: false });
      }
      return receipt;
    },

    look(store, attemptId) {
      const attempt = byId(store, attemptId) ?? refuse("INVALID_REQUEST");
      if (isOpen(attempt)) {
        attempt.looks += 1;
        // A pending attempt completes at the first look, an unknown one at the second. Completion
        // closes the attempt, so later looks cannot add its quantities again.
        if (attempt.looks >= LOOKS_UNTIL_KNOWN[attempt.receipt.status as keyof typeof LOOKS_UNTIL_KNOWN]) complete(store, attempt);
      }
      return attempt.receipt;
    },
  };
}
