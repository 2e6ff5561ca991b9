import { useEffect, useMemo, useSyncExternalStore } from "react";
import { createInstructionEditor } from "./instruction-editor";
import { isSameActive } from "./instruction-rules";

/** An editor that lives as long as the screen and its address. */
export function useInstructionEditor(address: string, { preferDraft = true } = {}) {
  const editor = useMemo(() => createInstructionEditor(address, preferDraft), [address, preferDraft]);
  useEffect(() => editor.start(), [editor]);
  const state = useSyncExternalStore(editor.subscribe, editor.read);
  const { reload, update, flush, saveActive } = editor;
  const activeDirty = state.server !== undefined && !isSameActive(state.value, state.server);
  return { ...state, activeDirty, reload, update, flush, saveActive };
}

export type InstructionEditor = ReturnType<typeof useInstructionEditor>;
