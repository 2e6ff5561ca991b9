/*
 * Holds the calls to the fulfilment endpoints, one function per operation. Reading and previewing
 * go through query, while saving a draft, executing and checking go through write. A preview
 * returns a plan with an attempt id, and executing or checking takes such an id, so the order
 * details are not sent again.
 */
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
import { ask, request, type RequestOptions, type Shape } from "../../core-api/client";
import { reference } from "../shared/order-records";

/**
 * Half the time the other calls get.
 */
const RECIPIENT_PANEL_TIMEOUT_MS = 60_000;

const ROOT = "/api/shein/orders/fulfillment";
const LONG = { timeoutMs: 120_000 };

/**
 * Options passed in replace the default and are not merged with it, so a caller giving its own
 * must state the timeout too.
 */
const query = <T>(operation: string, body: object, shape: Shape<T>, options: RequestOptions = LONG) =>
  ask<T>(`${ROOT}/${operation}`, body, shape, options);

const write = <T>(operation: string, body: object, shape: Shape<T>) =>
  request<T>(`${ROOT}/${operation}`, "POST", body, { ...LONG, shape });

export interface RecipientReply {
  recipients?: RecipientRecord[];
  /** "local" when the copy on this computer answered. */
  source?: string;
  message?: string;
}

/** For the parcel that is about to leave: never the copy on this computer, since the buyer may have changed his address. */
export const readRecipients = (order: OrderReference) => query<RecipientReply>("address", { ...reference(order), force_refresh: true }, {});

/**
 * Here the caller decides whether a stored copy will do, and can give up through the signal.
 */
export const readPanelRecipients = (order: OrderReference, force_refresh: boolean, signal: AbortSignal) =>
  query<RecipientReply>("address", { ...reference(order), force_refresh }, {}, { timeoutMs: RECIPIENT_PANEL_TIMEOUT_MS, signal });

export const reviewOrders = (orders: OrderReference[]) =>
  query<OrderReviewResult>("review", { orders: orders.map(reference) }, { items: [] });

/**
 * Stands in for the address, prepare and place gates alike: no reasons listed.
 */
const GATE = { reasons: [] } as const;

export type FulfillmentView = "shipping" | "label";

/**
 * The view changes the endpoint alone; both answers are read with the same shape.
 */
export const readFulfillmentOptions = (order: OrderReference, view: FulfillmentView) =>
  query<FulfillmentOptions>(view === "label" ? "label-options" : "options", reference(order), {
    order: { items: [] },
    capabilities: { address: GATE, prepare: GATE, place: GATE, eligible_goods: [], issues: [] },
  });

export interface PackageMeasures {
  warehouse: string;
  length: string;
  width: string;
  height: string;
  weight: string;
}

export const quoteShipping = (order: OrderReference, parcel: PackageMeasures) =>
  query<FulfillmentQuote>("quote", { ...reference(order), ...parcel }, { channels: [] });

/**
 * Details are spread last, so a field of the same name in them would win over the order reference
 * or the action.
 */
export const previewFulfillment = (order: OrderReference, action: FulfillmentAction, details: object = {}) =>
  query<FulfillmentPlan>("preview", { ...reference(order), action, ...details }, { attempt_id: "", order_no: "", label: "", display: {} });

/**
 * Adds the mark of self-shipping intent, which a plain preview of the same action does not send.
 */
export const previewSelfShipment = (order: OrderReference, action: "prepare" | "tracking", shipment: SelfShipment) =>
  previewFulfillment(order, action, { ...shipment, self_shipping_intent: true });

export const saveSelfShipmentDraft = (order: OrderReference, shipment: SelfShipment) =>
  write<{ message: string }>("self-draft", { ...reference(order), ...shipment }, { message: "" });

/**
 * Confirmation is sent as a fixed value, so the seller must have agreed before this is called.
 */
export const executeAttempt = (attempt_id: string) => write<ExecutionReply>("execute", { attempt_id, confirmed: true }, { status: "" });

export const checkAttempt = (attempt_id: string) => write<ExecutionReply>("check", { attempt_id }, { status: "" });
