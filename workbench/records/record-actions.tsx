/*
 * Renders the buttons of a record row, one group for drafts and one for opportunity tasks. Both
 * groups keep clicks from reaching the row, ask the shared actions object whether a given action
 * on a given id is busy, and hand the work to it. Retry appears only in certain states and can
 * still be disabled, with the reason as its tooltip.
 */
import { Button } from "antd";
import { draftDisplayStatus, isDraftRunning } from "../../contracts/core/draft-status";
import { shouldBlockSupplierCodeRetry } from "../publishing/outcome/publish-error-presentation";
import type { DraftRow, OpportunityRow } from "./publication-record-model";
import { keepClick } from "./record-field";
import { hasSensitiveWordFailure, retryBlockReason, type RecordActionsState } from "./use-record-actions";

interface Props<Row> {
  row: Row;
  actions: RecordActionsState;
  onOpen: () => void;
}

/**
 * Retry depends on the draft's display status and cancel on isDraftRunning, two separate tests.
 * Busy state is asked by action name and draft id, so one button can spin without the others; a
 * retry goes by the name "queue" here.
 */
export function DraftActions({ row: { draft }, actions, onOpen, isSelected }: Props<DraftRow> & { isSelected: boolean }) {
  const isRunning = isDraftRunning(draft);
  return (
    <div className="table-actions" onClick={keepClick}>
      <Button size="small" type={isSelected ? "primary" : "default"} onClick={onOpen}>
        发布详情
      </Button>
      {["失败", "已取消"].includes(draftDisplayStatus(draft)) && (
        <Button
          size="small"
          loading={actions.isBusy("queue", draft.id)}
          disabled={shouldBlockSupplierCodeRetry(draft)}
          title={retryBlockReason(draft)}
          onClick={() => void actions.retryDraft(draft)}
        >
          重试
        </Button>
      )}
      {isRunning && (
        <Button size="small" danger loading={actions.isBusy("cancel", draft.id)} onClick={() => actions.cancelDraftTask(draft)}>
          取消
        </Button>
      )}
      <Button size="small" danger loading={actions.isBusy("delete", draft.id)} onClick={() => actions.deleteDraftRecord(draft)}>
        删除
      </Button>
    </div>
  );
}

/**
 * There is no cancel button here, and retry looks at the task's own status. A task that failed
 * over sensitive words gets a retry label saying that the words will be deleted.
 */
export function OpportunityActions({ row: { task }, actions, onOpen }: Props<OpportunityRow>) {
  const isSensitive = hasSensitiveWordFailure(task);
  // An unconfirmed final result bars a retry, but a sensitive word failure lifts that bar: with
  // both present this is false, and only the supplier code check can still disable the button. A
  // missing flag does not bar anything.
  const awaitsConfirmation = task.result_requires_manual_confirmation === true && !isSensitive;
  return (
    <div className="table-actions" onClick={keepClick}>
      <Button size="small" onClick={onOpen}>
        发布详情
      </Button>
      {task.status === "失败" && (
        <Button
          size="small"
          loading={actions.isBusy("retry", task.id)}
          disabled={awaitsConfirmation || shouldBlockSupplierCodeRetry(task)}
          title={retryBlockReason(task) || (awaitsConfirmation ? "最终提交结果待人工确认，禁止自动重试" : "")}
          onClick={() => void actions.retryOpportunityTask(task)}
        >
          {isSensitive ? "删除敏感词并重试" : "重试"}
        </Button>
      )}
      <Button size="small" danger loading={actions.isBusy("delete", task.id)} onClick={() => actions.deleteOpportunityRecord(task)}>
        删除
      </Button>
    </div>
  );
}
