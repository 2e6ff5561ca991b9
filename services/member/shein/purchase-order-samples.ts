/*
 * Computes sample purchase orders from their index alone, without randomness, so the same store id
 * and time give the same orders. The orders are spaced back from the present, and each gets one
 * line per size with quantities that fit its status.
 */
import type { FullManagedPurchaseLine, FullManagedPurchaseOrder } from "../../../contracts/core/full-managed";
import { COLOURS } from "../../shared/pictures/colours";
import { SAMPLE_PRODUCTS, SIZES } from "../../shared/product-table";
import { beijingText } from "../../shared/beijing-time";

const ORDERS = 41;
const SHIPPING = 3;
/** Most orders wait for the seller; the others show the later states, and one that the platform alone knows. */
const STATUSES = [3, 3, 2, 3, 4, 3, 5, 3, 8, 3, 7, 3, 6, 3, 10];
const HOUR = 3_600_000;

/** The purchase orders that SHEIN has issued to a full-managed store within the last four weeks. */
export function samplePurchaseOrders(storeId: string, now: number): FullManagedPurchaseOrder[] {
  // Orders lie 16 hours apart, newest first. The last one, index 40, was issued 640 hours ago, a
  // little under 27 days.
  return Array.from({ length: ORDERS }, (_, index) => purchaseOrder(storeId, index, now - index * 16 * HOUR));
}

function purchaseOrder(storeId: string, index: number, issuedAt: number): FullManagedPurchaseOrder {
  // The statuses repeat after the end of the table: index 17 takes entry 2, which is status 2.
  const status = STATUSES[index % STATUSES.length]!;
  const isUrgent = index % 8 === 3;
  const lines = orderLines(index, status);
  // Leaves one order with the field absent instead of zero, so readers have to handle both.
  if (index === 4) delete lines[0]?.storageQuantity;
  return {
    orderNo: `PO${storeId.slice(-4)}${String(1001 + index)}`,
    type: isUrgent ? 1 : 2,
    status,
    sceneType: index % 12 === 11 ? 3 : 1,
    firstMark: index % 10 === 5,
    requestReceiptTime: beijingText(issuedAt + 240 * HOUR),
    requestTakeParcelTime: beijingText(issuedAt + 120 * HOUR),
    addTime: beijingText(issuedAt),
    updateTime: beijingText(issuedAt + HOUR),
    warehouseName: "佛山一号仓",
    storageId: 31,
    currency: "CNY",
    currencyName: "人民币",
    orderExtends: lines,
  };
}

function orderLines(index: number, status: number): FullManagedPurchaseLine[] {
  const sample = SAMPLE_PRODUCTS[index % SAMPLE_PRODUCTS.length]!;
  const colour = sample.colours[0]!;
  // A shape without sizes gets a single one-size entry; otherwise the order would have no lines.
  const sizes = SIZES[sample.shape].length > 0 ? SIZES[sample.shape] : ["均码"];
  const skc = `sf25${String(1001 + index)}`;
  return sizes.map((size, position) => {
    // Stays between 20 and 79. Index 6, position 0 gives 20 + 42 = 62.
    const orderQuantity = 20 + ((index * 7 + position * 5) % 60);
    const isSent = status > SHIPPING && status !== 10;
    // Status 10 is excluded by name because it is numerically above both thresholds. For a stored
    // order of 62, the first size shows 62 received, 61 stored and 1 defective.
    const isStored = status >= 5 && status !== 10;
    return {
      skc,
      skuCode: `I${skc.slice(2)}${position + 1}`,
      supplierCode: `${sample.shape.toUpperCase()}-${1001 + index}`,
      supplierSku: `${sample.shape.toUpperCase()}-${1001 + index}-${position + 1}`,
      suffixZh: `${COLOURS[colour].name} ${size}`,
      orderQuantity,
      deliveryQuantity: isSent ? orderQuantity : 0,
      receiptQuantity: isStored ? orderQuantity : 0,
      storageQuantity: isStored ? orderQuantity - (position === 0 ? 1 : 0) : 0,
      defectiveQuantity: isStored && position === 0 ? 1 : 0,
    };
  });
}
