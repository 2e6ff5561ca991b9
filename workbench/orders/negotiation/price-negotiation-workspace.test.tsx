// @vitest-environment jsdom
import "../../test-page";
import { cleanup, fireEvent, render, screen } from "@testing-library/react";
import { App, ConfigProvider } from "antd";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { NegotiationFailure, NegotiationItem, NegotiationPlan, NegotiationRow } from "../../../contracts/core/price-negotiation";
import { plan, row, sku } from "./rules/negotiation-test-rows";
import { PriceNegotiationPage } from "./price-negotiation-workspace";

const ROOT = "/api/price-negotiations";

/** The Core: what it lists, what it was told, and how it answers. */
let listed: NegotiationRow[];
/**
 * Every request in order of arrival, readings included; those without a text body are recorded
 * with an empty object.
 */
let requests: { path: string; body: Record<string, unknown> }[];
/**
 * Gets the plans that match the request and returns those to answer with, so a test can drop or
 * falsify some.
 */
let prepared: (plans: NegotiationPlan[]) => NegotiationPlan[];
/**
 * Goes out as the errors next to the plans; an order missing from both is a gap nobody explained.
 */
let refused: NegotiationFailure[];
/**
 * Called when the submission arrives, so a test can change the listed orders at that moment, or
 * throw to lose the answer.
 */
let submitted: () => Response;
let rule: object | undefined;

const json = (value: unknown, status = 200) => new Response(JSON.stringify(value), { status });
/**
 * Compares the whole path, so readings of single orders don't get mixed in; the bodies come in the
 * order they were sent.
 */
const sent = (path: string) => requests.filter((request) => request.path === ROOT + path).map(({ body }) => body);

/**
 * Answers each item with a plan for the same order, store, action and prices. The page compares
 * plans with its request, so a mismatch has to be brought in by the test through prepared.
 */
function plansFor(items: NegotiationItem[]): NegotiationPlan[] {
  return items.map(({ discuss_sn, credential_id, action, prices = [] }) => {
    const made = plan(discuss_sn, { credential_id, action });
    return { ...made, summary: { ...made.summary, prices } };
  });
}

// Orders 1 and 2 share store s1 and order 3 belongs to s2, which lets the tests show that a block
// covers one store and spares the other. The submitted answer is not reset here: a test that gets
// as far as submitting sets its own first.
beforeEach(() => {
  listed = [row("1"), row("2"), row("3", { credential_id: "s2", store_name: "远帆" })];
  requests = [];
  prepared = (plans) => plans;
  refused = [];
  rule = undefined;
  // Stands in for the Core. The order of the branches matters: the fixed paths come first, then
  // any other path below the root is taken as one order's details, and what is left is the list.
  vi.stubGlobal("fetch", async (address: string, init: RequestInit) => {
    const { pathname, searchParams } = new URL(address);
    const body = typeof init.body === "string" ? (JSON.parse(init.body) as Record<string, unknown>) : {};
    requests.push({ path: pathname, body });
    if (pathname === `${ROOT}/stores`) {
      const store = (credential_id: string, store_name: string) => ({ credential_id, store_name, eligible: true, business_mode: "", market: "US" });
      return json({ stores: [store("s1", "晨光"), store("s2", "远帆")] });
    }
    if (pathname === `${ROOT}/prepare`) return json({ plans: prepared(plansFor(body["items"] as NegotiationItem[])), errors: refused });
    if (pathname === `${ROOT}/submit`) return submitted();
    if (pathname === `${ROOT}/reconcile`) {
      // Settles every open outcome at once, whichever attempt was asked about. Orders without an
      // operation stay, as undefined differs from "unknown".
      listed = listed.filter(({ operation }) => operation?.state !== "unknown");
      return json({ ...body, state: "confirmed", message: "平台已确认处理" });
    }
    if (pathname.startsWith(`${ROOT}/assistant`)) {
      const credential_id = pathname.split("/").at(-1);
      // Saving echoes the rule back; reading gives the stored one, or an empty list if the test
      // set none.
      return json(init.method === "PUT" ? { credential_id, rule: body } : { credential_id, rules: rule ? [rule] : [] });
    }
    // The slash belongs to the comparison: without it order 1 would also match a path ending in
    // 21.
    if (pathname.startsWith(`${ROOT}/`)) return json(listed.find(({ discuss_sn }) => pathname.endsWith(`/${discuss_sn}`)));
    // Pages count from 1 with 20 orders each, so of 21 orders page 2 holds one, and of 20 orders
    // it holds none.
    const page = Number(searchParams.get("page"));
    return json({ items: listed.slice((page - 1) * 20, page * 20), total: listed.length, page, page_size: 20, stores: [], errors: [] });
  });
});
afterEach(cleanup);

/**
 * By default antd puts a space between the two characters of a short Chinese caption, and the
 * exact comparison of captions would then miss 查询. Returns once order 1 is on show, so a test must
 * list it on the first page before calling this.
 */
async function openPage() {
  render(
    <ConfigProvider button={{ autoInsertSpace: false }}>
      <App>
        <PriceNegotiationPage />
      </App>
    </ConfigProvider>,
  );
  await screen.findByText("商品 1");
}

/** By caption; asking for roles takes long on a page of this size. */
const buttons = (caption: string) => [...document.querySelectorAll("button")].filter((button) => button.textContent === caption);
/**
 * Tries again until the first button with this caption can be used. A later one with the same
 * caption is not considered, so a row action always means the topmost match in the page.
 */
const button = (caption: string) => vi.waitFor(() => {
  const [found] = buttons(caption);
  if (!found || found.disabled || found.classList.contains("ant-btn-loading")) throw new Error(`No enabled button "${caption}"`);
  return found;
});
const click = async (caption: string) => fireEvent.click(await button(caption));
/**
 * The opening bracket after the number ends the match, so 2 doesn't find 20 or 21.
 */
const tick = (discussSn: string) => screen.getByLabelText<HTMLInputElement>(new RegExp(`^选择议价单 ${discussSn}（`));

// Order 2 was never submitted, yet it is blocked along with order 1 because both belong to s1;
// order 3 of s2 stays free.
it("blocks a store whose submission got lost, and frees it once the outcome is known", async () => {
  await openPage();
  submitted = () => json({ results: [{ credential_id: "s1", plan_id: "plan-1", attempt_id: "a1", state: "unknown", message: "未返回" }] });
  await click("同意建议价");
  await click("确认同意平台建议价");
  // In the order's row and in the record of what was done.
  expect(await screen.findAllByText("结果待核对")).toHaveLength(2);
  expect(sent("/submit")).toEqual([{ plans: [{ credential_id: "s1", plan_id: "plan-1" }], confirmed: true }]);
  await vi.waitFor(() => expect([tick("1").disabled, tick("2").disabled, tick("3").disabled]).toEqual([true, true, false]));

  // The stub goes on listing order 1, which carries no unknown operation for its filter to drop.
  // So it is the page that leaves out the settled round.
  await click("查询处理结果");
  await vi.waitFor(() => expect(tick("2").disabled).toBe(false));
  // Its round is settled; a new one of the platform's brings it back.
  expect(screen.queryByText("商品 1")).toBeNull();
  // Another serial_number is enough to tell the new round from the settled one of the same order.
  listed = [row("1", { serial_number: 2 })];
  await click("查询");
  await screen.findByText("商品 1");
});

// An error status says nothing about whether the submission was carried out, so the store is
// blocked just as for an unknown result. The single request proves that there is no automatic
// retry.
it("counts a request without an answer as open, and sends nothing again", async () => {
  await openPage();
  submitted = () => json({ detail: "网关超时" }, 504);
  await click("同意建议价");
  await click("确认同意平台建议价");
  await screen.findByText("提交结果待核对：网关超时");
  expect(screen.getByText(/请求回执缺失/)).toBeTruthy();
  expect(tick("2").disabled).toBe(true);
  expect(sent("/submit")).toHaveLength(1);
});

// The second value is the attempt the order shows after the lost answer, the third the id that
// must be asked about. An order still showing "old" tells nothing of the new submission, so the
// plan's id takes its place.
it.each([
  ["the order's own attempt, once it shows one", "new", "new"],
  ["the plan, while the order shows an earlier attempt only", "old", "plan-1"],
])("asks what became of a lost submission by %s", async (_case, shown, asked) => {
  const attempt = (attempt_id: string) => ({ operation: { state: "rejected" as const, attempt_id, message: "" } });
  listed = [row("1", attempt("old")), row("2")];
  await openPage();
  // Changes the list before failing, as if the Core had received the submission and only the
  // answer was lost. The stub is async, so the throw becomes a rejected fetch.
  submitted = () => {
    listed = [row("1", attempt(shown)), row("2")];
    throw new TypeError("connection lost");
  };
  await click("同意建议价");
  await click("确认同意平台建议价");
  await vi.waitFor(() => expect(tick("2").disabled).toBe(true));
  await click("查询处理结果");
  await vi.waitFor(() => expect(tick("2").disabled).toBe(false));
  expect(sent("/reconcile")).toEqual([{ credential_id: "s1", attempt_id: asked }]);
});

// The details are opened before the submission and so hold the order without an operation. The
// button for checking the outcome can be clicked only after they show the unknown attempt, which
// takes a second reading.
it("reads the open details again after a lost answer, and settles the submission from there as well", async () => {
  await openPage();
  await click("查看详情");
  submitted = () => {
    listed = [row("1", { operation: { state: "unknown", attempt_id: "new", message: "" } }), row("2")];
    throw new TypeError("connection lost");
  };
  // Exact captions keep the rows' own 重新报价 buttons out of this count.
  await vi.waitFor(() => expect(buttons("按采集价重新报价")).toHaveLength(1));
  await click("同意建议价");
  await click("确认同意平台建议价");
  await click("核对共享处理结果");
  await vi.waitFor(() => expect(tick("2").disabled).toBe(false));
  expect(sent("/reconcile")).toEqual([{ credential_id: "s1", attempt_id: "new" }]);
});

it("stops a batch whose plans are not what was asked for", async () => {
  await openPage();
  // Three orders are asked for and two plans come back, with no refusal for the missing one, so
  // the whole batch stops.
  prepared = (plans) => plans.slice(1);
  await click("全选本页可处理单");
  await click("批量同意（3）");
  await screen.findByText(/^部分计划未通过预检，整批未提交/);
  // Now the number is right but the action is not. Confirming such plans would reject orders the
  // user meant to accept.
  prepared = (plans) => plans.map((made) => ({ ...made, action: "reject" }));
  await click("批量同意（3）");
  await screen.findByText("准备计划与确认范围不一致，已停止");
  expect(buttons("确认同意平台建议价")).toEqual([]);
});

// Orders drop out at two points: 4 has no suggested price and is never sent, 2 is refused by the
// Core. Both count as skipped, while 1 and 3 are carried out.
it("carries out a batch without the orders that are refused, and tells the reason of each", async () => {
  listed = [...listed, row("4", { skus: [sku("A", { suggest_price: "" })] })];
  await openPage();
  // Unlike an unexplained gap, the missing plan is matched by a refusal for the same order, so the
  // rest may go on.
  prepared = (plans) => plans.filter(({ discuss_sn }) => discuss_sn !== "2");
  refused = [{ credential_id: "s1", store_name: "晨光", discuss_sn: "2", message: "本轮已有处理记录" }];
  submitted = () => json({ results: ["1", "3"].map((id) => ({ credential_id: id === "3" ? "s2" : "s1", plan_id: `plan-${id}`, attempt_id: id, state: "confirmed", message: "" })) });
  await click("全选本页可处理单");
  await click("批量同意（4）");
  await click("确认同意平台建议价");
  await screen.findByText(/^本次确认完成 2 单，跳过 2 单/);
  expect(sent("/prepare")).toMatchObject([{ items: [{ discuss_sn: "1" }, { discuss_sn: "2" }, { discuss_sn: "3" }] }]);
  expect(screen.getAllByText("晨光 · 2：本轮已有处理记录")).not.toEqual([]);

  // Orders 1 and 3 are done, so selecting all picks 2 and 4, and unticking 4 leaves the refused
  // one. With no plan left there is nothing to confirm, and the reason is part of the message.
  prepared = () => [];
  await click("全选本页可处理单");
  fireEvent.click(tick("4"));
  await click("批量同意（1）");
  await screen.findByText("部分计划未通过预检，整批未提交：2：本轮已有处理记录");
});

it("reads the list again after a batch: what is left of it stays within reach, and the report on show", async () => {
  // Order 21 is alone on page 2. Once it is done that page would be empty, so the page has to
  // return to page 1 with the other 20.
  const others = Array.from({ length: 20 }, (_, index) => row(String(index + 1)));
  listed = [...others, row("21")];
  await openPage();
  submitted = () => {
    listed = others;
    return json({ results: [{ credential_id: "s1", plan_id: "plan-21", attempt_id: "a", state: "confirmed", message: "" }] });
  };
  await click("下一页");
  await screen.findByText("商品 21");
  await click("同意建议价");
  await click("确认同意平台建议价");
  await screen.findByText("共 20 单 · 第 1 页");
  await screen.findByText("商品 20");
  expect(screen.getByText(/^本次确认完成 1 单/)).toBeTruthy();
});

// Nothing is submitted in this test: the block comes from the listed order alone. Selecting all
// therefore picks one order, number 3 of the other store.
it("picks nothing of a store whose open outcome stems from an earlier visit, until it has been asked for", async () => {
  listed = [row("1", { operation: { state: "unknown", attempt_id: "a1", message: "" } }), ...listed.slice(1)];
  await openPage();
  await click("全选本页可处理单");
  await button("批量同意（1）");
  expect([tick("2").disabled, tick("3").checked]).toEqual([true, true]);
  fireEvent.click(buttons("查看详情")[0] as HTMLElement);
  await click("核对共享处理结果");
  await vi.waitFor(() => expect(tick("2").disabled).toBe(false));
});

it("quotes by the store's stored rule, never above the suggestion, and leaves out what cannot be quoted", async () => {
  rule = { currency: "USD", mode: "percent", adjustment: "10" };
  // Takes the source property out altogether, leaving order 2 with a specification that has no
  // captured price to start from.
  const { source: _none, ...unsourced } = sku("A");
  listed = [row("1"), row("2", { skus: [unsourced] })];
  await openPage();
  await click("全选本页可处理单");
  await click("批量重报价（2）");
  const target = await screen.findByLabelText<HTMLInputElement>("目标报价 1 A");
  // Both results fit a captured price of 8.00: 10 percent on top gives 8.80, and the 5 percent
  // used further down gives 8.40.
  await vi.waitFor(() => expect(target.value).toBe("8.80"));

  // Leaving the field brings an amount above the suggested 10.00 down to it.
  fireEvent.change(target, { target: { value: "10.5" } });
  fireEvent.blur(target);
  expect(target.value).toBe("10.00");
  fireEvent.click(screen.getByLabelText("确认目标金额与采购基准"));
  // The quotes on show still follow the old rule, so a changed rule blocks the check, even though
  // the confirmation was just ticked, until they are generated anew.
  fireEvent.change(screen.getByLabelText("浮动值 晨光 USD"), { target: { value: "5" } });
  expect(buttons("核对目标报价")[0]?.disabled).toBe(true);
  await click("按规则生成报价");
  await vi.waitFor(() => expect(target.value).toBe("8.40"));
  await screen.findByText(/规则已按店铺和币种保存/);
  // A click toggles the box, and the check works after this one, so the earlier confirmation had
  // been cleared by then.
  fireEvent.click(screen.getByLabelText("确认目标金额与采购基准"));
  await click("核对目标报价");

  await button("确认提交新报价");
  expect(sent("/prepare")).toMatchObject([{ items: [{ discuss_sn: "1", action: "requote", prices: [{ sku_code: "A", cost: "8.40", currency: "USD" }] }] }]);
  expect(screen.getByText("本批跳过（1）")).toBeTruthy();
  expect(screen.getAllByText(/部分规格缺少原采集价，整单跳过/)).not.toEqual([]);
});

// An unusable rule must leave no trace: no message of success and no saving request. Only saving
// sends a body with a mode, which is how it is told from reading.
it("says which rule can't be used, reads a Chinese keyboard's amounts, and keeps the quotes while their plans are looked at", async () => {
  listed = [row("1")];
  await openPage();
  await click("重新报价");
  const adjustment = await screen.findByLabelText<HTMLInputElement>("浮动值 晨光 USD");
  await vi.waitFor(() => expect(adjustment.disabled).toBe(false));
  fireEvent.change(adjustment, { target: { value: "8%" } });
  await click("按规则生成报价");
  await screen.findByText(/^以下规则无法使用，未保存，也未生成报价。晨光 · USD：/);
  expect(screen.queryByText(/规则已按店铺和币种保存/)).toBeNull();
  expect(requests.filter(({ path, body }) => path.startsWith(`${ROOT}/assistant`) && body["mode"])).toEqual([]);

  const target = screen.getByLabelText<HTMLInputElement>("目标报价 1 A");
  // A full-width digit and a Chinese full stop are accepted, a unit is not. Without the unit the
  // same input becomes 9.5, and no zero is added.
  fireEvent.change(target, { target: { value: "９。5元" } });
  fireEvent.blur(target);
  expect(target.getAttribute("aria-invalid")).toBe("true");
  fireEvent.change(target, { target: { value: "９。5" } });
  fireEvent.blur(target);
  expect(target.value).toBe("9.5");
  fireEvent.click(screen.getByLabelText("确认目标金额与采购基准"));
  // Fails the first check and passes the second. The form must survive both the failure and the
  // way back from the plans, so the second request and the field still hold 9.5.
  prepared = () => [];
  await click("核对目标报价");
  await screen.findByText(/^部分计划未通过预检，整批未提交/);
  prepared = (plans) => plans;
  await click("核对目标报价");
  await click("返回修改");
  expect(screen.getByLabelText<HTMLInputElement>("目标报价 1 A").value).toBe("9.5");
  expect(sent("/prepare")[1]).toMatchObject({ items: [{ prices: [{ cost: "9.5" }] }] });
});
