/*
 * Lists the publications that succeeded, exports them as CSV and takes such files in again.
 * Listing and export share one filter over the same history. An import goes through one plan that
 * sorts each row into new, duplicate, conflicting or invalid without storing anything. The preview
 * returns the counts of that plan with a hash; the confirmation makes the plan again and stores
 * the new records if the hash still agrees. Column titles tie the writer to the reader, so files
 * stay readable when the columns change their order.
 */
import { beijingClock } from "../../../../contracts/checks/beijing-clock";
import { recordsIn } from "../../../../contracts/checks/contract-values";
import { searchText } from "../../../../contracts/checks/search-text";
import type { HistoryDetails, HistoryImportPreview, HistoryPage, HistoryPrice, HistoryRecord } from "../../../../contracts/core/publication-history";
import { refuse } from "../../api-error";
import type { Core, Family } from "../../core";
import { csvName, csvText, readCsv } from "../../formats/csv";
import { fingerprintOf } from "../../fingerprint";
import { newestFirst } from "../../paging";
import { importedHistoryOf, readHistory } from "../../publishing/history";
import type { CoreRequest } from "../../router";

const BASE = "/api/account-cloud/history";
const MOST_FILES = 20;
/**
 * Measured against the string length of all files together, so it counts UTF-16 units and not
 * bytes.
 */
const MOST_TEXT = 20 * 1024 * 1024;

interface Filters {
  search: string;
  source_filter: string;
  status: string;
  store: string;
  market: string;
}

interface HistoryFile {
  name: string;
  content: string;
}

/**
 * The titles are the contract with files already exported: a file that lacks one of them is turned
 * away as a whole. The order matters for writing, not for reading.
 */
const COLUMNS = [
  ["记录编号", "recordId"], ["商品标题", "productTitle"], ["状态", "status"], ["时间", "occurredAt"], ["店铺编号", "storeId"], ["店铺", "storeName"],
  ["站点", "market"], ["SPU", "publishedProductId"], ["来源平台", "sourcePlatform"], ["来源商品编号", "sourceProductId"],
] as const satisfies [string, keyof HistoryRecord][];

/** Older files lack these. */
const DETAIL_COLUMNS = [
  ["原链接", "sourceUrl"], ["原货号", "sourceSku"], ["原始标题", "sourceTitle"], ["采集参考价", "sourcePrice"], ["采集币种", "sourceCurrency"],
  ["采集时间", "collectedAt"], ["参考信息保存时间", "capturedAt"], ["发布货号", "supplierCode"], ["发布模式", "publishMode"], ["业务模式", "businessMode"],
] as const satisfies [string, keyof HistoryDetails][];
/**
 * This column holds the price list of the SKUs as JSON and so stands apart from the plain fields.
 */
const PRICES = "提交价格明细";

/** A seller reads the file's times in a spreadsheet; with their zone they stay the same instants. */
const toBeijing = (value: unknown): unknown =>
  typeof value === "string" && /^\d{4}-\d\d-\d\dT[\d:.]+Z$/.test(value) ? beijingClock(Date.parse(value)).replace("Z", "+08:00") : value;
/**
 * Turns 2026-05-01T08:00:00+08:00 back into 2026-05-01T00:00:00.000Z. The check for NaN is needed
 * because toISOString throws on a date that does not exist; such text stays as it is.
 */
const fromBeijing = (text: string): string =>
  /^\d{4}-\d\d-\d\dT[\d:.]+\+08:00$/.test(text) && !Number.isNaN(Date.parse(text)) ? new Date(text).toISOString() : text;

/**
 * The cells must come in the order of the header that exportCsv writes: the main columns, the
 * details, then the prices.
 */
function rowOf(record: HistoryRecord): unknown[] {
  const { history = {} } = record;
  const cells = [...COLUMNS.map(([, field]) => record[field]), ...DETAIL_COLUMNS.map(([, field]) => history[field])];
  return [...cells.map(toBeijing), JSON.stringify(history.skuDetails ?? [])];
}

function readRow(header: string[], row: string[]): HistoryRecord {
  // A title that the header lacks gives index -1 and so an empty text. That is how older files
  // without the detail columns still pass.
  const cell = (title: string) => fromBeijing(row[header.indexOf(title)] ?? "");
  const fields = (columns: readonly (readonly [string, string])[]) => Object.fromEntries(columns.map(([title, field]) => [field, cell(title)]));
  // The cast checks nothing. The plan tests the id, the title and the time before it uses the
  // record.
  return { ...fields(COLUMNS), history: { ...fields(DETAIL_COLUMNS), skuDetails: readPrices(cell(PRICES)) } } as unknown as HistoryRecord;
}

function readPrices(text: string): HistoryPrice[] {
  try {
    // An empty cell is no valid JSON either, so a row without prices ends in the catch with an
    // empty list.
    return recordsIn(JSON.parse(text)) as unknown as HistoryPrice[];
  } catch {
    // A spreadsheet may have cut or changed it; the rest of the row still counts.
    return [];
  }
}

/** The same product in the same place, under other codes: only the seller can tell which is right. */
function contradicts(known: HistoryRecord, record: HistoryRecord): boolean {
  // A code missing on either side is no difference: "" against "A-1" passes, "B-2" against "A-1"
  // does not. Older files without codes therefore raise no conflicts.
  const differs = (a = "", b = "") => a !== "" && b !== "" && a !== b;
  return differs(known.publishedProductId, record.publishedProductId) ||
    differs(known.history?.sourceSku, record.history?.sourceSku) || differs(known.history?.supplierCode, record.history?.supplierCode);
}

/**
 * Without an SPU there is no place. Otherwise all such records of a store and market would count
 * as one product.
 */
const placeOf = ({ storeId, market, publishedProductId }: HistoryRecord) => (publishedProductId ? [storeId, market, publishedProductId].join("\n") : "");

/** The publications that succeeded, with what other computers exported. */
export function publicationHistoryFamily(core: Core): Family {
  const imported = importedHistoryOf(core);

  function filtered(records: HistoryRecord[], { search = "", source_filter = "all", status = "", store = "", market = "" }: Partial<Filters>): HistoryRecord[] {
    // All filters must hold together, and an empty one lets everything pass. Any source other than
    // "all" and "cloud" selects the records that are not cloudOnly.
    const text = searchText(search);
    return newestFirst(records, (record) => record.occurredAt).filter((record) =>
      (source_filter === "all" || !source_filter || (source_filter === "cloud") === (record.cloudOnly ?? false)) &&
      (!status || record.status === status) &&
      (!store || record.storeId === store) &&
      (!market || record.market === market) &&
      (!text || searchText(record.productTitle, record.publishedProductId, record.history?.sourceUrl, record.history?.sourceSku, record.history?.supplierCode).includes(text)));
  }

  function list({ query }: CoreRequest): HistoryPage {
    const records = readHistory(core);
    const all = filtered(records, Object.fromEntries(query));
    // An offset or limit that is missing, zero or no number falls back to 0 and 20.
    const offset = Number(query.get("offset")) || 0;
    // The stores come from the whole history, not from the filtered part, so that the seller can
    // still switch to another store. If a store appears under several names, the last record read
    // decides.
    const stores = new Map(records.map((record) => [record.storeId ?? "", record.storeName]));
    return { items: all.slice(offset, offset + (Number(query.get("limit")) || 20)), total: all.length, stores: [...stores].filter(([id]) => id) };
  }

  function exportCsv(request: CoreRequest) {
    const { scope, ...filters } = request.json<Filters & { scope: "all" | "filtered" }>();
    // With the scope "all" the filters sent along are ignored. The export knows no pages.
    const records = filtered(readHistory(core), scope === "all" ? {} : filters);
    const content = csvText([[...COLUMNS, ...DETAIL_COLUMNS].map(([title]): string => title).concat(PRICES), ...records.map(rowOf)]);
    return { content, filename: csvName(core, "发布成功历史"), total: records.length };
  }

  // Changes nothing in the store, so the preview and the confirmation can both call it and reach
  // the same result on the same data.
  function plan(files: HistoryFile[]): { preview: HistoryImportPreview; fresh: HistoryRecord[] } {
    if (!files.length || files.length > MOST_FILES) refuse(422, `一次可导入 1 至 ${MOST_FILES} 个文件`);
    if (files.reduce((sum, file) => sum + file.content.length, 0) > MOST_TEXT) refuse(413, "文件内容过大，请分批导入");
    // Each record is entered twice, under its id and under its place, so that a row can be matched
    // by either. Records without a place share the empty key, which is removed again below.
    const known = new Map(readHistory(core).flatMap((record) => [[record.recordId, record], [placeOf(record), record]]));
    known.delete("");
    const fresh: HistoryRecord[] = [];
    const counts = { duplicates: 0, conflicts: 0, invalid: 0 };
    const errors: HistoryImportPreview["errors"] = [];
    for (const { name, content } of files) {
      const [header = [], ...rows] = readCsv(content);
      if (!COLUMNS.every(([title]) => header.includes(title))) {
        errors.push({ file: name, reason: "不是发布成功历史的导出文件" });
        continue;
      }
      for (const [index, row] of rows.entries()) {
        const record = readRow(header, row);
        const same = known.get(record.recordId);
        // The id goes before the place. A match by place alone serves to find conflicts: if the
        // codes agree, the row still counts as new under its own id.
        const rival = same ?? known.get(placeOf(record));
        if (!record.recordId || !record.productTitle || Number.isNaN(Date.parse(record.occurredAt))) {
          counts.invalid += 1;
          // The header is row 1 of the file, so the first record, with index 0, is reported as row
          // 2.
          errors.push({ file: name, row: index + 2, reason: "缺少记录编号、商品标题或时间" });
        } else if (rival && contradicts(rival, record)) counts.conflicts += 1;
        else if (same) counts.duplicates += 1;
        else {
          // The status in the file does not count: what is imported becomes a success without an
          // error code.
          const entry: HistoryRecord = { ...record, status: "success", errorCode: "", imported: true };
          // Entering it at once makes a repeated row, also one in a later file, a duplicate and
          // not a second new record.
          known.set(record.recordId, entry);
          if (placeOf(entry)) known.set(placeOf(entry), entry);
          fresh.push(entry);
        }
      }
    }
    // The hash covers the files and the number of new records. If 5 rows were new at the preview
    // and a sync has since brought one of them, the plan finds 4 and the old hash no longer fits.
    return { preview: { new: fresh.length, ...counts, errors, preview_hash: fingerprintOf([files, fresh.length]) }, fresh };
  }

  // A request without files becomes an empty list, which the plan refuses with 422.
  const filesOf = (request: CoreRequest) => request.json<{ files: HistoryFile[] }>().files ?? [];

  return {
    routes: {
      [`GET ${BASE}`]: list,
      [`POST ${BASE}/export`]: exportCsv,
      [`POST ${BASE}/import-preview`]: (request) => plan(filesOf(request)).preview,
      [`POST ${BASE}/import-confirm`]: (request) => {
        // The plan is made afresh from the files sent again; of the preview, the request brings
        // back nothing but the hash.
        const { preview, fresh } = plan(filesOf(request));
        const { preview_hash, confirmed } = request.json<{ preview_hash: string; confirmed: boolean }>();
        if (confirmed !== true || preview_hash !== preview.preview_hash) refuse(409, "文件或本机记录已变化，请重新预览后确认");
        // All new records go in within one transaction, each under its recordId as the key.
        core.store.transaction(() => {
          for (const record of fresh) imported.put({ ...record, id: record.recordId });
        });
        return { imported: fresh.length, duplicates: preview.duplicates, conflicts: preview.conflicts, invalid: preview.invalid };
      },
    },
  };
}
