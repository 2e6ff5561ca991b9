import { useEffect, useMemo, useSyncExternalStore } from "react";
import { useCloseGuard } from "../../shared/page/use-close-guard";
import { createInstructionEditor } from "./instruction-editor";
import { hasUnkeptText, isSameActive, isSameDraft } from "./instruction-rules";

/** An editor that lives as long as the screen and its address. */
export function useInstructionEditor(address: string, { preferDraft = true } = {}) {
  const editor = useMemo(() => createInstructionEditor(address, preferDraft), [address, preferDraft]);
  useEffect(() => editor.start(), [editor]);
  const state = useSyncExternalStore(editor.subscribe, editor.read);
  const { update, flush, saveActive } = editor;
  const { value, server } = state;
  const activeDirty = server !== undefined && !isSameActive(value, server);
  const askToReload = useCloseGuard(
    { hasChanges: () => server !== undefined && (hasUnkeptText(value, server) || !isSameDraft(value, server)) },
    () => void editor.reload(),
    "读取",
  );
  return { ...state, activeDirty, reload: () => askToReload(undefined), update, flush, saveActive };
}

export type InstructionEditor = ReturnType<typeof useInstructionEditor>;
