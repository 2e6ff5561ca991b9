/*
 * Keeps the list of background title checks and publishes a snapshot as reads and stops begin and
 * end. Each read carries a symbol, and its answer counts only while that symbol is the current
 * one; a stop clears it both before sending and after its answer. A stop either puts the confirmed
 * job in the list or leaves the id uncertain, and a new read follows in both cases.
 */
import type { TitleCleaningState, TitleSensitiveJob } from "../../contracts/core/title-sensitive";

export interface TitleTasks {
  jobs: readonly TitleSensitiveJob[];
  error: string;
  loading: boolean;
  /** Jobs whose stop is under way. */
  pending: readonly string[];
  /** Jobs whose stop may or may not have reached the Core. */
  uncertain: readonly string[];
}

interface Options {
  read: () => Promise<unknown>;
  stop: (jobId: string) => Promise<unknown>;
  onChange: (tasks: TitleTasks) => void;
}

/**
 * Checks these four fields and no others; Number.isFinite also turns down NaN and a number given
 * as a string.
 */
function isJob(value: unknown): value is TitleSensitiveJob {
  const job = value as Partial<TitleSensitiveJob> | null | undefined;
  return typeof job?.id === "string" && typeof job.active === "boolean" && Array.isArray(job.items) && Number.isFinite(job.total);
}

function jobsOf(reply: unknown): TitleSensitiveJob[] {
  const items = (reply as { items?: unknown } | null | undefined)?.items;
  if (!Array.isArray(items) || !items.every(isJob)) throw new Error("The answer is no list of jobs");
  return items;
}

/** Reads and stops the background checks. Answers from before a stop never overwrite what came of it. */
export function createTitleTaskController({ read, stop, onChange }: Options) {
  let jobs: TitleSensitiveJob[] = [];
  let error = "";
  let disposed = false;
  /** The read that counts; none while nothing is read. */
  let currentRead: symbol | undefined;
  // The running stop of each job, so that a repeated request gets the same promise.
  const stops = new Map<string, Promise<void>>();
  const pending = new Set<string>();
  const uncertain = new Set<string>();

  function publish(): void {
    if (!disposed) onChange({ jobs, error, loading: currentRead !== undefined, pending: [...pending], uncertain: [...uncertain] });
  }

  async function refresh(): Promise<void> {
    // One read at a time: a call during another read returns at once and does not wait for it.
    if (disposed || currentRead) return;
    const own = Symbol("read");
    currentRead = own;
    publish();
    try {
      const answer = jobsOf(await read());
      if (currentRead !== own) return;
      jobs = answer;
      error = "";
      // A doubt ends when the job is gone, marked as stopped or inactive; a job still active
      // without a stop request stays uncertain.
      for (const id of uncertain) {
        const job = jobs.find((one) => one.id === id);
        if (!job || job.stop_requested || !job.active) uncertain.delete(id);
      }
    } catch {
      if (currentRead !== own) return;
      error = "任务状态暂时无法刷新，当前显示上次读取的结果。";
    }
    currentRead = undefined;
    publish();
  }

  async function sendStop(jobId: string): Promise<void> {
    pending.add(jobId);
    error = "";
    currentRead = undefined;
    publish();
    try {
      const answer = await stop(jobId);
      if (!isJob(answer) || answer.id !== jobId) throw new Error("The answer is not the stopped job");
      jobs = jobs.map((job) => (job.id === jobId ? answer : job));
      // An answer for the right job that shows no stop counts as unconfirmed as well.
      if (answer.active && !answer.stop_requested) uncertain.add(jobId);
    } catch {
      uncertain.add(jobId);
      error = "停止结果尚未确认，请先刷新核对，避免连续重复点击。";
    }
    // A read begun while the stop was open may show the job as it was before. It has to be dropped
    // here, or the refresh below would return at once.
    currentRead = undefined;
    pending.delete(jobId);
    stops.delete(jobId);
    publish();
    void refresh();
  }

  function requestStop(jobId: string): Promise<void> {
    const running = stops.get(jobId);
    if (disposed || running) return running ?? Promise.resolve();
    if (uncertain.has(jobId)) return refresh();
    const job = jobs.find((one) => one.id === jobId);
    if (!job?.active || job.stop_requested) return Promise.resolve();
    const own = sendStop(jobId);
    // Set once sendStop has run up to its await; stop must therefore return a promise, not throw
    // at once, or the entry would outlive its removal.
    stops.set(jobId, own);
    return own;
  }

  return {
    refresh,
    requestStop,
    dispose: () => {
      // Nothing is published from now on, though a stop already sent still runs to its end.
      disposed = true;
      currentRead = undefined;
    },
  };
}

/**
 * Items in states done, done and failed give done 2, failed 1 and 0 for the rest; a job without
 * items gives zeros throughout.
 */
export function titleTaskSummary(job: Partial<Pick<TitleSensitiveJob, "items">>) {
  const count = (state: TitleCleaningState) => (job.items ?? []).filter((item) => item.state === state).length;
  return {
    done: count("done"),
    partial: count("partial"),
    failed: count("failed"),
    cancelled: count("cancelled"),
    queued: count("queued"),
    running: count("running"),
  };
}
