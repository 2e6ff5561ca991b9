import { useState } from "react";
import { useCloseGuard } from "../../shared/page/use-close-guard";
import type { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { errorText } from "./use-data";
import type { InstructionEditor } from "./use-instruction-editor";

interface Dialog {
  editor: InstructionEditor;
  busy: boolean;
  /** The dialog's own, so that nothing else begins while the draft is being kept. */
  run: ReturnType<typeof useGuardedOperation>["run"];
  setError: (text: string) => void;
}

/** Closes a dialog once its draft is kept. Otherwise it stays open with the reason, until the seller gives the draft up. */
export function useCloseKeepingDraft({ editor, busy, run, setError }: Dialog, onClose: () => void) {
  const [closing, setClosing] = useState(false);
  const keepAndClose = () =>
    run(async () => {
      setClosing(true);
      try {
        await editor.flush();
      } catch (error) {
        if (!editor.draftRefused) {
          setError(`草稿未能保存，输入已保留：${errorText(error)}`);
          setClosing(false);
          return;
        }
      }
      onClose();
    });
  const close = useCloseGuard({ busy, hasChanges: () => editor.atRisk }, () => void keepAndClose());
  return { closing, close };
}
