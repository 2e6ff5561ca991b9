/*
 * Runs one cancellable, time-limited reading of the stores' negotiation queues and keeps its
 * progress for the page. `sync` works inside `run`, creates an abort controller and hands its
 * signal to `readQueues`; the budget timer, the returned `stop` and unmounting all abort that same
 * controller. The reason of the abort then picks the warning, and the list is reloaded only when
 * the reading was not aborted.
 */
import { useEffect, useRef, useState } from "react";
import type { NegotiationStoreSync } from "../../../../contracts/core/price-negotiation";
import type { Notice } from "../../shared/page-messages";
import { syncNegotiations } from "../rules/negotiation-api";
import { raceAgainst, readQueues, SYNC_BUDGET_MS, type SyncStore } from "./negotiation-sync";
import { failure } from "../rules/negotiation-texts";

type StopReason = "cancelled" | "budget" | "unmounted";

const CANCELLED = "已停止继续同步；当前已发出的读取可能仍在完成，进度可人工核对后再次同步。";
const OUT_OF_BUDGET = "本次同步已达到自动续读预算，请查看各店已读进度后人工继续同步。";

interface Collaborators {
  /** The page's write lock: nothing is prepared or submitted while the queue is read. */
  run: (write: (isCurrent: () => boolean) => Promise<void>) => Promise<void>;
  showError: (text: string) => void;
  showNotice: (notice: Notice) => void;
  dropLoading: () => void;
}

export function useNegotiationSync({ run, showError, showNotice, dropLoading }: Collaborators) {
  const [progress, setProgress] = useState<NegotiationStoreSync[]>([]);
  const [running, setRunning] = useState(false);
  const job = useRef<AbortController>(undefined);
  /** Only the first reason of a job counts. */
  const stop = (reason: StopReason) => job.current?.abort(reason);
  // The cleanup looks at the ref when it runs, so it aborts the job that is under way at unmount,
  // not one captured at the first render.
  useEffect(() => () => job.current?.abort("unmounted" satisfies StopReason), []);

  /** `reload` reads the list once the reading has ended by itself. */
  const sync = (scope: readonly SyncStore[], reload: () => Promise<void>) =>
    run(async (isCurrent) => {
      if (scope.length === 0) return;
      const { signal } = (job.current = new AbortController());
      const timer = setTimeout(() => stop("budget"), SYNC_BUDGET_MS);
      const tellStop = () => showNotice({ warning: signal.reason === "cancelled" ? CANCELLED : OUT_OF_BUDGET });
      setRunning(true);
      showError("");
      try {
        const hasMore = await readQueues(scope, { read: syncNegotiations, signal, onProgress: setProgress, onNotice: showNotice });
        if (!isCurrent()) return;
        if (signal.aborted) return tellStop();
        if (hasMore) showNotice({ warning: OUT_OF_BUDGET });
        await raceAgainst(signal)(reload());
        // The signal still counts during the reload. If it was aborted meanwhile, the list's
        // loading state is dropped before the stop is told.
        if (!isCurrent() || !signal.aborted) return;
        dropLoading();
        tellStop();
      } catch (error) {
        if (!isCurrent()) return;
        showNotice("");
        showError(`同步未完成：${failure(error)}`);
      } finally {
        clearTimeout(timer);
        job.current = undefined;
        setRunning(false);
        // Runs after success, stop and failure alike, so that no store stays displayed as running
        // once the job is over.
        setProgress((stores) => stores.map(ended));
      }
    });

  return { progress, running, sync, stop: () => stop("cancelled") };
}

/** A store whose answer nobody waits for any more is not being read. */
const ended = (store: NegotiationStoreSync): NegotiationStoreSync =>
  store.sync.state === "running" ? { ...store, sync: { ...store.sync, state: "incomplete" } } : store;
