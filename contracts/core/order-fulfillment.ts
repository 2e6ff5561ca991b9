// Shipping of consumer orders. Fields in camelCase carry SHEIN's own names through.
import type { OrderRecord, OrderReference } from "./orders";

export interface RecipientRecord {
  firstName?: string;
  middleName?: string;
  lastName?: string;
  phone?: string;
  email?: string;
  postCode?: string;
  country?: string;
  province?: string;
  city?: string;
  district?: string;
  street?: string;
  address?: string;
  addressExt?: string;
}

export interface ActionGate {
  enabled: boolean;
  /** Why the action is not open. */
  reasons: string[];
}

export type FulfillmentRoute = "platform_assigned" | "platform_online" | "self_shipping" | "unconfirmed";

export interface FulfillmentCapability {
  route: FulfillmentRoute;
  /** The current way of fulfilment as shown to the seller. */
  mode: string;
  address: ActionGate;
  prepare: ActionGate;
  place: ActionGate;
  switch?: ActionGate;
  tracking?: ActionGate;
  label?: ActionGate;
  self_entry?: ActionGate;
  /** Goods that may go into a tracking upload of the seller's own shipping. */
  eligible_goods: string[];
  issues?: string[];
  /** Raw platform values, only while the route is unconfirmed. */
  evidence?: Record<string, unknown>;
}

export interface LabelPackage {
  packageNo: string;
  carrier: string;
  waybillNo: string;
  deliveryNo: string;
}

export interface ShippingWarehouse {
  warehouseAddressCode: string;
  warehouseName: string;
  /** 1 means available. */
  availableStatus: number;
  unavailableReason: string;
}

export interface ShippingChannel {
  expressIdCode: string;
  expressChannelCode?: string;
}

export interface ShippingQuote {
  expressChannelCode: string;
  expressIdCode: string;
  expressShortName: string;
  currencyCode: string;
  performanceCost: string;
}

export interface OfficialLabelFile {
  orderNo: string;
  packageNo: string;
  deliveryNo: string;
  filePdfUrl: string;
}

export type FulfillmentAction = "prepare" | "label" | "tracking" | "place" | "switch";

/** A carrier and its number as the seller enters them for shipping of its own. */
export interface SelfShipment {
  carrier: string;
  channel: string;
  tracking: string;
  goods_ids: string[];
}

export interface AttemptResult {
  message?: string;
  refresh_notice?: string;
  failed_items?: { goodsId: string; errorMsg?: string }[];
  placeStateFailReasonDesc?: string;
}

export type AttemptStatus = "prepared" | "processing" | "pending" | "succeeded" | "partial" | "failed" | "unknown";

/** One write towards SHEIN, from its preview on. */
export interface FulfillmentAttempt {
  id: string;
  action: FulfillmentAction;
  status: AttemptStatus;
  error?: string;
  result?: AttemptResult;
}

/** How an attempt stands after it was executed or checked. */
export interface AttemptReply {
  status: AttemptStatus;
  message?: string;
  result?: AttemptResult;
}

export interface ExecutionReply extends AttemptReply {
  recipients?: RecipientRecord[];
  labels?: OfficialLabelFile[];
}

export interface FulfillmentOptions {
  order: OrderRecord;
  capabilities: FulfillmentCapability;
  reviewed: boolean;
  self_draft?: Partial<SelfShipment>;
  label_packages?: LabelPackage[];
  warehouses?: ShippingWarehouse[];
  channels?: ShippingChannel[];
  region?: Record<string, string>;
  history?: FulfillmentAttempt[];
}

export interface FulfillmentQuote {
  quote_id: string;
  channels: (ShippingQuote & { performanceCostCny?: string })[];
}

/** A prepared attempt, as the seller is asked to confirm it. */
export interface FulfillmentPlan {
  attempt_id: string;
  order_no: string;
  action: FulfillmentAction;
  label: string;
  display: {
    carrier?: string;
    tracking?: string;
    goods_count?: number;
    package_count?: number;
    package_nos?: string[];
    delivery_no?: string;
    cost?: string;
    currency?: string;
    cost_cny?: string;
  };
}

export interface OrderReviewResult {
  reviewed_count?: number;
  items: (OrderReference & { ok: boolean; error?: string })[];
}
