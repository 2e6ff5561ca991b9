/*
 * Puts together the page for the global instruction. One editor holds the texts and the draft,
 * useGlobalSave works on that same editor, and ModeFields edits it. Typing in the custom mode
 * keeps a draft by itself, while the save button is what applies the instruction to later runs;
 * the hints below the fields tell the two apart.
 */
import { Button } from "antd";
import { GLOBAL_INSTRUCTION } from "../../core-api/redesign";
import { ErrorBox } from "../../shared/page/error-box";
import { CloudSyncPanel } from "./cloud-sync-panel";
import { ProviderBadge } from "./connection-status";
import { useUnsavedInput } from "../../shared/page/unsaved-input";
import { isInstructionComplete } from "./instruction-rules";
import { ModeFields } from "./mode-fields";
import { useGlobalSave } from "./use-global-save";
import { useInstructionEditor } from "./use-instruction-editor";
import "./redesign.css";

/** The instruction that redesigns from the product library start from, and the account cloud that mirrors it. */
export function ImagePromptStudio() {
  const editor = useInstructionEditor(GLOBAL_INSTRUCTION);
  const { busy, error, save, reload } = useGlobalSave(editor);
  // The server record is undefined until a first read succeeds, so the form and its save button
  // stay away until then; if that read fails, the error box with its retry is what remains. The
  // version shown is the revision of this record, which a kept draft can move too, so a higher
  // number does not by itself mean that another instruction is in use.
  const { value, server, loading, activeDirty } = editor;
  useUnsavedInput(() => editor.atRisk, { busy });
  return (
    <div className="air-studio">
      <section className="air-panel">
        <header className="air-heading">
          <div>
            <small>AI 图片工作室</small>
            <h3>全局 AI 改图设置</h3>
            <p>模型和套餐统一在“AI大模型设置”管理；这里仅设置改图方式与提示词。</p>
          </div>
          <ProviderBadge />
        </header>
        <ErrorBox message={error} onRetry={reload} />
        {!server ? (
          loading && <p className="air-hint">正在读取全局指令与草稿…</p>
        ) : (
          <>
            <ModeFields editor={editor} busy={busy} />
            <p className="air-hint" role="status">
              {`${editor.draftStatus}${activeDirty ? " · 尚未应用，点击保存后用于后续任务" : ""}`}
            </p>
            <p className="air-hint">
              自定义正向与反向提示词会自动保留为草稿，关闭或切换模式后可继续编辑。草稿不改变已提交任务。每个图位每次提交只生成一个候选结果，不做生成后AI复核，也不自动重生。
            </p>
            <footer className="air-footer">
              <span className="muted-text">
                {`${activeDirty ? "运行指令尚未保存" : "当前运行指令已保存"} · 版本 ${server.revision}`}
              </span>
              <Button type="primary" loading={busy} disabled={loading || !isInstructionComplete(value)} onClick={save}>
                保存全局指令
              </Button>
            </footer>
          </>
        )}
      </section>
      <CloudSyncPanel />
    </div>
  );
}
