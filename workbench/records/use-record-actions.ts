/*
 * Offers the actions on publication records: retrying, cancelling and deleting, for one record or
 * for all that are ticked. Single actions run through one wrapper that marks the record as busy,
 * logs an error and hands it to the action's own message. Cancelling and deleting ask for
 * confirmation first. After a success the list is loaded again, and the drawer is told where its
 * draft is concerned. A deletion whose outcome is unknown is treated as if the record might be
 * gone.
 */
import { App } from "antd";
import { useState } from "react";
import { isDraftRunning } from "../../contracts/core/draft-status";
import type { OpportunityPublishTask, PublishDraft } from "../../contracts/core/publication";
import { isOutcomeUnknown } from "../core-api/client";
import {
  cancelPublishDraftPipeline,
  deleteOpportunityPublishTask,
  deletePublishDraft,
  queuePublishDraftPipeline,
  retryOpportunityPublishTask,
} from "../core-api/publication";
import { getSupplierCodeConflict, shouldBlockSupplierCodeRetry } from "../publishing/outcome/publish-error-presentation";
import { confirmWith } from "../shared/page/confirm-with";
import { errorMessageOr, failureText, OUTCOME_UNKNOWN } from "../shared/requests/error-message";
import { someNames } from "../shared/some-names";
import { normalRecordId, opportunityRecordId, recordOfKey } from "./publication-record-model";
import type { DraftDrawerState } from "./use-draft-drawer";
import type { RecordList } from "./use-record-list";

interface Collaborators {
  list: RecordList;
  drawer: DraftDrawerState;
  /** A task that is gone can no longer be shown. */
  onTaskDeleted: (taskId: string) => void;
}

/**
 * The first half of a busy mark: "delete:7" says that record 7 is being deleted.
 */
type Action = "queue" | "cancel" | "delete" | "retry";

const REMOTE_MAY_CONTINUE = "不会撤回或删除 SHEIN 远端商品。若任务正在执行，已发出的远端请求可能仍会继续。";

/**
 * The colon is required, in either width and with spaces before it: "敏感词 ：促销" matches, a mere
 * mention of "敏感词" does not.
 */
export const hasSensitiveWordFailure = ({ error_message: error }: OpportunityPublishTask) => /敏感词\s*[:：]/.test(error);

/** Why a publication may not be sent again; empty for most. */
export function retryBlockReason(publication: PublishDraft | OpportunityPublishTask): string {
  const conflict = getSupplierCodeConflict(publication);
  return conflict ? conflict.description || conflict.message : "";
}

/** What a seller can do with the records; each action marks its record as busy until it ends. */
export function useRecordActions({ list, drawer, onTaskDeleted }: Collaborators) {
  const { message, modal } = App.useApp();
  // Holds one mark per action and record, so several records, or two actions on one, can be busy
  // at once.
  const [busy, setBusy] = useState<ReadonlySet<string>>(new Set());
  const [deletingTicked, setDeletingTicked] = useState(false);
  const { loadRecords, setTickedKeys } = list;

  const isBusy = (action: Action, id: string) => busy.has(`${action}:${id}`);
  // Resolves after a failure too, because the error ends in onFailure; what must happen only on
  // success belongs inside work.
  async function marked(action: Action, id: string, work: () => Promise<void>, onFailure: (error: unknown) => void) {
    const mark = `${action}:${id}`;
    // Works on the latest marks and returns a new set: actions that overlap keep each other's
    // marks, and React sees a change.
    setBusy((marks) => new Set(marks).add(mark));
    try {
      await work();
    } catch (error) {
      console.error(`The publication record's action failed: ${action}`, error);
      onFailure(error);
    } finally {
      setBusy((marks) => new Set([...marks].filter((other) => other !== mark)));
    }
  }

  // The question is spread last, so it can replace the red confirm button.
  const confirm = (question: Parameters<typeof confirmWith>[1]) =>
    confirmWith(modal, { okButtonProps: { danger: true }, ...question });

  // Names a record for a question. The listed title goes before the given one, and missing parts
  // are left out: "Cup" in "Shop A" gives "Cup · Shop A", without a store just "Cup".
  const subjectOf = (recordId: string, title = "") => {
    const record = list.records.find(({ id }) => id === recordId);
    return [record?.product_title || title, record?.store_name].filter(Boolean).join(" · ");
  };

  /** Without an answer the record may be gone as well, so its tick and its drawer go either way. */
  async function removeRecord(deletion: Promise<void>, key: string, leave: () => void): Promise<void> {
    try {
      await deletion;
      message.success("发布商品记录已删除");
    } catch (error) {
      // A definite refusal goes on to the wrapper, so the tick and the drawer stay as they are.
      if (!isOutcomeUnknown(error)) throw error;
      message.error(OUTCOME_UNKNOWN);
    }
    // Filters the latest ticks, so those set while the deletion was running are kept.
    setTickedKeys((keys) => keys.filter((other) => other !== key));
    leave();
    await loadRecords();
  }

  async function retryDraft(draft: PublishDraft) {
    // Both checks come before the wrapper, so a refused retry sends nothing and marks nothing as
    // busy.
    if (shouldBlockSupplierCodeRetry(draft)) return void message.warning(retryBlockReason(draft));
    if (isDraftRunning(draft)) return void message.info("当前发布任务仍在运行，请完成后再操作");
    await marked(
      "queue",
      draft.id,
      async () => {
        drawer.select(draft.id);
        const order = { auto_fill: true, upload_images: true, submit: true, confirm_live_submit: true };
        // An answer without a draft gives the drawer undefined, which clears its pipeline instead
        // of storing an incomplete one.
        const { pipeline, message: told } = await queuePublishDraftPipeline(draft.id, order);
        // It is queued, whatever the answer lacks.
        drawer.showPipeline(pipeline?.draft && pipeline);
        message.success(told || "发布任务已加入队列");
        await loadRecords();
      },
      (error) => message.error(errorMessageOr(error, "发布重试入队失败")),
    );
  }

  const cancelDraftTask = (draft: PublishDraft) =>
    confirm({
      title: "取消发布任务",
      subject: subjectOf(normalRecordId(draft.id), draft.form.title),
      content: "将停止尚未执行的后续发布步骤。如果 publishOrEdit 请求已经发送到 SHEIN，远端提交结果无法撤回。",
      okText: "确认取消",
      cancelText: "返回",
      onOk: () =>
        marked(
          "cancel",
          draft.id,
          async () => {
            await cancelPublishDraftPipeline(draft.id);
            message.success("发布任务已取消");
            await loadRecords();
            // Only a drawer that has this draft needs the new state; silent leaves out the loading
            // sign and the error message.
            if (drawer.draft?.id === draft.id) await drawer.loadPipeline(draft.id, { silent: true });
          },
          (error) => message.error(errorMessageOr(error, "发布任务取消失败")),
        ),
    });

  const deleteDraftRecord = (draft: PublishDraft) =>
    confirm({
      title: "删除发布商品记录",
      subject: subjectOf(normalRecordId(draft.id), draft.form.title),
      content: `只删除本地 SHEIN 发布商品记录，${REMOTE_MAY_CONTINUE}`,
      okText: "删除",
      cancelText: "取消",
      // The promise is returned, so whoever calls onOk can wait for the deletion to end.
      onOk: () =>
        marked(
          "delete",
          draft.id,
          () => removeRecord(deletePublishDraft(draft.id), normalRecordId(draft.id), drawer.close),
          (error) => message.error(failureText("发布商品记录删除失败", error)),
        ),
    });

  async function retryOpportunityTask(task: OpportunityPublishTask) {
    if (shouldBlockSupplierCodeRetry(task)) return void message.warning(retryBlockReason(task));
    // Decided once before sending, so that the request, the success text and the failure text all
    // speak of the same case.
    const isSensitive = hasSensitiveWordFailure(task);
    await marked(
      "retry",
      task.id,
      async () => {
        await retryOpportunityPublishTask(task.id, isSensitive);
        message.success(isSensitive ? "敏感词已加入词库并删除，任务已重新加入队列" : "机会商品发布任务已重新加入队列");
        await loadRecords();
      },
      (error) => message.error(errorMessageOr(error, isSensitive ? "敏感词删除并重试失败" : "机会商品发布任务重试失败")),
    );
  }

  const deleteOpportunityRecord = (task: OpportunityPublishTask) =>
    confirm({
      title: "删除发布商品记录",
      subject: subjectOf(opportunityRecordId(task.id), task.product_title),
      content: `只删除本地机会商品发布商品记录，${REMOTE_MAY_CONTINUE}`,
      okText: "删除",
      cancelText: "取消",
      // The draft drawer is not involved here; leaving a task is up to the caller through
      // onTaskDeleted.
      onOk: () =>
        marked(
          "delete",
          task.id,
          () => removeRecord(deleteOpportunityPublishTask(task.id), opportunityRecordId(task.id), () => onTaskDeleted(task.id)),
          (error) => message.error(errorMessageOr(error, "发布商品记录删除失败")),
        ),
    });

  function deleteSelectedRecords() {
    // Also those that new records have moved to the next page since.
    const ticked = list.tickedKeys;
    // Stops before the question, so an empty selection never asks for confirmation.
    if (!ticked.length) return void message.warning("请先选择要删除的发布商品记录");
    confirm({
      title: `批量删除 ${ticked.length} 条发布商品记录`,
      subject: someNames(ticked.map((key) => subjectOf(key, "已移到后面一页的记录"))),
      content: "只删除本地记录，不会撤回或删除 SHEIN 远端商品。正在执行的远端请求可能仍会继续。",
      okText: "确认删除",
      cancelText: "取消",
      onOk: async () => {
        setDeletingTicked(true);
        // The deletions start together, and one that fails does not keep the others from being
        // counted.
        const outcomes = await Promise.allSettled(
          ticked.map((key) => {
            // The ticks mix both kinds of records; the key tells which kind it is and so which
            // deletion applies.
            const { mode, id } = recordOfKey(key);
            return mode === "opportunity" ? deleteOpportunityPublishTask(id) : deletePublishDraft(id);
          }),
        );
        const failures = outcomes.flatMap((outcome) => (outcome.status === "rejected" ? [outcome.reason as unknown] : []));
        // Failures without a known outcome are counted apart from refusals. With 5 ticked, 1
        // refused and 1 unanswered, the message says 3 succeeded, 1 failed and 1 is to be checked
        // in the list.
        const open = failures.filter(isOutcomeUnknown).length;
        const refused = failures.length - open;
        // A count of 0 is falsy and drops out of the message below, so it names only what
        // occurred.
        const parts = [`成功 ${ticked.length - failures.length} 条`, refused && `失败 ${refused} 条`, open && `${open} 条没有收到处理结果，请核对列表`];
        // Clears the refused ones too; to try them again they have to be ticked anew.
        setTickedKeys([]);
        if (failures.length) message.warning(`批量删除完成：${parts.filter(Boolean).join("，")}`);
        else message.success(`已删除 ${ticked.length} 条发布商品记录`);
        await loadRecords();
        // Comes after the reload, so the busy state lasts until the list is up to date.
        setDeletingTicked(false);
      },
    });
  }

  return {
    isBusy, deletingTicked,
    retryDraft, cancelDraftTask, deleteDraftRecord, retryOpportunityTask, deleteOpportunityRecord, deleteSelectedRecords,
  };
}

export type RecordActionsState = ReturnType<typeof useRecordActions>;
