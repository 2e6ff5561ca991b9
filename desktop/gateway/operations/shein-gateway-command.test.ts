/*
 * Runs sample commands through the command and result normalizers, changing one detail at a time,
 * and checks whether each is accepted. The first tables cover the fields around the payload, the
 * large one the payload rules of the separate operations. The last tests pin the byte limit, the
 * default supplier code prefix, the supplier code result and a request hash. All start from shared
 * samples, so a refusal says something about the changed detail only while the unchanged sample is
 * accepted.
 */
import { expect, test } from "vitest";

import { canonicalHash } from "../../../contracts/checks/canonical-json";
import type { JsonRecord } from "../../../contracts/checks/contract-values";
import { normalizeSheinCommand, normalizeSheinCommandResult, type SheinCommand } from "./shein-gateway-command";
import type { SheinOperation } from "../shein-operations";
import { commandFor, confirmedRepublication, payloads, publication, REQUEST_ID, sourcePublication } from "../test-samples";

const accepts = (command: unknown) => normalizeSheinCommand(command) !== null;
/**
 * The change replaces whole top-level payload fields and is not merged into nested ones. A row
 * with packageWeightInfo therefore has to give the complete object.
 */
const withPayload = (operation: SheinOperation, change: JsonRecord) => ({ ...commandFor(operation), payload: { ...payloads[operation], ...change } });

// Store ids are text of at most 32 digits without a leading zero or blanks. A read must not carry
// a requestId, and "constructor" shows that a name inherited from Object.prototype does not count
// as an operation.
test.each<[JsonRecord, boolean]>([
  [{ storeId: "1" }, true],
  [{ storeId: "9".repeat(32) }, true],
  [{ storeId: "9".repeat(33) }, false],
  [{ storeId: "0123" }, false],
  [{ storeId: "123 " }, false],
  [{ storeId: 7100001 }, false],
  [{ requestId: REQUEST_ID }, false],
  [{ url: "https://example.com" }, false],
  [{ payload: { url: "x" } }, false],
  [{ payload: [] }, false],
  [{ operation: "raw_proxy" }, false],
  [{ operation: "create_full_managed_delivery" }, false],
  [{ operation: "constructor" }, false],
])("a read with %j: %s", (change, accepted) => {
  expect(accepts({ ...commandFor("query_store_info"), ...change })).toBe(accepted);
});

// The two replaced UUIDs break the version digit and the variant digit, while upper case is
// allowed. The later rows show that a confirmation needs a source beside it, that the source may
// not have a roundId then, and that the payload may not name an existing product; an empty
// spu_name counts as naming none.
test.each<[JsonRecord, boolean]>([
  [{ requestId: REQUEST_ID.toUpperCase() }, true],
  [{ requestId: REQUEST_ID.replace("-4c57", "-0c57") }, false],
  [{ requestId: REQUEST_ID.replace("-9d2a", "-cd2a") }, false],
  [{ requestId: undefined }, false],
  [{ sourcePublication }, true],
  [{ sourcePublication, confirmedRepublication }, true],
  [{ confirmedRepublication }, false],
  [{ sourcePublication: { ...sourcePublication, roundId: REQUEST_ID }, confirmedRepublication }, false],
  [{ sourcePublication, confirmedRepublication, payload: { ...publication, spu_name: "p1" } }, false],
  [{ sourcePublication, confirmedRepublication, payload: { ...publication, spu_name: "" } }, true],
  [{ sourcePublication, confirmedRepublication: { ...confirmedRepublication, supplierCode: "s10001" } }, false],
])("a publication, change %#", (change, accepted) => {
  expect(accepts({ ...commandFor("publish_or_edit"), ...change })).toBe(accepted);
});

test("only a publication carries its source", () => {
  expect(accepts({ ...commandFor("partial_edit_product"), sourcePublication })).toBe(false);
});

const tracking = { goodsId: "1", expressCode: "E", expressIdCode: "I", status: 2 };
/**
 * Builds k0, k1 and so on, which are all valid keys, so that only their number can cause a
 * refusal: 64 pass and 65 do not.
 */
const manyKeys = (count: number) => Object.fromEntries(Array.from({ length: count }, (_, index) => [`k${index}`, 1]));
/**
 * Wraps the number 1 in the given count of arrays. The payload object adds one more level, so
 * nested(9) sits exactly at the depth limit of 10 and nested(10) goes past it.
 */
const nested = (levels: number): unknown => (levels === 0 ? 1 : [nested(levels - 1)]);

// Many rows come in pairs on both sides of a limit. Among the less obvious ones, 1900 was no leap
// year but 2000 was, 9223372036854775808 is one more than a signed 64-bit integer holds, and 64
// emoji pass as 64 characters although they take 128 UTF-16 units. The __proto__ row goes through
// JSON.parse because an object literal would not create an own key of that name.
test.each<[SheinOperation, JsonRecord, boolean]>([
  ["publish_or_edit", { product_attribute_list: [] }, true],
  ["publish_or_edit", { product_attribute_list: "none" }, false],
  ["publish_or_edit", { size_attribute_list: Array(500).fill(1) }, true],
  ["publish_or_edit", { size_attribute_list: Array(501).fill(1) }, false],
  ["publish_or_edit", { skc_list: [{ price: 12.5 }] }, false],
  ["publish_or_edit", { image_info: { Upper: 1 } }, false],
  ["publish_or_edit", { image_info: JSON.parse('{"__proto__":1}') }, false],
  ["publish_or_edit", { image_info: { ["k".repeat(65)]: 1 } }, false],
  ["publish_or_edit", { image_info: manyKeys(64) }, true],
  ["publish_or_edit", { image_info: manyKeys(65) }, false],
  ["publish_or_edit", { image_info: { note: " leading" } }, false],
  ["publish_or_edit", { image_info: nested(9) }, true],
  ["publish_or_edit", { image_info: nested(10) }, false],
  ["publish_or_edit", { category_id: 12345 }, true],
  ["publish_or_edit", { category_id: "012" }, false],
  ["publish_or_edit", { source_system: "openapi" }, false],
  ["query_publish_fill_in_standard", { category_id: 2_147_483_648 }, false],
  ["query_publish_fill_in_standard", { category_id: "12345" }, false],
  ["allocate_supplier_code", { supplier_code_prefix: "" }, false],
  ["allocate_supplier_code", { supplier_code_prefix: "A_B" }, false],
  ["search_products", { pageSize: 11 }, false],
  ["search_products", { updateTimeEnd: "2000-02-29 23:59:59" }, true],
  ["search_products", { updateTimeEnd: "1900-02-29 00:00:00" }, false],
  ["search_products", { updateTimeEnd: "2024-01-01 24:00:00" }, false],
  ["search_products", { updateTimeEnd: "0000-01-01 00:00:00" }, false],
  ["transform_pic", { original_url: "ftp://img.example.com/a.jpg" }, false],
  ["transform_pic", { original_url: "https://me:pw@img.example.com/a.jpg" }, false],
  ["transform_pic", { original_url: "/a.jpg" }, false],
  ["transform_pic", { image_type: 3 }, false],
  ["partial_edit_product", { skc_list: undefined }, false],
  ["query_spu_info", { version: "" }, false],
  ["query_product_detail", { languageList: Array(6).fill("en") }, false],
  ["query_orders", { endTime: "2026-01-03 00:00:01" }, false],
  ["query_orders", { endTime: "2026-01-01 00:00:00" }, true],
  ["query_orders", { endTime: "2025-12-31 23:59:59" }, false],
  ["query_orders", { orderStatus: 10 }, false],
  ["query_order_detail", { orderNoList: Array(31).fill("A") }, false],
  ["query_order_detail", { orderNoList: ["😀".repeat(64)] }, true],
  ["query_order_detail", { orderNoList: ["😀".repeat(65)] }, false],
  ["read_order_address", { handleType: 2 }, false],
  ["quote_order_shipping", { packageWeightInfo: { packageWeight: "0.5", unit: "g" } }, true],
  ["quote_order_shipping", { packageWeightInfo: { packageWeight: "0.00", unit: "g" } }, false],
  ["quote_order_shipping", { packageWeightInfo: { packageWeight: "1", unit: "kg" } }, false],
  ["quote_order_shipping", { prePackageInfo: { goodsIds: ["9223372036854775808"] } }, false],
  ["quote_order_shipping", { prePackageInfo: { goodsIds: ["1", "1"] } }, false],
  ["place_order_shipment", { packageInfoList: [] }, false],
  ["query_order_shipment", { deliveryNo: "D1" }, true],
  ["query_order_shipment", { placeRequestId: undefined }, false],
  ["print_order_label", { deliveryNo: "D1" }, false],
  ["upload_order_tracking", { infoList: [tracking, tracking] }, false],
])("%s, change %#", (operation, change, accepted) => {
  // The round trip through JSON drops keys whose value is undefined, so those rows test a missing
  // key. It also gives the normalizer plain parsed data with no object shared with the samples.
  expect(accepts(JSON.parse(JSON.stringify(withPayload(operation, change))))).toBe(accepted);
});

test("a payload may take 256 KiB of JSON and not a byte more", () => {
  // The bulk is spread over several texts so that none is longer than 20,000 characters and the
  // total size alone decides.
  const filled = (rest: number) => ({ fill: [...Array<string>(13).fill("x".repeat(20_000)), "x".repeat(rest)] });
  // All characters are ASCII, so the string length equals the byte count. The frame with its 13
  // full texts takes 260,052 bytes, which leaves room for 2,092 more.
  const room = 262_144 - JSON.stringify(filled(0)).length;
  const command = commandFor("modify_skc_shelf");
  expect(accepts({ ...command, payload: filled(room) })).toBe(true);
  expect(accepts({ ...command, payload: filled(room + 1) })).toBe(false);
});

test("a supplier code is asked for with the common prefix unless one is given", () => {
  // Removes the prefix from the sample, so the "S" expected below can only come from the
  // normalizer.
  const { supplier_code_prefix: _, ...payload } = payloads.allocate_supplier_code ?? {};
  expect(normalizeSheinCommand({ ...commandFor("allocate_supplier_code"), payload })?.payload.supplier_code_prefix).toBe("S");
});

// Manual resolution has to be true for legacy_conflict and false for every other status, which is
// why the second and third rows fail. The fourth fails on its extra key.
test.each([
  [{ supplier_code: "S1", status: "allocated", requires_manual_resolution: false }, true],
  [{ supplier_code: "S1", status: "allocated", requires_manual_resolution: true }, false],
  [{ supplier_code: "S1", status: "legacy_conflict", requires_manual_resolution: false }, false],
  [{ supplier_code: "S1", status: "allocated", requires_manual_resolution: false, owner: "x" }, false],
])("supplier code result %j: %s", (result, accepted) => {
  // The cast hides a possible null. If the sample were refused, the next call would throw on it
  // and the test would fail anyway.
  const command = normalizeSheinCommand(commandFor("allocate_supplier_code")) as SheinCommand;
  expect(normalizeSheinCommandResult(command, result)).toEqual(accepted ? result : null);
});

// The digest covers the store, the operation and the payload, but not the requestId. It changes
// with the canonical form and with the sample publication, so a failure here can come from either.
test("the request hash is the one that the member service computes", () => {
  const record = { storeId: "7100001", operation: "publish_or_edit", payload: publication };
  expect(canonicalHash(record)).toBe("413e7dc39102b5b513de3d0e5ea5e818b1c568ff690347b8737658755bfcb5d0");
});
