/*
 * Draws the image tab from the state that useImageTasks keeps: cards with counts, a toolbar, the
 * batches and a pager. The filter controls pass their changes to `tasks`, which reads again and
 * hands the next answer back to be drawn here. The only state of its own is the id of the batch
 * under review.
 */
import { SearchOutlined } from "@ant-design/icons";
import { Button, Checkbox, Input, Select } from "antd";
import { useState } from "react";
import { ReviewDialog } from "../../ai/ai-redesign-ui";
import { ErrorBox } from "../../shared/page/error-box";
import { EmptyState, LoadingState } from "../../shared/page/state-view";
import { BatchCard } from "./batch-card";
import { BATCH_STATUSES } from "./batch-status";
import { PAGE_SIZE, type ImageTasksState } from "./use-image-tasks";

/**
 * The statuses with a card at the top; pressing one sets the same filter as the select below. `as
 * const` keeps the keys literal, so they can index `answer.counts`.
 */
const COUNTS = [
  ["queued", "排队图片"],
  ["active", "生成中图片"],
  ["review", "待验收图片"],
  ["attention", "需要处理图片"],
] as const;

/**
 * The limits on offer. Until an answer names the current limit, the select shows 3.
 */
const LIMITS = [1, 2, 3, 5].map((limit) => ({ value: limit, label: `${limit} 张` }));

/**
 * `answer` and `error` together choose what is seen: the loading text needs both to be missing,
 * the empty text needs an answer without items. An error after a good reading leaves the earlier
 * batches in view, because the hook keeps `answer`.
 */
export function ImageTasks({ tasks }: { tasks: ImageTasksState }) {
  const { answer, error, filter } = tasks;
  // Holds the id and not the batch, so the dialog stays open when a refresh replaces the list or
  // the batch drops out of it.
  const [reviewedId, setReviewedId] = useState<string>();
  // A total of 0 before the first answer keeps the next button off. With 45 batches it is on for
  // pages 0 and 1 (20 and 40 are below 45) and off on page 2 (60).
  const total = answer?.total ?? 0;
  return (
    <>
      <div className="task-overview">
        {COUNTS.map(([status, caption]) => (
          <button
            key={status}
            type="button"
            className={`task-overview-card is-${status}`}
            aria-pressed={filter.status === status}
            onClick={() => tasks.show({ status })}
          >
            <span>{caption}</span>
            <strong>{answer?.counts[status] ?? "—"}</strong>
          </button>
        ))}
      </div>
      <div className="task-toolbar">
        <Input
          allowClear
          prefix={<SearchOutlined aria-hidden="true" />}
          className="task-search"
          placeholder="搜索商品、模型或供应商"
          value={tasks.typed}
          onChange={(event) => tasks.search(event.target.value)}
        />
        <Select
          aria-label="任务状态"
          className="task-status-select"
          options={BATCH_STATUSES}
          value={filter.status}
          onChange={(status: string) => tasks.show({ status })}
        />
        <Checkbox checked={filter.archived} onChange={(event) => tasks.show({ archived: event.target.checked })}>查看已归档</Checkbox>
        <label className="task-limit">
          <span>Grsai / 旧任务并发</span>
          <Select
            aria-label="Grsai / 旧任务并发"
            disabled={tasks.busy}
            options={LIMITS}
            value={answer?.queue?.limit ?? 3}
            onChange={tasks.setLimit}
          />
        </label>
        <Button onClick={tasks.refresh}>刷新</Button>
      </div>
      <p className="task-note">
        Agnes 新任务使用 AI 图片工作室中的双模式限速和自动并发。同类型额度由所有素材包共享；失败后保留结果，下载恢复不会重新生成。
      </p>
      <ErrorBox message={error} onRetry={tasks.refresh} />
      {!answer && !error && <LoadingState text="正在读取图片任务…" />}
      <div className="batch-list">
        {answer?.items.map((batch) => (
          <BatchCard key={batch.id} batch={batch} tasks={tasks} onReview={() => setReviewedId(batch.id)} />
        ))}
      </div>
      {answer?.items.length === 0 && <EmptyState title="当前没有符合条件的图片任务" />}
      <nav className="task-pager" aria-label="任务分页">
        <Button disabled={filter.page === 0} onClick={() => tasks.show({ page: filter.page - 1 })}>上一页</Button>
        <span>{`共 ${total} 个批次 · 第 ${filter.page + 1} 页`}</span>
        <Button disabled={(filter.page + 1) * PAGE_SIZE >= total} onClick={() => tasks.show({ page: filter.page + 1 })}>下一页</Button>
      </nav>
      {reviewedId && (
        <ReviewDialog
          runId={reviewedId}
          onClose={() => {
            // The review may have changed the batch, so the list is read at once instead of at the
            // loop's next turn.
            setReviewedId(undefined);
            void tasks.refresh();
          }}
        />
      )}
    </>
  );
}
