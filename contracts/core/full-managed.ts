// Purchase and delivery orders of full-managed stores, in SHEIN's own spelling.
// The same records cross the page, the Core, the host and the member service.

export type PurchaseOrderType = 1 | 2;

/** The most that one query may ask for. */
export const PROCUREMENT_LIMITS = { orderNumbers: 200, skuCodes: 100, days: 60 } as const;

export interface FullManagedPurchaseLine {
  skc: string;
  skuCode: string;
  supplierCode?: string;
  supplierSku?: string;
  suffixZh?: string;
  /**
   * Like the quantities below, this may be absent or null. Both mean that no figure came, which
   * differs from a quantity of 0.
   */
  orderQuantity?: number | null;
  deliveryQuantity?: number | null;
  receiptQuantity?: number | null;
  storageQuantity?: number | null;
  defectiveQuantity?: number | null;
}

export interface FullManagedPurchaseOrder {
  orderNo: string;
  type: PurchaseOrderType;
  status: number;
  sceneType?: number;
  firstMark?: boolean | null;
  prepareTypeId?: number;
  recommendedSubWarehouseId?: number;
  requestReceiptTime?: string;
  requestTakeParcelTime?: string;
  addTime?: string;
  updateTime?: string;
  receiptTime?: string;
  storageTime?: string;
  deliveryTime?: string;
  warehouseName?: string;
  /**
   * May be a number or text, so compare it in one form: 12 and "12" are not strictly equal.
   */
  storageId?: number | string | null;
  currency?: string;
  currencyName?: string;
  isJitMotherName?: string;
  orderExtends: FullManagedPurchaseLine[];
}

export interface FullManagedDeliveryOrder {
  deliveryCode: string;
  deliveryTypeName?: string;
  expressCompanyName?: string;
  expressCode?: string;
  sendPackage?: number;
  /** Beijing time. */
  reserveParcelTime?: string;
}

export interface FullManagedWarehouseStock {
  warehouseCode?: string;
  inventoryQuantity?: number;
  usableInventory?: number;
  lockedQuantity?: number;
  transitQuantity?: number;
}

export interface FullManagedSkuStock {
  skuCode: string;
  totalInventoryQuantity?: number;
  totalUsableInventory?: number;
  totalLockedQuantity?: number;
  totalTransitQuantity?: number;
  /**
   * Known for the SKU as a whole; the warehouse rows have no matching field from which it could be
   * added up.
   */
  totalOutOfStockQty?: number;
  warehouseInventoryList: FullManagedWarehouseStock[];
}

/** A store of the procurement screen; `reason` says why one cannot be queried. */
export interface FullManagedStoreOption {
  credential_id: string;
  store_name: string;
  supplier_id: string;
  eligible: boolean;
  reason?: string;
}

/** What each kind of procurement query finds. */
export interface ProcurementData {
  purchase_orders: { count: number; list: FullManagedPurchaseOrder[] };
  deliveries: { count: number; list: FullManagedDeliveryOrder[] };
  stock: {
    goodsInventory: { spuName?: string; skcName?: string; skuList: FullManagedSkuStock[] }[];
    missingSkuCodes?: string[];
  };
}

/**
 * Derived from the keys of ProcurementData, so a kind added there also enters this union and
 * ProcurementResult.
 */
export type ProcurementKind = keyof ProcurementData;

/**
 * Builds one record type per kind and joins them into a union. `kind` and `data` therefore stay
 * paired: after a check for "stock", `data` is known to hold `goodsInventory`. A single interface
 * with both fields as plain unions would lose that link.
 */
export type ProcurementResult = {
  [Kind in ProcurementKind]: {
    credential_id: string;
    kind: Kind;
    read_only: true;
    queried_at: string;
    source: string;
    data: ProcurementData[Kind];
  };
}[ProcurementKind];

/**
 * Covers one purchase order, with a quantity for each SKU to send. FullManagedDeliveryCreation
 * spreads the same facts differently: the order number goes into each line, and the address,
 * parcel and pickup time into `expressInfo`.
 */
export interface FullManagedDeliveryInput {
  orderNo: string;
  addressId: number;
  supplierWarehouseId: number;
  expressId: string;
  expressCode: string;
  packageNumber: number;
  reserveParcelTime: string;
  adminName: string;
  quantities: { skuCode: string; quantity: number }[];
  previousAttemptId?: string;
}

export interface FullManagedShippingBasics {
  /**
   * `isSharedAddress` has no settled type, so test its value before relying on it.
   */
  addressList: { addressId: number; addressName?: string; isSharedAddress?: unknown }[];
  deliveryTypeList: { deliveryTypeValue: number; deliveryTypeName?: string }[];
  expressCompanyList: { companyCode: string; companyName?: string; isSupport?: boolean; isRecommend?: boolean }[];
  supplierWarehouseList: { supplierWarehouseId: number; warehouseName?: string }[];
  /**
   * Null is allowed here but not in FullManagedDeliverySummary, so the type must be settled before
   * a summary can be made.
   */
  packageType: 1 | 2 | null;
  shippingRouteList: number[];
}

export interface FullManagedDeliveryOptions {
  credential_id: string;
  /** The address that the warehouses and carriers belong to. */
  address_id?: number;
  order: FullManagedPurchaseOrder;
  basic: FullManagedShippingBasics;
}

export interface FullManagedReceivingWarehouse {
  /**
   * The capital H differs from `subWarehouseName` below. Both spellings belong to the record, and
   * evening them out would leave the field unread.
   */
  subWareHouseId: number;
  subWarehouseName: string;
  warehouseAddress: string;
  warehouseContact?: string;
  warehousePhone?: string;
}

/** The body that creates a delivery order. */
export interface FullManagedDeliveryCreation {
  adminName: string;
  list: { skuCode: string; orderNo: string; orderQuantity: number; tempDeliveryQuantity: number; packageNum?: number }[];
  orderType: PurchaseOrderType;
  /**
   * This and `shippingRoute` are literal types: a body with any other delivery type or route does
   * not compile.
   */
  deliveryType: 1;
  shippingRoute: 0;
  expressId: string;
  /**
   * The address is called `addrId` here but `addressId` in the input, so the value must be mapped
   * by name, not spread across.
   */
  expressInfo: { addrId: number; expressCode: string; packageNumber: number; reserveParcelTime: string }[];
  supplierWarehouseId: number;
}

export interface FullManagedDeliverySummary {
  schemaVersion: number;
  orderNo: string;
  orderType: PurchaseOrderType;
  quantity: number;
  remainingBefore: number;
  remainingAfter: number;
  packageType: 1 | 2;
  packageNumber: number;
  carrier: string;
  trackingNumber: string;
  senderWarehouse: string;
  reserveParcelTime: string;
  partial: boolean;
  batchNumber?: number;
  previousAttemptId?: string | null;
  receiver: FullManagedReceivingWarehouse;
  /**
   * Repeats the remaining quantities for each SKU, since the totals above do not show which SKU is
   * still open.
   */
  items: {
    skuCode: string;
    quantity: number;
    ordered: number;
    deliveredBefore: number;
    remainingBefore: number;
    remainingAfter: number;
  }[];
}

/**
 * Carries two identifiers, and the receipt repeats both, so an outcome can be matched to the
 * preview it came from.
 */
export interface FullManagedDeliveryPreview {
  previewId: string;
  attemptId: string;
  expiresAt: string;
  summary: FullManagedDeliverySummary;
  warnings: string[];
}

/**
 * "unknown" stands apart from "rejected": an unclear outcome is no refusal, and code that branches
 * on the status must not merge the two.
 */
export type FullManagedAttemptStatus = "preview" | "pending" | "unknown" | "succeeded" | "rejected";

export interface FullManagedDeliveryReceipt {
  attemptId: string;
  previewId: string;
  orderNo: string;
  status: FullManagedAttemptStatus;
  deliveryCode?: string;
  errorCode?: string;
  message?: string;
  batchNumber?: number;
  quantity?: number;
  remainingAfter?: number;
  partial?: boolean;
  canContinue?: boolean;
  /**
   * With `nextAttemptId` this links receipts in both directions; either may be null or absent at
   * an end of the chain.
   */
  previousAttemptId?: string | null;
  nextAttemptId?: string | null;
  createdAt?: string;
}

export interface FullManagedDeliveryHistory {
  orderNo: string;
  items: FullManagedDeliveryReceipt[];
  hasMore: boolean;
  /**
   * Null when there is no cursor to continue from, so check it before asking for another page.
   */
  nextCursor: string | null;
}
