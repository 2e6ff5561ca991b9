import type {
  ExecutionReply,
  FulfillmentAction,
  FulfillmentOptions,
  FulfillmentPlan,
  FulfillmentQuote,
  OrderReviewResult,
  RecipientRecord,
  SelfShipment,
} from "../../../contracts/core/order-fulfillment";
import type { OrderReference } from "../../../contracts/core/orders";
import { request, type RequestOptions } from "../../core-api/client";
import { reference } from "../shared/order-records";

const TIMEOUT_MS = 120_000;
const RECIPIENT_PANEL_TIMEOUT_MS = 60_000;

const call = <T>(operation: string, body: object, options: RequestOptions = {}) =>
  request<T>(`/api/shein/orders/fulfillment/${operation}`, "POST", body, { timeoutMs: TIMEOUT_MS, ...options });

export interface RecipientReply {
  recipients?: RecipientRecord[];
  /** "local" when the copy on this computer answered. */
  source?: string;
  message?: string;
}

export const readRecipients = (order: OrderReference) => call<RecipientReply>("address", reference(order));

export const readPanelRecipients = (order: OrderReference, force_refresh: boolean, signal: AbortSignal) =>
  call<RecipientReply>("address", { ...reference(order), force_refresh }, { timeoutMs: RECIPIENT_PANEL_TIMEOUT_MS, signal });

export const reviewOrders = (orders: OrderReference[]) =>
  call<OrderReviewResult>("review", { orders: orders.map(reference) }, { shape: { items: [] } });

const GATE = { reasons: [] };

export type FulfillmentView = "shipping" | "label";

export const readFulfillmentOptions = (order: OrderReference, view: FulfillmentView) =>
  call<FulfillmentOptions>(view === "label" ? "label-options" : "options", reference(order), {
    shape: { order: { items: [] }, capabilities: { address: GATE, prepare: GATE, place: GATE, eligible_goods: [], issues: [] } },
  });

export interface PackageMeasures {
  warehouse: string;
  length: string;
  width: string;
  height: string;
  weight: string;
}

export const quoteShipping = (order: OrderReference, parcel: PackageMeasures) =>
  call<FulfillmentQuote>("quote", { ...reference(order), ...parcel }, { shape: { channels: [] } });

export const previewFulfillment = (order: OrderReference, action: FulfillmentAction, details: object = {}) =>
  call<FulfillmentPlan>("preview", { ...reference(order), action, ...details }, { shape: { attempt_id: "", order_no: "", label: "", display: {} } });

export const previewSelfShipment = (order: OrderReference, action: "prepare" | "tracking", shipment: SelfShipment) =>
  previewFulfillment(order, action, { ...shipment, self_shipping_intent: true });

export const saveSelfShipmentDraft = (order: OrderReference, shipment: SelfShipment) =>
  call<{ message: string }>("self-draft", { ...reference(order), ...shipment }, { shape: { message: "" } });

export const executeAttempt = (attempt_id: string) => call<ExecutionReply>("execute", { attempt_id, confirmed: true }, { shape: { status: "" } });

export const checkAttempt = (attempt_id: string) => call<ExecutionReply>("check", { attempt_id }, { shape: { status: "" } });
