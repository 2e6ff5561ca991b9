/*
 * Reads publication records page by page, turns them into workbook rows and passes these to a save
 * callback. The exported entry point calls the collector first, then decides between an empty
 * outcome, an error and saving. While paging, the collector tracks the ids seen and the total that
 * the first page announced, and throws on a mismatch, so callers never get partial rows. The abort
 * signal is checked before each page and again before saving.
 */
import type { PublishRecordExportResult, PublishRecordExportRow } from "../../contracts/bridge";
import type { PublicationRecordPage, PublicationRecordQuery } from "../../contracts/core/publication";
import { hasFailed, toExportRow, type FailureDetail } from "./publish-record-row";

export type ExportScope = "all" | "filtered" | "selected";

/**
 * With ticked records, exported can stay far below received, because received counts all records
 * read and exported just the rows kept.
 */
export interface ExportProgress {
  received: number;
  total: number;
  exported: number;
}

export interface CollectOptions {
  scope?: ExportScope;
  /**
   * Sent with the query for the scope "filtered" and ignored for the other two.
   */
  filters?: PublicationRecordQuery;
  selectedKeys?: readonly string[];
  fetchPage: (query: PublicationRecordQuery, signal?: AbortSignal) => Promise<PublicationRecordPage>;
  fetchFailures: (recordIds: string[], signal: AbortSignal) => Promise<{ items: Record<string, FailureDetail> }>;
  signal: AbortSignal;
  onProgress?: (progress: ExportProgress) => void;
}

export interface ExportOptions extends CollectOptions {
  /** Absent when the host cannot write workbooks. */
  saveWorkbook: ((payload: { rows: PublishRecordExportRow[] }) => Promise<PublishRecordExportResult>) | undefined;
}

/**
 * Callers tell the two shapes apart by the presence of empty. In both, skipped is the number of
 * ticked keys that no record matched.
 */
export type ExportOutcome = { empty: true; skipped: number } | (PublishRecordExportResult & { count: number; skipped: number });

const MAX_ROWS = 100_000;
const PAGE_SIZE = 100;

/** Reads every record in scope, page by page; a list that changes meanwhile ends the export instead of leaving gaps. */
export async function collectPublishedRecords(options: CollectOptions): Promise<{ rows: PublishRecordExportRow[]; skipped: number }> {
  const { filters, selectedKeys = [], fetchPage, fetchFailures, signal, onProgress } = options;
  const scope = options.scope ?? (selectedKeys.length ? "selected" : "filtered");
  if (!["all", "filtered", "selected"].includes(scope)) throw new Error("请选择导出范围。");
  // Keys become strings to match String(id) below, and the set merges duplicates, so skipped
  // counts distinct keys.
  const selected = scope === "selected" ? new Set(selectedKeys.map(String)) : undefined;
  if (selected?.size === 0) throw new Error("请先勾选需要导出的记录。");

  // Spreading false adds nothing, so the other scopes query the whole list. The page size comes
  // after the filters and the page is added per request, so neither can be overridden by a filter.
  const query = { ...(scope === "filtered" && filters), page_size: PAGE_SIZE };
  const seen = new Set<string>();
  const rows: PublishRecordExportRow[] = [];
  let expected: number | undefined;
  for (let page = 1; ; page += 1) {
    signal.throwIfAborted();
    const { items, total } = requireCompletePage(await fetchPage({ ...query, page }, signal), page);
    expected ??= total;
    if (total !== expected) throw new Error("导出期间发布商品记录发生变化，请刷新后重新导出。");
    // Compares the total of the queried list, not the number ticked: with 3 keys ticked, a list of
    // 100,001 records is still refused.
    if (total > MAX_ROWS) throw new Error("当前记录超过 100000 条，请缩小筛选范围后导出。");

    for (const { id } of items) {
      // When records shift between two requests, one from the end of a page can return at the
      // start of the next; a repeated id reveals this.
      if (!id || seen.has(String(id))) throw new Error("导出期间记录分页发生变化，请刷新后重新导出。");
      // Ids are recorded before the ticked ones are picked out, because completeness is measured
      // against the whole list.
      seen.add(String(id));
    }
    const included = items.filter(({ id }) => !selected || selected.has(String(id)));
    const failedIds = included.filter(hasFailed).map(({ id }) => id);
    const failures = failedIds.length ? (await fetchFailures(failedIds, signal))?.items : {};
    // A reply without items would leave failed rows without their reasons, so it ends the export.
    // A single id absent from items is tolerated.
    if (typeof failures !== "object" || !failures) throw new Error("失败详情未完整读取，请重试导出。");
    rows.push(...included.map((record) => toExportRow(record, failures[record.id])));
    onProgress?.({ received: seen.size, total, exported: rows.length });

    // An empty list returns here on the first page, as 0 equals 0. Two ticked keys with one match
    // give skipped 1.
    if (seen.size === total) return { rows, skipped: selected ? selected.size - rows.length : 0 };
    // Without the test for an empty page, a list that stops at 100 of 101 records would be
    // requested forever.
    if (!items.length || seen.size > total) throw new Error("发布商品记录未完整读取，请刷新后重新导出。");
  }
}

const isCount = (value: unknown, least: number) => Number.isInteger(value) && Number(value) >= least;

function requireCompletePage(reply: PublicationRecordPage | undefined, page: number): PublicationRecordPage {
  // The reply must echo the page asked for. Its page size need only be positive, since the end is
  // found by counting ids and not pages.
  if (!reply || !Array.isArray(reply.items) || !isCount(reply.total, 0) || reply.page !== page || !isCount(reply.page_size, 1)) {
    throw new Error("发布商品记录响应不完整，请刷新后重新导出。");
  }
  return reply;
}

export async function exportPublishedRecords({ saveWorkbook, ...options }: ExportOptions): Promise<ExportOutcome> {
  const { rows, skipped } = await collectPublishedRecords(options);
  // The signal may be aborted during the last page's requests, after the loop's own check.
  options.signal.throwIfAborted();
  if (!rows.length) return { empty: true, skipped };
  if (!saveWorkbook) throw new Error("请使用支持表格导出的新版工作台。");
  // The spread comes first, so count is the number of rows handed over, whatever the host
  // reported.
  return { ...(await saveWorkbook({ rows })), count: rows.length, skipped };
}
