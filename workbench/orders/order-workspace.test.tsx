// @vitest-environment jsdom
import "../test-page";
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { App, ConfigProvider } from "antd";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { OrderRecord } from "../../contracts/core/orders";
import { OrderManagementPage } from "./order-workspace";
import { emptyFilters } from "./shared/order-records";

/**
 * Builds a whole order whose fields `changes` may replace. By default it has one line, titled "商品
 * A1" for `order("A1")`, which is the text that the tests wait for.
 */
const order = (order_no: string, changes: Partial<OrderRecord> = {}): OrderRecord => ({
  credential_id: "s1",
  order_no,
  store_name: "晨光",
  market_code: "US",
  status_code: "1",
  status_label: "待处理",
  items: [{ goods_id: "g1", display_title: `商品 ${order_no}`, quantity: 1 }],
  ...changes,
});

/** The Core: what it lists, the requests it got, and how it answers the next list. */
let listed: OrderRecord[];
let requests: URL[];
let answerList: (signal: AbortSignal) => Promise<Response>;
/**
 * Has no default in `beforeEach`, so a test that leads to a detail request sets it first.
 */
let answerDetail: () => Promise<Response>;

const json = (value: unknown, status = 200) => new Response(JSON.stringify(value), { status });
const listRequests = () => requests.filter(({ pathname }) => pathname === "/api/shein/orders");
const lastFilters = () => Object.fromEntries(listRequests().at(-1)!.searchParams);

beforeEach(() => {
  listed = [order("A1"), order("A2")];
  requests = [];
  // Looks at `listed` when the request comes in, so a test changes the next answer by assigning
  // new orders.
  answerList = async () => json({ items: listed, total: 120, page: 1, page_size: 20 });
  vi.stubGlobal("fetch", async (address: string, init: RequestInit) => {
    const url = new URL(address);
    requests.push(url);
    if (url.pathname === "/api/shein/orders") return answerList(init.signal!);
    // The counts 1 and 4 of the codes 8 and 9 add up to the 5 in the caption "异常订单 5", which a
    // test clicks.
    if (url.pathname === "/api/shein/orders/summary") return json({ total: 120, counts: { 1: 3, 8: 1, 9: 4 } });
    if (url.pathname === "/api/shein/orders/detail") return answerDetail();
    if (url.pathname === "/api/shein/orders/notes") {
      // Only version 1 is accepted; any other gets a 409, as if the note had been changed
      // elsewhere.
      const [{ note_version }] = (JSON.parse(init.body as string) as { orders: [{ note_version: number }] }).orders;
      return note_version === 1 ? json({ updated: 1 }) : json({ detail: "备注已在别处修改" }, 409);
    }
    if (url.pathname === "/api/shein/orders/export") return json({ detail: "磁盘空间不足" }, 507);
    // Answers every other address with a list of one store.
    return json([{ id: "s1", store_name: "晨光", market_code: "US", auth_status: "已授权" }]);
  });
});

afterEach(cleanup);

/**
 * Renders the page and waits for the first list. By default antd puts a space between the two
 * characters of a caption such as "查询", and the exact comparison in `buttons` would then find
 * nothing.
 */
async function openOrders() {
  render(
    <ConfigProvider button={{ autoInsertSpace: false }}>
      <App>
        <OrderManagementPage />
      </App>
    </ConfigProvider>,
  );
  await screen.findByText("商品 A1");
}

/** By caption; asking for roles takes long on a page of this size. */
const buttons = (caption: string) => [...document.querySelectorAll("button")].filter((button) => button.textContent === caption);
const click = (caption: string) => fireEvent.click(buttons(caption)[0]!);
/**
 * Sends the window event that the page listens for; the async `act` lets the updates that follow
 * settle before the test goes on.
 */
const announceOrders = () => act(async () => void window.dispatchEvent(new Event("corvel:open-orders")));
const bannerText = "后台订单同步已更新，不会打断当前选择或编辑。";

it("asks for every filter, and applies unapplied words with a status tab", async () => {
  await openOrders();
  // Compares the whole query, so a filter that is left out or an unexpected parameter fails the
  // test.
  expect(lastFilters()).toEqual({ ...emptyFilters(), page: "1", page_size: "20" });
  fireEvent.change(screen.getByLabelText("搜索订单或商品"), { target: { value: " 连衣裙 " } });
  click("异常订单 5");
  await vi.waitFor(() => expect(lastFilters()).toMatchObject({ keyword: "连衣裙", status: "__abnormal__", page: "1" }));
});

it("selects whole orders from any of their lines", async () => {
  listed = [order("A1", { items: [{ goods_id: "g1", display_title: "商品 A1" }, { goods_id: "g2" }] }), order("A2", { items: [] })];
  await openOrders();
  // An order with two lines has a caption for each, A1_1 and A1_2; the order without lines still
  // gets a row under its bare number.
  expect([buttons("A1_1"), buttons("A1_2"), buttons("A2")].map(({ length }) => length)).toEqual([1, 1, 1]);
  const ticks = () => [...document.querySelectorAll<HTMLInputElement>("input[type=checkbox]")].map((box) => box.checked);
  fireEvent.click(screen.getAllByLabelText("选择订单 A1 · 晨光")[1]!);
  // The first box selects the page, the next two belong to the lines of A1 and the last to A2.
  // Ticking one line of A1 therefore ticks both of its boxes.
  expect(ticks()).toEqual([false, true, true, false]);
  fireEvent.click(screen.getByLabelText("选择本页全部订单"));
  expect(ticks()).toEqual([true, true, true, true]);
});

it("takes new orders in only when the seller selects and edits nothing", async () => {
  await openOrders();
  fireEvent.click(screen.getByLabelText("选择订单 A1 · 晨光"));
  listed = [order("A3")];
  await announceOrders();
  expect(screen.getByText(bannerText)).toBeTruthy();
  // Still only the request of the first load: while an order is selected, the event just raises
  // the banner.
  expect(listRequests()).toHaveLength(1);
  // Clearing the selection is enough to start the postponed read; no second event is sent.
  fireEvent.click(screen.getByLabelText("选择订单 A1 · 晨光"));
  await screen.findByText("商品 A3");
  expect(screen.queryByText(bannerText)).toBeNull();
});

it("puts a background answer off when the seller has meanwhile begun something", async () => {
  await openOrders();
  let answer: (response: Response) => void = () => undefined;
  // Holds the answer back, so that the seller can begin typing between the request and its
  // arrival.
  answerList = () => new Promise((resolve) => (answer = resolve));
  await announceOrders();
  expect(listRequests()).toHaveLength(2);
  fireEvent.change(screen.getByLabelText("搜索订单或商品"), { target: { value: "A" } });
  await act(async () => answer(json({ items: [order("A3")], total: 1, page: 1, page_size: 20 })));
  // The answer came while the search field held "A", so A3 was not shown. Emptying the field then
  // leads to the third request.
  expect(screen.getByText("商品 A1")).toBeTruthy();
  fireEvent.change(screen.getByLabelText("搜索订单或商品"), { target: { value: "" } });
  await vi.waitFor(() => expect(listRequests()).toHaveLength(3));
});

it("shows only the answer to the latest query", async () => {
  await openOrders();
  const signals: AbortSignal[] = [];
  // Like a pending fetch, this answer does not settle by itself and rejects once its signal is
  // aborted.
  answerList = (signal) => new Promise((_resolve, reject) => {
    signals.push(signal);
    signal.addEventListener("abort", () => reject(new Error("aborted")));
  });
  click("重置筛选");
  await screen.findByText("查询中…");
  answerList = async () => json({ items: [order("A9")], total: 1, page: 1, page_size: 20 });
  click("查询中…");
  await screen.findByText("商品 A9");
  // The first request must have been aborted, and its rejection must not show up as an alert.
  expect([signals[0]!.aborted, document.querySelector("[role=alert]")]).toEqual([true, null]);
});

it("keeps the orders on show, and the filter that they belong to, when a load fails", async () => {
  await openOrders();
  // The spy may already be in place from another test, so the calls counted until now are dropped.
  const jump = vi.spyOn(Element.prototype, "scrollIntoView").mockClear();
  answerList = async () => json({ detail: "订单库正忙" }, 503);
  await announceOrders();
  await screen.findByText("订单库正忙");
  // A failed background read is told without moving the page. The failed search further down,
  // which the seller started, does scroll to its message.
  expect(jump).not.toHaveBeenCalled();
  expect([screen.queryByText("商品 A1"), screen.queryByText(bannerText)]).not.toContain(null);
  expect(listRequests()).toHaveLength(2);
  fireEvent.change(screen.getByLabelText("搜索订单或商品"), { target: { value: "A7" } });
  click("查询");
  await screen.findByText("订单库正忙");
  expect(jump).toHaveBeenCalled();
  expect(screen.queryByText("商品 A1")).not.toBeNull();
  expect((screen.getByLabelText("搜索订单或商品") as HTMLInputElement).value).toBe("A7");
  answerList = async () => json({ items: [order("A2")], total: 1, page: 1, page_size: 20 });
  click("刷新");
  await screen.findByText("商品 A2");
  // The refresh asks with the filter of the orders on show. The search for A7 failed, so its
  // keyword is not part of this request although the field still held it.
  expect(lastFilters().keyword ?? "").toBe("");
});

it("keeps the reason of a failed action while orders are read in the background", async () => {
  await openOrders();
  const jump = vi.spyOn(Element.prototype, "scrollIntoView").mockClear();
  click("导出筛选结果");
  await screen.findByText("磁盘空间不足");
  expect(jump).toHaveBeenCalled();
  listed = [order("A3")];
  await announceOrders();
  await screen.findByText("商品 A3");
  // A successful background read replaces the orders but leaves the message of the failed export.
  // The seller's own refresh clears it.
  expect(screen.queryByText("磁盘空间不足")).not.toBeNull();
  click("刷新");
  expect(screen.queryByText("磁盘空间不足")).toBeNull();
});

// Both cases begin with a 409, since the listed order has no version 1, and the detail is then
// read. A stored "加急" equals what was typed and counts as saved; an empty stored note brings up
// the refusal.
it.each([
  ["holds the note", "加急", null],
  ["does not", "", "备注已在别处修改"],
])("takes a note whose save was refused for saved when the order %s", async (_case, note, refusal) => {
  await openOrders();
  answerDetail = async () => json(order("A1", { note, note_version: 1 }));
  click("＋ 备注");
  fireEvent.change(screen.getByLabelText("订单本地备注"), { target: { value: "加急" } });
  click("保存备注");
  await screen.findByText(refusal ?? "已保存 1 个订单的本地备注");
  if (!refusal) return expect(screen.queryByLabelText("订单本地备注")).toBeNull();
  // The seller sees what stands there now; what he typed can be saved over it.
  screen.getByText("A1：（无备注）");
  // The detail read after the refusal brought version 1, which the stub accepts, so the same text
  // now goes through.
  click("保存备注");
  await screen.findByText("已保存 1 个订单的本地备注");
});

it("leads to the new orders from the procurement of full-managed stores", async () => {
  await openOrders();
  click("全托管采购备货");
  await screen.findByText("全托管采购与库存");
  // The event is heard outside the two tabs, so it can switch back to the consumer orders, whose
  // list is then read anew.
  await announceOrders();
  await screen.findByText("商品 A1");
});

it("shows the detail that was opened last, whatever arrives later", async () => {
  const answers: ((response: Response) => void)[] = [];
  // Collects the resolvers in the order of the requests, so that the second detail can be answered
  // before the first.
  answerDetail = () => new Promise((resolve) => answers.push(resolve));
  await openOrders();
  fireEvent.click(buttons("订单详情")[0]!);
  await screen.findByText("正在读取详情…");
  click("关闭");
  fireEvent.click(buttons("订单详情")[1]!);
  await act(async () => {
    answers[1]!(json(order("A2", { note: "第二单" })));
    answers[0]!(json(order("A1", { note: "第一单" })));
  });
  expect([screen.queryByText("第二单")?.tagName, screen.queryByText("第一单")]).toEqual(["P", null]);
});
