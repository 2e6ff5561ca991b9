/*
 * Lists tasks and lets a client start, retry, cancel or delete them. Handlers read the task
 * records directly, but leave starting, retrying and cancelling to the queue, which has one worker
 * for each of the two task types. The handlers guard the status before they call it: only failed
 * tasks are retried and only active ones cancelled.
 */
import { COPY_TASK_TYPE, CORE_TASK_STATUSES, type CoreTask, type CoreTaskPage } from "../../../../contracts/core/tasks";
import { found, refuse } from "../../api-error";
import type { Core, Family } from "../../core";
import { newestFirst, pageOf } from "../../paging";
import { recordsOf } from "../../records";
import type { CoreRequest } from "../../router";
import { copyWorker } from "../../tasks/copy-task";
import { IMAGE_TASK_TYPE, imageWorker } from "../../tasks/image-task";
import { createTaskQueue } from "../../tasks/task-queue";

export function tasksFamily(core: Core): Family {
  const { tasks } = recordsOf(core.store);
  const queue = createTaskQueue(core, { [COPY_TASK_TYPE]: copyWorker(core), [IMAGE_TASK_TYPE]: imageWorker(core) });
  const task = (request: CoreRequest) => found(tasks.get(request.param("id")), "任务不存在或已删除");
  const isActive = ({ status }: CoreTask) => status === "待处理" || status === "运行中";
  // Newest first, and a filter that is absent or empty lets everything through. The result is a
  // new array, so a caller may reorder it.
  const matching = ({ query }: CoreRequest) =>
    newestFirst(tasks.all(), (entry) => entry.created_at).filter((entry) =>
      (["status", "pack_id", "task_type"] as const).every((field) => !query.get(field) || entry[field] === query.get(field)));
  // A limit that is missing, 0 or not a number becomes the fallback; with `Infinity` the whole
  // list is returned.
  const limited = (request: CoreRequest, entries: CoreTask[], fallback: number) =>
    entries.slice(0, Number(request.query.get("limit")) || fallback);

  function page(request: CoreRequest): CoreTaskPage {
    const all = tasks.all();
    // Counted over all tasks, whatever the filters say, while `items` and `total` follow the
    // filters. A status that no task has still appears, with 0.
    const counts = CORE_TASK_STATUSES.map((status) => [status, all.filter((entry) => entry.status === status).length]);
    const { items, total } = pageOf(matching(request), request.query);
    return { items, total, status_counts: { all: all.length, ...Object.fromEntries(counts) } };
  }

  return {
    // Waiting tasks do not count as busy, only running ones do.
    busy: () => tasks.all().some((entry) => entry.status === "运行中"),
    routes: {
      "GET /api/tasks": (request) => limited(request, matching(request), Infinity),
      "GET /api/tasks/page": page,
      "GET /api/tasks/:id": task,
      "POST /api/tasks/run-pending": (request) => {
        // Reversed before the limit cuts, so those that have waited longest start first: of 12
        // waiting tasks the 10 oldest are taken up by default.
        const oldestFirst = matching(request).reverse().filter((entry) => entry.status === "待处理");
        return limited(request, oldestFirst, 10).map(queue.start);
      },
      "POST /api/tasks/:id/retry": (request) => {
        const entry = task(request);
        if (entry.status !== "失败") refuse(409, "只有失败的任务可以重试");
        queue.retry(entry);
      },
      "POST /api/tasks/:id/cancel": (request) => {
        const entry = task(request);
        if (!isActive(entry)) refuse(409, "任务已结束，无需取消");
        queue.cancel(entry);
      },
      "DELETE /api/tasks/:id": (request) => {
        const entry = task(request);
        // A running task has to be cancelled in a step of its own; deletion never stops work
        // silently.
        if (entry.status === "运行中") refuse(409, "任务正在运行，请先取消");
        // A queued task would otherwise leave its image slot waiting for ever.
        if (entry.status === "待处理") queue.cancel(entry);
        tasks.remove(entry.id);
      },
      "DELETE /api/tasks": () => {
        // Waiting and running tasks stay, since the queue still has to deal with them.
        const finished = tasks.all().filter((entry) => !isActive(entry));
        for (const entry of finished) tasks.remove(entry.id);
        return { deleted_count: finished.length };
      },
    },
  };
}
