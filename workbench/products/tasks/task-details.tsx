/*
 * Shows one Core task in a dialog: its type, status, model, error, generated text and times. The
 * dialog is open as long as a task is given, so the parent must clear `task` in onClose to close
 * it.
 */
import { Alert, Button, Modal } from "antd";
import type { CoreTask } from "../../../contracts/core/tasks";
import { formatDateTime } from "../../shared/date-time";

export function TaskDetails({ task, onClose }: { task: CoreTask | undefined; onClose: () => void }) {
  // onCancel covers the cross, the mask and Escape. The body is guarded because `task` is already
  // undefined while the dialog closes.
  return (
    <Modal
      open={task !== undefined}
      centered
      destroyOnHidden
      width={720}
      title="任务详情"
      footer={<Button onClick={onClose}>关闭</Button>}
      onCancel={onClose}
    >
      {task && <Details task={task} />}
    </Modal>
  );
}

function Details({ task }: { task: CoreTask }) {
  // A task without output gives neither title nor description, and their rows are left out.
  const { title, description } = task.output_payload ?? {};
  // Missing parts go before the join, so no stray dot is left: without a type, only status and
  // model are joined.
  const facts = [task.task_type, task.status, task.model_name || task.provider_name].filter(Boolean);
  return (
    <div className="task-details">
      <h3>{task.task_name || "生成任务"}</h3>
      <p className="muted-text">{facts.join(" · ")}</p>
      {task.error_message && <Alert type="error" showIcon title="失败原因" description={task.error_message} />}
      <dl>
        {title && <Pair name="生成标题" value={title} />}
        {description && <Pair name="生成描述" value={description} />}
        <Pair name="创建时间" value={formatDateTime(task.created_at)} />
        <Pair name="更新时间" value={formatDateTime(task.updated_at)} />
      </dl>
      <details>
        <summary>任务标识</summary>
        <p>{task.id}</p>
        {task.pack_id && <p>{`采集素材包：${task.pack_id}`}</p>}
      </details>
    </div>
  );
}

/**
 * The fragment keeps dt and dd as direct children of the dl.
 */
function Pair({ name, value }: { name: string; value: string }) {
  return (
    <>
      <dt>{name}</dt>
      <dd>{value}</dd>
    </>
  );
}
