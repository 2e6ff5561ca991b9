import type { CopyBatchQueued } from "../../../contracts/core/products";
import { COPY_TASK_TYPE } from "../../../contracts/core/tasks";
import { isOutcomeUnknown } from "../../core-api/client";
import { queueCopy } from "../../core-api/copy-batch";
import { getPack } from "../../core-api/packs";
import { listTasks } from "../../core-api/tasks";
import { sessionNotes } from "../../shared/requests/session-notes";

/**
 * Has the texts rewritten. The order has no request id by which the Core would know it again, so while its answer is
 * missing the tasks that there were before it are noted: others tell that it had arrived, before it is ordered again.
 */
export async function orderCopy(productIds: readonly string[], targetMarket: string): Promise<CopyBatchQueued> {
  const order = `copy:${JSON.stringify([targetMarket, productIds.toSorted()])}`;
  const tasks = await listTasks({ task_type: COPY_TASK_TYPE });
  const noted = sessionNotes.read(order);
  if (noted) {
    const before = JSON.parse(noted) as string[];
    const since = tasks.filter(({ id }) => !before.includes(id));
    // A pack may have been deleted meanwhile.
    const packs = await Promise.all(since.map(({ pack_id }) => getPack(pack_id).catch(() => undefined)));
    const task_ids = since.filter((_task, index) => productIds.includes(packs[index]?.product_id ?? "")).map(({ id }) => id);
    sessionNotes.remove(order);
    if (task_ids.length) return { task_ids, queue_errors: [], total: productIds.length, eligible: task_ids.length };
  }
  sessionNotes.write(order, JSON.stringify(tasks.map(({ id }) => id)));
  try {
    const queued = await queueCopy(productIds, targetMarket);
    sessionNotes.remove(order);
    return queued;
  } catch (failure) {
    if (!isOutcomeUnknown(failure)) sessionNotes.remove(order);
    throw failure;
  }
}
