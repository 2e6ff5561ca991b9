// Shipping of consumer orders. Fields in camelCase carry SHEIN's own names through.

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
