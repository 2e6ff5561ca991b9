/*
 * Builds an Excel workbook from publish records and saves it at the path the dialog gives.
 * saveWorkbook first has createWorkbook check the row count and pack the whole file in memory,
 * then asks for a target and replaces the file there. The sheet comes from a generator that
 * validates and writes rows in batches while createZip takes in its text. COLUMNS sets both the
 * checks on each row and the layout of the sheet.
 */
import { randomUUID } from "node:crypto";
import { setImmediate as nextTurn } from "node:timers/promises";
import type { PublishRecordExportResult, PublishRecordExportRow } from "../../contracts/bridge";
import { beijingClock } from "../../contracts/checks/beijing-clock";
import type { Dialogs, HostWindow } from "../platform/types";
import { replaceFile } from "../shared/atomic-file";
import { chooseSaveTarget, withExtension } from "./save-target";
import { createRowWriter, packageParts, sheetEnd, sheetStart, type CellValue, type SheetColumn } from "./xlsx-parts";
import { createZip } from "./zip-container";

const MAX_ROWS = 100_000;
/**
 * The most characters Excel allows in one cell.
 */
const MAX_TEXT_LENGTH = 32_767;
/** Few enough that the host answers others in between. */
const ROWS_PER_TURN = 200;
const PUBLISH_MODES = new Set<unknown>(["普通发布", "机会商品发布"]);

/** In the order of the sheet. */
const CELLS: Record<keyof PublishRecordExportRow, Omit<SheetColumn, "key">> = {
  title: { header: "商品标题", width: 54 },
  status: { header: "发布状态", width: 12 },
  failureStep: { header: "失败阶段", width: 22 },
  failureReason: { header: "失败原因", width: 70 },
  verificationNote: { header: "结果说明", width: 40 },
  publishMode: { header: "发布模式", width: 20 },
  store: { header: "店铺", width: 25 },
  businessMode: { header: "业务模式", width: 14 },
  market: { header: "目标市场", width: 12 },
  site: { header: "发布站点", width: 16 },
  originalCode: { header: "原货号", width: 26 },
  publishCode: { header: "发布货号", width: 22 },
  source: { header: "采集来源", width: 14 },
  sourceUrl: { header: "原链接", width: 48 },
  sourceMin: { header: "原价格下限", width: 16, kind: "price" },
  sourceMax: { header: "原价格上限", width: 16, kind: "price" },
  sourceCurrency: { header: "原币种", width: 12 },
  priceMin: { header: "发布价格下限", width: 18, kind: "price" },
  priceMax: { header: "发布价格上限", width: 18, kind: "price" },
  priceCurrency: { header: "发布币种", width: 12 },
  inventoryMin: { header: "发布库存下限", width: 18, kind: "integer" },
  inventoryMax: { header: "发布库存上限", width: 18, kind: "integer" },
  skuCount: { header: "SKU 数量", width: 13, kind: "integer" },
  spu: { header: "远端 SPU", width: 26 },
  recordId: { header: "发布记录编号", width: 38 },
  createdAt: { header: "创建时间（本机时间）", width: 27 },
  submittedAt: { header: "发布时间（本机时间）", width: 27 },
  updatedAt: { header: "更新时间（本机时间）", width: 27 },
};
/**
 * Object.entries keeps the order in which these keys are written, so moving an entry in CELLS
 * moves its column.
 */
export const COLUMNS: SheetColumn[] = Object.entries(CELLS).map(([key, column]) => ({ key, ...column }));

type Row = Record<string, CellValue>;

/**
 * Accepts 1 to 100,000 rows; a null or undefined payload fails with the same sentence as an empty
 * list.
 */
function requireRows(payload: unknown): unknown[] {
  const rows = (payload as { rows?: unknown } | null | undefined)?.rows;
  if (!Array.isArray(rows) || rows.length < 1 || rows.length > MAX_ROWS) {
    throw new Error("导出记录数量无效，请重新选择或缩小筛选范围。");
  }
  return rows;
}

/**
 * Returns the same object, now known to have a non-blank status, a known publish mode and, in
 * every column, text, a finite number or nothing.
 */
function validateRow(value: unknown): Row {
  const row = (typeof value === "object" ? value : null) as Record<string, unknown> | null;
  const status = row?.["status"];
  if (!row || typeof status !== "string" || !status.trim() || !PUBLISH_MODES.has(row["publishMode"])) {
    throw new Error("发布记录格式无效，请刷新后重试。");
  }
  for (const { key } of COLUMNS) {
    // Null and missing cells pass as empty text, while 0 stays a number because ?? does not
    // replace it.
    const cell = row[key] ?? "";
    if (typeof cell === "string") {
      if (cell.length > MAX_TEXT_LENGTH) throw new Error("有字段超过 Excel 单元格长度限制，请缩小导出内容。");
    } else if (typeof cell !== "number") {
      throw new Error("导出字段格式无效。");
    } else if (!Number.isFinite(cell)) {
      throw new Error("导出数字格式无效。");
    }
  }
  return row as Row;
}

/**
 * Yields the opening, the batches of rows and the closing in the order the sheet needs. Rows are
 * validated only when their batch is reached, so a bad row 500 is found after 400 rows were
 * already yielded.
 */
async function* worksheet(rows: unknown[]): AsyncGenerator<string> {
  const writeRow = createRowWriter(COLUMNS);
  yield sheetStart(COLUMNS, rows.length);
  for (let start = 0; start < rows.length; start += ROWS_PER_TURN) {
    let text = "";
    rows.slice(start, start + ROWS_PER_TURN).forEach((row, index) => {
      // Row 1 is the header, so index 0 of the first batch goes to row 2 and index 0 of the second
      // batch to 200 + 0 + 2 = 202.
      text += writeRow(validateRow(row), start + index + 2);
    });
    yield text;
    // Waiting for setImmediate lets pending events run; a promise that is already resolved would
    // not give them a turn.
    await nextTurn();
  }
  yield sheetEnd(COLUMNS, rows.length);
}

/** Builds the workbook in small steps beside the host's other work; the first invalid row ends it. */
export async function createWorkbook(payload: unknown): Promise<Buffer> {
  const rows = requireRows(payload);
  // Each fixed part becomes a list of one text, so createZip gets a sequence of texts for every
  // entry, as it does from the generator.
  const parts = packageParts("发布记录").map(([name, text]): [string, string[]] => [name, [text]]);
  return createZip([...parts, ["xl/worksheets/sheet1.xml", worksheet(rows)]]);
}

export async function saveWorkbook(
  payload: unknown,
  host: { dialogs: Dialogs; getWindow(): HostWindow | undefined },
): Promise<PublishRecordExportResult> {
  // Comes before the dialog, so invalid records are refused before the user has chosen a place.
  const workbook = await createWorkbook(payload);
  // "2026-03-02T01:30:05" becomes "20260302-013005", which has no colons, as Windows file names
  // require.
  const stamp = beijingClock(Date.now()).slice(0, 19).replace(/[-:]/g, "").replace("T", "-");
  const filePath = await chooseSaveTarget(host, {
    title: "导出发布记录",
    defaultPath: `发布记录-${stamp}.xlsx`,
    filters: [{ name: "Excel 工作簿", extensions: ["xlsx"] }],
    complete: withExtension(".xlsx"),
  });
  if (!filePath) return { canceled: true };
  try {
    // The random part keeps two exports into one folder from using the same temporary name.
    await replaceFile(filePath, workbook, { temporaryName: `.publish-export-${randomUUID()}.tmp`, exclusive: true });
  } catch (error) {
    throw new Error("Excel 保存失败，请检查文件是否被占用、目录权限或磁盘空间。", { cause: error });
  }
  return { canceled: false, filePath, count: requireRows(payload).length };
}
