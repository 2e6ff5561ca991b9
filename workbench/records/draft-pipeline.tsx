/*
 * Lays out the report of one publication: summary, failure, outcome, notices, settings and finally
 * the steps. Status, outcome and failure are derived from the draft on each rendering, so nothing
 * here needs to be kept in step. Panels that change the draft call `reload`, and the new report
 * then comes back through the props. A publication confirmed by hand counts as successful here:
 * its failure details are left out and its original steps folded away.
 */
import { ExclamationCircleFilled } from "@ant-design/icons";
import { Alert, Steps, Tag, Tooltip } from "antd";
import { draftDisplayStatus } from "../../contracts/core/draft-status";
import type { PipelineReport, PipelineStep, PublishDraft } from "../../contracts/core/publication";
import type { StoreCredential } from "../../contracts/core/stores";
import { StatusTag } from "../workflow";
import { FullManagedPublishSettings, type EditingState } from "../publishing/full-managed/full-managed-publish-settings";
import { PublicationOutcomePanel } from "../publishing/outcome/publication-outcome-panel";
import { publicationOutcomeOf, pipelineTaskOf } from "../publishing/outcome/publication-state";
import { compactIssueTooltip, getPublishFailureSummary } from "../publishing/outcome/publish-error-presentation";
import { PublishImageProgress } from "../publishing/background/publish-image-progress-ui";
import { MaterialFallbackNotice } from "../publishing/notices/material-fallback-notice";
import { storeDisplayName } from "../publishing/dialog/store-display-name";
import { withoutCode } from "../shared/requests/without-code";
import { PipelineSummary } from "./pipeline-summary";
import { displayStatusColor, normalRecordId } from "./publication-record-model";
import { SupplierCodeConflictDetails } from "./supplier-code-conflict";
import "./record-drawers.css";

interface Props {
  report: PipelineReport;
  storeOf: (storeId: string) => StoreCredential | undefined;
  productTitleOf: (recordId: string) => string | undefined;
  reload: () => Promise<void>;
  /**
   * Carries the settings form's state to the surrounding drawer, which has to know of unsaved
   * edits before it closes or retries.
   */
  onEditing: (state: EditingState) => void;
}

export function DraftPipeline({ report, storeOf, productTitleOf, reload, onEditing }: Props) {
  const { draft } = report;
  // May be undefined for a store that is not known here; the summary then shows the credential id,
  // and the business mode comes from the draft.
  const store = storeOf(draft.store_credential_id);
  const status = draftDisplayStatus(draft);
  const isConfirmedByHand = publicationOutcomeOf(draft).state === "manual_confirmed";
  // The draft can still hold the errors of its run after a confirmation by hand. Showing them
  // would contradict the success tag.
  const failure = isConfirmedByHand ? undefined : getPublishFailureSummary(draft);
  // Built once because it is placed in one of two spots below: folded after a confirmation by
  // hand, otherwise open.
  const steps = <PipelineSteps report={report} />;
  return (
    <div className="record-drawer-body">
      <PipelineSummary
        title={draft.form.title?.trim() || productTitleOf(normalRecordId(draft.id)) || draft.pack_id}
        store={store ? storeDisplayName(store) : draft.store_credential_id}
        publication={draft}
        successful={status === "成功"}
        tags={
          <>
            <StatusTag color={displayStatusColor(status)} text={isConfirmedByHand ? "发布成功（人工确认）" : status} />
            <TaskTag draft={draft} />
          </>
        }
      />
      {failure && <Alert type="error" showIcon title={failure.message} description={withoutCode(failure.description)} />}
      <PublicationOutcomePanel draft={draft} onChanged={() => void reload()} />
      {!isConfirmedByHand && <SupplierCodeConflictDetails value={draft} />}
      <MaterialFallbackNotice audit={draft.form._publish_material_fallback} mapping={draft.form._publish_material_mapping} />
      {isOpenToSettings(draft) && (
        <FullManagedPublishSettings
          draft={draft}
          businessMode={store?.supplier_business_mode || draft.business_mode}
          onSaved={() => void reload()}
          onEditing={onEditing}
        />
      )}
      <p className="automatic-color-publish-notice">
        多 SKC 保持一件商品；尺寸冲突只暂停当前商品。旧版自动分组已停用，历史子包和发布回执保留供核对。
      </p>
      {isConfirmedByHand ? (
        <details className="record-original-steps">
          <summary>原始执行步骤（保留记录）</summary>
          {steps}
        </details>
      ) : (
        steps
      )}
    </div>
  );
}

/**
 * Statuses not listed here turn orange in `TaskTag`, as "待处理" does.
 */
const TASK_COLORS: Readonly<Partial<Record<string, string>>> = { 已完成: "green", 失败: "red", 取消: "red", 运行中: "blue" };

/** Only while the run itself has something to add to the status beside it. */
function TaskTag({ draft }: { draft: PublishDraft }) {
  const { status } = pipelineTaskOf(draft);
  // Silent without a task, after a completed one, and once an outcome is recorded, because the
  // status tag then says enough. A running task gives a blue "任务 运行中".
  if (!status || status === "完成" || draft.form._publication_outcome) return null;
  return <StatusTag color={TASK_COLORS[status] ?? "orange"} text={`任务 ${status}`} />;
}

/**
 * Decides whether the publish settings may still be edited: not once anything points to a
 * publication, and not while a task waits or runs, when a change could miss the run.
 */
function isOpenToSettings(draft: PublishDraft): boolean {
  // Any one sign is enough, so a draft that was submitted but later failed stays closed to edits.
  const isPublished = draft.remote_spu_name || draft.submitted_at || draftDisplayStatus(draft) === "成功";
  const isUnderWay = ["运行中", "待处理", "排队中"].includes(pipelineTaskOf(draft).status ?? "");
  // Only an explicit false forbids it; an outcome that says nothing about retrying leaves the
  // settings open.
  return !isPublished && !isUnderWay && publicationOutcomeOf(draft).can_retry !== false;
}

/**
 * Maps a step's status to its tag colour and to the state the Steps component understands. Two
 * statuses share the error look: "需补齐" is marked like "失败", since both need someone to act.
 */
const STEP_LOOKS: Readonly<Partial<Record<string, { color: string; state: "finish" | "error" | "process" | "wait" }>>> = {
  完成: { color: "green", state: "finish" },
  失败: { color: "red", state: "error" },
  需补齐: { color: "red", state: "error" },
  运行中: { color: "blue", state: "process" },
  已跳过: { color: "default", state: "wait" },
};
/**
 * The look of any status missing from the table above, so an unfamiliar one appears as waiting and
 * does not break the list.
 */
const WAITING = { color: "orange", state: "wait" } as const;

/**
 * `findIndex` gives -1 when the current step is not in the list, and `Math.max` turns that into 0,
 * the first step. Each item also sets its own status, so its look follows the report and not its
 * position relative to the current step.
 */
function PipelineSteps({ report: { draft, steps, current_step: currentStep } }: { report: PipelineReport }) {
  return (
    <Steps
      orientation="vertical"
      size="small"
      current={Math.max(0, steps.findIndex(({ key }) => key === currentStep))}
      items={steps.map((step) => {
        const { color, state } = STEP_LOOKS[step.status] ?? WAITING;
        return {
          key: step.key,
          status: state,
          title: (
            <span className="shein-vertical-step-title">
              <strong>{step.title}</strong>
              <StepIssues step={step} />
              <Tag color={color}>{step.status}</Tag>
            </span>
          ),
          content: (
            <div className="shein-vertical-step-body">
              {step.description}
              {step.key === "upload_images" && <PublishImageProgress draft={draft} step={step} />}
            </div>
          ),
        };
      })}
    />
  );
}

function StepIssues({ step: { issues, status } }: { step: PipelineStep }) {
  // One text serves as tooltip and as accessible label; the icon can take focus, so the issues are
  // within reach of the keyboard too.
  const tooltip = compactIssueTooltip(issues);
  // Issues on a step that is neither failed nor incomplete raise no icon, so a finished step does
  // not look faulty.
  if (!tooltip || !["需补齐", "失败"].includes(status)) return null;
  return (
    <Tooltip title={tooltip}>
      <ExclamationCircleFilled className="shein-step-issue-icon" tabIndex={0} aria-label={tooltip} />
    </Tooltip>
  );
}
