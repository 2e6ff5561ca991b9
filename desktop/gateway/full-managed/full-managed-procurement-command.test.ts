/*
 * Checks the three procurement reads: which queries are accepted, and which replies are kept,
 * trimmed or refused for a given query. Replies are judged against what was asked, so the helpers
 * fix a query and vary the reply around it.
 */
import { describe, expect, test } from "vitest";
import { isFullManagedProcurementPayload, parseFullManagedProcurementQuery, projectFullManagedProcurementResult } from "./full-managed-procurement-command";

const REFUSAL = "全托管采购查询参数或响应无效";
const ORDERS = "query_full_managed_purchase_orders";
const page = { pageNumber: 1, pageSize: 20 };
/**
 * Builds a query that has a time window and no order numbers.
 */
const window = (start: string, end: string) => ({ ...page, combineTimeStart: start, combineTimeEnd: end });

// From 1 January to 2 March 2025 is 31 + 28 + 1 = 60 days, the longest window that passes; one
// second more is refused. A page without order numbers or a window asks for nothing in particular
// and is refused too.
test.each([
  [ORDERS, { ...page, orderNos: "A,B", type: 1 }, true],
  [ORDERS, page, false],
  [ORDERS, { ...page, orderNos: "A,A" }, false],
  [ORDERS, { ...page, orderNos: "A, B" }, false],
  [ORDERS, { ...page, orderNos: "A," }, false],
  [ORDERS, { ...page, orderNos: "A", pageSize: 201 }, false],
  [ORDERS, { ...page, orderNos: "A", combineTimeStart: null }, false],
  [ORDERS, window("2025-01-01 00:00:00", "2025-03-02 00:00:00"), true],
  [ORDERS, window("2025-01-01 00:00:00", "2025-03-02 00:00:01"), false],
  [ORDERS, window("2025-01-02 00:00:00", "2025-01-01 00:00:00"), false],
  ["query_full_managed_deliveries", { deliveryCode: "D1", extra: 1 }, false],
  ["query_full_managed_stock", { skuCodeList: ["A", "B"], invType: "PI" }, true],
  ["query_full_managed_stock", { skuCodeList: ["A", "A"], invType: "PI" }, false],
  ["query_full_managed_stock", { skuCodeList: ["A"], invType: "XX" }, false],
])("payload of %s: %j -> %s", (operation, payload, accepted) => {
  expect(isFullManagedProcurementPayload(operation, payload)).toBe(accepted);
});

describe("purchase orders", () => {
  const order = { orderNo: "A", type: 2, status: 3, orderExtends: [{ skc: "K", skuCode: "S", orderQuantity: 5, deliveryQuantity: null }] };
  // The query asks for A and B but the reply holds A alone, so the passing test also shows that an
  // order may be absent. The reply is spread last to override count or list.
  const project = (reply: object) => projectFullManagedProcurementResult(ORDERS, { count: 1, list: [order], ...reply }, { ...page, orderNos: "A,B", type: 2 });

  test("keeps the known fields and accepts its own result", () => {
    const projected = project({ list: [{ ...order, internal: 1 }] });
    // The reply has no page numbers; they are filled in from the query.
    expect(projected).toEqual({ count: 1, pageNo: 1, pageSize: 20, list: [order] });
    expect(project(projected)).toEqual(projected);
  });

  // The duplicate case raises count to 2, so the repeated order is what fails. The note case has a
  // control character in a field that would be dropped anyway: texts are checked before fields are
  // picked.
  test.each([
    { count: 0 },
    { pageNo: 2 },
    { list: [{ ...order, type: 1 }] },
    { list: [{ ...order, orderNo: "C" }] },
    { count: 2, list: [order, order] },
    { list: [{ ...order, status: 100 }] },
    { list: [{ ...order, firstMark: "yes" }] },
    { list: [{ ...order, orderExtends: [{ skc: "K", skuCode: "S", orderQuantity: -1 }] }] },
    { note: "\u0007" },
  ])("refuses %j", (reply) => {
    expect(() => project(reply)).toThrow(REFUSAL);
  });
});

test("a delivery reply holds the one order asked for", () => {
  const project = (...list: object[]) => projectFullManagedProcurementResult("query_full_managed_deliveries", { count: list.length, list }, { deliveryCode: "D1" });
  // An empty skuCode is allowed on a delivery line.
  expect(project({ deliveryCode: "D1", deliveryOrderDataList: [{ orderNo: "A", skuCode: "", deliveryQuantity: 2 }] })).toMatchObject({ count: 1 });
  expect(() => project({ deliveryCode: "D2" })).toThrow(REFUSAL);
  expect(() => project({ deliveryCode: "D1" }, { deliveryCode: "D1" })).toThrow(REFUSAL);
  // The line list may be left out, but null is not the same as leaving it out.
  expect(() => project({ deliveryCode: "D1", deliveryOrderDataList: null })).toThrow(REFUSAL);
});

test("a stock report names the SKUs that are missing, in the order asked for", () => {
  // Most quantities are left out here and the reply still passes.
  const sku = (skuCode: string) => ({ skuCode, totalUsableInventory: 3, warehouseInventoryList: [{ warehouseCode: "W" }] });
  const project = (...skuList: object[]) =>
    projectFullManagedProcurementResult("query_full_managed_stock", { goodsInventory: [{ spuName: "P", skcName: "K", skuList }] }, { skuCodeList: ["C", "A", "B"], invType: "JI" });
  const report = project(sku("A"));
  expect(report).toMatchObject({ requestedSkuCount: 3, returnedSkuCount: 1, missingSkuCodes: ["C", "B"], invType: "JI" });
  expect(() => project(sku("X"))).toThrow(REFUSAL);
  expect(() => project(sku("A"), sku("A"))).toThrow(REFUSAL);
  // The code is right, but warehouseInventoryList is required, so the SKU is refused.
  expect(() => project({ skuCode: "A" })).toThrow(REFUSAL);
});

test("only reads by query have a query text", () => {
  expect(parseFullManagedProcurementQuery(ORDERS, "orderNos=12&pageNumber=1&pageSize=20")).toEqual({ orderNos: "12", pageNumber: 1, pageSize: 20 });
  // Stock is read by POST, so even a well-formed query text is refused for it.
  expect(() => parseFullManagedProcurementQuery("query_full_managed_stock", "invType=PI")).toThrow(REFUSAL);
});
