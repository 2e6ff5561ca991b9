/*
 * Builds the table of handlers for full-managed stores, each taking a store and a payload. Order,
 * stock and shipping answers are computed from the purchase orders, while delivery, label and
 * history answers come from the recorded attempts. Preview, confirm and look are handed straight
 * to the attempts object, which keeps the state of a delivery between those calls. The handlers
 * themselves only read and reshape, and they refuse when a store or a required record does not
 * fit.
 */
import type { FullManagedDeliveryInput, FullManagedPurchaseLine, FullManagedPurchaseOrder } from "../../../contracts/core/full-managed";
import { SHEIN_LABEL_STORAGE_HOST } from "../../../contracts/marketplace-hosts";
import type { JsonRecord } from "../../../contracts/checks/contract-values";
import { refuse } from "../errors";
import type { DeliveryAttempt, DeliveryAttempts } from "./delivery-attempts";
import type { PurchaseOrders } from "./full-managed-orders";
import { RECEIVING_WAREHOUSE, shippingBasics } from "./full-managed-shipping";
import type { Operations } from "./operations";

/**
 * Fixed number of receipts in one history answer; unlike the order query, the caller cannot choose
 * it.
 */
const HISTORY_PAGE = 20;

export function fullManagedOperations(orders: PurchaseOrders, attempts: DeliveryAttempts) {
  return {
    query_full_managed_purchase_orders({ store, payload }) {
      // The orders lookup refuses any store that is not full-managed, so the filter only runs for
      // stores that have orders.
      const found = orders.of(store).filter((order) => isQueried(order, payload));
      const { pageNumber, pageSize } = payload as { pageNumber: number; pageSize: number };
      // Pages count from 1: page 2 of size 20 starts at index 20. A page past the end gives an
      // empty list, while count still tells how many orders matched.
      const start = (pageNumber - 1) * pageSize;
      return { count: found.length, pageNo: pageNumber, pageSize, list: found.slice(start, start + pageSize) };
    },
    query_full_managed_deliveries({ store, payload }) {
      // Called only for its refusal: another kind of store gets an error here, whereas an unknown
      // delivery code in a full-managed store gets an empty list.
      orders.of(store);
      const attempt = attempts.of(store).find((candidate) => candidate.receipt.deliveryCode === payload.deliveryCode);
      return attempt ? { count: 1, list: [deliveryOrder(attempt)] } : { count: 0, list: [] };
    },
    query_full_managed_stock({ store, payload }) {
      const asked = payload.skuCodeList as string[];
      // Keyed by SKU code, so when several orders hold the same SKU the line of the last one is
      // reported.
      const lines = new Map(orders.of(store).flatMap((order) => order.orderExtends.map((line) => [line.skuCode, line] as const)));
      // Keeps the order of the request and drops unknown codes, because flatMap flattens the empty
      // array away. A code asked for twice appears twice.
      const found = asked.flatMap((code) => lines.get(code) ?? []);
      const skcNames = [...new Set(found.map((line) => line.skc))];
      return {
        goodsInventory: skcNames.map((skcName) => ({
          spuName: skcName,
          skcName,
          skuList: found.filter((line) => line.skc === skcName).map((line) => stockOf(line, payload.invType)),
        })),
      };
    },

    // The order number is compared by strict equality, so despite its plural name orderNoList has
    // to be one string; an unknown number is refused before anything is built.
    query_full_managed_shipping_basic: ({ store, payload }) => shippingBasics(orders.known(store, payload.orderNoList), payload.addressId),
    query_full_managed_receiving_warehouse({ store, payload }) {
      orders.known(store, payload.orderNoList);
      return RECEIVING_WAREHOUSE;
    },
    print_full_managed_delivery_label({ store, payload }) {
      // A label needs an existing delivery, so an unknown code is refused here, unlike the empty
      // answer of the delivery query.
      const attempt = attempts.of(store).find((candidate) => candidate.receipt.deliveryCode === payload.deliveryNo) ?? refuse("SHEIN_UPSTREAM_REJECTED");
      const { packageType, orderNo } = attempt.preparation.summary;
      return { url: `https://${SHEIN_LABEL_STORAGE_HOST}/labels/${attempt.receipt.deliveryCode}.pdf`, packingType: packageType, orderNoList: [orderNo] };
    },

    preview_full_managed_delivery: ({ store, payload }) => attempts.preview(store, payload.input as FullManagedDeliveryInput),
    confirm_full_managed_delivery: ({ store, payload }) => attempts.confirm(store, payload.previewId),
    query_full_managed_delivery_attempt: ({ store, payload }) => attempts.look(store, payload.attemptId),
    list_full_managed_delivery_attempts({ store, payload }) {
      const { orderNo, beforeAttemptId } = payload;
      const newestFirst = attempts.of(store).map((attempt) => attempt.receipt).filter((receipt) => receipt.orderNo === orderNo).toReversed();
      // Without a cursor findIndex gives -1 and the page starts at 0; a cursor at index 19 starts
      // it at 20, just after the receipt already seen. An unknown cursor also starts again from
      // the newest.
      const start = newestFirst.findIndex((receipt) => receipt.attemptId === beforeAttemptId) + 1;
      const items = newestFirst.slice(start, start + HISTORY_PAGE);
      // With 45 receipts, a page from 20 ends at 40 and more remain; the page from 40 holds 5,
      // reaches 45 and ends the list with a null cursor.
      const hasMore = start + items.length < newestFirst.length;
      return { orderNo, items, hasMore, nextCursor: hasMore ? items.at(-1)?.attemptId : null };
    },
  } satisfies Partial<Operations>;
}

/**
 * A filter that is absent lets every order pass, and those present must all hold. Times are
 * compared as text, which matches time order only while both sides use the same fixed-width
 * format. An order without addTime counts as "", so it fails any non-empty start time but passes
 * an end time. Both ends are inclusive.
 */
function isQueried(order: FullManagedPurchaseOrder, { orderNos, combineTimeStart, combineTimeEnd, type }: Readonly<JsonRecord>): boolean {
  const issued = order.addTime ?? "";
  return (
    (typeof orderNos !== "string" || orderNos.split(",").includes(order.orderNo)) &&
    (typeof combineTimeStart !== "string" || issued >= combineTimeStart) &&
    (typeof combineTimeEnd !== "string" || issued <= combineTimeEnd) &&
    (type === undefined || order.type === type)
  );
}

/**
 * Joins the three parts of an attempt: the receipt gives code, time and order number, the summary
 * gives readable names, and the wire request gives ids and the quantities sent.
 */
function deliveryOrder({ receipt, preparation }: DeliveryAttempt) {
  const { wire, summary } = preparation;
  return {
    deliveryCode: receipt.deliveryCode,
    deliveryType: 1,
    deliveryTypeName: "快递发货",
    expressCompanyName: summary.carrier,
    expressId: wire.expressId,
    expressCode: summary.trackingNumber,
    sendPackage: summary.packageNumber,
    reserveParcelTime: summary.reserveParcelTime,
    addTime: receipt.createdAt,
    status: 1,
    orderNoList: [receipt.orderNo],
    supplierWarehouseId: wire.supplierWarehouseId,
    supplierWarehouseName: summary.senderWarehouse,
    deliveryOrderDataList: wire.list.map((line) => ({ orderNo: line.orderNo, skuCode: line.skuCode, deliveryQuantity: line.tempDeliveryQuantity })),
  };
}

/** Physical stock is what SHEIN has stored; the seller's own stock is what the order still needs. */
function stockOf({ skuCode, orderQuantity, storageQuantity }: FullManagedPurchaseLine, invType: unknown) {
  const stored = (invType === "PI" ? storageQuantity : orderQuantity) ?? 0;
  // A tenth, rounded down, counts as locked: 57 stored gives 5 locked and 52 usable, and fewer
  // than 10 locks nothing. Usable is derived from the same two numbers, so the totals and the
  // warehouse row agree.
  const locked = Math.floor(stored / 10);
  return {
    skuCode,
    totalInventoryQuantity: stored,
    totalLockedQuantity: locked,
    totalTempLockQuantity: 0,
    totalUsableInventory: stored - locked,
    totalTransitQuantity: 0,
    totalOutOfStockQty: 0,
    warehouseInventoryList: [
      { warehouseCode: invType === "PI" ? "FS01" : "WH-YW-01", warehouseType: invType, inventoryQuantity: stored, lockedQuantity: locked, usableInventory: stored - locked, transitQuantity: 0 },
    ],
  };
}
