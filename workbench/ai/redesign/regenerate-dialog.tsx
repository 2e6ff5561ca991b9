/*
 * Runs the dialog that generates one image again. It joins two reads, the image's own instruction
 * through the editor and its source picture through findRedesignTargets, and allows the start only
 * when both are there. Starting keeps the draft first, since the order must carry the revision
 * that results, then sends the order and reports the new run to the parent and to the other
 * readers.
 */
import { App, Button } from "antd";
import { useState } from "react";
import type { RedesignItem, RedesignScope } from "../../../contracts/core/redesign";
import { findRedesignTargets, getImageConnection, imageInstruction, regenerateImage } from "../../core-api/redesign";
import { ErrorBox } from "../../shared/page/error-box";
import { LockedModal } from "../../shared/page/locked-modal";
import { sendOnce } from "../../shared/requests/send-once";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { ProviderBadge, ReferenceUnderstandingStatus } from "./connection-status";
import { isInstructionComplete } from "./instruction-rules";
import { ModeFields } from "./mode-fields";
import { Picture, Zoom, type ShownPicture } from "./picture";
import { notify } from "./redesign-signals";
import { SourceSelect } from "./source-select";
import { useCloseKeepingDraft } from "./use-close-keeping-draft";
import { errorText, useData } from "./use-data";
import { useInstructionEditor } from "./use-instruction-editor";

interface Props {
  item: RedesignItem;
  onClose: () => void;
  onStarted: (runId: string) => void;
}

/** Generates one image again, with an instruction of its own. */
export function RegenerateDialog({ item, onClose, onStarted }: Props) {
  const { message } = App.useApp();
  const editor = useInstructionEditor(imageInstruction(item.pack_id, item.image_id));
  // An empty selected source falls back to the item's own source asset, hence the || operator.
  const [sourceId, setSourceId] = useState(item.selected_source_asset_id || item.source_asset_id);
  const [error, setError] = useState("");
  const [zoomed, setZoomed] = useState<ShownPicture>();
  const { busy, run } = useGuardedOperation();
  const { closing, close } = useCloseKeepingDraft({ editor, busy, run, setError }, onClose);

  // Narrowed to the one image. The chosen source goes in as an override, so the target that comes
  // back describes that source.
  const scope: RedesignScope = {
    entry: "single",
    pack_ids: [item.pack_id],
    product_ids: [],
    image_ids: [item.image_id],
    include_heat: true,
    source_overrides: sourceId ? { [item.image_id]: sourceId } : {},
  };
  // The scope is a new object on each render, so its JSON serves as the key: it stays equal until
  // the item or the chosen source changes.
  const reader = useData((signal) => findRedesignTargets(scope, signal), JSON.stringify(scope));
  // One image gives at most one target of interest; undefined, while reading or when none is
  // found, keeps the start button disabled.
  const target = reader.data?.targets[0];

  const { value, server, loading } = editor;
  // The reader's loading state counts as well: after another source is chosen, the target at hand
  // may still belong to the previous one.
  const ready =
    server !== undefined && !loading && !reader.loading && !reader.error && target?.source_available === true && isInstructionComplete(value);

  const start = () =>
    run(async () => {
      if (!ready) return;
      setError("");
      try {
        // Waits for reads and writes already queued in the editor. If the draft cannot be kept
        // this throws, and no order is sent.
        const kept = await editor.flush();
        const { instruction, negative_instruction, mode } = value;
        // The revision is left out on purpose, as this object goes into the sendOnce key. An empty
        // source id adds no field at all.
        const order = { instruction, negative_instruction, mode, ...(sourceId && { source_asset_id: sourceId }) };
        // Kept drafts move the revision: it makes no other picture.
        const instruction_revision = kept?.revision ?? value.revision;
        // Read at the moment of sending and made part of the key: the same texts and source under
        // another provider make a different key, while an unchanged repeat makes the same one.
        const { provider } = await getImageConnection();
        const runId = await sendOnce(`regeneration:${item.id}:${JSON.stringify([provider, order])}`, (request_id) =>
          regenerateImage(item.id, { ...order, instruction_revision, request_id }),
        );
        onStarted(runId);
        notify();
        void message.success("单图已加入新任务");
      } catch (cause) {
        // The dialog stays open with its texts, so the start can be tried again.
        setError(errorText(cause));
      }
    });

  // The error box shows the first of three errors, so the dialog's own must be cleared or it would
  // hide the outcome of the two reads started here.
  const reload = () => {
    setError("");
    reader.refresh();
    editor.reload();
  };

  return (
    <LockedModal
      open
      width={720}
      title="单张重新生成 · 独立指令"
      busy={busy}
      onCancel={close}
      footer={
        <div className="air-dialog-footer">
          <span className="muted-text">{editor.draftStatus}</span>
          <Button loading={closing} disabled={busy} onClick={close}>关闭并保留草稿</Button>
          <Button type="primary" loading={busy && !closing} disabled={closing || !ready} onClick={start}>开始重新生成</Button>
        </div>
      }
    >
      <div className="air-dialog">
        <p className="air-hint">
          只处理这一张，继续使用原始参考图。自动载入这张图自己的自定义草稿，可增删正反向提示词；不读取全局或素材包指令。
        </p>
        <div className="air-inline">
          本次生成连接：
          <ProviderBadge />
          <ReferenceUnderstandingStatus />
        </div>
        <ErrorBox message={error || editor.error || reader.error} onRetry={reload} />
        {target && (
          <div className="air-regenerate-source">
            <Picture url={target.source_url} title="本次原始参考图" onZoom={setZoomed} />
            <SourceSelect caption="选择同款色参考原图" target={target} chosenId={sourceId} disabled={busy} onChoose={setSourceId} />
          </div>
        )}
        <ModeFields editor={editor} busy={busy} />
      </div>
      <Zoom value={zoomed} onClose={() => setZoomed(undefined)} />
    </LockedModal>
  );
}
