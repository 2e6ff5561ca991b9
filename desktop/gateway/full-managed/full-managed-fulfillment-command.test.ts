/*
 * Checks the delivery operations through their command module: which payloads are accepted, what
 * replies are cut down to, and how requests are built and parsed. Small valid fixtures come first,
 * and the tables then spread them with one change, so that a refusal can be traced to that change.
 * Replies are tested in both directions, as data that must come out in an exact shape and as data
 * that must throw.
 */
import { describe, expect, test } from "vitest";
import {
  buildFullManagedFulfillmentRequest,
  isFullManagedFulfillmentPayload,
  isPublicFullManagedFulfillmentOperation,
  normalizeFullManagedFulfillmentWorkflowPayload,
  parseFullManagedFulfillmentQuery,
  projectFullManagedFulfillmentResult,
  projectFullManagedFulfillmentWorkflowResult,
} from "./full-managed-fulfillment-command";

/**
 * The text is written out here instead of imported, so a change of wording in the module shows up
 * as failing tests. Given a string, toThrow looks for it inside the error message.
 */
const REFUSAL = "全托管发货参数或平台响应格式无效";
/**
 * Different digits give different ids of UUID shape: id(1) starts with "11111111", id(2) with
 * "21111111". The third and fourth groups start with 0, so the receipts below also show that no
 * particular UUID version is needed.
 */
const id = (digit: number) => `${digit}1111111-1111-0111-0111-111111111111`;

const basicPayload = { orderType: 2, orderNoList: "PO1" };
const line = { skuCode: "A", orderNo: "PO1", orderQuantity: 5, tempDeliveryQuantity: 2 };
const express = { addrId: 1, expressCode: "SF1", packageNumber: 2, reserveParcelTime: "2025-03-01 09:30:00" };
/**
 * One line and one parcel booking that agree with each other; the cases below break this agreement
 * one piece at a time.
 */
const creation = { adminName: "张三", list: [line], orderType: 2, deliveryType: 1, shippingRoute: 0, expressId: "SF", expressInfo: [express], supplierWarehouseId: 3 };
const receipt = { attemptId: id(1), previewId: id(2), orderNo: "PO1", status: "pending" };

// The edges lie close to the fixtures. The booking has packageNumber 2, so a line with packageNum
// 2 passes and 1 fails, and so does a pair where just one line has a packageNum. With an
// orderQuantity of 5, a tempDeliveryQuantity of 0 or 6 is out of range. 2025 has no 29 February.
// "toString" exists on every plain object, so it shows that inherited names are not taken for
// operations.
test.each([
  ["query_full_managed_shipping_basic", basicPayload, true],
  ["query_full_managed_shipping_basic", { ...basicPayload, orderNoList: "PO1,PO2" }, false],
  ["query_full_managed_shipping_basic", { ...basicPayload, addressId: 0 }, false],
  ["query_full_managed_shipping_basic", { ...basicPayload, extra: 1 }, false],
  ["create_full_managed_delivery", creation, true],
  ["create_full_managed_delivery", { ...creation, list: [{ ...line, packageNum: 2 }] }, true],
  ["create_full_managed_delivery", { ...creation, list: [{ ...line, packageNum: 1 }] }, false],
  ["create_full_managed_delivery", { ...creation, list: [line, { ...line, skuCode: "B", packageNum: 2 }] }, false],
  ["create_full_managed_delivery", { ...creation, list: [line, line] }, false],
  ["create_full_managed_delivery", { ...creation, list: [line, { ...line, skuCode: "B", orderNo: "PO2" }] }, false],
  ["create_full_managed_delivery", { ...creation, list: [{ ...line, tempDeliveryQuantity: 0 }] }, false],
  ["create_full_managed_delivery", { ...creation, list: [{ ...line, tempDeliveryQuantity: 6 }] }, false],
  ["create_full_managed_delivery", { ...creation, expressInfo: [express, express] }, false],
  ["create_full_managed_delivery", { ...creation, expressInfo: [{ ...express, reserveParcelTime: "2025-02-29 10:00:00" }] }, false],
  ["toString", {}, false],
])("payload of %s: %j -> %s", (operation, payload, accepted) => {
  expect(isFullManagedFulfillmentPayload(operation, payload)).toBe(accepted);
});

test("the raw creation is not for the Core", () => {
  expect(isPublicFullManagedFulfillmentOperation("create_full_managed_delivery")).toBe(false);
  expect(isPublicFullManagedFulfillmentOperation("confirm_full_managed_delivery")).toBe(true);
  // A confirmation must say so: with confirmed false the payload is refused, not passed on as a
  // "no".
  expect(() => normalizeFullManagedFulfillmentWorkflowPayload("confirm_full_managed_delivery", { previewId: id(1), confirmed: false })).toThrow(REFUSAL);
});

describe("shipping basics", () => {
  // The payload is valid throughout, so a refusal in this group comes from the reply.
  const project = (reply: unknown) => projectFullManagedFulfillmentResult("query_full_managed_shipping_basic", reply, basicPayload);

  test("rows keep the known fields, routes become numbers, and the projection accepts itself", () => {
    const projected = project({ shippingRouteList: "0,2", expressCompanyList: [{ isSupport: false, companyCode: "SF", internal: 1 }] });
    // Absent lists come out empty and an absent packageType as null, but the unknown field
    // "internal" is gone.
    expect(projected).toEqual({
      addressList: [],
      deliveryTypeList: [],
      expressCompanyList: [{ companyCode: "SF", isSupport: false }],
      supplierWarehouseList: [],
      packageType: null,
      shippingRouteList: [0, 2],
    });
    // The JSON round trip stands for a result that was sent elsewhere and is checked again. It
    // feeds the null packageType and the numeric route array back in, which the first reply did
    // not have.
    expect(project(JSON.parse(JSON.stringify(projected)))).toEqual(projected);
  });

  // The last case has 201 rows with distinct ids, so it is the limit of 200 that refuses it and
  // not a duplicate.
  test.each([
    { shippingRouteList: "0, 2" },
    { shippingRouteList: [3] },
    { packageType: 3 },
    { addressList: [{ addressId: 5 }, { addressId: "5" }] },
    { addressList: Array.from({ length: 201 }, (_, index) => ({ addressId: index + 1 })) },
  ])("refuses %j", (reply) => {
    expect(() => project(reply)).toThrow(REFUSAL);
  });
});

test.each([
  ["https://label.shein.com/a.pdf?x=1", true],
  ["https://shein.com/a.pdf", false],
  ["https://labelshein.com/a.pdf", false],
  ["http://label.shein.com/a.pdf", false],
  ["https://user@label.shein.com/a.pdf", false],
  ["https://label.shein.com:8443/a.pdf", false],
])("label address %s -> %s", (url, accepted) => {
  // The rest of the reply is valid, which leaves the address to decide the outcome.
  const project = () => projectFullManagedFulfillmentResult("print_full_managed_delivery_label", { url, packingType: 1, orderNoList: ["PO1"] }, { deliveryNo: "D1" });
  if (accepted) expect(project()).toMatchObject({ url });
  else expect(project).toThrow(REFUSAL);
});

describe("delivery attempts", () => {
  const confirm = (reply: unknown) => projectFullManagedFulfillmentWorkflowResult("confirm_full_managed_delivery", reply);
  // The page is spread last, so a case can replace a default even with undefined.
  const history = (page: object) =>
    projectFullManagedFulfillmentWorkflowResult("list_full_managed_delivery_attempts", { orderNo: "PO1", items: [receipt], hasMore: false, nextCursor: null, ...page });

  // The first three fail on status: absent, succeeded without a deliveryCode, and an unknown word.
  // The others concern canContinue: a pending attempt may not have it, nor a complete delivery,
  // nor one that already names a next attempt.
  test.each([
    { ...receipt, status: undefined },
    { ...receipt, status: "succeeded" },
    { ...receipt, status: "done" },
    { ...receipt, canContinue: true, partial: true },
    { ...receipt, status: "succeeded", deliveryCode: "D1", canContinue: true, partial: false },
    { ...receipt, status: "succeeded", deliveryCode: "D1", canContinue: true, partial: true, nextAttemptId: id(3) },
  ])("refuses the receipt %j", (reply) => {
    expect(() => confirm(reply)).toThrow(REFUSAL);
  });

  test("a partial delivery may continue", () => {
    const succeeded = { ...receipt, status: "succeeded", deliveryCode: "D1", partial: true, canContinue: true, nextAttemptId: null };
    expect(confirm({ ...succeeded, internal: 1 })).toEqual(succeeded);
  });

  test("a history page names its last attempt as cursor, or null at the end", () => {
    expect(history({})).toMatchObject({ nextCursor: null });
    expect(history({ hasMore: true, nextCursor: id(1) })).toMatchObject({ nextCursor: id(1) });
    // In turn: the end of the list needs an explicit null cursor, more pages need a cursor, an
    // empty page cannot promise more, an attempt may appear once, and the items must belong to the
    // order the page names.
    for (const page of [{ nextCursor: undefined }, { hasMore: true }, { hasMore: true, items: [] }, { items: [receipt, receipt] }, { orderNo: "PO2" }]) {
      expect(() => history(page)).toThrow(REFUSAL);
    }
  });
});

test("open-API requests carry the payload in the query or in the body", () => {
  // The space in "PO 1" becomes "+", as in form encoding, and a GET has no body.
  const query = buildFullManagedFulfillmentRequest("query_full_managed_shipping_basic", { orderNoList: "PO 1", orderType: 1 });
  expect(query).toMatchObject({ queryString: "orderNoList=PO+1&orderType=1", body: undefined, headers: { "x-lt-language": "CN" } });
  expect(buildFullManagedFulfillmentRequest("print_full_managed_delivery_label", { deliveryNo: "D1" })).toMatchObject({ queryString: "", body: { deliveryNo: "D1" } });
  // Query values arrive as text. "007" becomes the number 7, but orderNoList stays the text "12"
  // because order numbers are not numeric fields.
  expect(parseFullManagedFulfillmentQuery("query_full_managed_shipping_basic", "?orderType=2&orderNoList=12&addressId=007")).toEqual({ orderType: 2, orderNoList: "12", addressId: 7 });
  // A repeated key is refused even when both values agree.
  expect(() => parseFullManagedFulfillmentQuery("query_full_managed_shipping_basic", "orderType=2&orderType=2&orderNoList=1")).toThrow(REFUSAL);
});
