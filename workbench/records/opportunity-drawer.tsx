import { Alert, Button, Steps, Tag } from "antd";
import type { OpportunityPublishTask } from "../../contracts/core/publication";
import type { StoreCredential } from "../../contracts/core/stores";
import { PublishSizeSummary } from "../packs/sizes/publish-size-summary";
import { StatusTag } from "../workflow";
import {
  getCategoryFailureSummary,
  getPublishFailureSummary,
  getSupplierCodeConflict,
} from "../publishing/outcome/publish-error-presentation";
import { LEAVE_FOCUS } from "../shared/page/dialog-keys";
import { DetailDrawer } from "../shared/page/detail-drawer";
import { withoutCode } from "../shared/requests/without-code";
import { opportunityTaskSteps, type OpportunityStep } from "./opportunity-task-steps";
import { PipelineSummary } from "./pipeline-summary";
import { displayStatusColor, opportunityDisplayStatus, opportunityRecordId } from "./publication-record-model";
import { SupplierCodeConflictDetails } from "./supplier-code-conflict";
import "./record-drawers.css";

interface Props {
  task: OpportunityPublishTask | undefined;
  loading: boolean;
  storeOf: (storeId: string) => StoreCredential | undefined;
  productTitleOf: (recordId: string) => string | undefined;
  onRefresh: () => void;
  onClose: () => void;
}

export function OpportunityDrawer({ task, loading, onRefresh, onClose, ...lookups }: Props) {
  return (
    <DetailDrawer
      open={task !== undefined}
      onClose={onClose}
      size={780}
      // The snapshot dialogs stand outside the drawer and need the focus.
      focusable={{ ...LEAVE_FOCUS, trap: false }}
      title="发布详情 · 机会商品发布"
      extra={
        <Button size="small" loading={loading} onClick={onRefresh}>
          刷新
        </Button>
      }
    >
      {task && <OpportunityTask task={task} {...lookups} />}
    </DetailDrawer>
  );
}

function OpportunityTask({ task, storeOf, productTitleOf }: Pick<Props, "storeOf" | "productTitleOf"> & { task: OpportunityPublishTask }) {
  const status = opportunityDisplayStatus(task);
  const needsAttention = getSupplierCodeConflict(task) ?? getCategoryFailureSummary(task);
  const failure = needsAttention && getPublishFailureSummary(task);
  const steps = opportunityTaskSteps(task);
  const current = steps.findIndex(({ state }) => state === "running" || state === "failed");
  return (
    <div className="record-drawer-body">
      <PipelineSummary
        title={task.product_title || productTitleOf(opportunityRecordId(task.id)) || task.pack_id}
        store={task.store_name || storeOf(task.store_credential_id)?.store_name || task.store_credential_id}
        publication={task}
        successful={status === "成功"}
        tags={
          <>
            <Tag color="purple">机会商品发布</Tag>
            <StatusTag color={displayStatusColor(status)} text={status} />
          </>
        }
      />
      {failure && <Alert type="error" showIcon title={failure.message} description={withoutCode(failure.description)} />}
      <SupplierCodeConflictDetails value={task} />
      <Steps
        orientation="vertical"
        size="small"
        current={current < 0 ? steps.length : current}
        items={steps.map((step) => stepItem(step, withoutCode(task.error_message)))}
      />
      <PublishSizeSummary taskId={task.id} />
      {task.remote_spu_name && <Alert type="success" showIcon title={`远端 SPU：${task.remote_spu_name}`} />}
    </div>
  );
}

const STEP_LOOKS = {
  done: { text: "完成", color: "green", status: "finish" },
  failed: { text: "失败", color: "red", status: "error" },
  running: { text: "进行中", color: "blue", status: "process" },
  waiting: { text: "待执行", color: "orange", status: "wait" },
} as const;

function stepItem({ title, description, state }: OpportunityStep, error: string) {
  const { text, color, status } = STEP_LOOKS[state];
  return {
    key: title,
    status,
    title: (
      <span className="shein-vertical-step-title">
        <strong>{title}</strong>
        <Tag color={color}>{text}</Tag>
      </span>
    ),
    content: (
      <div className="shein-vertical-step-body">
        {description}
        {state === "failed" && error && <Alert type="error" title={error} />}
      </div>
    ),
  };
}
