/*
 * Draws one Core task as a card with its status, progress, error and the actions that its status
 * allows. Operations call the Core through the shared act, with the task's id as the key, so
 * messages, the closing of the details and the new reading stay in the hook. Cancelling and
 * deleting ask first, a retry does not.
 */
import { FileTextOutlined, PictureOutlined } from "@ant-design/icons";
import { App, Button } from "antd";
import { isActiveTask, type CoreTask } from "../../../contracts/core/tasks";
import { cancelTask, deleteTask, retryTask } from "../../core-api/tasks";
import { formatDateTime } from "../../shared/date-time";
import { confirmWith } from "../../shared/page/confirm-with";
import { StatusTag } from "../../workflow/status-tag";
import { progressOf } from "./core-task";
import type { LegacyTasksState } from "./use-legacy-tasks";

/**
 * Class, colour and progress caption by the Core's status text. The keys are plain strings, so a
 * status outside this list can be looked up too and falls back to QUEUED.
 */
const LOOKS: Readonly<Record<string, { className: string; color: string; caption: string }>> = {
  运行中: { className: "running", color: "blue", caption: "任务进度" },
  完成: { className: "complete", color: "green", caption: "已完成生成" },
  失败: { className: "failed", color: "red", caption: "生成未完成" },
  取消: { className: "cancelled", color: "default", caption: "任务已取消" },
};
/** 待处理, and any status that is not known here. */
const QUEUED = { className: "queued", color: "default", caption: "任务进度" };

/**
 * Missing texts fall back in steps: the tooltip goes from name to id, the model line from model to
 * provider to 本地任务. `||` also passes over empty strings, which `??` would keep.
 */
export function TaskCard({ task, state }: { task: CoreTask; state: LegacyTasksState }) {
  const look = LOOKS[task.status] ?? QUEUED;
  // Undefined is not 0: the card shows a dash and leaves out aria-valuenow, which marks the bar as
  // indeterminate, while a real 0 shows 0%.
  const progress = progressOf(task);
  return (
    <article className={`task-card ${look.className}`}>
      <header>
        <span className="task-icon" aria-hidden="true">
          {task.task_type?.includes("图片") ? <PictureOutlined /> : <FileTextOutlined />}
        </span>
        <div>
          <small>{task.task_type || "生成任务"}</small>
          <strong title={task.task_name || task.id}>{task.task_name || "未命名任务"}</strong>
        </div>
        <StatusTag color={look.color} text={task.status} />
      </header>
      <div className="task-progress">
        <span>{look.caption}</span>
        <span>{progress === undefined ? "—" : `${progress}%`}</span>
        <div
          role="progressbar"
          aria-label="任务进度"
          aria-valuemin={0}
          aria-valuemax={100}
          {...(progress !== undefined && { "aria-valuenow": progress })}
        >
          <i style={{ width: `${progress ?? 0}%` }} />
        </div>
      </div>
      {task.error_message && (
        <p className="task-warning" title={task.error_message}>
          <b aria-hidden="true">!</b>
          <span>{task.error_message}</span>
        </p>
      )}
      <p className="task-model muted-text">{task.model_name || task.provider_name || "本地任务"}</p>
      <footer>
        <time className="muted-text" title="更新时间" dateTime={task.updated_at}>{formatDateTime(task.updated_at)}</time>
        <TaskActions task={task} state={state} />
      </footer>
    </article>
  );
}

/**
 * Only 失败 offers a retry, 运行中 alone has no delete, and isActiveTask decides about cancelling. 详情
 * ignores `busy`, as it only opens the dialog.
 */
function TaskActions({ task, state }: { task: CoreTask; state: LegacyTasksState }) {
  const { modal } = App.useApp();
  // `busy` covers the whole tab, so an operation on one card also disables these buttons on the
  // others. `busyKey` is compared with the task's id, so only the card concerned shows a spinner.
  const { busy, busyKey, act } = state;
  const { id, status, task_name: subject } = task;

  // Pressing the button only opens the question; the request sits in onOk.
  const confirmCancel = () =>
    confirmWith(modal, {
      title: "取消任务",
      subject,
      content: "会取消这条待处理或运行中的任务，并恢复关联图片槽位状态。",
      okText: "取消任务",
      cancelText: "返回",
      okButtonProps: { danger: true },
      // then() replaces the Core's answer with the sentence that act reports. Without a third
      // argument the same filter and page are read again.
      onOk: () => act(id, () => cancelTask(id).then(() => "任务已取消")),
    });
  const confirmDelete = () =>
    confirmWith(modal, {
      title: "删除任务记录",
      subject,
      content: "只删除本地任务记录，不会删除已生成的图片文件。",
      okText: "删除",
      cancelText: "取消",
      okButtonProps: { danger: true },
      // If this was the only task on the last page, the reading that follows finds the page gone
      // and steps back.
      onOk: () => act(id, () => deleteTask(id).then(() => "任务记录已删除")),
    });

  // A retry passes page 1, unlike cancel and delete, which stay on the current page.
  return (
    <div className="task-actions">
      <Button key="details" size="small" onClick={() => state.setShownTask(task)}>详情</Button>
      {status === "失败" && (
        <Button
          key="retry"
          size="small"
          type="primary"
          loading={busyKey === id}
          disabled={busy}
          onClick={() => act(id, () => retryTask(id).then(() => "任务已重新加入队列"), { page: 1 })}
        >
          重试
        </Button>
      )}
      {isActiveTask(task) && <Button key="cancel" size="small" disabled={busy} onClick={confirmCancel}>取消</Button>}
      {status !== "运行中" && (
        <Button key="delete" size="small" type="text" danger disabled={busy} onClick={confirmDelete}>删除</Button>
      )}
    </div>
  );
}
