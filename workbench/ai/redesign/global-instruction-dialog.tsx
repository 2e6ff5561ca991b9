/*
 * Edits the global instruction for batch redesign in a modal. The editor holds the text, the
 * server's version and the draft status; useGlobalSave and useCloseKeepingDraft act on that same
 * editor, one to save, the other to close while the draft is kept.
 */
import { Button } from "antd";
import { GLOBAL_INSTRUCTION } from "../../core-api/redesign";
import { ErrorBox } from "../../shared/page/error-box";
import { LockedModal } from "../../shared/page/locked-modal";
import { isInstructionComplete } from "./instruction-rules";
import { ModeFields } from "./mode-fields";
import { useCloseKeepingDraft } from "./use-close-keeping-draft";
import { useGlobalSave } from "./use-global-save";
import { useInstructionEditor } from "./use-instruction-editor";

export function GlobalInstructionDialog({ onClose }: { onClose: () => void }) {
  const editor = useInstructionEditor(GLOBAL_INSTRUCTION);
  const saving = useGlobalSave(editor, onClose);
  const { busy, error, save, reload } = saving;
  // Closing can take time as well, so `closing` is told apart from `busy`: the spinner then shows
  // on the button that was pressed, and saving is blocked meanwhile.
  const { closing, close } = useCloseKeepingDraft(saving, onClose);
  // `server` is empty until the instruction has been read; until then the fields are not shown and
  // saving is disabled.
  const { value, server, loading } = editor;
  return (
    <LockedModal
      open
      title="全局批量指令"
      width={900}
      busy={busy}
      onCancel={close}
      footer={
        <div className="air-dialog-footer">
          <span className="muted-text">{editor.draftStatus}</span>
          <Button loading={closing} disabled={busy} onClick={close}>关闭并保留草稿</Button>
          <Button type="primary" loading={busy && !closing} disabled={closing || loading || !server || !isInstructionComplete(value)} onClick={save}>
            保存全局指令
          </Button>
        </div>
      }
    >
      <div className="air-dialog">
        <p className="air-hint">仅用于商品库批量 AI 改图。关闭只保留本范围自定义草稿；点击保存后才更新全局运行指令。</p>
        <ErrorBox message={error} onRetry={reload} />
        {server ? <ModeFields editor={editor} busy={busy} /> : loading && <p className="air-hint">正在读取全局指令…</p>}
      </div>
    </LockedModal>
  );
}
