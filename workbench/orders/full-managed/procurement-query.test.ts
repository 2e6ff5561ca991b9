/*
 * Checks how form input becomes a query payload, which input is refused with which message, and
 * which answers assertResult turns away. The cases start from one valid form or one valid answer
 * and change a single aspect, so a failure points at that aspect. The limits are tested on both
 * sides of their edge.
 */
import { expect, it } from "vitest";
import type { FullManagedPurchaseOrder, ProcurementKind, ProcurementResult } from "../../../contracts/core/full-managed";
import { assertResult, buildPayload, lastWeek, numberTotal, type ProcurementForm } from "./procurement-query";

const form: ProcurementForm = { text: "", purchaseType: "", stockType: "PI", start: "2026-05-01", end: "2026-05-08" };

it("asks for numbers, or else for a period", () => {
  // The text mixes both kinds of comma, a space and a line break, and names A twice. Five distinct
  // numbers remain in order of first appearance, and the form's period is left out of the payload.
  expect(buildPayload("purchase_orders", { ...form, purchaseType: "1", text: "A, B，C D\nE A" })).toEqual({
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

const many = (count: number) => Array.from({ length: count }, (_, index) => `N${index}`).join("\n");
// Both end days count: 2026-03-10 to 2026-05-08 is 22 + 30 + 8 = 60 days and passes, while one day
// earlier makes 61. The row with an empty start and 200 numbers passes because numbers make the
// period irrelevant.
it.each<[ProcurementKind, Partial<ProcurementForm>, string?]>([
  ["purchase_orders", { start: "2026-03-10" }],
  ["purchase_orders", { start: "2026-03-09" }, "一次最多查询 60 天"],
  ["purchase_orders", { start: "2026-05-09" }, "开始日期不能晚于结束日期"],
  ["purchase_orders", { start: "" }, "请选择下发日期的开始和结束"],
  ["purchase_orders", { start: "", text: many(200) }],
  ["purchase_orders", { text: many(201) }, "一次最多填 200 个编号，已填 201 个"],
  ["deliveries", { text: many(2) }, "一次最多填 1 个编号，已填 2 个"],
  ["stock", { text: many(101) }, "一次最多填 100 个编号，已填 101 个"],
])("asks SHEIN for %s only what it answers: %#", (kind, changes, problem) => {
  const query = () => buildPayload(kind, { ...form, ...changes });
  if (problem) expect(query).toThrow(problem);
  else expect(query).not.toThrow();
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
  // The unchanged answer has to pass first; otherwise the refusal below could have a cause other
  // than the change under test.
  assertResult(result(), "s1", "deliveries");
  expect(() => assertResult(result(changes), "s1", "deliveries")).toThrow(problem);
});

it("gives no total when a line does not say its number", () => {
  // The second line lacks storageQuantity. The order quantities add up to 2 + 3 = 5, but the
  // storage total is undefined and not 1.
  const order = { orderExtends: [{ orderQuantity: 2, storageQuantity: 1 }, { orderQuantity: 3 }] } as FullManagedPurchaseOrder;
  expect([numberTotal(order, "orderQuantity"), numberTotal(order, "storageQuantity")]).toEqual([5, undefined]);
});
