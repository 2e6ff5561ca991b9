import { randomUUID } from "node:crypto";
import type { CoreTask } from "../../../contracts/core/tasks";
import type { Core } from "../core";
import { recordsOf } from "../records";

/** What one kind of task does. `finish` gives the result or throws a finished sentence. */
export interface TaskWorker {
  finish(task: CoreTask): CoreTask["output_payload"];
  /** Back in the queue, after a failure. */
  requeued?(task: CoreTask): void;
  /** Ended without a result: what the task had touched returns to its earlier state. */
  abandoned?(task: CoreTask): void;
}

const WAIT_MS = 10_000;
const STEP_MS = 1500;
const PROGRESS_STEP = 30;

/** Puts a task into the queue; a worker takes it up after a while by itself. */
export function queueTask(core: Core, task: Pick<CoreTask, "task_type" | "task_name" | "pack_id" | "model_name">): CoreTask {
  const now = core.now();
  const queued = recordsOf(core.store).tasks.put({
    id: `task-${randomUUID()}`,
    ...task,
    status: "待处理",
    progress: 0,
    error_message: "",
    provider_name: "Agnes",
    output_payload: {},
    created_at: now,
    updated_at: now,
  });
  core.scheduler.plan("task-step", queued.id, WAIT_MS);
  return queued;
}

export function createTaskQueue(core: Core, workers: Record<string, TaskWorker>) {
  const { tasks } = recordsOf(core.store);
  const change = (task: CoreTask, changes: Partial<CoreTask>) => tasks.put({ ...task, ...changes, updated_at: core.now() });

  function start(task: CoreTask): CoreTask {
    core.scheduler.plan("task-step", task.id, STEP_MS);
    return change(task, { status: "运行中", progress: 5 });
  }

  function advance(task: CoreTask): void {
    const progress = Number(task.progress) + PROGRESS_STEP;
    if (progress < 100) {
      change(task, { progress });
      core.scheduler.plan("task-step", task.id, STEP_MS);
      return;
    }
    const worker = workers[task.task_type];
    try {
      change(task, { status: "完成", progress: 100, output_payload: worker?.finish(task) ?? {} });
    } catch (error) {
      worker?.abandoned?.(task);
      change(task, { status: "失败", error_message: error instanceof Error ? error.message : String(error) });
    }
  }

  core.scheduler.on("task-step", (id) => {
    const task = tasks.get(id);
    if (task?.status === "待处理") start(task);
    else if (task?.status === "运行中") advance(task);
  });

  return {
    start,
    retry(task: CoreTask): void {
      workers[task.task_type]?.requeued?.(task);
      change(task, { status: "待处理", progress: 0, error_message: "" });
      core.scheduler.plan("task-step", task.id, WAIT_MS);
    },
    cancel(task: CoreTask): void {
      workers[task.task_type]?.abandoned?.(task);
      change(task, { status: "取消" });
    },
  };
}
