/*
 * Keeps the state of the image tab: filter, search text, latest answer and expanded batches. A
 * change of filter or search replaces the refresh loop, whose load reads one page and stores it.
 * Steering a batch or setting the limit runs as a guarded operation and then asks the same loop
 * for a reading. Tickets drop an answer that a newer request has overtaken.
 */
import { App } from "antd";
import { useEffect, useRef, useState } from "react";
import type { ImageTaskCenterPage, RedesignRun } from "../../../contracts/core/redesign";
import { getRedesignRun, getTaskCenter, setRedesignQueueLimit, steerRedesignRun, type RunAction } from "../../core-api/redesign";
import { errorMessageOr } from "../../shared/requests/error-message";
import { lastPage } from "../../shared/requests/existing-page";
import { useLatestRequestController } from "../../shared/requests/latest-request";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { useLostAnswers } from "../../shared/requests/use-lost-answers";
import { createTaskCenterRefresh } from "./task-center-refresh";

export const PAGE_SIZE = 20;
/**
 * `search` follows `typed` only after this pause, so the letters of a quickly typed word do not
 * each start a search.
 */
const TYPING_PAUSE_MS = 300;

interface Filter {
  status: string;
  archived: boolean;
  /** From 0. */
  page: number;
}

/** The batches of the image tab. Filter and expanded batches outlive a look at the other tabs; the reading does not. */
export function useImageTasks(shown: boolean) {
  const { message } = App.useApp();
  const requests = useLatestRequestController();
  const [answer, setAnswer] = useState<ImageTaskCenterPage>();
  const [error, setError] = useState("");
  const [filter, setFilter] = useState<Filter>({ status: "all", archived: false, page: 0 });
  const [typed, setTyped] = useState("");
  const [search, setSearch] = useState("");
  const [expanded, setExpanded] = useState<Readonly<Record<string, RedesignRun>>>({});
  // Batches whose detail is on its way. A ref changes at once, so a second click sees it even
  // before the next render.
  const reading = useRef(new Set<string>());
  const { busy, run } = useGuardedOperation();
  // Lets refresh and steer reach the loop of the current effect. Once that loop is stopped, its
  // refresh resolves to nothing.
  const loop = useRef<ReturnType<typeof createTaskCenterRefresh>>(undefined);

  useEffect(() => {
    const timer = setTimeout(() => setSearch(typed.trim()), TYPING_PAUSE_MS);
    return () => clearTimeout(timer);
  }, [typed]);

  // The effect depends on these values and not on the object: show makes a new filter each time,
  // and equal values should not restart the loop.
  const { status, archived, page } = filter;
  useEffect(() => {
    if (!shown) return undefined;
    const own = createTaskCenterRefresh(async () => {
      const ticket = requests.begin();
      try {
        const found = await getTaskCenter({ status, search, offset: page * PAGE_SIZE, limit: PAGE_SIZE, archived }, ticket.signal);
        if (!ticket.isCurrent()) return undefined;
        // The last batch of the last page may be gone since.
        const last = lastPage(found.total, PAGE_SIZE) - 1;
        // With 40 batches left, page 2 lies past the last page, 1. The new filter starts another
        // loop, and this answer is not stored, as its page no longer exists.
        if (page > last) {
          setFilter((current) => ({ ...current, page: last }));
          return undefined;
        }
        setAnswer(found);
        setError("");
        return found;
      } catch (cause) {
        // `answer` is left alone, so the batches read before stay visible beside the error.
        if (ticket.isCurrent()) setError(errorMessageOr(cause, "读取任务失败"));
        return undefined;
      }
    }, window);
    loop.current = own;
    own.start();
    // Stopping ends the timer and listeners; cancelling gives up a request still under way, which
    // belongs to the old filter.
    return () => {
      own.stop();
      requests.cancel();
    };
  }, [shown, status, archived, page, search, requests]);

  const refresh = () => loop.current?.refresh();
  useLostAnswers(refresh);

  const steer = (operation: () => Promise<unknown>) =>
    run(async () => {
      try {
        await operation();
        // Until the batch shows its new state, a second press would order the same again.
        await refresh();
      } catch (cause) {
        void message.error(errorMessageOr(cause, "操作未完成，请重试"));
      }
    });

  // Opens a batch by reading its detail, or closes it and forgets the detail, so the next opening
  // reads it anew.
  const toggle = async (runId: string) => {
    if (expanded[runId]) {
      setExpanded(({ [runId]: _collapsed, ...others }) => others);
      return;
    }
    if (reading.current.has(runId)) return;
    reading.current.add(runId);
    try {
      const detail = await getRedesignRun(runId);
      // Adds to the current record and not to the one seen at the click, as other batches may have
      // opened or closed during the read.
      setExpanded((current) => ({ ...current, [runId]: detail }));
    } catch (cause) {
      void message.error(errorMessageOr(cause, "读取任务失败"));
    }
    // Reached after a failure too, because the catch does not rethrow. Otherwise a batch that
    // failed once could not be opened again.
    reading.current.delete(runId);
  };

  return {
    answer,
    error,
    filter,
    typed,
    expanded,
    busy,
    refresh,
    toggle,
    // The field must show each letter at once, so only the search waits. The page returns to 0
    // because the new matches may fill fewer pages.
    search: (text: string) => {
      setTyped(text);
      setFilter((current) => ({ ...current, page: 0 }));
    },
    // `page: 0` stands before the change: a new status goes to the first page, while { page: 2 }
    // overrides it.
    show: (change: Partial<Filter>) => setFilter((current) => ({ ...current, page: 0, ...change })),
    steer: (runId: string, action: RunAction) => steer(() => steerRedesignRun(runId, action)),
    setLimit: (limit: number) => steer(() => setRedesignQueueLimit(limit)),
  };
}

export type ImageTasksState = ReturnType<typeof useImageTasks>;
