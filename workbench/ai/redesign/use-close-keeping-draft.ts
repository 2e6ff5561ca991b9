import { useCallback } from "react";
import { errorText } from "./use-data";
import type { InstructionEditor } from "./use-instruction-editor";

/** Closes a dialog once its draft is kept; otherwise it stays open with the reason. */
export function useCloseKeepingDraft({ flush }: InstructionEditor, onClose: () => void, onError: (text: string) => void) {
  return useCallback(async () => {
    try {
      await flush();
    } catch (error) {
      onError(`草稿未能保存，输入已保留：${errorText(error)}`);
      return;
    }
    onClose();
  }, [flush, onClose, onError]);
}
