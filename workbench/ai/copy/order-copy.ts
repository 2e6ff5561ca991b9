import type { CopyBatchQueued } from "../../../contracts/core/products";
import { COPY_TASK_TYPE } from "../../../contracts/core/tasks";
import { isOutcomeUnknown } from "../../core-api/client";
import { queueCopy } from "../../core-api/copy-batch";
import { getPack } from "../../core-api/packs";
import { listTasks } from "../../core-api/tasks";

/** By order whose answer was lost: the tasks that there were before it. */
const unanswered = new Map<string, ReadonlySet<string>>();

/**
 * Has the texts rewritten. The order has no request id by which the Core would know it again, so after a lost answer
 * the tasks tell whether it had arrived, before anything is ordered a second time.
 */
export async function orderCopy(productIds: readonly string[], targetMarket: string): Promise<CopyBatchQueued> {
  const order = JSON.stringify([targetMarket, productIds.toSorted()]);
  const tasks = await listTasks({ task_type: COPY_TASK_TYPE });
  const before = unanswered.get(order);
  if (before) {
    const since = tasks.filter(({ id }) => !before.has(id));
    // A pack may have been deleted meanwhile.
    const packs = await Promise.all(since.map(({ pack_id }) => getPack(pack_id).catch(() => undefined)));
    const task_ids = since.filter((_task, index) => productIds.includes(packs[index]?.product_id ?? "")).map(({ id }) => id);
    unanswered.delete(order);
    if (task_ids.length) return { task_ids, queue_errors: [], total: productIds.length, eligible: task_ids.length };
  }
  try {
    return await queueCopy(productIds, targetMarket);
  } catch (failure) {
    if (isOutcomeUnknown(failure)) unanswered.set(order, new Set(tasks.map(({ id }) => id)));
    throw failure;
  }
}
