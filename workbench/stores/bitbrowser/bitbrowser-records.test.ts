/*
 * Pins down which replies of the Core are accepted and how error texts are masked. Each table
 * starts from a valid reply and changes a little of it, so that a refusal can be traced to that
 * change. Expected messages are given as fragments, which also shows which of several checks
 * refused.
 */
import { expect, it, test } from "vitest";
import { checkAuthorization, checkBindings, checkProfilePage, safeError } from "./bitbrowser-records";

/**
 * The profile_name is left out because a binding is valid without it.
 */
const binding = { credential_id: "c1", supplier_id: "71", profile_id: "p1", state: "verified", extension_connected: true };
const page = { items: [{ id: "p1", name: "" }], total: 1, page: 0, page_size: 100, has_more: false };

// The 101 profiles have distinct ids and a matching total, so that only the limit of 100 can
// refuse them.
test.each([
  ["a page that was not asked for", { page: 1 }],
  ["another page size", { page_size: 50 }],
  ["a total below its items", { total: 0 }],
  ["one profile twice", { items: [page.items[0], page.items[0]], total: 2 }],
  ["101 profiles", { items: Array.from({ length: 101 }, (_, index) => ({ id: `p${index}`, name: "" })), total: 101 }],
])("refuses %s", (_, changes) => {
  // The unchanged page must pass first; otherwise a refusal would prove nothing. The check returns
  // the same object, hence toBe.
  expect(checkProfilePage(page, 0)).toBe(page);
  expect(() => checkProfilePage({ ...page, ...changes }, 0)).toThrow("比特环境列表不完整");
});

// The first id has 201 characters, one more than allowed. The others have a trailing space, a line
// break inside and an unknown state.
test.each([
  [{ profile_id: "x".repeat(201) }],
  [{ profile_id: "p1 " }],
  [{ profile_id: "p\n1" }],
  [{ state: "new" }],
])("refuses the whole list for a binding with %j", (changes) => {
  // The first binding is valid and has another credential_id, so neither it nor a duplicate causes
  // the refusal.
  expect(() => checkBindings({ items: [{ ...binding, credential_id: "c2" }, { ...binding, ...changes }] })).toThrow("比特绑定记录不完整");
});

it("refuses two bindings of one store", () => {
  expect(() => checkBindings({ items: [binding, binding] })).toThrow("重复");
});

const operation = { operation_id: "0b7e6d5c-0000-4000-8000-000000000001", profile_id: "p1" };
const answer = { ...operation, expires_at: "2026-01-05T00:00:00Z" };
const done = { ...answer, status: "succeeded" };

// An empty failure means the reply is accepted. A removed binding must come as an explicit null:
// the row that leaves the field out is refused.
test.each([
  [{ ...answer, status: "pending" }, ""],
  [{ ...done, complete: true, binding_state: "verified", binding }, ""],
  [{ ...done, complete: false, binding_state: "removed", binding: null }, ""],
  [{ ...done, complete: false, binding_state: "removed" }, "授权完成状态"],
  [{ ...done, complete: false, binding_state: "verified", binding }, "授权完成状态"],
  [{ ...done, complete: true, binding_state: "verified", binding: { ...binding, state: "needs_reverification" } }, "授权完成状态"],
  [{ ...answer, status: "pending", binding }, "环境尚未完成核对"],
  [{ ...done, complete: true, binding_state: "verified", binding: { ...binding, supplier_id: "72" } }, "授权结果与选定环境"],
  [{ ...answer, status: "pending", profile_id: "p2" }, "授权核对结果"],
])("judges %j", (reply, failure) => {
  const check = () => checkAuthorization(reply, operation, { id: "c1", supplierId: "71" });
  if (failure) expect(check).toThrow(failure);
  else expect(check()).toBe(reply);
});

// In the second row both patterns work in turn: the bearer part is masked first, then
// "Authorization:" together with that mask.
test.each([
  ["token=abc123, 重试", "[已隐藏], 重试"],
  ["Authorization: Bearer abc.def", "[已隐藏]"],
  ['{"api_key":"abc","port":1}', '{"[已隐藏],"port":1}'],
  ["密钥 s3cret 无效", "密钥 [已隐藏] 无效"],
  ["", "操作未完成，请稍后重试"],
])("shows %j as %j", (text, shown) => expect(safeError(new Error(text), "s3cret")).toBe(shown));
