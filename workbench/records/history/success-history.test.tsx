// @vitest-environment jsdom
import "../../test-page";
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { App } from "antd";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { HistoryRecord } from "../../../contracts/core/publication-history";
import { historyLocation, historyStatus } from "./history-texts";
import { PriceDetails } from "./price-details";
import { SuccessHistory } from "./success-history";
import { useSuccessHistory } from "./use-success-history";

/**
 * The cast allows a record with just the fields these tests need; the changes come last and
 * override the defaults.
 */
const record = (changes: Partial<HistoryRecord>) =>
  ({ recordId: "r", productTitle: "连衣裙", status: "success", errorCode: "", occurredAt: "2026-01-01", sourcePlatform: "SHEIN", ...changes }) as HistoryRecord;

/**
 * Stands in for fetch, so the components, the hook and the API functions run for real and the
 * tests can look at the requests.
 */
const core = vi.fn<typeof fetch>();
/**
 * The answer to the next import preview. It is read at each request, so a test can change it
 * between two steps.
 */
let preview: object;
/** The import is carried out, but its answer never arrives. */
let loses: boolean;
beforeEach(() => {
  loses = false;
  // Nothing new in this one, so it cannot be confirmed. Its error has no row number and must
  // therefore be shown as an error of the whole file.
  preview = { new: 0, duplicates: 2, conflicts: 1, invalid: 0, errors: [{ file: "a.csv", reason: "空文件" }], preview_hash: "h" };
  // mockReset also forgets the calls of the test before; otherwise searches through the calls
  // would find old requests.
  core.mockReset().mockImplementation(async (url) => {
    const path = String(url);
    if (path.endsWith("import-preview")) return Response.json(preview);
    if (path.endsWith("import-confirm") && loses) {
      // The preview changes before the failure is thrown, as if the records had been written:
      // asking again now finds duplicates and nothing new.
      preview = { new: 0, duplicates: 2, errors: [], preview_hash: "h3" };
      // fetch rejects with a TypeError when the network fails, so the page sees a lost connection
      // and not an answer with an error status.
      throw new TypeError("Failed to fetch");
    }
    if (path.endsWith("import-confirm")) return Response.json({ imported: 2, duplicates: 0, conflicts: 0, invalid: 0 });
    // A total of 70 with 20 records a page makes four pages, so the next button can be pressed.
    return Response.json({ items: [record({})], total: 70, stores: [["s1", "一号店"]], cloudError: "云端暂时无法访问" });
  });
  vi.stubGlobal("fetch", core);
});
afterEach(cleanup);

const History = () => <SuccessHistory history={useSuccessHistory(true)} />;
/**
 * Runs the change and then waits 20 ms inside act, so that the mocked answers and the renders they
 * cause are done before the test looks.
 */
const settled = (change: () => unknown) =>
  act(async () => {
    change();
    await new Promise((resolve) => setTimeout(resolve, 20));
  });
/**
 * The query of the most recent request as a plain object, whichever endpoint it went to.
 */
const lastQuery = () => Object.fromEntries(new URL(String(core.mock.lastCall?.[0])).searchParams);

it("shows the local part when the cloud is away, and returns to the first page with a new filter", async () => {
  await settled(() => render(<App><History /></App>));
  expect(screen.getByText("云端暂时无法访问")).toBeTruthy();
  expect(screen.getAllByText("连衣裙").length).toBeGreaterThan(0);
  await settled(() => fireEvent.click(screen.getByText("下一页")));
  // Page 1, counted from 0, starts at offset 20. Filters not in use are present too, with their
  // neutral values.
  expect(lastQuery()).toEqual({ search: "", source_filter: "all", status: "", store: "", market: "", limit: "20", offset: "20" });
  await settled(() => fireEvent.change(screen.getByPlaceholderText(/搜索商品/), { target: { value: "裙" } }));
  // The filter was changed on the second page, so the offset must fall back to 0, or the search
  // could miss its first matches.
  expect(lastQuery()).toMatchObject({ search: "裙", offset: "0" });
});

it("takes in only what was previewed", async () => {
  await settled(() => render(<App><History /></App>));
  const chooser = screen.getByLabelText<HTMLInputElement>("选择历史文件");
  const choose = (files: File[]) => settled(() => fireEvent.change(chooser, { target: { files } }));
  // The text method is set by hand, so that reading the file does not depend on what the test
  // environment offers.
  const file = Object.assign(new File(["记录"], "a.csv"), { text: async () => "记录" });
  // One file more than the limit of 20.
  await choose(Array.from({ length: 21 }, () => file));
  expect(screen.getByText("一次最多选择20个CSV文件，合计不超过20MB")).toBeTruthy();
  // The refusal must come before any request, not as an answer from the server.
  expect(core.mock.calls.some(([url]) => String(url).endsWith("import-preview"))).toBe(false);

  await choose([file]);
  expect(screen.getByText("a.csv · 文件：空文件")).toBeTruthy();
  expect(screen.getByText("确认导入 0 条").closest("button")?.disabled).toBe(true);

  preview = { new: 2, errors: [], preview_hash: "h2" };
  await choose([file]);
  // From here the confirmation is carried out, but its answer is lost.
  loses = true;
  await settled(() => fireEvent.click(screen.getByText("确认导入 2 条")));
  // The dialog is still open, now with the second preview: 0 new records, so the same import
  // cannot be sent twice.
  expect(screen.getByText("确认导入 0 条").closest("button")?.disabled).toBe(true);

  loses = false;
  preview = { new: 2, errors: [], preview_hash: "h2" };
  await choose([file]);
  await settled(() => fireEvent.click(screen.getByText("确认导入 2 条")));
  // The last confirmation is wanted, as the lost one was sent before it.
  const confirmed = core.mock.calls.findLast(([url]) => String(url).endsWith("import-confirm"));
  expect(JSON.parse(String(confirmed?.[1]?.body))).toEqual({ files: [{ name: "a.csv", content: "记录" }], preview_hash: "h2", confirmed: true });
});

// The cases fix the order of the checks: a pending number goes before an import, and an import
// before cloudOnly. The last case has no flags at all and falls through to the local text.
it.each([
  [{ errorCode: "LOCAL_MANUAL_PENDING_ID", imported: true }, "发布成功（人工确认）", "待补全平台编号 · 点击同步历史"],
  [{ imported: true, cloudOnly: true }, "发布成功", "文件导入（本机）"],
  [{ status: "partial" as const, cloudSynced: true }, "部分成功", "本机及云端"],
  [{}, "发布成功", "本机 · 待同步"],
])("names status and place of %j", (changes, status, place) =>
  expect([historyStatus(record(changes)), historyLocation(record(changes))]).toEqual([status, place]));

it("pages the submitted prices", () => {
  // One row more than a page of 25, so "sku-25" stands alone on the second page.
  const rows = Array.from({ length: 26 }, (_, index) => ({ skc: "", sku: `sku-${index}`, supplierSku: "", kind: "supply" as const, amount: "5", currency: "USD" }));
  render(<PriceDetails rows={rows} truncated />);
  expect(screen.queryByText("sku-25")).toBeNull();
  fireEvent.click(screen.getByText("下页明细"));
  expect(screen.getByText("sku-25")).toBeTruthy();
  expect(screen.getByText("下页明细").closest("button")?.disabled).toBe(true);
});
