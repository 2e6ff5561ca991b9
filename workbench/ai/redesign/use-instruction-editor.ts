import { useEffect, useMemo, useSyncExternalStore } from "react";
import { useLossQuestion } from "../../shared/page/unsaved-input";
import { createInstructionEditor } from "./instruction-editor";
import { hasUnkeptText, isSameActive, isSameDraft } from "./instruction-rules";

/** An editor that lives as long as the screen and its address. */
export function useInstructionEditor(address: string, { preferDraft = true } = {}) {
  const editor = useMemo(() => createInstructionEditor(address, preferDraft), [address, preferDraft]);
  useEffect(() => editor.start(), [editor]);
  const ask = useLossQuestion();
  const state = useSyncExternalStore(editor.subscribe, editor.read);
  const { update, flush, saveActive } = editor;
  const { value, server, draftRefused } = state;
  const activeDirty = server !== undefined && !isSameActive(value, server);
  /** What leaving would lose; a draft still to be kept is not among it. */
  const atRisk = draftRefused || (server !== undefined && hasUnkeptText(value, server));
  const reload = () => {
    if (atRisk || (server && !isSameDraft(value, server))) ask("读取", editor.reload);
    else void editor.reload();
  };
  return { ...state, activeDirty, atRisk, reload, update, flush, saveActive };
}

export type InstructionEditor = ReturnType<typeof useInstructionEditor>;
