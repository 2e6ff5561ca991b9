import { App } from "antd";
import { useState } from "react";
import { isDraftRunning } from "../../contracts/core/draft-status";
import type { OpportunityPublishTask, PublishDraft } from "../../contracts/core/publication";
import {
  cancelPublishDraftPipeline,
  deleteOpportunityPublishTask,
  deletePublishDraft,
  queuePublishDraftPipeline,
  retryOpportunityPublishTask,
} from "../core-api/publication";
import { getSupplierCodeConflict, shouldBlockSupplierCodeRetry } from "../publishing/outcome/publish-error-presentation";
import { errorMessageOr } from "../shared/error-message";
import { confirmWith } from "../shared/page/confirm-with";
import { normalRecordId, opportunityRecordId, recordOfKey } from "./publication-record-model";
import type { DraftDrawerState } from "./use-draft-drawer";
import type { RecordList } from "./use-record-list";

interface Collaborators {
  list: RecordList;
  drawer: DraftDrawerState;
  /** A task that is gone can no longer be shown. */
  onTaskDeleted: (taskId: string) => void;
}

type Action = "queue" | "cancel" | "delete" | "retry";

const REMOTE_MAY_CONTINUE = "不会撤回或删除 SHEIN 远端商品。若任务正在执行，已发出的远端请求可能仍会继续。";

export const hasSensitiveWordFailure = ({ error_message: error }: OpportunityPublishTask) => /敏感词\s*[:：]/.test(error);

/** Why a publication may not be sent again; empty for most. */
export function retryBlockReason(publication: PublishDraft | OpportunityPublishTask): string {
  const conflict = getSupplierCodeConflict(publication);
  return conflict ? conflict.description || conflict.message : "";
}

/** What a seller can do with the records; each action marks its record as busy until it ends. */
export function useRecordActions({ list, drawer, onTaskDeleted }: Collaborators) {
  const { message, modal } = App.useApp();
  const [busy, setBusy] = useState<ReadonlySet<string>>(new Set());
  const [deletingTicked, setDeletingTicked] = useState(false);
  const { loadRecords, setTickedKeys } = list;

  const isBusy = (action: Action, id: string) => busy.has(`${action}:${id}`);
  async function marked(action: Action, id: string, work: () => Promise<void>, onFailure: (error: unknown) => void) {
    const mark = `${action}:${id}`;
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

  const confirm = (title: string, content: string, okText: string, cancelText: string, onOk: () => Promise<void>) =>
    confirmWith(modal, { title, content, okText, cancelText, okButtonProps: { danger: true }, onOk });

  const untick = (key: string) => setTickedKeys((keys) => keys.filter((other) => other !== key));

  async function retryDraft(draft: PublishDraft) {
    if (shouldBlockSupplierCodeRetry(draft)) return void message.warning(retryBlockReason(draft));
    if (isDraftRunning(draft)) return void message.info("当前发布任务仍在运行，请完成后再操作");
    await marked(
      "queue",
      draft.id,
      async () => {
        drawer.select(draft.id);
        const order = { auto_fill: true, upload_images: true, submit: true, confirm_live_submit: true };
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
    confirm(
      "取消发布任务",
      "将停止尚未执行的后续发布步骤。如果 publishOrEdit 请求已经发送到 SHEIN，远端提交结果无法撤回。",
      "确认取消",
      "返回",
      () =>
        marked(
          "cancel",
          draft.id,
          async () => {
            await cancelPublishDraftPipeline(draft.id);
            message.success("发布任务已取消");
            await loadRecords();
            if (drawer.draft?.id === draft.id) await drawer.loadPipeline(draft.id, { silent: true });
          },
          (error) => message.error(errorMessageOr(error, "发布任务取消失败")),
        ),
    );

  const deleteDraftRecord = (draft: PublishDraft) =>
    confirm("删除发布商品记录", `只删除本地 SHEIN 发布商品记录，${REMOTE_MAY_CONTINUE}`, "删除", "取消", () =>
      marked(
        "delete",
        draft.id,
        async () => {
          await deletePublishDraft(draft.id);
          message.success("发布商品记录已删除");
          untick(normalRecordId(draft.id));
          drawer.close();
          await loadRecords();
        },
        () => message.error("发布商品记录删除失败"),
      ),
    );

  async function retryOpportunityTask(task: OpportunityPublishTask) {
    if (shouldBlockSupplierCodeRetry(task)) return void message.warning(retryBlockReason(task));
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
    confirm("删除发布商品记录", `只删除本地机会商品发布商品记录，${REMOTE_MAY_CONTINUE}`, "删除", "取消", () =>
      marked(
        "delete",
        task.id,
        async () => {
          await deleteOpportunityPublishTask(task.id);
          message.success("发布商品记录已删除");
          untick(opportunityRecordId(task.id));
          onTaskDeleted(task.id);
          await loadRecords();
        },
        (error) => message.error(errorMessageOr(error, "发布商品记录删除失败")),
      ),
    );

  function deleteSelectedRecords() {
    // Also those that new records have moved to the next page since.
    const ticked = list.tickedKeys;
    if (!ticked.length) return void message.warning("请先选择要删除的发布商品记录");
    confirm(
      `批量删除 ${ticked.length} 条发布商品记录`,
      "只删除本地记录，不会撤回或删除 SHEIN 远端商品。正在执行的远端请求可能仍会继续。",
      "确认删除",
      "取消",
      async () => {
        setDeletingTicked(true);
        const outcomes = await Promise.allSettled(
          ticked.map((key) => {
            const { mode, id } = recordOfKey(key);
            return mode === "opportunity" ? deleteOpportunityPublishTask(id) : deletePublishDraft(id);
          }),
        );
        const failed = outcomes.filter(({ status }) => status === "rejected").length;
        setTickedKeys([]);
        if (failed) message.warning(`批量删除完成：成功 ${ticked.length - failed} 条，失败 ${failed} 条`);
        else message.success(`已删除 ${ticked.length} 条发布商品记录`);
        await loadRecords();
        setDeletingTicked(false);
      },
    );
  }

  return {
    isBusy, deletingTicked,
    retryDraft, cancelDraftTask, deleteDraftRecord, retryOpportunityTask, deleteOpportunityRecord, deleteSelectedRecords,
  };
}

export type RecordActionsState = ReturnType<typeof useRecordActions>;
