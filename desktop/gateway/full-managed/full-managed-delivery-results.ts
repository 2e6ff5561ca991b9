/*
 * Turns replies to the plain delivery operations into fresh objects that hold just the named
 * fields, and throws the fulfillment refusal when a reply breaks a rule. A reply is first copied
 * within size limits, then a table of field checks picks out and tests what is kept. Shipping
 * basics need more work: their lists and routes go through helpers that accept several spellings
 * of the same data. The results are shaped so that they can pass through the same projection
 * again.
 */
import type { FullManagedReceivingWarehouse, FullManagedShippingBasics } from "../../../contracts/core/full-managed";
import { SHEIN_DOMAINS, SHEIN_LABEL_STORAGE_HOST } from "../../../contracts/marketplace-hosts";
import { copyWithinLimits } from "../../../contracts/checks/bounded-walk";
import { isListOf, isSafeText, type JsonRecord } from "../../../contracts/checks/contract-values";
import { FULFILLMENT_REFUSAL } from "./full-managed-delivery-payloads";
import { areDistinct, demand, projectFields, text, type Fields } from "./full-managed-rules";
import { anything, integer, oneOf } from "../../../contracts/checks/record-checks";
import { webAddress } from "../../../contracts/checks/web-address";

export const project = (value: unknown, fields: Fields) => projectFields(value, fields, FULFILLMENT_REFUSAL);

/** A whole reply, bounded before any of it is read. */
export function boundedReply(value: unknown): JsonRecord {
  const copy = copyWithinLimits(value, {
    values: 30_000,
    depth: 9,
    items: 1000,
    keys: Number.POSITIVE_INFINITY,
    isKey: text(128),
    // The limit is on one text of the reply, measured in UTF-16 units, so a text of 20,001 units
    // refuses the whole reply.
    isText: (string) => string.length <= 20_000,
  });
  demand(copy, FULFILLMENT_REFUSAL);
  return copy;
}

export function projectShippingBasics(value: unknown): FullManagedShippingBasics {
  const reply = boundedReply(value);
  // An absent type and null both become null, while 0 or the text "1" is refused rather than
  // converted.
  const packageType = reply.packageType ?? null;
  demand(packageType === null || packageType === 1 || packageType === 2, FULFILLMENT_REFUSAL);
  return {
    addressList: rows(reply.addressList, "addressId", "addressName", "isSharedAddress"),
    deliveryTypeList: rows(reply.deliveryTypeList, "deliveryTypeValue", "deliveryTypeName"),
    expressCompanyList: rows(reply.expressCompanyList, "companyCode", "companyName", "isSupport", "isRecommend"),
    supplierWarehouseList: rows(reply.supplierWarehouseList, "supplierWarehouseId", "warehouseName"),
    packageType,
    shippingRouteList: shippingRoutes(reply.shippingRouteList),
  };
}

/** Rows are told apart by the text of their id: the number 5 and the text "5" are one row. */
function rows<Row>(value: unknown, id: string, ...fields: string[]): Row[] {
  // An absent list counts as empty, so callers get an array either way.
  if (value === undefined || value === null) return [];
  demand(isListOf(value, 0, 200), FULFILLMENT_REFUSAL);
  const isId = (candidate: unknown) => integer(1)(candidate) || isSafeText(candidate, 1, 200);
  // The id alone is checked; the other fields accept whatever came, even nothing, so a company
  // without a name still passes.
  const table: Fields = { [id]: isId, ...Object.fromEntries(fields.map((field) => [field, anything])) };
  const projected = value.map((row) => project(row, table));
  demand(areDistinct(projected.map((row) => String(row[id]))), FULFILLMENT_REFUSAL);
  return projected as Row[];
}

function shippingRoutes(value: unknown): number[] {
  if (value === undefined || value === null || value === "") return [];
  if (typeof value === "string") {
    // Single digits with bare commas: "0,2" gives [0, 2], while "0, 2" or a trailing comma is
    // refused before Number could turn it into something else.
    demand(/^[012](,[012])*$/.test(value), FULFILLMENT_REFUSAL);
    return value.split(",").map(Number);
  }
  // The array form lets an already projected result through a second time.
  demand(Array.isArray(value) && value.every(oneOf(0, 1, 2)), FULFILLMENT_REFUSAL);
  return [...value] as number[];
}

export function projectReceivingWarehouse(value: unknown): FullManagedReceivingWarehouse {
  return project(boundedReply(value), {
    subWareHouseId: integer(1),
    subWarehouseName: text(500),
    warehouseAddress: text(2000),
    warehouseContact: anything,
    warehousePhone: anything,
  }) as unknown as FullManagedReceivingWarehouse;
}

export function projectCreation(value: unknown): JsonRecord {
  return project(boundedReply(value), {
    deliveryCode: text(100),
    expressCode: anything,
    reserveParcelTime: anything,
    reserveParcelTimeEnd: anything,
  });
}

export function projectDeliveryLabel(value: unknown): JsonRecord {
  return project(boundedReply(value), {
    url: isLabelUrl,
    packingType: oneOf(1, 2),
    // A label covers 1 to 200 orders, none named twice.
    orderNoList: (list) => isListOf(list, 1, 200) && list.every(text()) && areDistinct(list),
  });
}

function isLabelUrl(value: unknown): boolean {
  const url = isSafeText(value, 1, 8000) ? webAddress(value) : undefined;
  // A missing address fails the first comparison, so the later reads are not reached. An empty
  // port means the default one; ":8443" is refused.
  return url?.protocol === "https:" && url.port === "" && isLabelHost(url.hostname);
}

function isLabelHost(host: string): boolean {
  // The dot before the domain matters: with "shein.com" listed, "label.shein.com" ends in
  // ".shein.com" and passes, but "labelshein.com" and "shein.com" itself do not.
  return host === SHEIN_LABEL_STORAGE_HOST || SHEIN_DOMAINS.some((domain) => host.endsWith(`.${domain}`));
}
