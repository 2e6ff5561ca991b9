/*
 * Decides which payloads about full-managed deliveries may be sent on. Each table states the
 * permitted fields of one payload, and acceptPayload refuses extra fields and returns a plain JSON
 * copy. Rules across several lines, such as distinct SKUs or matching package numbers, follow in
 * the functions once the single lines have passed their tables. A refusal throws one shared
 * message whichever rule was broken.
 */
import type { FullManagedDeliveryCreation, FullManagedDeliveryInput } from "../../../contracts/core/full-managed";
import { beijingTimestamp, isBoundedInteger, isListOf, isRecord, isSafeText, type JsonRecord } from "../../../contracts/checks/contract-values";
import { acceptPayload, areDistinct, demand, optional, text, uuid, type Fields } from "./full-managed-rules";
import { type Check, integer, oneOf } from "../../../contracts/checks/record-checks";

export const FULFILLMENT_REFUSAL = "全托管发货参数或平台响应格式无效";

const MAXIMUM_QUANTITY = 1_000_000;

/** One purchase order, never a list of them. */
const orderNumber: Check = (value) => isSafeText(value, 1, 160) && !value.includes(",");
/**
 * beijingTimestamp yields NaN for text that it can't read. Whether the time lies ahead isn't
 * judged here but during preparation.
 */
const pickUpTime: Check = (value) => !Number.isNaN(beijingTimestamp(value));
const packageCount = integer(1, 999);

const SHIPPING_BASIC: Fields = {
  orderType: oneOf(1, 2),
  orderNoList: orderNumber,
  addressId: optional(integer(1)),
  includeSharedAddr: optional(oneOf(1, 2)),
};

const RECEIVING_WAREHOUSE: Fields = {
  addressId: integer(1),
  expressMode: text(100),
  orderType: oneOf(1, 2),
  sendType: oneOf(1),
  orderNoList: orderNumber,
  shippingRoute: oneOf(0),
};

/**
 * A line may ship 0 units as long as another line ships something, which acceptCreationPayload
 * checks for the whole list.
 */
const CREATION_LINE: Fields = {
  skuCode: text(),
  orderNo: text(),
  orderQuantity: integer(1, MAXIMUM_QUANTITY),
  tempDeliveryQuantity: integer(0, MAXIMUM_QUANTITY),
  packageNum: optional(packageCount),
};

const EXPRESS: Fields = {
  addrId: integer(1),
  expressCode: text(100),
  packageNumber: packageCount,
  reserveParcelTime: pickUpTime,
};

const CREATION: Fields = {
  adminName: text(200),
  // Only the length is checked at this point; acceptCreationPayload runs the entries through
  // CREATION_LINE.
  list: (value) => isListOf(value, 1, 1000),
  orderType: oneOf(1, 2),
  deliveryType: oneOf(1),
  shippingRoute: oneOf(0),
  expressId: text(100),
  // Exactly one entry is allowed, so reading the first entry later covers the whole list.
  expressInfo: (value) => isListOf(value, 1, 1),
  supplierWarehouseId: integer(1),
};

const DELIVERY_INPUT: Fields = {
  orderNo: orderNumber,
  addressId: integer(1),
  supplierWarehouseId: integer(1),
  expressId: text(100),
  expressCode: text(100),
  packageNumber: packageCount,
  reserveParcelTime: pickUpTime,
  adminName: text(200),
  quantities: (value) => isListOf(value, 1, 1000),
  previousAttemptId: optional(uuid),
};

const INPUT_QUANTITY: Fields = { skuCode: text(), quantity: integer(0, MAXIMUM_QUANTITY) };

const accept = (value: unknown, fields: Fields) => acceptPayload(value, fields, FULFILLMENT_REFUSAL);

export const acceptShippingBasicPayload = (value: unknown) => accept(value, SHIPPING_BASIC);
export const acceptReceivingWarehousePayload = (value: unknown) => accept(value, RECEIVING_WAREHOUSE);
export const acceptLabelPayload = (value: unknown) => accept(value, { deliveryNo: text(100) });
/**
 * A missing or false confirmed is refused, so a confirmation has to be stated outright.
 */
export const acceptConfirmationPayload = (value: unknown) => accept(value, { previewId: uuid, confirmed: oneOf(true) });
export const acceptAttemptPayload = (value: unknown) => accept(value, { attemptId: uuid });
export const acceptHistoryPayload = (value: unknown) => accept(value, { orderNo: orderNumber, beforeAttemptId: optional(uuid) });

/**
 * The wrapper may hold nothing but input, which then has to satisfy the full delivery table.
 */
export function acceptPreviewPayload(value: unknown): JsonRecord {
  const { input } = accept(value, { input: isRecord });
  return { input: normalizeFullManagedDeliveryInput(input) };
}

export function normalizeFullManagedDeliveryInput(value: unknown): FullManagedDeliveryInput {
  const input = accept(value, DELIVERY_INPUT) as unknown as FullManagedDeliveryInput;
  // The accepted copies serve only for checking; the returned input is already a copy made by the
  // line before. A SKU listed twice is refused, which lets composeBatch build a map from the
  // quantities without losing one.
  const quantities = input.quantities.map((item) => accept(item, INPUT_QUANTITY));
  demand(areDistinct(quantities.map((item) => item.skuCode)), FULFILLMENT_REFUSAL);
  return input;
}

export function acceptCreationPayload(value: unknown): JsonRecord {
  const payload = accept(value, CREATION);
  const { list, expressInfo } = payload as unknown as FullManagedDeliveryCreation;
  // The lines must pass first, because the rules below compare their quantities and order numbers
  // as known types.
  for (const line of list) accept(line, CREATION_LINE);
  const express = accept(expressInfo[0], EXPRESS);

  // A missing packageNum counts as a value of its own, so either every line has the same number or
  // none has one. Lines with 3 and 3 pass when the express entry also says 3; 3 and undefined make
  // a set of two and are refused. The other conditions require distinct SKUs, a single order, no
  // line above its ordered quantity and at least one unit in total.
  const packageNumbers = new Set(list.map((line) => line.packageNum));
  demand(
    areDistinct(list.map((line) => line.skuCode)) &&
      list.every((line) => line.orderNo === list[0]?.orderNo && isBoundedInteger(line.tempDeliveryQuantity, 0, line.orderQuantity)) &&
      list.some((line) => line.tempDeliveryQuantity > 0) &&
      packageNumbers.size === 1 &&
      (packageNumbers.has(undefined) || packageNumbers.has(express.packageNumber as number)),
    FULFILLMENT_REFUSAL,
  );
  return payload;
}
