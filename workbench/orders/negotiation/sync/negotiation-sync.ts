import type { NegotiationStoreSync, NegotiationSyncState } from "../../../../contracts/core/price-negotiation";
import type { Notice } from "../../shared/page-messages";
import type { SyncReply } from "../rules/negotiation-api";

const MOST_CALLS = 25;
export const SYNC_BUDGET_MS = 120_000;
export const MOST_SYNC_STORES = 200;
const LONGEST_WARNING = 1000;
const FINISHED = "同步结束。可查看各店同步结果；未提交任何价格。";
const CONTINUE = /^SYNC_CONTINUE:\s*/;

export type SyncStore = Pick<NegotiationStoreSync, "credential_id" | "store_name">;

export const syncError = (text: unknown): string => (typeof text === "string" ? text.replace(CONTINUE, "") : "");

function startingProgress(scope: readonly SyncStore[]): NegotiationStoreSync[] {
  return scope.map(({ credential_id, store_name }) => ({
    credential_id,
    store_name,
    sync: { state: "running", complete: false, scanned: 0, error: "" },
    source_warning: "",
  }));
}

interface Reading {
  read: (credentialIds: string[]) => Promise<SyncReply>;
  /** Ends the reading at once; a call on its way is left to finish by itself. */
  signal: AbortSignal;
  onProgress: (progress: NegotiationStoreSync[]) => void;
  onNotice: (notice: Notice) => void;
  now?: () => number;
}

/**
 * Asks the Core to read the platform's queues until every store is done or no longer moves on.
 * Answers whether stores are left that could be read further.
 */
export async function readQueues(scope: readonly SyncStore[], { read, signal, onProgress, onNotice, now = Date.now }: Reading): Promise<boolean> {
  const start = now();
  const unlessStopped = raceAgainst(signal);
  const progress = new Map(startingProgress(scope).map((entry) => [entry.credential_id, entry]));
  const show = () => onProgress([...progress.values()]);
  let pending = scope.map((store) => store.credential_id);
  show();

  const mayGoOn = () => pending.length > 0 && !signal.aborted && now() - start < SYNC_BUDGET_MS;
  for (let call = 0; call < MOST_CALLS && mayGoOn(); call += 1) {
    const reply = await unlessStopped(read(pending));
    if (!reply) break;

    const { moving, stalled, halted } = takeStores(reply, pending, progress);
    show();
    const errors = reply.errors ?? [];
    for (const error of errors) {
      const entry = progress.get(error.credential_id ?? "");
      if (!entry) continue;
      const text = syncError(error.message || error.error) || "读取未完成";
      progress.set(entry.credential_id, { ...entry, sync: { ...entry.sync, state: "failed", complete: false, error: text } });
    }
    if (errors.length > 0) show();

    const hasTrouble = errors.length > 0 || halted || (reply.stores ?? []).length !== pending.length;
    // An error that belongs to no store of this reading may concern them all.
    const isAboutAll = errors.some((error) => !progress.has(error.credential_id ?? ""));
    const failed = new Set(errors.map((error) => error.credential_id));
    pending = isAboutAll ? [] : moving.filter((id) => !failed.has(id));

    if (stalled) onNotice({ warning: "部分店铺读取没有推进；其他店铺继续同步，异常可单独重试。" });
    else if (hasTrouble) onNotice({ warning: "部分店铺未完成；其他店铺继续同步，异常可单独重试。" });
    else if (pending.length > 0) onNotice("正在同步所选店铺，可随时停止后续读取。");
    else onNotice([...progress.values()].every(({ sync }) => sync.complete) ? FINISHED : { warning: FINISHED });
  }
  return pending.length > 0;
}

/** Enters the reply into the progress, and tells which stores have more to read and moved on. */
function takeStores(reply: SyncReply, pending: readonly string[], progress: Map<string, NegotiationStoreSync>) {
  const awaited = new Set(pending);
  const moving: string[] = [];
  let stalled = false;
  let halted = false;
  for (const { credential_id, sync, source_warning } of reply.stores ?? []) {
    const entry = progress.get(credential_id);
    if (!awaited.delete(credential_id) || !entry) throw new Error("同步回执店铺范围不一致，已停止继续读取");
    if (!Number.isSafeInteger(sync?.scanned) || sync.scanned < 0) throw new Error("同步读取进度未返回，已停止继续读取");
    const wantsMore = sync.state === "incomplete" && !sync.complete && CONTINUE.test(sync.error);
    const movedOn = sync.scanned > entry.sync.scanned;
    if (wantsMore && movedOn) moving.push(credential_id);
    else if (wantsMore) stalled = true;
    if (sync.state === "failed" || (sync.state === "incomplete" && !(wantsMore && movedOn))) halted = true;
    const warning = typeof source_warning === "string" ? source_warning.slice(0, LONGEST_WARNING) : "";
    progress.set(credential_id, { ...entry, sync: { ...sync }, source_warning: warning });
  }
  return { moving, stalled, halted };
}

/** Gives a piece of work's result, or undefined as soon as the signal stops it. */
export function raceAgainst(signal: AbortSignal) {
  const stopped = new Promise<undefined>((resolve) => {
    if (signal.aborted) resolve(undefined);
    else signal.addEventListener("abort", () => resolve(undefined), { once: true });
  });
  return <T>(work: Promise<T>): Promise<T | undefined> => Promise.race([work, stopped]);
}

const UNREAD: NegotiationSyncState = {
  state: "never",
  complete: false,
  scanned: 0,
  error: "尚未读取当前待确认队列；点击“同步待确认”。历史全量同步的错误不代表待确认读取失败。",
};

/** A reading of other orders says nothing about the queue that waits for the seller. */
export const queueState = (sync: NegotiationSyncState): NegotiationSyncState => (Number(sync.status_filter) === 1 ? sync : UNREAD);
