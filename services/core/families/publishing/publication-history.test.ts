/*
 * Runs requests against test Cores and checks the table formats that the history relies on. The
 * history tests take an export from one Core and feed it back, to the same Core or to a second
 * one, so that the matching of records is seen from both sides. The format tests call the writer
 * and the reader directly, without a Core. The last test follows the settings of a full-managed
 * store from the rules through the saved form into the payload of the draft.
 */
import ExcelJS from "exceljs";
import { expect, test } from "vitest";
import type { FullManagedPublishView } from "../../../../contracts/core/full-managed-publish";
import type { PublishDraft } from "../../../../contracts/core/publication";
import type { HistoryPage } from "../../../../contracts/core/publication-history";
import { csvText, readCsv } from "../../formats/csv";
import { openTestCore } from "../../test-core";
import { workbook } from "../../formats/workbook";

const HISTORY = "/api/account-cloud/history";

test("an exported history is known where it came from and new on another computer", async () => {
  const { call } = openTestCore();
  // Empty filters match every record, so the total counts the whole history while the page holds
  // 20. The samples must therefore hold at least 20 records.
  const all = await call<HistoryPage>("GET", `${HISTORY}?search=&source_filter=all&status=&store=&market=&limit=20&offset=0`);
  const file = await call<{ content: string; total: number }>("POST", `${HISTORY}/export`, { scope: "all" });
  expect([file.total, all.items.length]).toEqual([all.total, 20]);
  // Times leave with the Beijing offset, as in 2026-05-01T08:00:00+08:00 for midnight UTC, and
  // none may keep its Z.
  expect(file.content).toMatch(/T[\d:.]+\+08:00/);
  expect(file.content).not.toMatch(/T[\d:.]+Z/);
  const preview = (target: typeof call, content: string) => target<{ preview_hash: string }>("POST", `${HISTORY}/import-preview`, { files: [{ name: "a.csv", content }] });
  // The ids in the file are those already stored here, so nothing counts as new.
  expect(await preview(call, file.content)).toMatchObject({ new: 0, duplicates: all.total, invalid: 0 });

  const other = openTestCore().call;
  // The second Core holds the same samples. Another prefix makes the ids unknown to it, while
  // store, market and SPU stay the same.
  const foreign = file.content.replaceAll("normal:", "normal:other-");
  const { preview_hash } = await preview(other, foreign);
  const body = { files: [{ name: "a.csv", content: foreign }], confirmed: true };
  // A hash that does not belong to this preview is refused before anything is stored, so the
  // import after it still finds all its records new.
  await other("POST", `${HISTORY}/import-confirm`, { ...body, preview_hash: "older" }, 409);
  // One record has an id without the prefix "normal:", which the replacement leaves alone. It
  // stays a duplicate, hence the total less one.
  expect(await other("POST", `${HISTORY}/import-confirm`, { ...body, preview_hash })).toMatchObject({ imported: all.total - 1, conflicts: 0 });

  // What was recorded at the publication comes along, so that a differing code is seen.
  const [original] = all.items.filter((record) => record.recordId.startsWith("normal:"));
  // The file has no column for detailsTruncated, so it cannot come back and is left out of the
  // comparison.
  const { detailsTruncated: _complete, ...history } = original?.history ?? {};
  const copies = (await other<HistoryPage>("GET", `${HISTORY}?search=${encodeURIComponent(history.supplierCode ?? "")}&limit=99`)).items;
  expect(copies.find((record) => record.recordId === original?.recordId.replace("normal:", "normal:other-"))).toMatchObject({ productTitle: original?.productTitle, history });
  // With a third prefix the ids are unknown once more, but the places are known from the earlier
  // records. The quotes in the search make it match a whole cell, so that just the supplier code
  // differs and the rows count as conflicts.
  const recoded = foreign.replaceAll("normal:other-", "normal:third-").replaceAll(`"${history.supplierCode}"`, '"OTHER-1"');
  expect(await preview(other, recoded)).toMatchObject({ conflicts: expect.toSatisfy((count: number) => count > 0) });
});

test("what the account cloud holds stays in the history when its record here is deleted", async () => {
  const { call } = openTestCore();
  const read = async (source: string) => (await call<HistoryPage>("GET", `${HISTORY}?source_filter=${source}&limit=999`)).items;
  // The record needs an SPU and the prefix "normal:", because the rest of its id is the id of the
  // draft that is deleted below.
  const deleted = (await read("all")).find(({ recordId, publishedProductId }) => recordId.startsWith("normal:") && publishedProductId)!;
  // The first sync hands the record to the account cloud while it still exists here. Without it
  // there would be nothing left to show after the deletion.
  await call("POST", "/api/account-cloud/sync", { include_records: true });
  await call("DELETE", `/api/shein/publish/drafts/${deleted.recordId.replace("normal:", "")}`, undefined, 204);
  await call("POST", "/api/account-cloud/sync", { include_records: true });
  // The record must come back with all its fields as they were, marked cloudOnly, and no other
  // record may carry that mark.
  expect(await read("cloud")).toEqual([{ ...deleted, cloudOnly: true }]);
});

test("tables survive their own reader, and run no formula", async () => {
  // The rows mix formulas, quotes, a line break and a negative number with texts that already look
  // marked. Those last ones show that the reader removes what the writer added and no apostrophe
  // or ="…" of the seller's own.
  const rows = [["名称", "值"], ['=1+1 "x"', "a,b\r\nc"], ["-5.5", "+bad"], ["'=already marked", '="0123"'], ["'quoted'", "007"]];
  expect(csvText(rows)).toContain(`"'=1+1 ""x"""`);
  expect(readCsv(csvText(rows))).toEqual(rows);
  const book = new ExcelJS.Workbook();
  await book.xlsx.load(workbook("规格", rows).slice().buffer as ArrayBuffer);
  // A workbook cell holds the text itself, without the apostrophe that a CSV needs.
  expect(book.worksheets[0]?.getCell("A2").text).toBe('=1+1 "x"');
});

// The first value is what goes in, the second what the cell holds before CSV quoting. Plain values
// stay as they are. Those that a spreadsheet would recalculate or reformat are wrapped in ="…":
// 01234 would lose its zero, 3-5 become a date and +1-555-0134 become -688. What could run as a
// formula gets an apostrophe in front.
test.each([
  ["+52 55 5555 0142", "+52 55 5555 0142"],
  ["+1 (555) 0134", "+1 (555) 0134"],
  ["+1-555-0134", '="+1-555-0134"'],
  ["01234", '="01234"'],
  ["94710000319010", '="94710000319010"'],
  ["2510E12", '="2510E12"'],
  ["3-5", '="3-5"'],
  ["97205", "97205"],
  ["-12.50", "-12.50"],
  ["2026-05-01", "2026-05-01"],
  ["2026-05-01 08:00:00", "2026-05-01 08:00:00"],
  ["+1+cmd|' /C calc'!A0", "'+1+cmd|' /C calc'!A0"],
  ["-2+3+A1", "'-2+3+A1"],
  ["@SUM(A1)", "'@SUM(A1)"],
])("a spreadsheet shows %s as it is", (value, written) => {
  const table = csvText([[value]]);
  // Quoting comes on top of the marking, so ="01234" stands in the file as "=""01234""". The byte
  // order mark comes first.
  expect(table).toBe(`\uFEFF"${written.replaceAll('"', '""')}"\r\n`);
  expect(readCsv(table)).toEqual([[value]]);
});

test("a carrier's program finds no formula in place of a phone number or postcode", () => {
  // For a carrier the wrapping ="…" would itself be a formula. A number that needs protection gets
  // a tab at its end instead, while a real formula still gets the apostrophe.
  const row = ["+525555550142", "01234", "+52 55 5555 0142", "+1 555-010-2233 ext. 77521", "-", "=1+1"];
  expect(csvText([row], "carrier")).toBe(`\uFEFF"+525555550142\t","01234\t","+52 55 5555 0142","+1 555-010-2233 ext. 77521","-","'=1+1"\r\n`);
});

test("full-managed settings are saved against the rules and the form that the seller saw", async () => {
  const { call } = openTestCore();
  const records = await call<{ items: { source_id: string }[] }>("GET", "/api/shein/publish/records?store_credential_id=store-full-1");
  const path = `/api/full-managed/publish/${records.items[0]?.source_id}`;
  const first = await call<FullManagedPublishView>("GET", path);
  // The issues are part of the answer and not of the form, so they are taken off before the form
  // is sent back.
  const { issues: _issues, ...blank } = first;
  // The rules have not been read yet at this point, so even a confirmed form is refused.
  await call("PUT", path, { ...blank, confirmed: true }, 409);
  // Reading the rules yields the digest and the fingerprint that the save below must send back.
  const view = await call<FullManagedPublishView>("POST", `${path}/rules`, {});
  expect(view.issues?.length).toBeGreaterThan(2);
  // The date is given without seconds on purpose; the saved view adds them as :00.
  const skcs = view.skcs.map((skc) => ({ ...skc, shelf_require: "1", shelf_way: "2", hope_on_sale_date: "2026-06-01 10:00" }));
  const [sku] = view.sample_options ?? [];
  const saved = await call<FullManagedPublishView>("PUT", path, {
    rules_digest: view.rules_digest, form_fingerprint: view.form_fingerprint, skcs, sample_sku: sku?.code, spot_flag: 1, confirmed: true,
    sku_attributes: { [sku?.code ?? ""]: [{ attribute_id: 1001, attribute_extra_value: "320" }, { attribute_id: 1003, attribute_value_id: "2101" }] },
  });
  expect(saved.skcs[0]?.hope_on_sale_date).toBe("2026-06-01 10:00:00");
  expect(saved.issues).toEqual([]);
  // The draft is read through its own route, to show that the settings reached its validation and
  // its payload too.
  const { draft } = await call<{ draft: PublishDraft }>("GET", `/api/shein/publish/drafts/${records.items[0]?.source_id}/pipeline`);
  expect(draft.validation?.issues?.filter((issue) => issue.field === "full_managed")).toEqual([]);
  // Arrays are compared by length as well, so the empty object stands for a second SKU, about
  // which nothing more is asked.
  expect(draft.payload).toMatchObject({
    sample_info: { supplier_sku: sku?.code, spot_flag: 1 },
    skc_list: [{ shelf_way: "2", hope_on_sale_date: "2026-06-01 10:00:00", sku_list: [{ sku_attribute_list: [{ attribute_id: 1001 }, { attribute_id: 1003 }] }, {}] }],
  });
});
