/*
 * Exercises the export from paged reading to row mapping and text cleaning, with mocked readers in
 * place of a server. The options helper serves pages by slicing an array, and the tests compare
 * the returned rows, the errors or the calls that the mocks received. The case of a changing list
 * replaces the page reader with scripted replies, while row mapping and cleanError are called
 * directly.
 */
import { expect, it, vi } from "vitest";
import type { PublicationRecord, PublicationRecordQuery } from "../../contracts/core/publication";
import { cleanError } from "./clean-error";
import { collectPublishedRecords, exportPublishedRecords, type CollectOptions } from "./publish-record-export";
import { toExportRow } from "./publish-record-row";

/**
 * The cast lets a test name just the fields it needs. Changes are spread last, so they can
 * override the defaults, the title taken from the id included.
 */
const record = (id: string, changes: object = {}) =>
  ({ id, publish_mode: "normal", display_status: "成功", product_title: id, ...changes }) as PublicationRecord;
/**
 * Ids count from 0, so the record at index 120 is "normal:120".
 */
const records = (count: number) => Array.from({ length: count }, (_, index) => record(`normal:${index}`));

/**
 * The type parameter keeps the exact type of the changes, so the result still exposes the mocks'
 * call lists while a test can replace any option.
 */
function options<Changes extends Partial<CollectOptions>>(all: PublicationRecord[], changes: Changes) {
  // Page 2 of 150 records at size 100 slices from 100 to 200 and yields the last 50, with total
  // still 150.
  const fetchPage = vi.fn(async ({ page = 1, page_size = 0 }: PublicationRecordQuery) => ({
    items: all.slice((page - 1) * page_size, page * page_size), total: all.length, page, page_size,
  }));
  // Gives the same failure for each id asked, so a row shows whether its details were requested at
  // all.
  const fetchFailures = vi.fn<CollectOptions["fetchFailures"]>(async (ids) => ({
    items: Object.fromEntries(ids.map((id) => [id, { step: "上传图片", messages: ["图片太小"] }])),
  }));
  return { fetchPage, fetchFailures, signal: new AbortController().signal, ...changes };
}

it("reads all pages, and the failure details of each page at once", async () => {
  const all = records(150);
  all[3] = record("normal:3", { display_status: "失败", error_message: "图片太小" });
  // This state does not count as failed, so the second page must not cause a request for failure
  // details.
  all[120] = record("normal:120", { display_status: "待核对" });
  const progress = vi.fn();
  const run = options(all, { scope: "all", onProgress: progress, filters: { keyword: "裙" } });
  const { rows, skipped } = await collectPublishedRecords(run);
  expect([rows.length, skipped]).toEqual([150, 0]);
  expect(rows[3]).toMatchObject({ failureStep: "上传图片", failureReason: "图片太小" });
  // The keyword appears in neither query, because the scope "all" ignores the filters that were
  // passed.
  expect(run.fetchPage.mock.calls.map(([query]) => query)).toEqual([{ page_size: 100, page: 1 }, { page_size: 100, page: 2 }]);
  expect(run.fetchFailures.mock.calls.map(([ids]) => ids)).toEqual([["normal:3"]]);
  expect(progress).toHaveBeenLastCalledWith({ received: 150, total: 150, exported: 150 });
});

it("writes the ticked records that still exist", async () => {
  const saveWorkbook = vi.fn(async () => ({ canceled: false as const, filePath: "/a.xlsx", count: 1 }));
  // One key exists and one does not, so one row is written and one key is counted as skipped.
  const some = options(records(3), { scope: "selected", selectedKeys: ["normal:1", "normal:9"] });
  expect(await exportPublishedRecords({ ...some, saveWorkbook })).toEqual({ canceled: false, filePath: "/a.xlsx", count: 1, skipped: 1 });
  const none = options(records(3), { scope: "selected", selectedKeys: ["normal:9"] });
  expect(await exportPublishedRecords({ ...none, saveWorkbook })).toEqual({ empty: true, skipped: 1 });
  // The second export ends as empty before it reaches the save callback, which leaves the single
  // call of the first.
  expect(saveWorkbook).toHaveBeenCalledTimes(1);
});

it("ends without a file when the list changes while it is read", async () => {
  const page = (items: PublicationRecord[], total: number, number = 1) => ({ items, total, page: number, page_size: 100 });
  // One record more than a page holds, so a second page must be read.
  const all = records(101);
  // Scripted replies with a fragment of the expected error: the total grows from 101 to 102, an id
  // comes twice, the second page is empty after 100 of 101, a reply names page 1 when page 2 was
  // asked, and the total exceeds the limit by one.
  const replies: [unknown[], string][] = [
    [[page(all.slice(0, 100), 101), page(all.slice(100), 102, 2)], "发生变化"],
    [[page(all.slice(0, 100), 101), page(all.slice(0, 1), 101, 2)], "分页发生变化"],
    [[page(all.slice(0, 100), 101), page([], 101, 2)], "未完整读取"],
    [[page(all.slice(0, 100), 101), page(all.slice(100), 101, 1)], "响应不完整"],
    [[page(all.slice(0, 100), 100_001)], "超过 100000 条"],
  ];
  for (const [pages, message] of replies) {
    const fetchPage = vi.fn().mockImplementation(async () => pages.shift());
    await expect(collectPublishedRecords(options([], { fetchPage }))).rejects.toThrow(message);
  }
  // Without ticked keys the scope "selected" is refused before a page is requested.
  await expect(collectPublishedRecords(options(all, { scope: "selected" }))).rejects.toThrow("请先勾选");
});

it("tells a failure once, and nothing of what did not fail", () => {
  // The same text sits in the record, the draft and the fetched failure, to prove that it comes
  // out once. The issues cover a warning, which is dropped, an object with a field, and a bare
  // string.
  const draft = {
    error_message: "图片太小",
    original_supplier_code: "SRC-1",
    publish_price_min: "12.50",
    publish_price_max: "约12",
    validation: { sku_count: 0, issues: [{ level: "warning", message: "偏短" }, { field: "brand", message: "缺少" }, "缺少材质"] },
    form: { pipeline_task: { current_step: "upload_images" } },
  };
  const failed = record("normal:1", { display_status: "失败", error_message: "图片太小", draft });
  // The fetched step is empty, so the label comes from the draft's current step. "12.50" becomes
  // the number 12.5, "约12" stays text, and a SKU count of 0 is kept, not blanked.
  expect(toExportRow(failed, { step: "", messages: ["图片太小", "请替换"] })).toMatchObject({
    failureStep: "上传图片", failureReason: "图片太小\nbrand：缺少\n缺少材质\n请替换", originalCode: "SRC-1", priceMin: 12.5, priceMax: "约12", skuCount: 0,
  });
  // The draft still carries its errors and step, yet a successful record leaves both failure
  // columns blank.
  expect(toExportRow({ ...failed, display_status: "成功" })).toMatchObject({ failureStep: "", failureReason: "" });
  // An opportunity has a single source price, so 8 fills both the minimum and the maximum; its
  // unknown SKU count is an empty cell.
  const opportunity = record("opportunity:1", { publish_mode: "opportunity", source_price: 8, product_sku: "P" });
  expect(toExportRow(opportunity)).toMatchObject({ publishMode: "机会商品发布", sourceMin: 8, sourceMax: 8, originalCode: "P", skuCount: "" });
});

// Pairs of raw text and expected result. The Bearer and Basic cases mask the scheme word and the
// credential separately, the link loses its query string and outer spaces, and the last text comes
// back unchanged.
it.each([
  ["Authorization: Bearer abc.def failed", "Authorization: [已隐藏] [已隐藏] failed"],
  ["Authorization: Basic dXNlcjpwYXNz", "Authorization: [已隐藏] [已隐藏]"],
  ["api key = abc, retry", "api key = [已隐藏], retry"],
  ['{"access_token":"abcdef123","code":1}', '{"access_token":"[已隐藏]","code":1}'],
  ['{\\"access_token\\":\\"abcdef123\\"}', '{\\"access_token\\":\\"[已隐藏]"}'],
  ['secret_key: "v"', 'secret_key: "[已隐藏]"'],
  ["密钥 sk-abcdefghij123 无效", "密钥 [已隐藏] 无效"],
  [" 请看 https://example.com/a?token=1&b=2 ", "请看 https://example.com/a"],
  ["发布类目预检未通过", "发布类目预检未通过"],
])("leaves no secret in %s", (text, clean) => expect(cleanError(text)).toBe(clean));
