/*
 * Brings the account cloud up to date before a quit. syncCloudBeforeQuit posts rounds to the Core
 * on the loopback address until one answer is complete, and throws when a round fails or the
 * rounds or time run out. createCloseSyncCoordinator puts the member's decisions around a sync
 * that it receives as performSync, and treats a throw there like an unfinished result. The host
 * quits after a skip, a completed sync, or the choice to quit despite a failure.
 */
import type { CloseSyncMode } from "../../contracts/bridge";
import { isRecord } from "../../contracts/checks/contract-values";

/**
 * Limits one round. Reaching it ends the whole attempt, because requestSync throws and nothing
 * retries. With the default budget of 45 s, two rounds of 19 s leave 7 s for the third.
 */
const ROUND_TIMEOUT_MS = 20_000;

export interface SyncOptions {
  baseUrl: string;
  localToken: string;
  fetchImpl?: (url: string, init: RequestInit) => Promise<Response>;
  maxRounds?: number;
  timeoutMs?: number;
}

export interface SyncResult {
  state: "idle";
  pendingCount: 0;
  lastSyncAt: string;
}

/** Has the Core bring the member's account cloud up to date, in a few rounds and within a fixed time. */
export async function syncCloudBeforeQuit(options: SyncOptions): Promise<SyncResult> {
  const { baseUrl, localToken, fetchImpl = fetch, maxRounds = 5, timeoutMs = 45_000 } = options;
  if (!/^http:\/\/127\.0\.0\.1:\d+$/.test(baseUrl) || !localToken) throw new Error("本地会员同步尚未就绪");
  const deadline = Date.now() + timeoutMs;
  for (let round = 0; round < maxRounds; round += 1) {
    const remaining = deadline - Date.now();
    if (remaining <= 0) break;
    const answer = await requestSync(`${baseUrl}/api/account-cloud/sync`, localToken, fetchImpl, Math.min(remaining, ROUND_TIMEOUT_MS));
    if (hasFailed(answer)) throw new Error("云同步未完成或有设置冲突；本机资料已保留");
    if (isComplete(answer)) return { state: "idle", pendingCount: 0, lastSyncAt: answer.lastSyncAt as string };
  }
  throw new Error("云同步仍有待补传数据；本机资料已保留");
}

async function requestSync(url: string, token: string, fetchImpl: NonNullable<SyncOptions["fetchImpl"]>, timeoutMs: number) {
  const abort = new AbortController();
  const timer = setTimeout(() => abort.abort(), timeoutMs);
  try {
    const response = await fetchImpl(url, {
      method: "POST",
      headers: { "Content-Type": "application/json", "X-Shein-Local-Token": token },
      body: JSON.stringify({ include_records: true }),
      redirect: "error",
      cache: "no-store",
      signal: abort.signal,
    });
    if (!response.ok) throw new Error(`status ${response.status}`);
    // The await keeps a malformed body inside this try, and the timer running while the body is
    // read.
    return (await response.json()) as Record<string, unknown>;
  } catch {
    throw new Error("云同步未完成；本机资料已保留");
  } finally {
    clearTimeout(timer);
  }
}

const hasFailed = (answer: unknown) =>
  !isRecord(answer) ||
  Boolean(answer.error) ||
  Boolean(answer.conflict) ||
  answer.configured === false ||
  ["offline", "disabled", "conflict"].includes(String(answer.state));

/**
 * A missing pendingCount leaves the sync incomplete, while a missing hasLocalChanges or
 * hasMoreRecords counts as nothing left. An answer that has neither failed nor completed leads
 * straight to the next round.
 */
const isComplete = (answer: Record<string, unknown>) =>
  answer.state === "idle" &&
  Boolean(answer.lastSyncAt) &&
  answer.pendingCount === 0 &&
  answer.hasLocalChanges !== true &&
  answer.hasMoreRecords !== true;

export interface CloseSyncCoordinatorOptions {
  readPreference(): CloseSyncMode;
  writePreference(mode: CloseSyncMode): Promise<unknown>;
  promptConsent(): Promise<"always" | "skip" | "cancel">;
  promptFailure(): Promise<"quit" | "stay">;
  performSync(): Promise<{ state: string; pendingCount: number }>;
  quit(): void;
  /** True once the host is quitting for another reason: the request then ends without a word. */
  isQuitting?(): boolean;
  onError?(message: string): void;
}

/** The member's full quit: asks whether to sync first, syncs, and quits. One request at a time. */
export function createCloseSyncCoordinator(options: CloseSyncCoordinatorOptions) {
  const { quit, isQuitting = () => false, onError = () => undefined } = options;
  let busy = false;

  async function run(): Promise<boolean> {
    const remember = options.readPreference() !== "always";
    if (remember) {
      const decision = await options.promptConsent();
      // The host may have begun to quit during any wait, so this is asked again after each prompt
      // and after the sync.
      if (isQuitting()) return false;
      if (decision === "skip") return finish();
      if (decision !== "always") return false;
    }
    const synced = await sync();
    if (isQuitting()) return false;
    if (synced) {
      // Written only after a successful sync, so a failed first attempt leaves the question for
      // next time. A failed write is reported but does not hold up the quit.
      if (remember) await options.writePreference("always").catch(() => onError("同步选择未能保存，下次退出时会再次询问"));
      return finish();
    }
    onError("关闭前云同步未完成");
    const decision = await options.promptFailure();
    return decision === "quit" && !isQuitting() ? finish() : false;
  }

  async function sync(): Promise<boolean> {
    try {
      const { state, pendingCount } = await options.performSync();
      return state === "idle" && pendingCount === 0;
    } catch {
      return false;
    }
  }

  function finish(): true {
    quit();
    return true;
  }

  return {
    isBusy: () => busy,
    async requestQuit(): Promise<boolean> {
      if (busy) return false;
      busy = true;
      // Also frees the coordinator when a prompt rejects; that rejection still reaches the caller.
      return run().finally(() => (busy = false));
    },
  };
}
