import { expect, it } from "vitest";
import type { FullManagedPurchaseOrder, ProcurementResult } from "../../../contracts/core/full-managed";
import { assertResult, buildPayload, lastWeek, numberTotal, type ProcurementForm } from "./procurement-query";

const form: ProcurementForm = { text: "", purchaseType: "", stockType: "PI", start: "2026-05-01", end: "2026-05-08" };

it("asks for numbers, or else for a period", () => {
  expect(buildPayload("purchase_orders", { ...form, purchaseType: "1", text: "A, B，C D\nE" })).toEqual({
    pageNumber: 1, pageSize: 20, orderNos: "A,B,C,D,E", type: 1,
  });
  expect(buildPayload("purchase_orders", form)).toEqual({
    pageNumber: 1, pageSize: 20, combineTimeStart: "2026-05-01 00:00:00", combineTimeEnd: "2026-05-08 23:59:59",
  });
  expect(() => buildPayload("deliveries", { ...form, text: " " })).toThrow("请填写发货单号");
  expect(() => buildPayload("stock", form)).toThrow("请填写平台SKU编码");
  // Past midnight in Beijing, while it is still the day before in Greenwich.
  expect(lastWeek(Date.parse("2026-05-07T16:30:00Z"))).toEqual({ start: "2026-05-01", end: "2026-05-08" });
});

const result = (changes: object = {}) =>
  ({ credential_id: "s1", kind: "deliveries", read_only: true, queried_at: "2026-05-01T08:00:00Z", source: "", data: { count: 0, list: [] }, ...changes }) as ProcurementResult;

it.each([
  ["another store", { credential_id: "s2" }, "查询返回与当前店铺不一致"],
  ["another kind", { kind: "purchase_orders" }, "查询返回与当前店铺不一致"],
  ["a writing query", { read_only: "true" }, "查询返回与当前店铺不一致"],
  ["no time", { queried_at: "" }, "查询返回与当前店铺不一致"],
  ["no list", { data: { count: 0 } }, "平台返回格式待核对"],
])("refuses an answer with %s", (_, changes, problem) => {
  assertResult(result(), "s1", "deliveries");
  expect(() => assertResult(result(changes), "s1", "deliveries")).toThrow(problem);
});

it("gives no total when a line does not say its number", () => {
  const order = { orderExtends: [{ orderQuantity: 2, storageQuantity: 1 }, { orderQuantity: 3 }] } as FullManagedPurchaseOrder;
  expect([numberTotal(order, "orderQuantity"), numberTotal(order, "storageQuantity")]).toEqual([5, undefined]);
});
