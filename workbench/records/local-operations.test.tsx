// @vitest-environment jsdom
import "../test-page";
import { act, cleanup, fireEvent, render, screen, within } from "@testing-library/react";
import { App, ConfigProvider } from "antd";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { PipelineTask, PublicationRecord, PublishDraft } from "../../contracts/core/publication";
import { LocalOperations } from "./local-operations";

// Fixes the market to the one that the drafts and records below carry.
vi.mock("../market/active-market", () => ({ useActiveMarket: () => ({ activeMarket: "US" }) }));

/**
 * The status is held twice: the pipeline task has the exact one, the draft itself only a coarse
 * one. With "运行中" the draft reads "处理中"; only "失败" is the same in both. The changes come last and
 * can replace any field.
 */
const draft = (id: string, status: PipelineTask["status"], changes: object = {}) =>
  ({
    id, product_id: `product-${id}`, store_credential_id: "s", business_mode: "SEMI_MANAGED", target_market: "US", publish_site: "US",
    status: status === "失败" ? "失败" : "处理中", error_message: "", updated_at: "2026-01-01T00:00:00Z",
    form: { title: `商品${id}`, pipeline_task: { status, submit: true } }, ...changes,
  }) as PublishDraft;
/**
 * The list entry is derived from its draft, so a changed draft also changes its row at the next
 * reading. The id has a prefix, while source_id is the plain draft id.
 */
const recordOf = (one: PublishDraft) =>
  ({
    id: `normal:${one.id}`, source_id: one.id, publish_mode: "normal", display_status: one.status === "失败" ? "失败" : "处理中",
    product_title: one.form.title, store_name: "一号店", target_market: "US", target_site_abbr: "US", updated_at: one.updated_at, draft: one,
  }) as PublicationRecord;

const core = vi.fn<typeof fetch>();
/**
 * The state of the mocked server. Deleting and queueing replace this list, and later requests
 * answer from it.
 */
let drafts: PublishDraft[];
/**
 * A function, so the list is worked out at each request; a test can put a filter here and watch a
 * row drop out.
 */
let records: () => PublicationRecord[];
let refuse: (path: string) => boolean;
/** Deletions are carried out, but their answers never arrive. */
let loses: boolean;

/**
 * The paths requested with one method, in order, without anything up to "/api" and without the
 * query. A call without a method counts as GET.
 */
const sent = (method: string) =>
  core.mock.calls.filter(([, init]) => (init?.method ?? "GET") === method).map(([url]) => String(url).replace(/^.*\/api/, "").replace(/\?.*/, ""));

beforeEach(() => {
  drafts = [draft("A", "失败"), draft("B", "失败"), draft("C", "失败")];
  records = () => drafts.map(recordOf);
  refuse = () => false;
  loses = false;
  // Looks the draft up when asked, so the report shows the state after a retry.
  const report = (id: string) => ({ draft: drafts.find((one) => one.id === id), steps: [], current_step: "" });
  core.mockReset().mockImplementation(async (url, init) => {
    const { pathname } = new URL(String(url));
    // Takes "A" out of a path such as "/drafts/A/pipeline", and gives an empty string when the
    // path names no draft.
    const id = /drafts\/(\w+)/.exec(pathname)?.[1] ?? "";
    // Stands before all changes, so a refused request leaves the drafts as they were.
    if (refuse(pathname)) return Response.json({ detail: "坏了" }, { status: 500 });
    if (init?.method === "DELETE") {
      // The draft is gone before the answer can be lost: the deletion happened, though the page
      // never hears of it.
      drafts = drafts.filter((one) => one.id !== id);
      if (loses) throw new TypeError("Failed to fetch");
      // A response with status 204 must have no body; the constructor throws if it is given one.
      return new Response(null, { status: 204 });
    }
    if (pathname.endsWith("/pipeline/queue")) {
      // Queueing replaces the draft by a fresh one that is waiting, which also clears an earlier
      // error message.
      drafts = drafts.map((one) => (one.id === id ? draft(id, "待处理") : one));
      return Response.json({ pipeline: report(id) });
    }
    if (pathname.endsWith("/pipeline")) return Response.json(report(id));
    if (pathname.endsWith("/publish/records")) return Response.json({ items: records(), total: records().length, page: 1, page_size: 20 });
    // Other requests, cancelling among them, get an empty answer; the stores are expected as a
    // list, the rest as an object.
    return Response.json(pathname.endsWith("/stores") ? [] : { items: {} });
  });
  vi.stubGlobal("fetch", core);
  // Several tests cause failures on purpose, and their reports would fill the test output.
  vi.spyOn(console, "error").mockImplementation(() => undefined);
});
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

/**
 * The wait lets the mocked answers and the renders that follow finish inside act. It needs the
 * real setTimeout.
 */
const settled = (change: () => unknown) =>
  act(async () => {
    change();
    await new Promise((resolve) => setTimeout(resolve, 20));
  });
/**
 * A title can be on the page more than once; the first one found must be inside a table row.
 */
const rowOf = (title: string) => screen.getAllByText(title)[0]!.closest("tr")!;
/** By caption: looking buttons up by their role takes seconds in a page of this size. */
const buttonsOf = (scope: HTMLElement) => [...scope.querySelectorAll("button")];
/**
 * The caption must match exactly. The result is undefined when there is no such button, which the
 * tests also use to prove that one is absent.
 */
const button = (scope: HTMLElement, caption: string) => buttonsOf(scope).find(({ textContent }) => textContent === caption);
const press = (scope: HTMLElement, caption: string) => settled(() => fireEvent.click(button(scope, caption)!));
const drawer = () => document.querySelector<HTMLElement>(".ant-drawer")!;

async function open() {
  // By default antd puts a space between the two Chinese characters of a short button, and the
  // exact captions used here would no longer match.
  await settled(() => render(<ConfigProvider button={{ autoInsertSpace: false }}><App><LocalOperations /></App></ConfigProvider>));
  await screen.findAllByText("商品A");
}

it("keeps the drawer on the retried draft when the filtered list drops it", async () => {
  // This list holds failed drafts only. Retrying A sets it to waiting, so its row leaves the table
  // at the next reading.
  records = () => drafts.filter(({ status }) => status === "失败").map(recordOf);
  await open();
  await press(rowOf("商品A"), "发布详情");
  await press(drawer(), "重试");
  // Looks in the table alone, because the open drawer still contains the same title.
  expect(within(document.querySelector<HTMLElement>(".publish-record-table")!).queryByText("商品A")).toBeNull();
  expect(drawer().textContent).toContain("商品A");
  expect(button(drawer(), "重试")).toBeUndefined();
  await press(drawer(), "取消任务");
  // Cancelling asks first; the request goes out only after this second click.
  await press(document.querySelector<HTMLElement>(".ant-modal-confirm")!, "确认取消");
  // Exactly one request for each action, and both for the draft in the drawer.
  expect(sent("POST")).toEqual(["/shein/publish/drafts/A/pipeline/queue", "/shein/publish/drafts/A/pipeline/cancel"]);
});

it("shows the opened record alone, whatever answers late or fails", async () => {
  // Taken before the mock is replaced, or the new implementation would end up calling itself.
  const usual = core.getMockImplementation()!;
  let answer = () => {};
  const late = new Promise<void>((resolve) => {
    answer = resolve;
  });
  core.mockImplementation(async (url, init) => {
    // Only the answer to the retry is held back; everything else goes on as usual.
    if (String(url).endsWith("/queue")) await late;
    return usual(url, init);
  });
  await open();
  await press(rowOf("商品A"), "重试");
  await press(rowOf("商品B"), "发布详情");
  // The retry of A answers while B is open. The drawer must not jump back to A.
  await settled(() => answer());
  expect(document.querySelector(".shein-pipeline-target strong")?.textContent).toBe("商品B");

  await settled(() => fireEvent.click(drawer().querySelector(".ant-drawer-close")!));
  // Just the report of C fails; the list still loads, so its row can be opened.
  refuse = (path) => path.endsWith("/C/pipeline");
  await press(rowOf("商品C"), "发布详情");
  // Nothing of B may be left standing as the opened record, and the error must be seen in the
  // drawer.
  expect([document.querySelector(".shein-pipeline-target"), drawer().textContent?.includes("坏了")]).toEqual([null, true]);
});

it("sends nothing again while an earlier submission may have been taken", async () => {
  drafts = [
    draft("A", "失败", { error_message: "卖家SKU重复，请核对" }),
    draft("B", "运行中"),
  ];
  await open();
  const retry = button(rowOf("商品A"), "重试");
  expect([retry?.disabled, retry?.title.includes("请勿重复提交")]).toEqual([true, true]);
  // The running draft offers no retry at all; its last three buttons are these.
  expect(buttonsOf(rowOf("商品B")).slice(-3).map(({ textContent }) => textContent)).toEqual(["发布详情", "取消", "删除"]);
});

it("shows by itself that a publication has ended, and one that a batch has begun since", async () => {
  // Only the interval functions are faked, so that polling can be moved forward by hand; settled
  // still waits with a real timeout.
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  try {
    drafts = [draft("A", "运行中")];
    await open();
    // Changes on the server alone; the page can learn of it only by asking.
    drafts = [draft("A", "失败")];
    await settled(() => vi.advanceTimersByTime(2000));
    expect(button(rowOf("商品A"), "重试")?.disabled).toBe(false);
    drafts = [...drafts, draft("B", "待处理")];
    // The new draft B is not known to the page yet, so a reading of the whole list has to bring it
    // in.
    await settled(() => vi.advanceTimersByTime(15_000));
    expect(rowOf("商品B")).toBeTruthy();
  } finally {
    // In a finally block, so that a failed expectation does not leave fake intervals to the next
    // test.
    vi.useRealTimers();
  }
});

it("deletes the ticked records and tells how many stayed", async () => {
  // One of the three deletions is refused, the other two go through.
  refuse = (path) => path.endsWith("/drafts/B");
  await open();
  // The checkbox in the table head ticks all rows at once.
  await settled(() => fireEvent.click(document.querySelector("thead input")!));
  await press(document.body, "批量删除 (3)");
  const question = document.querySelector<HTMLElement>(".ant-modal-confirm")!;
  expect(question.textContent).toContain("批量删除 3 条发布商品记录");
  await press(question, "确认删除");
  expect(await screen.findByText("批量删除完成：成功 2 条，失败 1 条")).toBeTruthy();
  // The refusal of B did not keep the third request from being sent. Afterwards the caption has
  // lost its number and the button is disabled, so no row is still ticked.
  expect([sent("DELETE").length, screen.queryByText("商品A"), button(document.body, "批量删除")?.disabled]).toEqual([3, null, true]);
});

it("never calls a deletion without an answer failed, and shows what became of it", async () => {
  loses = true;
  await open();
  await press(rowOf("商品A"), "发布详情");
  await press(drawer(), "更多");
  await settled(() => fireEvent.click(screen.getByText("删除记录")));
  const question = document.querySelector<HTMLElement>(".ant-modal-confirm")!;
  expect(question.textContent).toContain("商品A · 一号店");
  await press(question, "删除");
  expect(await screen.findByText(/没有收到处理结果/)).toBeTruthy();
  // A lost answer is not proof of failure, so the failure message must be absent; the drawer of
  // the deleted record is closed.
  expect([screen.queryByText("发布商品记录删除失败"), document.querySelector(".ant-drawer-open")]).toEqual([null, null]);
  await settled(() => fireEvent.click(document.querySelector("thead input")!));
  await press(document.body, "批量删除 (2)");
  // The dialog of the single deletion may still be in the document, so the last one is taken.
  await press([...document.querySelectorAll<HTMLElement>(".ant-modal-confirm")].at(-1)!, "确认删除");
  // Deletions without an answer are counted apart, neither as done nor as failed.
  expect(await screen.findByText("批量删除完成：成功 0 条，2 条没有收到处理结果，请核对列表")).toBeTruthy();
  // The row is gone although no answer came, so the list was read again after the deletion.
  expect(screen.queryByText("商品B")).toBeNull();
});

it("keeps its rows when a reload fails", async () => {
  await open();
  // Set only after the first list has arrived, so there are rows to keep when the reload fails.
  refuse = (path) => path.endsWith("/publish/records");
  await press(document.body, "刷新");
  expect(await screen.findByText("SHEIN 发布数据加载失败")).toBeTruthy();
  expect(rowOf("商品A")).toBeTruthy();
});
