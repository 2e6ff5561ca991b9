/*
 * Leads an origin through two stages: a request form first, then the review of the run it started.
 * The form's state comes from useRedesignRequest, and that one request object is handed to the
 * instruction, range and image sections, so the footer counts and the start buttons follow what is
 * changed there. For a single image the range section is left out, and so is the button that tries
 * one image first.
 */
import { Alert, Button } from "antd";
import { useState } from "react";
import type { RedesignEntry } from "../../../contracts/core/redesign";
import { ErrorBox } from "../../shared/page/error-box";
import { LockedModal } from "../../shared/page/locked-modal";
import { ProviderBadge, ReferenceUnderstandingStatus } from "./connection-status";
import { GlobalInstructionDialog } from "./global-instruction-dialog";
import { ENTRY_TEXTS } from "./instruction-rules";
import { InstructionText } from "./instruction-text";
import { ModeFields } from "./mode-fields";
import { RequestImages } from "./request-images";
import { RequestRange } from "./request-range";
import { ReviewDialog } from "./review-dialog";
import { useCloseKeepingDraft } from "./use-close-keeping-draft";
import { useRedesignRequest, type RedesignRequest, type RequestOrigin } from "./use-redesign-request";
import "./redesign.css";

const ENTRIES: Readonly<Record<RedesignEntry, { title: string; note: string }>> = {
  global: { title: "批量 AI 改图", note: "本次只使用已保存的全局指令。" },
  pack: { title: "素材包 AI 改图", note: "仅使用本素材包的修改要求，不读取全局指令。" },
  single: { title: "单张 AI 改图", note: "使用这张图片自己保留的正反向提示词，不读取全局或素材包指令。" },
};

interface Props {
  origin: RequestOrigin;
  onClose: () => void;
}

/** Asks what to redesign, then shows the run that came of it. */
export function GenerateDialog({ origin, onClose }: Props) {
  // Set by the form once a run has started. From then on the form is unmounted and its state is
  // gone, and the review takes over with the same onClose.
  const [runId, setRunId] = useState<string>();
  if (runId) return <ReviewDialog runId={runId} onClose={onClose} />;
  return <RequestDialog origin={origin} onStarted={setRunId} onClose={onClose} />;
}

function RequestDialog({ origin, onStarted, onClose }: Props & { onStarted: (runId: string) => void }) {
  const { entry, packId } = origin;
  const request = useRedesignRequest(origin, onStarted);
  const { busy, ready, chosen } = request;
  // Closing is told apart from busy for the sake of the spinners: the close button spins while
  // closing, the start button only when busy for another reason.
  const { closing, close } = useCloseKeepingDraft(request, onClose);
  // Counted over the chosen images, not over the packs ticked in the range, so a ticked pack
  // without a chosen image adds nothing.
  const packs = new Set(chosen.map((target) => target.pack_id)).size;
  // The pack id is part of the key because two packs can share a scope key: "red" in packs P and Q
  // gives "P|red" and "Q|red", hence 2, where the bare key would give 1.
  const colours = new Set(chosen.map((target) => `${target.pack_id}|${target.scope_key}`)).size;

  return (
    <LockedModal
      open
      width={1060}
      title={ENTRIES[entry].title}
      busy={busy}
      onCancel={close}
      footer={
        <div className="air-dialog-footer">
          <span className="muted-text">{`${packs} 个素材包 · ${colours} 个款色 · ${chosen.length} 张图片`}</span>
          <Button loading={closing} disabled={busy} onClick={close}>关闭并保留草稿</Button>
          {entry !== "single" && <Button disabled={busy || !ready} onClick={() => request.start(true)}>先试一张</Button>}
          <Button type="primary" loading={busy && !closing} disabled={closing || !ready} onClick={() => request.start(false)}>
            <span>开始生成{chosen.length > 0 && <span>{` ${chosen.length} 张`}</span>}</span>
          </Button>
        </div>
      }
    >
      <div className="air-dialog">
        <div className="air-banner">
          <div>
            <strong>{`指令来源：${ENTRY_TEXTS[entry]}`}</strong>
            <p>{ENTRIES[entry].note}</p>
          </div>
          <div className="air-banner-side">
            <ProviderBadge />
            <ReferenceUnderstandingStatus />
          </div>
        </div>
        <ErrorBox message={request.error} onRetry={request.reload} />
        <RequestInstruction request={request} entry={entry} />
        {entry !== "single" && <RequestRange request={request} packId={packId} />}
        <RequestImages request={request} single={entry === "single"} packId={packId} />
        <Alert
          type="info"
          title="生成结果不会自动覆盖素材包，也不执行生成后AI复核或自动重生。请您核对人物完整性、衣服支撑与款式颜色，决定采用新图、保留原图或手动重新生成。"
        />
      </div>
    </LockedModal>
  );
}

function RequestInstruction({ request, entry }: { request: RedesignRequest; entry: RedesignEntry }) {
  const { editor, busy } = request;
  const [editing, setEditing] = useState(false);
  // Without a server record there is nothing to edit yet. While it loads the hint stands in; once
  // loading is over this returns false, which React renders as nothing.
  if (!editor.server) return editor.loading && <p className="air-hint">正在读取该入口的独立指令…</p>;
  // Pack and single entries edit their fields in place. The global entry goes on to a text that
  // can only be read here and is edited in a dialog of its own.
  if (entry !== "global") {
    return (
      <section className="air-section">
        <ModeFields editor={editor} busy={busy} />
        <p className="air-hint">{`${editor.draftStatus} · 关闭只保留草稿，开始生成时使用当前正反向提示词。`}</p>
      </section>
    );
  }
  return (
    <section className="air-section air-preview">
      <InstructionText record={editor.value} />
      <Button size="small" disabled={busy} onClick={() => setEditing(true)}>编辑全局指令</Button>
      {editing && (
        <GlobalInstructionDialog
          onClose={() => {
            // The dialog isn't given this editor, so the text behind it would stay as it was
            // without the reload. It runs on every close, whether or not something was saved.
            setEditing(false);
            editor.reload();
          }}
        />
      )}
    </section>
  );
}
