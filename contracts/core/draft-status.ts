import type { PublishDraft, RecordDisplayStatus } from "./publication";

const WAITING_OR_RUNNING = ["待处理", "排队中", "运行中"];

/** True from the moment a run is asked for until it ends: meanwhile nothing may start another one. */
export const isDraftRunning = (draft: PublishDraft): boolean =>
  WAITING_OR_RUNNING.includes(draft.form.pipeline_task?.status ?? "");

/** The one word under which the records list a draft. */
export function draftDisplayStatus(draft: PublishDraft | undefined): RecordDisplayStatus {
  if (!draft) return "处理中";
  const { _publication_outcome: outcome, pipeline_task: task } = draft.form;
  if (outcome?.state === "manual_confirmed") return "成功";
  if (outcome?.can_retry === false) return "待核对";
  if (draft.remote_spu_name || draft.submitted_at || draft.status === "成功") return "成功";
  if (task?.status === "取消") return "已取消";
  if (isDraftRunning(draft)) return "处理中";
  const endedWithoutProduct = task?.submit === true && (task.status === "完成" || task.status === "已完成");
  const hasFailed =
    endedWithoutProduct || draft.status === "失败" || task?.status === "失败" || Boolean(draft.error_message) ||
    draft.status === "待补齐" || (draft.validation?.error_count ?? 0) > 0;
  return hasFailed ? "失败" : "处理中";
}
