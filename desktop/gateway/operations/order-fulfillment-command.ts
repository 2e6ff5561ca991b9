/*
 * Checks the payload of each shipping operation before it is used. A table maps every operation to
 * one rule, and the small checks above it are shared between those rules. The entry point refuses
 * unknown operations, makes a size-limited copy of the payload and applies the rule to that copy.
 * Callers get the frozen copy or null.
 */
import {
  boundedJsonCopy,
  hasExactOwnKeys,
  hasOwnKeys,
  isListOf,
  isOneOf,
  isOptional,
  isRecord,
  isSafeText,
  type JsonRecord,
  matches,
} from "../../../contracts/checks/contract-values";
import { operationsOf, type OperationsOf, propertiesOf } from "../shein-operations";

/** Shipping of orders that the seller fulfils on their own. */
export const FULFILLMENT_OPERATIONS = operationsOf("shipping");
/**
 * Derived from the operation properties, so an operation marked as a write joins this list without
 * a change here.
 */
export const FULFILLMENT_WRITES = FULFILLMENT_OPERATIONS.filter((operation) => propertiesOf(operation).kind === "write");

const MAX_PAYLOAD_BYTES = 65_536;
/**
 * A bigint, because a number can't hold 19 digits exactly.
 */
const MAX_GOODS_ID = 9_223_372_036_854_775_807n;

/**
 * Because of the second parameter, this must not be passed straight to every or isOptional. every
 * would hand over the index as the maximum, so the first entry would be limited to 0 characters.
 * That is why callers wrap it in a function of one argument.
 */
const isShippingText = (value: unknown, maximum = 200) => isSafeText(value, 1, maximum);
const isOrderNumber = (value: unknown) => isShippingText(value, 64);
/**
 * Decimal text with up to seven digits and three decimals. "12.5" passes; "0.000" fits the pattern
 * but is refused because its value is zero.
 */
const isDimension = (value: unknown) => matches(value, /^[0-9]{1,7}(?:\.[0-9]{1,3})?$/) && Number(value) > 0;
/**
 * The pattern admits 19 digits, which reaches past the maximum, so the value is compared too. It
 * runs first, since BigInt throws on text that is no number.
 */
const isGoodsId = (value: unknown) => matches(value, /^[1-9][0-9]{0,18}$/) && BigInt(value) <= MAX_GOODS_ID;
/**
 * Ids have no leading zeros, so equal numbers have equal text and the set finds every duplicate.
 */
const isGoodsIdList = (value: unknown) => isListOf(value, 1, 100) && value.every(isGoodsId) && new Set(value).size === value.length;

const isOrderOnly = (payload: JsonRecord) => hasExactOwnKeys(payload, ["orderNo"]) && isOrderNumber(payload.orderNo);

/** The same request reads an address (1) or takes the order into preparation (2). */
const isAddressRequest = (payload: JsonRecord, handleType: number) =>
  hasExactOwnKeys(payload, ["orderNo", "handleType"]) && isOrderNumber(payload.orderNo) && payload.handleType === handleType;

/**
 * Sizes are accepted in centimetres and weight in grams only; another unit is refused, not
 * converted. The package contents may be left out, but if given they must list at least one goods
 * id.
 */
function isQuote(payload: JsonRecord): boolean {
  const { packageSizeInfo: size, packageWeightInfo: weight, prePackageInfo: contents } = payload;
  return (
    hasOwnKeys(payload, ["orderNo", "warehouseAddressCode", "packageSizeInfo", "packageWeightInfo"], ["prePackageInfo"]) &&
    isOrderNumber(payload.orderNo) &&
    isShippingText(payload.warehouseAddressCode) &&
    isRecord(size) &&
    hasExactOwnKeys(size, ["packageHeight", "packageLength", "packageWidth", "unit"]) &&
    [size.packageHeight, size.packageLength, size.packageWidth].every(isDimension) &&
    size.unit === "cm" &&
    isRecord(weight) &&
    hasExactOwnKeys(weight, ["packageWeight", "unit"]) &&
    isDimension(weight.packageWeight) &&
    weight.unit === "g" &&
    isOptional(contents, (value) => isRecord(value) && hasExactOwnKeys(value, ["goodsIds"]) && isGoodsIdList(value.goodsIds))
  );
}

function isPackage(value: unknown): boolean {
  return (
    isRecord(value) &&
    hasOwnKeys(value, ["orderNo"], ["goodsIds"]) &&
    isOrderNumber(value.orderNo) &&
    isOptional(value.goodsIds, isGoodsIdList)
  );
}

function isTrackingEntry(value: unknown): value is JsonRecord {
  return (
    isRecord(value) &&
    hasOwnKeys(value, ["goodsId", "expressCode", "expressIdCode", "status"], ["expressChannelCode"]) &&
    isGoodsId(value.goodsId) &&
    isShippingText(value.expressCode, 128) &&
    isShippingText(value.expressIdCode) &&
    value.status === 2 &&
    isOptional(value.expressChannelCode, (code) => isShippingText(code))
  );
}

/**
 * One goods id may appear once in a list, even with different express codes. The entries are
 * checked before their ids are read.
 */
function isTrackingList(value: unknown): boolean {
  return isListOf(value, 1, 100) && value.every(isTrackingEntry) && new Set(value.map((entry) => entry.goodsId)).size === value.length;
}

/**
 * The type demands a rule for every shipping operation, so adding one without a rule fails to
 * compile.
 */
const PAYLOAD_RULES: Readonly<Record<OperationsOf<"shipping">, (payload: JsonRecord) => boolean>> = {
  query_order_fulfillment_capabilities: (payload) => hasExactOwnKeys(payload, []),
  read_order_address: (payload) => isAddressRequest(payload, 1),
  prepare_order_shipment: (payload) => isAddressRequest(payload, 2),
  query_order_warehouses: isOrderOnly,
  query_order_channels: (payload) =>
    hasOwnKeys(payload, [], ["warehouseAddressCode"]) && isOptional(payload.warehouseAddressCode, (code) => isShippingText(code)),
  quote_order_shipping: isQuote,
  // The package list must hold exactly one entry, although it is a list.
  place_order_shipment: (payload) =>
    hasExactOwnKeys(payload, ["expressChannelCode", "preRequestId", "packageInfoList"]) &&
    isShippingText(payload.expressChannelCode) &&
    isShippingText(payload.preRequestId) &&
    isListOf(payload.packageInfoList, 1, 1) &&
    payload.packageInfoList.every(isPackage),
  // Either number is enough and both are allowed, but an empty payload would name no shipment and
  // is refused.
  query_order_shipment: (payload) =>
    hasOwnKeys(payload, [], ["placeRequestId", "deliveryNo"]) &&
    Object.keys(payload).length > 0 &&
    Object.values(payload).every((value) => isShippingText(value)),
  switch_order_self_shipping: isOrderOnly,
  // A label is named in one of two ways: by the delivery number alone, or by the order with 1 to
  // 100 package numbers. Mixing the two matches neither key set.
  print_order_label: (payload) =>
    hasExactOwnKeys(payload, ["deliveryNo"])
      ? isShippingText(payload.deliveryNo)
      : hasExactOwnKeys(payload, ["orderNo", "packageNo"]) &&
        isOrderNumber(payload.orderNo) &&
        isListOf(payload.packageNo, 1, 100) &&
        payload.packageNo.every((number) => isShippingText(number)),
  upload_order_tracking: (payload) =>
    hasExactOwnKeys(payload, ["orderNo", "infoList"]) && isOrderNumber(payload.orderNo) && isTrackingList(payload.infoList),
};

export function normalizeFulfillmentPayload(operation: string, value: unknown): Readonly<JsonRecord> | null {
  if (!isOneOf(operation, FULFILLMENT_OPERATIONS) || !isRecord(value)) return null;
  // The rule runs on the copy, not on the input, so a later change to the caller's object can't
  // alter what was checked.
  const payload = boundedJsonCopy(value, MAX_PAYLOAD_BYTES);
  // The freeze covers the top level only; nested records and lists in the copy can still be
  // changed.
  return payload && PAYLOAD_RULES[operation](payload) ? Object.freeze(payload) : null;
}
