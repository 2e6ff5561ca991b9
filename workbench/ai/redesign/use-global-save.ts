/*
 * Adds a guarded save and a reload to an instruction editor. The save must succeed first; then
 * come the success message, the cloud queue, the notice to other readers and last the caller's
 * onSaved. A failed save ends there, with none of these steps.
 */
import { App } from "antd";
import { useState } from "react";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { notify } from "./redesign-signals";
import { errorText } from "./use-data";
import type { InstructionEditor } from "./use-instruction-editor";
import { useQueueCloudSync } from "./use-queue-cloud-sync";

/** Makes the edited global instruction the one that new runs use. */
export function useGlobalSave(editor: InstructionEditor, onSaved?: () => void) {
  const { message } = App.useApp();
  const markCloudDirty = useQueueCloudSync();
  const [error, setError] = useState("");
  const { busy, run } = useGuardedOperation();

  const save = () =>
    run(async (isCurrent) => {
      setError("");
      try {
        await editor.saveActive();
      } catch (cause) {
        if (isCurrent()) setError(errorText(cause));
        else void message.error(`全局 AI 改图指令：${errorText(cause)}`); // The seller has gone on meanwhile.
        return;
      }
      void message.success("全局 AI 改图指令已保存");
      // A refused queue is caught inside and shown as a warning, so the notice and onSaved still
      // follow.
      await markCloudDirty();
      notify();
      onSaved?.();
    });

  const reload = () => {
    // Clears only this hook's own error, which otherwise hides the editor's.
    setError("");
    editor.reload();
  };

  return { editor, busy, run, error: error || editor.error, setError, save, reload };
}
