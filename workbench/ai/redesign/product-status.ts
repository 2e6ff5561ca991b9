import type { RedesignRunState } from "../../../contracts/core/redesign";
import { getLatestRuns } from "../../core-api/redesign";

const BATCH_WINDOW_MS = 12;

interface Waiter {
  signal: AbortSignal;
  resolve: (run: RedesignRunState | undefined) => void;
  reject: (error: unknown) => void;
}

let waiting = new Map<string, Waiter[]>();
let asking = false;

/** The product's latest run. Badges that ask within one moment, or while an answer is on its way, share a request. */
export function loadProductStatus(productId: string, signal: AbortSignal): Promise<RedesignRunState | undefined> {
  return new Promise((resolve, reject) => {
    waiting.set(productId, [...(waiting.get(productId) ?? []), { signal, resolve, reject }]);
    if (!asking) void askInTurn();
  });
}

/** One request at a time: a long list that is scrolled would else hold up the next screen. */
async function askInTurn(): Promise<void> {
  asking = true;
  while (waiting.size) {
    await new Promise((resolve) => setTimeout(resolve, BATCH_WINDOW_MS));
    const batch = waiting;
    waiting = new Map();
    await answerBatch(batch);
  }
  asking = false;
}

async function answerBatch(batch: ReadonlyMap<string, Waiter[]>): Promise<void> {
  const stillWaiting = () => [...batch].flatMap(([productId, waiters]) => waiters.filter(({ signal }) => !signal.aborted).map((waiter) => ({ productId, waiter })));
  const productIds = new Set(stillWaiting().map(({ productId }) => productId));
  if (!productIds.size) return;
  try {
    const runs = await getLatestRuns([...productIds]);
    for (const { productId, waiter } of stillWaiting()) waiter.resolve(runs[productId]);
  } catch (error) {
    for (const { waiter } of stillWaiting()) waiter.reject(error);
  }
}
