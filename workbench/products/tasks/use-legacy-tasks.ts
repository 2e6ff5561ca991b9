/*
 * Keeps the state of the tab for the Core's tasks and reads them again every five seconds. A new
 * query record causes a reading, which either stores a page or marks the earlier one as failed.
 * show changes the query directly, while act first runs an operation and sets the query once it
 * has succeeded. Tickets drop an overtaken answer.
 */
import { App } from "antd";
import { useCallback, useEffect, useState } from "react";
import type { CoreTask } from "../../../contracts/core/tasks";
import { fetchTasks } from "../../core-api/tasks";
import { errorMessageOr } from "../../shared/requests/error-message";
import { lastPage } from "../../shared/requests/existing-page";
import { useLatestRequestController } from "../../shared/requests/latest-request";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { useLostAnswers } from "../../shared/requests/use-lost-answers";
import { useVisibilityPolling } from "../../shared/requests/visibility-polling";
import { DEFAULT_PAGE_SIZE } from "../../shared/table/table";
import { countsOf, type TaskCounts, type TaskFilter } from "./core-task";

const PERIOD_MS = 5_000;

interface Query {
  status: TaskFilter;
  /** From 1. */
  page: number;
  pageSize: number;
}

/**
 * What the last good reading brought. A failed one sets only `failed`, so tasks, counts and time
 * stay on show.
 */
interface Reading {
  tasks: readonly CoreTask[];
  total: number;
  counts: TaskCounts | undefined;
  readAt: string | undefined;
  failed: boolean;
}

const NOTHING_READ: Reading = { tasks: [], total: 0, counts: undefined, readAt: undefined, failed: false };

export function useLegacyTasks() {
  const { message } = App.useApp();
  const requests = useLatestRequestController();
  /** A new record reads anew, also with the same values. */
  const [query, setQuery] = useState<Query>({ status: "all", page: 1, pageSize: DEFAULT_PAGE_SIZE });
  const [reading, setReading] = useState(NOTHING_READ);
  const [loading, setLoading] = useState(true);
  const [shownTask, setShownTask] = useState<CoreTask>();
  // The key given to act: a task's id, "pending" or "clear", and empty when nothing runs.
  const [busyKey, setBusyKey] = useState("");
  const { busy, run } = useGuardedOperation();

  const read = useCallback(
    ({ status, page, pageSize }: Query) => {
      const ticket = requests.begin();
      const done = fetchTasks({ status, page, page_size: pageSize }).then((answer) => {
        if (!ticket.isCurrent()) return;
        const { items, total, status_counts } = answer;
        // The declared type does not check the answer at run time. The throw lands in the catch
        // below and counts as a failed reading.
        if (!Array.isArray(items) || !Number.isFinite(total)) throw new Error("The answer is no page of tasks");
        const last = lastPage(total, pageSize);
        // With 20 tasks left at 20 a page, page 2 is past the last page, 1. The new query reads
        // again, so `loading` is left as it is.
        if (page > last) {
          setQuery((current) => ({ ...current, page: last }));
          return;
        }
        setReading({ tasks: items, total, counts: countsOf(status_counts), readAt: new Date().toISOString(), failed: false });
        // Open details follow their task: they take the new record if this page has it and
        // otherwise keep the old one. Closed details stay closed.
        setShownTask((shown) => shown && (items.find((task) => task.id === shown.id) ?? shown));
        setLoading(false);
      });
      return done.catch(() => {
        if (!ticket.isCurrent()) return;
        setReading((current) => ({ ...current, failed: true }));
        setLoading(false);
      });
    },
    [requests],
  );
  // `void` keeps the promise from React, which would take a returned value for a cleanup function.
  useEffect(() => void read(query), [read, query]);
  useLostAnswers(() => read(query));
  // Polling skips its turn while an operation runs.
  useVisibilityPolling(() => (busy ? undefined : read(query)), { intervalMs: PERIOD_MS });

  const show = (change: Partial<Query>) => {
    // Set here and not in read, so the refresh button does not spin at each poll.
    setLoading(true);
    setQuery((current) => ({ ...current, ...change }));
  };

  /** `operation` resolves to the sentence that reports its success. */
  const act = (key: string, operation: () => Promise<string>, change: Partial<Query> = {}) =>
    run(async () => {
      setBusyKey(key);
      try {
        // The lines after this one need the operation to succeed. A failure leaves details, filter
        // and page as they were.
        void message.success(await operation());
        setShownTask(undefined);
        setQuery((current) => ({ ...current, ...change }));
      } catch (cause) {
        void message.error(errorMessageOr(cause, "任务操作失败，请稍后重试"));
      }
      // The catch does not rethrow, so the key is cleared after a failure as well.
      setBusyKey("");
    });

  return { ...reading, query, loading, busy, busyKey, shownTask, setShownTask, show, act };
}

export type LegacyTasksState = ReturnType<typeof useLegacyTasks>;
