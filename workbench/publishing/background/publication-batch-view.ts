// What the batch dialog shows of a batch: the Core's own words where it sends them, else the same read from its counts.
import type {
  BatchItemState,
  PublicationBatch,
  PublicationBatchEntry,
  PublicationBatchItem,
  PublicationBatchSummary,
} from "../../../contracts/core/publication";
import { formatDateTime } from "../../shared/date-time";

export const batchItemStateLabels: Readonly<Record<BatchItemState, string>> = {
  queued: "等待发布",
  running: "后台准备中",
  queueing: "正在排队",
  dispatched: "发布任务",
  skipped: "已跳过",
  failed: "准备失败",
  interrupted: "中断待确认",
  cancelled: "已停止",
  review_required: "原结果待核对",
  attention: "有项目需要处理",
  done: "准备及排队完成",
};

export interface BatchItemView {
  kind: string;
  label: string;
  reason: string;
}

/**
 * Picks the wording in three steps: a display_status from the Core wins and brings its own texts,
 * then a dispatched item points to the publishing records, then the item's own state decides. A
 * label or reason that the Core leaves out becomes "", so both fields are strings in each branch.
 */
export function batchItemView(item: PublicationBatchItem): BatchItemView {
  if (item.display_status) {
    return { kind: item.display_status, label: item.status_label ?? "", reason: item.status_reason ?? "" };
  }
  if (item.state === "dispatched") {
    return { kind: "review", label: "待核对", reason: "请在发布记录中查看本次结果" };
  }
  // Kinds are coarser than labels: a state other than failed or review_required becomes "waiting"
  // and differs only by its label. Object.hasOwn lets a state outside the table fall back to 待处理
  // instead of undefined.
  return {
    kind: item.state === "failed" ? "failed" : item.state === "review_required" ? "review" : "waiting",
    label: Object.hasOwn(batchItemStateLabels, item.state) ? batchItemStateLabels[item.state] : "待处理",
    reason: item.error || item.phase || "",
  };
}

/**
 * Builds the whole summary from the counts, then spreads batch.summary last, so figures sent by
 * the Core replace the derived ones. Missing counts read as 0. With queued 2, running 1, queueing
 * 1 and execution.running 3, active is 7, running 5 and waiting 2. No count stands for success,
 * which stays 0 unless the summary supplies it.
 */
export function batchSummary(batch: PublicationBatch): PublicationBatchSummary {
  const counts = batch.counts ?? {};
  const execution = batch.execution ?? {};
  const { queued = 0, running = 0, queueing = 0, failed = 0, cancelled = 0, skipped = 0 } = counts;
  return {
    active: queued + running + queueing + (execution.queued ?? 0) + (execution.running ?? 0),
    success: 0,
    failed,
    running: running + queueing + (execution.running ?? 0),
    waiting: queued + (execution.queued ?? 0),
    review: (counts.review_required ?? 0) + (counts.interrupted ?? 0) + (execution.unknown ?? 0),
    stopped: cancelled,
    skipped,
    ...batch.summary,
  };
}

export const handledItems = ({ success, failed, stopped, skipped }: PublicationBatchSummary) =>
  success + failed + stopped + skipped;

/**
 * One failed, interrupted, cancelled or unreviewed item is enough, whatever the batch's own state
 * says.
 */
export function isResumable({ state, counts }: PublicationBatch): boolean {
  const unfinished = [counts?.failed, counts?.interrupted, counts?.review_required, counts?.cancelled];
  return state === "interrupted" || unfinished.some((count) => (count ?? 0) > 0);
}

export const batchCaption = ({ created_at, mode, total }: PublicationBatchEntry) =>
  `${formatDateTime(created_at)} · ${mode === "opportunity" ? "机会商品" : "普通商品"} · ${total ?? "—"} 项`;
