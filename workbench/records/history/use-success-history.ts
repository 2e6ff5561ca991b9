/*
 * Keeps the state of the history list: filters, page, last answer, error and the sync with the
 * account cloud. A change of filters or page makes a new load function, and an effect runs it.
 * Polling, lost answers, refresh and sync use the same function, and the request controller lets
 * only the current request write its answer. The previous answer stays in place while loading and
 * after a failure, so the rows do not vanish.
 */
import { App } from "antd";
import { useCallback, useEffect, useRef, useState } from "react";
import type { HistoryFilters, HistoryPage, ManualHistorySync } from "../../../contracts/core/publication-history";
import { connectionChanges } from "../../shared/requests/signals";
import { syncAccountCloud } from "../../core-api/account-cloud";
import { isAbortedRequest } from "../../core-api/client";
import { listPublicationHistory } from "./publication-history-api";
import { errorMessageOr } from "../../shared/requests/error-message";
import { lastPage } from "../../shared/requests/existing-page";
import { useLatestRequestController } from "../../shared/requests/latest-request";
import { useLostAnswers } from "../../shared/requests/use-lost-answers";
import { useVisibilityPolling } from "../../shared/requests/visibility-polling";

export const HISTORY_PAGE_SIZE = 20;

/**
 * The neutral value of the source is "all", while the other filters use an empty string.
 */
const NO_FILTERS: HistoryFilters = { search: "", source_filter: "all", status: "", store: "", market: "" };

/** The successes of this computer and of the account; filters and page outlast a look at the other view. */
export function useSuccessHistory(isShown: boolean) {
  const { message } = App.useApp();
  const requests = useLatestRequestController();
  const [filters, setFilters] = useState(NO_FILTERS);
  const [page, setPage] = useState(0);
  const [reply, setReply] = useState<HistoryPage>();
  const [error, setError] = useState("");
  /** While the seller waits for an answer to a question of his own; the repeated readings stay in the background. */
  const [loading, setLoading] = useState(true);
  const [syncing, setSyncing] = useState(false);
  const [synced, setSynced] = useState<ManualHistorySync>();

  const load = useCallback((): Promise<void> => {
    // Each load begins a request of its own; the checks for isCurrent below keep an earlier answer
    // from overwriting a later one.
    const request = requests.begin();
    const place = { limit: HISTORY_PAGE_SIZE, offset: page * HISTORY_PAGE_SIZE };
    return listPublicationHistory(filters, place, request.signal).then(
      (answer) => {
        if (!request.isCurrent()) return;
        // The last records of the last page may be gone since.
        const last = lastPage(answer.total, HISTORY_PAGE_SIZE) - 1;
        // The answer for a page past the end is not stored. Setting the page makes a new load,
        // which the effect runs, and loading stays on until that one answers.
        if (page > last) return setPage(last);
        setReply(answer);
        setLoading(false);
        setError("");
      },
      (failure: unknown) => {
        // A replaced or aborted request is no failure for the user; the request that took its
        // place settles loading and error.
        if (isAbortedRequest(failure) || !request.isCurrent()) return;
        console.error("The publication history could not be loaded", failure);
        setLoading(false);
        setError(errorMessageOr(failure, "读取历史失败"));
      },
    );
  }, [filters, page, requests]);

  // The void matters: an effect may return only a cleanup function, not a promise.
  useEffect(() => void load(), [load]);
  const latestLoad = useRef(load);
  // Without a dependency list this runs after each render, so the ref holds the load with the
  // present filters and page.
  useEffect(() => {
    latestLoad.current = load;
  });
  useLostAnswers(load);
  // These readings do not set loading, so they show no sign of waiting.
  useVisibilityPolling(load, { enabled: isShown, intervalMs: 15_000, runImmediately: true });

  const changeFilters = (changes: Partial<HistoryFilters>) => {
    // Page and filters change in the same event, and React renders them together: one request with
    // the new filter at offset 0. The filters are a new object each time, so a load follows even
    // when the page was 0 already.
    showPage(0);
    setFilters((current) => ({ ...current, ...changes }));
  };
  const showPage = (number: number) => {
    setLoading(true);
    // No call to load here: the one in this closure still has the old page.
    setPage(number);
  };
  const refresh = () => {
    setLoading(true);
    // Neither filters nor page change, so the effect would not run, and load is called directly.
    void load();
  };

  const sync = async () => {
    setSyncing(true);
    setSynced(undefined);
    try {
      const { error: refused, manualHistory } = await syncAccountCloud();
      setSynced(manualHistory);
      // A refusal can arrive inside a successful answer, so it is shown as a warning, and the list
      // is read again all the same.
      if (refused?.message) message.warning(refused.message);
      connectionChanges.send("cloud");
      // The filters may have changed while the account cloud worked.
      await latestLoad.current();
    } catch (failure) {
      console.error("The publication history could not be synced", failure);
      message.error(errorMessageOr(failure, "同步历史失败"));
    } finally {
      // The syncing sign stays until the list has been read again. Load handles its own failures,
      // so a failed reading is not reported as a failed sync.
      setSyncing(false);
    }
  };

  return { filters, changeFilters, page, showPage, reply, error, loading, refresh, sync, syncing, synced };
}

export type SuccessHistoryState = ReturnType<typeof useSuccessHistory>;
