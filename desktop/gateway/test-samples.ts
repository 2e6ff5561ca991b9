// Valid records of every contract, for the tests and the measurements.

import { SHEIN_AUTHORIZATION_HOST } from "../../contracts/marketplace-hosts";
import type { GatewayExecutors } from "./broker-routes";
import type { JsonRecord } from "../../contracts/checks/contract-values";
import { type SheinOperation, WRITE_SHEIN_OPERATIONS } from "./shein-operations";

/**
 * Text, although it is all digits: the migration contract refuses a store id given as a number.
 */
export const STORE = "7100001";
/**
 * Lower case with letters in it, so that toUpperCase yields a different text. The tests use this
 * to tell where case matters.
 */
export const REQUEST_ID = "5f0c9a52-3b1e-4c57-9d2a-0d6f6f1c8a01";
/**
 * Differs from REQUEST_ID, so that a mix-up of the two can show. The account sample carries it
 * twice, as expectedDataId in the input and as dataId in the answer.
 */
export const MEMBER = "0b7d3c1a-9e44-4f0b-8a55-1f2e3d4c5b6a";
/**
 * 64 lower-case hexadecimal characters, as long as a SHA-256 digest. Its letters make the
 * upper-case form a different text, which the write guard refuses.
 */
export const HASH = "ab".repeat(32);
/**
 * 4 times 10 characters and 3 more make 43, the length of 32 bytes in base64url without padding.
 * It includes _ and -, the two characters in which base64url differs from base64, and needs no
 * percent-encoding in an address.
 */
export const NONCE = "A1_-".repeat(10) + "xyz";

/**
 * The callback has 46 characters, one more than a multiple of 3, so its base64 form ends in two
 * equals signs. A test depends on them: it removes them from the finished address.
 */
const CALLBACK = Buffer.from("http://127.0.0.1:17891/api/shein/auth/callback").toString("base64");

/**
 * The given parameters come last in the spread and so replace a default of the same name, for
 * instance redirectUrl, or add a new one.
 */
export function authorizationUrl(state: string, parameters: Record<string, string> = {}): string {
  const query = new URLSearchParams({ appid: "app_1", redirectUrl: CALLBACK, state, ...parameters });
  // The query stands behind the #, so it belongs to the fragment. URL.search is empty for this
  // address, and a check has to take the parameters from the hash.
  return `https://${SHEIN_AUTHORIZATION_HOST}/#/empower?${query}`;
}

/**
 * The payloads table refers to this same object, so a test should spread it into a copy and not
 * change it. The price is text here, while the two flags are a number and a boolean.
 */
export const publication = {
  category_id: "12345",
  product_type_id: 678,
  source_system: "OpenAPI",
  supplier_code: "S10001",
  suit_flag: 0,
  is_spu_pic: false,
  multi_language_name_list: [{ language: "en", name: "Shirt" }],
  multi_language_desc_list: [{ language: "en", name: "Soft" }],
  skc_list: [{ supplier_code: "S10001-A", price: "12.50" }],
};

/**
 * partId is one of partIds, and the product number in sourceUrl is the one in sourceProductId;
 * keep them in step when a value changes. A roundId beside this groupId makes the write guard
 * refuse the record.
 */
export const sourcePublication = {
  protocol: 1,
  sourcePlatform: "1688",
  sourceProductId: "610947572360",
  sourceMarket: "CN",
  sourceUrl: "https://detail.1688.com/offer/610947572360.html",
  groupId: REQUEST_ID,
  partId: HASH,
  partIds: [HASH, "cd".repeat(32)],
};

/**
 * Accepted by the write guard only together with sourcePublication. The supplier code is that of
 * the publication sample.
 */
export const confirmedRepublication = { confirmed: true, confirmationId: REQUEST_ID, supplierCode: "S10001" };

/**
 * Stands under the key input in the preview payload. The confirmation payload does not repeat it
 * and names a preview id instead.
 */
const deliveryInput = {
  orderNo: "PO1", addressId: 1, supplierWarehouseId: 3, expressId: "SF", expressCode: "SF1", packageNumber: 2,
  reserveParcelTime: "2026-03-01 09:30:00", adminName: "张三", quantities: [{ skuCode: "A", quantity: 2 }],
};

/**
 * The Record type asks for an entry per operation, so an operation added to the table does not
 * compile until it has a payload here. Several values lie at an edge: an order number given twice,
 * the leap day 2024-02-29, an empty skc_info_list, and a goods id of 9223372036854775807, the
 * largest signed 64-bit integer, which a JavaScript number cannot hold exactly and which is text
 * here.
 */
export const payloads: Readonly<Record<SheinOperation, JsonRecord>> = {
  query_store_info: {},
  query_site_list: {},
  check_publish_permission: {},
  query_category_tree: {},
  query_brand_list: {},
  warehouse_list: {},
  query_shelf_quota: {},
  allocate_supplier_code: {
    request_id: REQUEST_ID,
    identity: { source_platform: "TEMU", source_market: "US", target_market: "US", source_product_id: "601099" },
    preferred_supplier_code: "",
    supplier_code_prefix: "AB",
    has_successful_publish: false,
  },
  search_products: { pageNum: 1, pageSize: 10, spuNameList: ["p1"], categoryIds: ["12"], languageList: ["en", "zh-CN"], createTimeStart: "2024-02-29 00:00:00" },
  query_orders: { queryType: 1, startTime: "2026-01-01 00:00:00", endTime: "2026-01-03 00:00:00", page: 1, pageSize: 30, orderStatus: 2 },
  query_order_detail: { orderNoList: ["GSO1", "GSO1"] },
  query_attribute_template: { product_type_id_list: [678] },
  query_publish_fill_in_standard: { category_id: 12345 },
  transform_pic: { image_type: 5, original_url: "https://img.example.com/a.jpg" },
  publish_or_edit: publication,
  query_product_detail: { spuName: "p1", languageList: ["en"] },
  query_spu_info: { spu_name: "p1", version: "2" },
  query_document_state: { spuList: [{ spu_name: "p1" }] },
  suggest_category: { url: "", productInfo: "红色 T 恤", product_info: "", category_id_list: [12] },
  query_associated_attribute_rules: { get_linked_rule_req_list: [{ attribute_id: 1 }] },
  query_cost_change_reasons: { list: [{ skc_name: "k" }] },
  get_custom_attribute_permission_config: { category_id_list: [1] },
  partial_edit_product: { spu_name: "p1", skc_list: [{ skc_name: "k" }] },
  update_product_price: { productPriceList: [{ price: 12.5 }] },
  update_product_cost: { spu_name: "p1", skc_info_list: [] },
  modify_skc_shelf: { skc_name: "k", shelf: false },
  query_order_fulfillment_capabilities: {},
  read_order_address: { orderNo: "GSO1", handleType: 1 },
  query_order_warehouses: { orderNo: "GSO1" },
  query_order_channels: { warehouseAddressCode: "W1" },
  quote_order_shipping: {
    orderNo: "GSO1",
    warehouseAddressCode: "W1",
    packageSizeInfo: { packageHeight: "10", packageLength: "20.5", packageWidth: "0.5", unit: "cm" },
    packageWeightInfo: { packageWeight: "350", unit: "g" },
    prePackageInfo: { goodsIds: ["9223372036854775807"] },
  },
  query_order_shipment: { placeRequestId: "P1" },
  prepare_order_shipment: { orderNo: "GSO1", handleType: 2 },
  place_order_shipment: { expressChannelCode: "C1", preRequestId: "R1", packageInfoList: [{ orderNo: "GSO1", goodsIds: ["1", "2"] }] },
  switch_order_self_shipping: { orderNo: "GSO1" },
  print_order_label: { orderNo: "GSO1", packageNo: ["1", "1"] },
  upload_order_tracking: { orderNo: "GSO1", infoList: [{ goodsId: "1", expressCode: "E", expressIdCode: "I", status: 2 }] },
  query_full_managed_shipping_basic: { orderType: 2, orderNoList: "PO1" },
  query_full_managed_receiving_warehouse: { addressId: 1, expressMode: "SF", orderType: 2, sendType: 1, orderNoList: "PO1", shippingRoute: 0 },
  print_full_managed_delivery_label: { deliveryNo: "D1" },
  preview_full_managed_delivery: { input: deliveryInput },
  confirm_full_managed_delivery: { previewId: REQUEST_ID, confirmed: true },
  query_full_managed_delivery_attempt: { attemptId: REQUEST_ID },
  list_full_managed_delivery_attempts: { orderNo: "PO1" },
  query_full_managed_purchase_orders: { orderNos: "PO1", pageNumber: 1, pageSize: 20 },
  query_full_managed_deliveries: { deliveryCode: "D1" },
  query_full_managed_stock: { skuCodeList: ["A"], invType: "PI" },
};

export function commandFor(operation: SheinOperation): JsonRecord {
  const command = { storeId: STORE, operation, payload: payloads[operation] };
  // Only operations of kind "write" get a request id. publish_or_edit has one;
  // confirm_full_managed_delivery, a "confirmation", has none, nor has allocate_supplier_code,
  // whose request_id lies within its payload.
  return WRITE_SHEIN_OPERATIONS.includes(operation) ? { ...command, requestId: REQUEST_ID } : command;
}

/**
 * The 8 bytes that open a PNG file and two zeros: enough for a check that reads the start of the
 * data, but no picture that could be shown.
 */
const png = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a, 0, 0]).toString("base64");
/**
 * Spread into both the input and the answer of the migration sample, so the two name the same
 * store. The exchange and bindings answers use it too.
 */
const storeFacts = { externalStoreId: STORE, displayName: "春日店", siteCode: "US" };

/** One accepted request per broker route, with an answer that its executor may give. */
export const routeSamples: readonly { path: string; executor: keyof GatewayExecutors; input: JsonRecord; result: JsonRecord }[] = [
  { path: "/v1/commands", executor: "authorizeRequest", input: commandFor("query_brand_list"), result: { brands: [] } },
  {
    path: "/v1/migrations/shein-store",
    executor: "authorizeMigration",
    input: { kind: "migrate_store_credentials", ...storeFacts, openKeyId: "open-key-1", secretKey: "very secret" },
    result: { ...storeFacts, configured: true },
  },
  {
    path: "/v1/stores/shein/unbind",
    executor: "authorizeStoreUnbind",
    input: { storeId: STORE, reason: "不再经营" },
    result: { externalStoreId: STORE, bindingStatus: "unbound" },
  },
  {
    path: "/v1/oauth/authorization",
    executor: "authorizeOAuthAuthorization",
    input: { businessMode: "SEMI_MANAGED" },
    result: { authorizationUrl: authorizationUrl(NONCE), state: NONCE, expiresAt: "2026-12-25T00:00:00.000Z", businessMode: "SEMI_MANAGED" },
  },
  {
    path: "/v1/oauth/exchange",
    executor: "authorizeOAuthExchange",
    input: { state: NONCE, tempToken: "temp-1" },
    result: { ...storeFacts, configured: true, businessMode: "SEMI_MANAGED" },
  },
  {
    path: "/v1/uploads/shein-image",
    executor: "authorizeImageUpload",
    input: { storeId: STORE, imageType: 1, contentType: "image/png", dataBase64: png },
    result: { image_type: 1, image_url: "https://img.example.com/1.png" },
  },
  {
    path: "/v1/stores/shein/bindings",
    executor: "authorizeStoreBindings",
    input: { stores: [{ externalStoreId: STORE, businessMode: "SEMI_MANAGED", siteCode: "US" }] },
    result: { stores: [{ ...storeFacts, status: "active", configured: true, businessMode: null }] },
  },
  {
    path: "/v1/account/cloud",
    executor: "authorizeAccountCloud",
    input: { operation: "get_settings", payload: {}, expectedDataId: MEMBER },
    result: { dataId: MEMBER, data: { schemaVersion: 1, revision: 0, settings: null, updatedAt: null } },
  },
  {
    path: "/v1/core/authorization",
    executor: "authorizeCore",
    input: { instanceNonce: NONCE, requestNonce: NONCE },
    result: { token: "core.token-1" },
  },
  {
    path: "/v1/stores/shein/write",
    executor: "authorizeStoreWrite",
    input: { action: "begin", storeId: STORE, requestId: REQUEST_ID, fingerprint: HASH },
    result: { storeId: STORE, proceed: true },
  },
  {
    path: "/v1/stores/shein/negotiation",
    executor: "authorizeNegotiation",
    input: { storeId: STORE, action: "sync", data: { status: 1 } },
    result: { store_id: STORE, version: 1, sync: { state: "done" } },
  },
  {
    path: "/v1/publish/review",
    executor: "authorizePublishReview",
    input: { expectedDataId: MEMBER, action: "request", data: { id: REQUEST_ID } },
    result: {
      original: { requestId: REQUEST_ID, status: "processing", officialResponseAvailable: false, errorCode: "" },
      receipt: null,
      unresolved: true,
      resendAllowed: false,
    },
  },
];
