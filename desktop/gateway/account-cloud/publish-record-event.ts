/*
 * Checks publication events in two shapes that share their required and optional fields: the one
 * the host sends, and the listed one, which may also carry a cursor. Both go through one guard
 * that looks at size first, then at injected identity, and at the fields last. The optional
 * history nests SKU details, a source address with limited query parameters, and the purchase
 * price snapshot.
 */
import { anything, type Check, isBoolean, jsonBytes, listOf, oneOf, record } from "../../../contracts/checks/record-checks";
import { isUuid } from "../../../contracts/checks/uuid";
import { noInjectedIdentity } from "./cloud-identity-guard";
import { lineText, pageAddress } from "./cloud-values";
import { purchaseShape } from "./purchase-price-contract";

/**
 * Measured on the event's JSON form, and inclusive: 246,272 bytes still passes.
 */
const MAX_EVENT_BYTES = 246_272;

/** Parameters that name a product; any other could track or identify the seller. */
const SOURCE_PARAMETERS = new Set(["id", "goods_id", "product_id", "item_id", "sku", "skucode", "skcid"]);

/**
 * Empty text passes as no address. Otherwise each parameter name must be in the set once
 * lowercased: "?SKU=1" passes, "?SKU=1&utm_source=x" fails, and an address without a query passes.
 */
const sourceUrl: Check = (value) => {
  if (!lineText(2_000)(value)) return false;
  if (value === "") return true;
  const url = pageAddress(value);
  return url !== undefined && [...url.searchParams.keys()].every((name) => SOURCE_PARAMETERS.has(name.toLowerCase()));
};

const skuDetail = record(
  {
    skc: lineText(100),
    sku: lineText(100),
    supplierSku: lineText(100),
    kind: oneOf("supply", "selling"),
    amount: lineText(40),
    currency: lineText(3),
  },
  { site: lineText(40) },
);

const history = record(
  { capturedAt: lineText(50), priceBasis: oneOf("current_collected_record", "manual_cost") },
  {
    sourceSku: lineText(160),
    sourceTitle: lineText(500),
    sourcePrice: lineText(40),
    sourceCurrency: lineText(3),
    sourceUrl,
    collectedAt: lineText(50),
    publishMode: lineText(40),
    businessMode: lineText(40),
    site: lineText(40),
    supplierCode: lineText(160),
    skuDetails: listOf(skuDetail, 0, 1_000),
    detailsTruncated: isBoolean,
    purchase: purchaseShape,
  },
);

/**
 * Counts UTF-16 units and accepts the empty string.
 */
const shortString =
  (most: number): Check =>
  (value) =>
    typeof value === "string" && value.length <= most;

const required = {
  eventId: isUuid,
  recordId: shortString(160),
  occurredAt: anything,
  productTitle: shortString(500),
  status: oneOf("pending", "publishing", "success", "failed", "partial", "cancelled"),
};

const optional = {
  history,
  sourcePlatform: anything,
  sourceProductId: anything,
  storeId: anything,
  storeName: anything,
  market: anything,
  publishedProductId: anything,
  skuCount: anything,
  errorCode: anything,
};

/**
 * The order matters: an oversized value is refused before the identity and shape checks have to go
 * through it.
 */
const guarded =
  (shape: Check): Check =>
  (value) =>
    jsonBytes(value) <= MAX_EVENT_BYTES && noInjectedIdentity(value) && shape(value);

/** An event as the host sends it. */
export const sentEvent = guarded(record(required, optional));

/** An event as the member service answers it, with its place in the list. */
export const listedEvent = guarded(record(required, { ...optional, cursor: anything }));
