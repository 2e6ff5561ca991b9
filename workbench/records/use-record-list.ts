/*
 * Keeps one page of publication records in React state and reloads it on mount, after a view
 * change, on request and by polling. Loads run through `read`, which takes the view from a ref,
 * asks for the page under the request's abort signal and drops an answer once its request is no
 * longer current. Rows and the polling pace are derived from the records. A draft changed
 * elsewhere can be put into its record without a reload.
 */
import { App } from "antd";
import { useCallback, useEffect, useMemo, useRef, useState } from "react";
import { draftDisplayStatus, isDraftRunning } from "../../contracts/core/draft-status";
import type { PublicationRecord, PublicationRecordQuery, PublishDraft, PublishMode, RecordDisplayStatus } from "../../contracts/core/publication";
import { isAbortedRequest } from "../core-api/client";
import { listPublishRecords } from "../core-api/publication";
import { unlessAll } from "../core-api/query";
import { errorMessageOr } from "../shared/requests/error-message";
import { readExistingPage } from "../shared/requests/existing-page";
import { keepUnchanged } from "../shared/requests/keep-unchanged";
import { useLatestRequestController } from "../shared/requests/latest-request";
import { useLostAnswers } from "../shared/requests/use-lost-answers";
import { useVisibilityPolling } from "../shared/requests/visibility-polling";
import { DEFAULT_PAGE_SIZE } from "../shared/table/table";
import { isTaskActive, publicationRecordRows } from "./publication-record-model";

export interface RecordListView {
  keyword: string;
  status: RecordDisplayStatus | "all";
  mode: PublishMode | "all";
  /** A store's id. */
  store: string;
  site: string;
  page: number;
  pageSize: number;
}

const FIRST_VIEW: RecordListView = {
  keyword: "", status: "all", mode: "all", store: "all", site: "all", page: 1, pageSize: DEFAULT_PAGE_SIZE,
};

const FAILED_TO_LOAD = "SHEIN 发布数据加载失败";

/**
 * Serves both the request and the `filters` handed to the caller, so that the two describe the
 * same records. Page and page size stay out, as they choose a slice and not which records match.
 */
const filtersOf = (market: string, view: RecordListView): PublicationRecordQuery => ({
  target_market: market,
  publish_mode: unlessAll(view.mode),
  display_status: unlessAll(view.status),
  store_credential_id: unlessAll(view.store),
  target_site: unlessAll(view.site),
  keyword: view.keyword,
});

/** The page of records that the table shows: its filters, ticks, and how it is kept fresh. */
export function useRecordList(market: string) {
  const { message } = App.useApp();
  const requests = useLatestRequestController();
  const [view, setView] = useState(FIRST_VIEW);
  const [records, setRecords] = useState<PublicationRecord[]>([]);
  const [total, setTotal] = useState(0);
  const [loading, setLoading] = useState(true);
  const [failure, setFailure] = useState("");
  const [tickedKeys, setTickedKeys] = useState<string[]>([]);

  // An action that ends after the filters have changed reloads by the new ones.
  const latestView = useRef(FIRST_VIEW);
  // The ref is written before the state: `changeView` starts a load in the same tick, when the
  // state of this render still holds the old view.
  const showView = useCallback((changes: Partial<RecordListView>) => {
    latestView.current = { ...latestView.current, ...changes };
    setView(latestView.current);
    setTickedKeys([]);
  }, []);

  const read = useCallback(
    async (silent: boolean): Promise<void> => {
      const request = requests.begin();
      // Read once, before the wait, so that the whole request works with one view even if the user
      // changes it meanwhile.
      const { page: wanted, pageSize } = latestView.current;
      const filters = filtersOf(market, latestView.current);
      const readPage = (page: number) => listPublishRecords({ ...filters, page, page_size: pageSize }, request.signal);
      try {
        const { reply, page } = await readExistingPage(wanted, pageSize, readPage);
        // An overtaken request stops here, before it can put its page, rows or total over those of
        // a newer one.
        if (!request.isCurrent()) return;
        // The answer may be for another page than the one asked for. With 5 wanted and 4 returned,
        // the view moves to 4 and loses its ticks, but nothing is fetched again, since `showView`
        // starts no load.
        if (page !== wanted) showView({ page });
        const { items } = reply;
        // The updater compares with the rows shown now, which `replaceDraft` may have changed
        // during the request.
        setRecords((shown) => keepUnchanged(shown, items));
        setTotal(reply.total);
        setFailure("");
      } catch (error) {
        if (isAbortedRequest(error) || !request.isCurrent()) return;
        console.error("The publication records could not be loaded", error);
        // A silent failure ends in the console: the rows and any earlier `failure` stay as they
        // are.
        if (silent) return;
        setFailure(errorMessageOr(error, FAILED_TO_LOAD));
        message.error(FAILED_TO_LOAD);
      } finally {
        // Only the current request ends the loading state. A silent one does so too, because it
        // may have overtaken a visible one that will no longer clear it.
        if (request.isCurrent()) setLoading(false);
      }
    },
    [market, message, requests, showView],
  );
  // `void` matters: an effect may return only a cleanup function, not a promise. A new `market`
  // makes a new `read` and so loads again.
  useEffect(() => void read(false), [read]);

  const loadRecords = useCallback(
    ({ silent = false } = {}): Promise<void> => {
      if (!silent) setLoading(true);
      return read(silent);
    },
    [read],
  );

  /** A filter leads to its first page. Ticks never outlive the page on which they were set. */
  const changeView = useCallback(
    (changes: Partial<RecordListView>) => {
      // The order of the spread decides: `{ keyword: "x" }` goes to page 1, whereas `{ page: 3 }`
      // overrides the 1.
      showView({ page: 1, ...changes });
      void loadRecords();
    },
    [loadRecords, showView],
  );

  const rows = useMemo(() => publicationRecordRows(records), [records]);
  const isPublishing = rows.some((row) => (row.kind === "opportunity" ? isTaskActive(row.task) : isDraftRunning(row.draft)));
  // A batch that runs elsewhere adds records also while none is under way.
  // The seller's own reading isn't cut off: its failure is told, that of a silent one isn't.
  const follow = () => (loading ? undefined : loadRecords({ silent: true }));
  // Polls every 2 seconds while a row's task or draft is under way, otherwise every 15.
  useVisibilityPolling(follow, { intervalMs: isPublishing ? 2000 : 15_000, runImmediately: isPublishing });

  useLostAnswers(() => loadRecords({ silent: true }));

  /** The row of a draft follows what its drawer has learnt. */
  const replaceDraft = useCallback((draft: PublishDraft) => {
    // A draft that is in none of the shown records changes nothing.
    setRecords((shown) =>
      keepUnchanged(
        shown,
        shown.map((record) => (record.draft?.id === draft.id ? withDraft(record, draft) : record)),
      ),
    );
  }, []);

  const filters = useMemo(() => filtersOf(market, view), [market, view]);
  return { view, changeView, filters, records, rows, total, loading, failure, loadRecords, replaceDraft, tickedKeys, setTickedKeys };
}

export type RecordList = ReturnType<typeof useRecordList>;

/**
 * The record repeats some of its draft's fields, so these are rewritten together; otherwise the
 * row would show the new draft beside its old status or error.
 */
const withDraft = (record: PublicationRecord, draft: PublishDraft): PublicationRecord => ({
  ...record,
  draft,
  display_status: draftDisplayStatus(draft),
  remote_spu_name: draft.remote_spu_name ?? "",
  submitted_at: draft.submitted_at ?? "",
  error_message: draft.error_message,
  updated_at: draft.updated_at,
});
