import type { RedesignRunState } from "../../../contracts/core/redesign";
import { getLatestRuns } from "../../core-api/redesign";

const BATCH_WINDOW_MS = 12;

interface Waiter {
  signal: AbortSignal;
  resolve: (run: RedesignRunState | undefined) => void;
  reject: (error: unknown) => void;
}

let waiting = new Map<string, Waiter[]>();

/** The product's latest run. Badges that ask within one moment share a request; those that have gone are not answered. */
export function loadProductStatus(productId: string, signal: AbortSignal): Promise<RedesignRunState | undefined> {
  return new Promise((resolve, reject) => {
    if (!waiting.size) setTimeout(() => void answerBatch(), BATCH_WINDOW_MS);
    waiting.set(productId, [...(waiting.get(productId) ?? []), { signal, resolve, reject }]);
  });
}

async function answerBatch(): Promise<void> {
  const batch = waiting;
  waiting = new Map();
  const answer = (give: (waiter: Waiter, productId: string) => void) => {
    for (const [productId, waiters] of batch) {
      for (const waiter of waiters) if (!waiter.signal.aborted) give(waiter, productId);
    }
  };
  try {
    const runs = await getLatestRuns([...batch.keys()]);
    answer((waiter, productId) => waiter.resolve(runs[productId]));
  } catch (error) {
    answer((waiter) => waiter.reject(error));
  }
}
