// @vitest-environment jsdom
import "../../test-page";
import { act, cleanup, fireEvent, render, screen, within } from "@testing-library/react";
import { App } from "antd";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { PublicationBatch, PublicationBatchItem } from "../../../contracts/core/publication";
import { PublicationBatchesButton } from "./publication-background-ui";
import { batchItemView, batchSummary, isResumable } from "./publication-batch-view";
import { publicationEvents } from "./publication-submission";

/**
 * The cast lets a test name just the fields that matter to it.
 */
const item = (state: string, more: Partial<PublicationBatchItem> = {}) => ({ id: "1", title: "连衣裙", store_name: "A", state, ...more }) as PublicationBatchItem;
const batch = (more: Partial<PublicationBatch>): PublicationBatch =>
  ({ id: "publication-batch-1", created_at: "2026-01-02T03:04:05", mode: "normal", total: 2, state: "running", items: [], ...more });

// Each row gives an item and the expected kind, label and reason. The display fields win over the
// state, an error wins over the phase, and an unknown state reads as waiting instead of failing.
it.each<[PublicationBatchItem, string, string, string]>([
  [item("failed", { display_status: "success", status_label: "已提交", status_reason: "r" }), "success", "已提交", "r"],
  [item("dispatched"), "review", "待核对", "请在发布记录中查看本次结果"],
  [item("interrupted", { phase: "上传" }), "waiting", "中断待确认", "上传"],
  [item("failed", { error: "缺图", phase: "上传" }), "failed", "准备失败", "缺图"],
  [item("unheard-of"), "waiting", "待处理", ""],
])("%j reads %s %s", (entry, kind, label, reason) => expect(batchItemView(entry)).toEqual({ kind, label, reason }));

it("counts a batch without a summary from its items and their executions", () => {
  const counted = batch({ counts: { queued: 1, queueing: 2, interrupted: 1, skipped: 4 }, execution: { queued: 1, running: 1, unknown: 3 } });
  // Waiting 2 is one queued item and one queued execution, running 3 is two queueing and one
  // running, review 4 is one interrupted and three unknown. Active 5 is running and waiting
  // together.
  expect(batchSummary(counted)).toEqual({ active: 5, success: 0, failed: 0, running: 3, waiting: 2, review: 4, stopped: 0, skipped: 4 });
  // A running batch with nothing but queued items can't be resumed, while one whose own state is
  // interrupted can, even without counts.
  expect([isResumable(counted), isResumable(batch({ counts: { queued: 3 } })), isResumable(batch({ state: "interrupted" }))]).toEqual([true, false, true]);
});

const core = vi.fn<typeof fetch>();
/**
 * Counts the requests so far whose address contains the part, so the tests can tell one more read
 * from none.
 */
const calls = (part: string) => core.mock.calls.filter(([url]) => String(url).includes(part)).length;

beforeEach(() => {
  // The clock also moves along with real time, because the waiting queries of the testing library
  // would otherwise hang; a test can still jump ahead over a poll.
  vi.useFakeTimers({ shouldAdvanceTime: true });
  core.mockReset();
  vi.stubGlobal("fetch", core);
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it("follows the accepted batch while it is active, pages through it and stops it after a question", async () => {
  const summary = { active: 1, success: 0, failed: 0, running: 1, waiting: 0, review: 0, stopped: 0, skipped: 0 };
  let detail = batch({ id: "publication-batch-2", total: 21, summary, counts: { queued: 1 }, items: [item("running")] });
  // A POST gets an empty answer, limit=10 marks the list, and the rest is the batch itself.
  // `detail` is looked up at each call, so assigning it anew changes the next answer.
  core.mockImplementation(async (url, init) => {
    if (init?.method === "POST") return new Response(null, { status: 204 });
    return String(url).includes("limit=10")
      ? Response.json({ items: [batch({}), batch({ id: "publication-batch-2", total: 21 })], has_more: false })
      : Response.json(detail);
  });
  render(<App><PublicationBatchesButton /></App>);
  // The event comes while the dialog is closed: it must cause no request yet, but decide the
  // selection, as the second batch of the list is read and not the first.
  act(() => void publicationEvents.dispatchEvent(new CustomEvent("accepted", { detail: "publication-batch-2" })));
  expect(core).not.toHaveBeenCalled();

  fireEvent.click(screen.getByText("后台发布批次"));
  expect(await screen.findByText("后台准备中")).toBeTruthy();
  expect(calls("publication-batch-2?offset=0")).toBe(1);
  // Just over three seconds covers one poll of an active batch, so exactly one more read is
  // expected.
  await act(() => vi.advanceTimersByTimeAsync(3100));
  expect(calls("publication-batch-2?offset=0")).toBe(2);

  fireEvent.click(screen.getByText("停止后续"));
  const question = (await screen.findByText("仅停止尚未开始准备的商品，正在发布的任务继续。")).closest<HTMLElement>('[role="dialog"]')!;
  // Prepared before the confirmation, so the read that follows the stop already finds nothing
  // active.
  detail = { ...detail, summary: { ...summary, active: 0, running: 0, stopped: 21 }, items: [item("failed", { error: "缺图" })] };
  // The dialog's last button is the one that confirms.
  await act(async () => fireEvent.click(within(question).getAllByRole("button").at(-1)!));
  expect(await screen.findByText("缺图")).toBeTruthy();
  expect(calls("publication-batch-2/stop")).toBe(1);
  expect(screen.getByText("已停止 21 项")).toBeTruthy();

  // With nothing active the polling has to end: ten seconds add no read.
  const reads = calls("publication-batch-2?");
  await act(() => vi.advanceTimersByTimeAsync(10_000));
  expect(calls("publication-batch-2?")).toBe(reads);
  // 21 items at 20 to a page make two pages, so the second starts at offset 20.
  await act(async () => fireEvent.click(screen.getByText("下一页")));
  expect(calls("publication-batch-2?offset=20")).toBe(1);
  expect(await screen.findByText("2 / 2")).toBeTruthy();
});

it("tells a failed read and recovers with a refresh or another opening", async () => {
  core.mockImplementation(async () => new Response('{"detail":"批次库繁忙"}', { status: 503 }));
  render(<App><PublicationBatchesButton /></App>);
  fireEvent.click(screen.getByText("后台发布批次"));
  expect(await screen.findByText("批次库繁忙")).toBeTruthy();
  // The Core answers again from here. Opening the dialog anew must read the list and clear the old
  // error without a click on retry.
  core.mockImplementation(async () => Response.json({ items: [], has_more: false }));
  fireEvent.click(screen.getByText("关闭，后台继续"));
  fireEvent.click(screen.getByText("后台发布批次"));
  expect(await screen.findByText("暂无发布批次")).toBeTruthy();
  expect(screen.queryByText("批次库繁忙")).toBeNull();
});
