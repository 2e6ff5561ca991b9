import { isDraftRunning } from "../../../contracts/core/draft-status";
import type { Core } from "../core";
import { createModelSettings } from "../settings/model-settings";
import { draftsOf, isTaskActive, opportunityTasksOf } from "./publication-store";

export interface Workload {
  /** The drafts and tasks that have not ended. */
  open(): Set<string>;
  /** Whether one more publication may begin. */
  hasRoom(): boolean;
}

/** The publications under way, whichever screen ordered them: the seller's limit holds for all together. */
export function createWorkload(core: Core): Workload {
  const drafts = draftsOf(core).derive((draft) => ({ id: draft.id, isOpen: isDraftRunning(draft), isWaiting: draft.form.pipeline_task?.status === "待处理" }));
  const tasks = opportunityTasksOf(core).derive((task) => ({ id: task.id, isOpen: isTaskActive(task), isWaiting: task.status === "待准备" }));
  const open = () => [...drafts(), ...tasks()].filter((entry) => entry.isOpen);
  return {
    open: () => new Set(open().map((entry) => entry.id)),
    hasRoom: () => open().filter((entry) => !entry.isWaiting).length < createModelSettings(core).read().publish_concurrency,
  };
}
