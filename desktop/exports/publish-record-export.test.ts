/*
 * Tests the publish record workbook by reading it back with two independent readers, ExcelJS and
 * Python's zipfile. Further tests cover refused rows, the suggested name and saving to a real
 * temporary folder through a fake dialog. Together they fix the order of events: rows are checked
 * before the dialog opens, and a failed save adds no files.
 */
import { execFileSync } from "node:child_process";
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import ExcelJS from "exceljs";
import { beforeEach, expect, it, vi } from "vitest";
import type { Dialogs } from "../platform/types";
import { COLUMNS, createWorkbook, saveWorkbook } from "./publish-record-export";

const row = { title: "商品", status: "发布成功", publishMode: "普通发布" };

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "workbook-"));
});

/**
 * Goes through the packed bytes, so cell values, formats and sheet settings are seen as a
 * spreadsheet reader sees them.
 */
async function readSheet(rows: object[]) {
  const workbook = new ExcelJS.Workbook();
  await workbook.xlsx.load((await createWorkbook({ rows })) as never);
  return workbook.getWorksheet("发布记录")!;
}

it("writes what was entered, as it was entered", async () => {
  const sheet = await readSheet([
    { ...row, title: `=1+1 <a & "b">\u0001\n第二行`, originalCode: "00123", sourceMin: 12.5, inventoryMin: 7, spu: 9_007_199_254_740_991 },
    { ...row, sourceMin: "12.5 USD", priceMin: 1e21, failureStep: null },
  ]);
  // Sheet rows and columns count from 1 and row 1 holds the headers, so the first record is row 2.
  const cell = (row: number, key: string) => sheet.getCell(row, COLUMNS.findIndex((column) => column.key === key) + 1);
  // ExcelJS leaves index 0 of a row's values empty, hence the leading undefined.
  expect(sheet.getRow(1).values).toEqual([undefined, ...COLUMNS.map(({ header }) => header)]);
  expect(cell(2, "title").value).toBe(`=1+1 <a & "b">\n第二行`);
  // Neither column has a numeric kind, so leading zeros survive and a numeric spu is stored as
  // text.
  expect([cell(2, "originalCode").value, cell(2, "spu").value]).toEqual(["00123", "9007199254740991"]);
  expect([cell(2, "sourceMin").value, cell(2, "sourceMin").numFmt]).toEqual([12.5, "0.00"]);
  expect([cell(2, "inventoryMin").value, cell(2, "inventoryMin").numFmt]).toEqual([7, "0"]);
  // Text in a price column stays text but keeps the column's number format.
  expect([cell(3, "sourceMin").value, cell(3, "sourceMin").numFmt, cell(3, "priceMin").value]).toEqual(["12.5 USD", "0.00", 1e21]);
  expect(cell(3, "failureStep").value).toBeNull();
  expect(cell(1, "title")).toMatchObject({ font: { bold: true }, fill: { fgColor: { argb: "FF5134A3" } } });
  // The filter covers the header and both records, so it ends at row 3.
  expect(sheet.autoFilter).toBe(`A1:${sheet.getColumn(COLUMNS.length).letter}3`);
  expect(sheet.views[0]).toMatchObject({ state: "frozen", xSplit: 2, ySplit: 1 });
});

it("packs a file that other programs accept, over many pieces", async () => {
  const path = join(folder, "records.xlsx");
  // 1,001 records at 200 per turn make six pieces, the last with a single row. With the header the
  // sheet has 1,002 rows.
  const rows = Array.from({ length: 1_001 }, (_, index) => ({ ...row, title: `商品 ${index}` }));
  writeFileSync(path, await createWorkbook({ rows }));
  // testzip prints None when every entry's checksum is right. Splitting at "<row " gives one part
  // more than there are rows, hence the minus 1.
  const script = `
import sys, zipfile
archive = zipfile.ZipFile(sys.argv[1])
print(archive.testzip(), len(archive.read("xl/worksheets/sheet1.xml").decode().split("<row ")) - 1)
print(*[f"{item.filename} {item.date_time[0]}" for item in archive.infolist()], sep="\\n")`;
  expect(execFileSync("python3", ["-c", script, path], { encoding: "utf8" }).trim().split("\n")).toEqual([
    "None 1002",
    "[Content_Types].xml 1980",
    "_rels/.rels 1980",
    "xl/workbook.xml 1980",
    "xl/_rels/workbook.xml.rels 1980",
    "xl/styles.xml 1980",
    "xl/worksheets/sheet1.xml 1980",
  ]);
});

// The limits are tested one step over: 100,001 rows, and 32,768 characters in a cell. A status of
// one blank counts as missing.
it.each([
  [{ rows: [] }, "导出记录数量无效"],
  [{ rows: Array.from({ length: 100_001 }, () => row) }, "导出记录数量无效"],
  [undefined, "导出记录数量无效"],
  [{ rows: [row, null] }, "发布记录格式无效"],
  [{ rows: [{ ...row, status: " " }] }, "发布记录格式无效"],
  [{ rows: [{ ...row, publishMode: "其他" }] }, "发布记录格式无效"],
  [{ rows: [{ ...row, spu: true }] }, "导出字段格式无效"],
  [{ rows: [{ ...row, spu: "a".repeat(32_768) }] }, "有字段超过 Excel 单元格长度限制"],
  [{ rows: [{ ...row, priceMin: Infinity }] }, "导出数字格式无效"],
])("refuses invalid rows before any dialog (%#)", async (payload, message) => {
  const chooseSavePath = vi.fn();
  const host = { dialogs: { chooseSavePath } as unknown as Dialogs, getWindow: () => undefined };
  await expect(saveWorkbook(payload, host)).rejects.toThrow(message);
  expect(chooseSavePath).not.toHaveBeenCalled();
});

it("offers a name with the day and time of a Beijing clock", async () => {
  // Only Date is faked, because building the workbook waits on setImmediate, which must keep
  // running. 17:30:05 UTC is 01:30:05 on the next day in Beijing.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-03-01T17:30:05Z") });
  const chooseSavePath = vi.fn(async () => undefined);
  await saveWorkbook({ rows: [row] }, { dialogs: { chooseSavePath } as unknown as Dialogs, getWindow: () => undefined });
  vi.useRealTimers();
  expect(chooseSavePath).toHaveBeenCalledWith(expect.objectContaining({ defaultPath: "发布记录-20260302-013005.xlsx" }));
});

/**
 * An undefined name acts as a closed dialog. The choice is the button index the message box
 * returns: 1 agrees to replace, 0 declines.
 */
function save(name: string | undefined, choice = 1) {
  const messageBox = vi.fn(async () => choice);
  const chooseSavePath = async () => name && join(folder, name);
  const dialogs = { chooseSavePath, messageBox } as unknown as Dialogs;
  return { messageBox, result: saveWorkbook({ rows: [row] }, { dialogs, getWindow: () => undefined }) };
}

// The extension is matched without regard to case, and ".xls" does not count as ".xlsx".
it.each([
  ["records.XLSX", "records.XLSX"],
  ["records.xls", "records.xls.xlsx"],
])("saves %s as %s", async (name, saved) => {
  expect(await save(name).result).toEqual({ canceled: false, filePath: join(folder, saved), count: 1 });
  expect(readdirSync(folder)).toEqual([saved]);
});

it("asks before it replaces a file that the dialog did not ask about", async () => {
  writeFileSync(join(folder, "old.xlsx"), "old");
  // The dialog returned "old", but the completed path is "old.xlsx", a file the user was never
  // asked about. When the dialog itself returns "old.xlsx", no second question follows.
  const declined = save("old", 0);
  expect(await declined.result).toEqual({ canceled: true });
  expect(declined.messageBox).toHaveBeenCalledOnce();
  expect(readFileSync(join(folder, "old.xlsx"), "utf8")).toBe("old");
  expect(await save("old").result).toMatchObject({ canceled: false });
  const known = save("old.xlsx");
  expect(await known.result).toMatchObject({ canceled: false });
  expect(known.messageBox).not.toHaveBeenCalled();
});

it("writes nothing when cancelled, and leaves nothing when it fails", async () => {
  expect(await save(undefined).result).toEqual({ canceled: true });
  // A directory at the target path makes the final replacement fail, and the listing then shows
  // that no temporary file stayed behind.
  mkdirSync(join(folder, "taken.xlsx"));
  await expect(save("taken.xlsx").result).rejects.toThrow("Excel 保存失败");
  expect(readdirSync(folder)).toEqual(["taken.xlsx"]);
  expect(existsSync(join(folder, "taken.xlsx"))).toBe(true);
});
