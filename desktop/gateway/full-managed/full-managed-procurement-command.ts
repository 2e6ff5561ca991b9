/*
 * Checks queries for purchase orders, deliveries and stock, builds their requests, and matches
 * replies against the query that was asked. A payload is accepted first; a reply is then copied
 * within limits and projected with that accepted query at hand, so rows that were not asked for
 * can be refused. Field tables describe one level of a reply each, and the projections apply them
 * level by level, from order to line or from group to SKU to warehouse. A broken rule throws the
 * same refusal, which the yes-or-no functions turn into false.
 */
import { copyWithinLimits } from "../../../contracts/checks/bounded-walk";
import { beijingTimestamp, hasControlBeyondLayout, isBoundedInteger, isListOf, isSafeText, type JsonRecord } from "../../../contracts/checks/contract-values";
import { PROCUREMENT_LIMITS } from "../../../contracts/core/full-managed";
import { operationsOf, type OperationsOf } from "../shein-operations";
import { openApiRequest, operationOfPath, queryRecord, type OpenApiEndpoint, type OpenApiRequest } from "./full-managed-request";
import { acceptPayload, areDistinct, demand, fits, nullable, optional, projectFields, quantity, succeeds, text, type Fields } from "./full-managed-rules";
import { anything, integer, oneOf } from "../../../contracts/checks/record-checks";

type ProcurementOperation = OperationsOf<"procurement">;

export const fullManagedProcurementOperations: Readonly<Record<ProcurementOperation, OpenApiEndpoint>> = Object.freeze({
  query_full_managed_purchase_orders: { method: "GET", path: "/open-api/order/purchase-order-infos" },
  query_full_managed_deliveries: { method: "GET", path: "/open-api/shipping/delivery" },
  query_full_managed_stock: { method: "POST", path: "/open-api/stock/stock-query" },
});

export const fullManagedProcurementNames = operationsOf("procurement");

const REFUSAL = "全托管采购查询参数或响应无效";
/**
 * Days in milliseconds, the unit of the differences between timestamps below.
 */
const LONGEST_WINDOW = PROCUREMENT_LIMITS.days * 86_400_000;

/**
 * The items are compared exactly as written. After a split at commas, "A, B" fails on the leading
 * space, "A," on the empty last item and "A,A" on the duplicate.
 */
const isNumberList = (value: unknown, maximum: number) => isListOf(value, 1, maximum) && value.every(text()) && areDistinct(value);
/**
 * beijingTimestamp answers NaN for a value that it cannot read as a time.
 */
const isTime = (value: unknown) => !Number.isNaN(beijingTimestamp(value));
const accept = (value: unknown, fields: Fields) => acceptPayload(value, fields, REFUSAL);
const project = (value: unknown, fields: Fields) => projectFields(value, fields, REFUSAL);

/**
 * Optional means that the key may be absent; null is not a way to leave it out. How the fields
 * depend on each other is checked in acceptPurchaseQuery, since a table sees one field at a time.
 */
const PURCHASE_QUERY: Fields = {
  orderNos: optional((value) => isSafeText(value, 1, 32_000) && isNumberList(value.split(","), PROCUREMENT_LIMITS.orderNumbers)),
  combineTimeStart: optional(isTime),
  combineTimeEnd: optional(isTime),
  pageNumber: integer(1, 100_000),
  pageSize: integer(1, 200),
  type: optional(oneOf(1, 2)),
};

/**
 * Fields marked anything are passed on unchecked, so readers must not rely on their type. The
 * named checks cover what the projection itself compares, such as orderNo and type.
 */
const PURCHASE_ORDER: Fields = {
  orderNo: text(),
  type: oneOf(1, 2),
  status: integer(1, 99),
  sceneType: anything,
  firstMark: nullable(oneOf(true, false)),
  prepareTypeId: anything,
  recommendedSubWarehouseId: anything,
  requestReceiptTime: anything,
  requestTakeParcelTime: anything,
  addTime: anything,
  updateTime: anything,
  receiptTime: anything,
  storageTime: anything,
  deliveryTime: anything,
  warehouseName: anything,
  storageId: anything,
  currency: anything,
  currencyName: anything,
  isJitMotherName: anything,
  // Tests the list and its length alone; the lines are projected later with PURCHASE_LINE. Without
  // that second step, unknown fields inside lines would get through.
  orderExtends: (value) => isListOf(value, 0, 1000),
};

/**
 * A quantity may be absent or null, which is different from 0, but not negative.
 */
const PURCHASE_LINE: Fields = {
  skc: text(),
  skuCode: text(),
  supplierCode: anything,
  supplierSku: anything,
  suffixZh: anything,
  orderQuantity: quantity,
  deliveryQuantity: quantity,
  receiptQuantity: quantity,
  storageQuantity: quantity,
  defectiveQuantity: quantity,
};

const DELIVERY_ORDER: Fields = {
  deliveryCode: text(100),
  deliveryType: anything,
  deliveryTypeName: anything,
  expressCompanyName: anything,
  expressId: anything,
  expressCode: anything,
  sendPackage: anything,
  packageWeight: anything,
  takeParcelTime: anything,
  reserveParcelTime: anything,
  deliveryTime: anything,
  addTime: anything,
  status: anything,
  orderNoList: anything,
  supplierWarehouseId: anything,
  supplierWarehouseName: anything,
  deliveryOrderDataList: optional((value) => isListOf(value, 0, 1000)),
};

/**
 * Stricter than the purchase lines: deliveryQuantity must be present as an integer from 0. The SKU
 * code may be empty or null.
 */
const DELIVERY_LINE: Fields = {
  orderNo: text(),
  skuCode: nullable((value) => value === "" || isSafeText(value, 1, 160)),
  skc: anything,
  deliveryQuantity: integer(0),
};

const STOCK_GROUP: Fields = { spuName: text(), skcName: text(), skuList: (value) => isListOf(value, 0, 100) };

const STOCK_SKU: Fields = {
  skuCode: text(),
  totalInventoryQuantity: quantity,
  totalLockedQuantity: quantity,
  totalTempLockQuantity: quantity,
  totalUsableInventory: quantity,
  totalTransitQuantity: quantity,
  totalOutOfStockQty: quantity,
  // Required even when there is nothing to list: a SKU without warehouses needs an empty array.
  warehouseInventoryList: (value) => isListOf(value, 0, 100),
};

const STOCK_WAREHOUSE: Fields = {
  warehouseCode: text(),
  warehouseType: anything,
  inventoryQuantity: quantity,
  lockedQuantity: quantity,
  tempLockQuantity: quantity,
  usableInventory: quantity,
  transitQuantity: quantity,
  outOfStockQty: quantity,
};

/**
 * The named functions stand further down and can be used here because function declarations are
 * hoisted; turned into const arrows they would fail when this table is built.
 */
const CONTRACTS: Record<ProcurementOperation, { accept(payload: unknown): JsonRecord; project(reply: JsonRecord, query: JsonRecord): JsonRecord }> = {
  query_full_managed_purchase_orders: { accept: acceptPurchaseQuery, project: projectPurchaseOrders },
  query_full_managed_deliveries: { accept: (payload) => accept(payload, { deliveryCode: text(100) }), project: projectDeliveries },
  query_full_managed_stock: {
    // The code list arrives as a real array because stock is read by POST, whereas orderNos is one
    // text joined by commas.
    accept: (payload) => accept(payload, { skuCodeList: (value) => isNumberList(value, PROCUREMENT_LIMITS.skuCodes), invType: oneOf("PI", "JI") }),
    project: projectStock,
  },
};

export function isFullManagedProcurementOperation(operation: unknown): operation is ProcurementOperation {
  // Inherited names such as "toString" are not operations, hence hasOwn.
  return typeof operation === "string" && Object.hasOwn(fullManagedProcurementOperations, operation);
}

export function normalizeFullManagedProcurementPayload(operation: unknown, payload: unknown): JsonRecord {
  demand(isFullManagedProcurementOperation(operation), REFUSAL);
  return CONTRACTS[operation].accept(payload);
}

export function projectFullManagedProcurementResult(operation: unknown, reply: unknown, payload: unknown): JsonRecord {
  demand(isFullManagedProcurementOperation(operation), REFUSAL);
  // The query is checked again rather than taken on faith, because the projection casts its fields
  // and compares rows with them.
  const query = CONTRACTS[operation].accept(payload);
  return CONTRACTS[operation].project(boundedReply(reply), query);
}

function boundedReply(value: unknown): JsonRecord {
  const copy = copyWithinLimits(value, {
    values: 30_000,
    depth: 10,
    items: 1000,
    keys: 128,
    isKey: text(128),
    // Applies to the whole reply before fields are picked, so one control character in an
    // otherwise ignored field refuses everything.
    isText: (string) => string.length <= 20_000 && !hasControlBeyondLayout(string),
  });
  demand(copy, REFUSAL);
  return copy;
}

function acceptPurchaseQuery(payload: unknown): JsonRecord {
  const query = accept(payload, PURCHASE_QUERY);
  const { orderNos, combineTimeStart: start, combineTimeEnd: end } = query;
  // Both ends of the window or neither, and at least order numbers or a window. Paging alone is
  // not a query.
  demand((start === undefined) === (end === undefined) && (orderNos !== undefined || start !== undefined), REFUSAL);
  // An end before the start gives a negative difference and is refused; equal ends give 0 and
  // pass. The pairing check above guarantees that the end is present here.
  if (start !== undefined) demand(isBoundedInteger(beijingTimestamp(end) - beijingTimestamp(start), 0, LONGEST_WINDOW), REFUSAL);
  return query;
}

/** The rows of a page whose `count` is the total of all pages. */
function pageRows(reply: JsonRecord): unknown[] {
  // The total cannot be smaller than the rows at hand: one row with count 0 is refused, while an
  // empty page with count 5 passes.
  demand(isListOf(reply.list, 0, 200) && isBoundedInteger(reply.count, reply.list.length, Number.MAX_SAFE_INTEGER), REFUSAL);
  return reply.list;
}

function projectPurchaseOrders(reply: JsonRecord, query: JsonRecord): JsonRecord {
  const rows = pageRows(reply);
  const { pageNumber: pageNo, pageSize, type } = query;
  // Undefined when the query has a window alone; the rows then cannot be checked by number.
  const requested = typeof query.orderNos === "string" ? query.orderNos.split(",") : undefined;
  // The reply may leave out its page numbers, but if it gives them they must be the ones asked
  // for. The query calls the field pageNumber, the reply pageNo.
  demand(fits(reply, { pageNo: optional(oneOf(pageNo)), pageSize: optional(oneOf(pageSize)) }), REFUSAL);
  const list = rows.map((row) => {
    const order = project(row, PURCHASE_ORDER);
    // Rows must match the query wherever it narrows the search. An order that was asked for but is
    // absent is no error.
    demand((type === undefined || order.type === type) && (requested?.includes(order.orderNo as string) ?? true), REFUSAL);
    return { ...order, orderExtends: (order.orderExtends as unknown[]).map((line) => project(line, PURCHASE_LINE)) } as JsonRecord;
  });
  // Runs over the finished list, where orderNo has already been checked as text.
  demand(areDistinct(list.map((order) => order.orderNo)), REFUSAL);
  // The page values come from the query, so they are present even if the reply left them out.
  return { count: reply.count, pageNo, pageSize, list };
}

function projectDeliveries(reply: JsonRecord, query: JsonRecord): JsonRecord {
  const list = pageRows(reply).map((row) => {
    const delivery = project(row, DELIVERY_ORDER);
    demand(delivery.deliveryCode === query.deliveryCode, REFUSAL);
    const lines = delivery.deliveryOrderDataList as unknown[] | undefined;
    // An absent list stays absent. An empty array is truthy, so it is kept as an empty list.
    return lines ? { ...delivery, deliveryOrderDataList: lines.map((line) => project(line, DELIVERY_LINE)) } : delivery;
  });
  demand(list.length <= 1, REFUSAL); // every row carries the one code asked for
  return { count: reply.count, list };
}

function projectStock(reply: JsonRecord, query: JsonRecord): JsonRecord {
  demand(isListOf(reply.goodsInventory, 0, 100), REFUSAL);
  // The cast holds because the accepted query has checked the codes as a list of distinct texts.
  const requested = query.skuCodeList as string[];
  // Shared by all groups, so a SKU that appears under two of them is refused just like a repeat
  // within one.
  const returned = new Set<string>();
  const goodsInventory = reply.goodsInventory.map((value) => {
    const group = project(value, STOCK_GROUP);
    const skuList = (group.skuList as unknown[]).map((item) => {
      const sku = project(item, STOCK_SKU);
      const code = sku.skuCode as string;
      // A code must have been asked for and not seen before. Because of this, the size of the set
      // equals the number of SKUs in the result.
      demand(requested.includes(code) && !returned.has(code), REFUSAL);
      returned.add(code);
      return { ...sku, warehouseInventoryList: (sku.warehouseInventoryList as unknown[]).map((row) => project(row, STOCK_WAREHOUSE)) };
    });
    return { ...group, skuList };
  });
  // Missing codes are reported rather than refused, in the order of the query: asked for C, A, B
  // and given A, the result counts 3 requested and 1 returned, and lists C and B as missing.
  return {
    goodsInventory,
    requestedSkuCount: requested.length,
    returnedSkuCount: returned.size,
    missingSkuCodes: requested.filter((code) => !returned.has(code)),
    invType: query.invType,
  };
}

export function isFullManagedProcurementPayload(operation: unknown, payload: unknown): boolean {
  return succeeds(() => normalizeFullManagedProcurementPayload(operation, payload));
}

export function isFullManagedProcurementResult(operation: unknown, reply: unknown, payload: unknown): boolean {
  return succeeds(() => projectFullManagedProcurementResult(operation, reply, payload));
}

export function buildFullManagedProcurementReadRequest(operation: ProcurementOperation, payload: unknown): OpenApiRequest {
  // Throws before a request exists if the payload is not acceptable.
  const accepted = normalizeFullManagedProcurementPayload(operation, payload);
  return openApiRequest(fullManagedProcurementOperations[operation], accepted);
}

export function parseFullManagedProcurementQuery(operation: unknown, query: string): JsonRecord {
  // The operation is tested first because the method lookup needs a known name. Operations read by
  // POST have no query text and are refused.
  demand(isFullManagedProcurementOperation(operation) && fullManagedProcurementOperations[operation].method === "GET", REFUSAL);
  // These three keys become numbers; orderNos stays text, so "12" is still an order number.
  return normalizeFullManagedProcurementPayload(operation, queryRecord(query, ["pageNumber", "pageSize", "type"], REFUSAL));
}

/**
 * Finds the operation from its path, which is possible because the three paths differ; undefined
 * if none fits.
 */
export function fullManagedProcurementPathOperation(path: unknown): ProcurementOperation | undefined {
  return operationOfPath(fullManagedProcurementOperations, path);
}
