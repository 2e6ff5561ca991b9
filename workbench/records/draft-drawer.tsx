/*
 * Shows one publication draft in a drawer, with its pipeline as the body and its actions in the
 * header. The drawer state supplies both the selected `draft` and the `pipeline` last read, and
 * these can belong to different drafts while a reading is under way; the body and most actions are
 * blocked for that time. Unsaved settings inside the pipeline are reported upwards, where they
 * guard both closing and retrying. The field editor and the payload view open on top, each holding
 * the draft it was opened with.
 */
import { DownOutlined } from "@ant-design/icons";
import { Button, Dropdown, Spin } from "antd";
import { useState } from "react";
import { draftDisplayStatus, isDraftRunning } from "../../contracts/core/draft-status";
import type { PublishDraft } from "../../contracts/core/publication";
import type { StoreCredential } from "../../contracts/core/stores";
import { SplitUnsupportedVariantsButton } from "../packs/split-variants-button";
import { shouldBlockSupplierCodeRetry } from "../publishing/outcome/publish-error-presentation";
import { NOT_EDITING } from "../publishing/full-managed/full-managed-publish-settings";
import { storeBusinessModeLabel } from "../shared/business-mode";
import { DetailDrawer } from "../shared/page/detail-drawer";
import { EmptyState, ErrorState, LoadingState } from "../shared/page/state-view";
import { useCloseGuard } from "../shared/page/use-close-guard";
import { DraftPipeline } from "./draft-pipeline";
import { FieldEditor } from "./fields/field-editor";
import { PayloadView } from "./fields/payload-view";
import { retryBlockReason, type RecordActionsState } from "./use-record-actions";
import type { DraftDrawerState } from "./use-draft-drawer";

interface Props {
  drawer: DraftDrawerState;
  actions: RecordActionsState;
  storeOf: (storeId: string) => StoreCredential | undefined;
  productTitleOf: (recordId: string) => string | undefined;
  loadRecords: () => Promise<void>;
}

/** The way of one normal publication to SHEIN, followed live. */
export function DraftDrawer({ drawer, actions, storeOf, productTitleOf, loadRecords }: Props) {
  const { draft, pipeline } = drawer;
  // With draft B selected and the pipeline of A still on screen this is true: the body spins and
  // is inert, so nothing can be changed on A by mistake. Without a pipeline it is false, and
  // `NoPipeline` fills the body.
  const showsAnother = showsAnotherDraft(drawer);
  // Kept here because the settings form lives deep inside the body, while the drawer and the retry
  // button need to know about its edits. `DraftPipeline` passes each state up through `onEditing`.
  const [settings, setSettings] = useState(NOT_EDITING);
  const guard = { busy: settings.busy, hasChanges: () => settings.unsaved };
  // A retry publishes what has been saved, and takes the settings off the screen.
  const retry = useCloseGuard(guard, actions.retryDraft, "重试");
  // Undefined means closed, for the editor as for the payload view. Both take the draft from the
  // pipeline report, not the selected one, and keep it even if the drawer reads anew.
  const [edited, setEdited] = useState<PublishDraft>();
  const [inspected, setInspected] = useState<PublishDraft>();
  // Refreshes the list before the pipeline, so the steps are read after the records they belong
  // to. With no draft selected, the list is all there is to refresh.
  const reload = async () => {
    await loadRecords();
    if (draft) await drawer.loadPipeline(draft.id);
  };
  return (
    <>
      <DetailDrawer
        open={drawer.isOpen}
        onClose={drawer.close}
        {...guard}
        size={780}
        title={`发布详情 · ${draft ? storeBusinessModeLabel(draft, storeOf(draft.store_credential_id)) : "未知"}`}
        extra={
          draft && (
            <DraftDrawerActions
              drawer={drawer}
              draft={draft}
              actions={actions}
              reload={reload}
              onRetry={retry}
              onEdit={() => setEdited(pipeline?.draft)}
              onInspect={() => setInspected(pipeline?.draft)}
            />
          )
        }
      >
        {pipeline ? (
          <Spin spinning={showsAnother}>
            <div inert={showsAnother}>
              <DraftPipeline report={pipeline} storeOf={storeOf} productTitleOf={productTitleOf} reload={reload} onEditing={setSettings} />
            </div>
          </Spin>
        ) : (
          <NoPipeline drawer={drawer} />
        )}
      </DetailDrawer>
      {edited && (
        <FieldEditor
          draft={edited}
          onClose={() => setEdited(undefined)}
          onSaved={(saved) => {
            // A successful save swaps the editor for the payload view, which shows the saved draft
            // at once from the answer. The list is refreshed in the background without holding
            // that up.
            setEdited(undefined);
            setInspected(saved);
            void loadRecords();
          }}
        />
      )}
      <PayloadView draft={inspected} storeOf={storeOf} onClose={() => setInspected(undefined)} />
    </>
  );
}

/** Until the draft's own pipeline has arrived the body may still show the one before. */
const showsAnotherDraft = ({ pipeline, draft }: DraftDrawerState) => pipeline !== undefined && pipeline.draft.id !== draft?.id;

/**
 * The order of the checks matters: a reading under way hides an earlier failure, and a failure
 * needs a draft, since the retry reads by its id. What remains is the prompt to select a record.
 */
function NoPipeline({ drawer: { draft, loading, failure, loadPipeline } }: Pick<Props, "drawer">) {
  if (loading) return <LoadingState />;
  if (draft && failure) return <ErrorState message={failure} onRetry={() => void loadPipeline(draft.id)} />;
  return <EmptyState title="选择一条发布商品记录后查看流水线" />;
}

interface ActionProps {
  drawer: DraftDrawerState;
  draft: PublishDraft;
  actions: RecordActionsState;
  reload: () => Promise<void>;
  /**
   * Goes through the close guard, so edits not yet saved are noticed before the retry starts.
   */
  onRetry: (draft: PublishDraft) => void;
  onEdit: () => void;
  onInspect: () => void;
}

/**
 * Offers actions according to the draft's state: retrying for failed or cancelled drafts,
 * cancelling only while it runs. Retrying, editing and inspecting need a pipeline of this very
 * draft. Refreshing stays possible without one, as the way out of a failed reading, and so does
 * deleting once loading has ended.
 */
function DraftDrawerActions({ drawer, draft, actions, reload, onRetry, onEdit, onInspect }: ActionProps) {
  const showsAnother = showsAnotherDraft(drawer);
  return (
    <div className="table-actions">
      <Button size="small" loading={drawer.loading} onClick={() => void drawer.loadPipeline(draft.id)}>
        刷新
      </Button>
      <SplitUnsupportedVariantsButton draft={draft} onCreated={() => void reload()} />
      {["失败", "已取消"].includes(draftDisplayStatus(draft)) && (
        <Button
          size="small"
          type="primary"
          danger
          loading={actions.isBusy("queue", draft.id)}
          // Beside a failed reading "重试" would be taken for another try to read.
          disabled={!drawer.pipeline || showsAnother || shouldBlockSupplierCodeRetry(draft)}
          title={retryBlockReason(draft)}
          onClick={() => onRetry(draft)}
        >
          重试
        </Button>
      )}
      {isDraftRunning(draft) && (
        <Button
          size="small"
          danger
          disabled={showsAnother}
          loading={actions.isBusy("cancel", draft.id)}
          onClick={() => actions.cancelDraftTask(draft)}
        >
          取消任务
        </Button>
      )}
      <Dropdown
        trigger={["click"]}
        disabled={drawer.loading || showsAnother}
        menu={{
          items: [
            { key: "payload", label: "查看 Payload", disabled: !drawer.pipeline, onClick: onInspect },
            { key: "fields", label: "编辑发布字段", disabled: !drawer.pipeline, onClick: onEdit },
            { type: "divider" },
            { key: "delete", label: "删除记录", danger: true, onClick: () => actions.deleteDraftRecord(draft) },
          ],
        }}
      >
        <Button size="small" icon={<DownOutlined />} iconPlacement="end">
          更多
        </Button>
      </Dropdown>
    </div>
  );
}
