import type { RedesignInstruction } from "../../../contracts/core/redesign";
import { getInstruction, saveInstruction, saveInstructionDraft, type CustomTexts } from "../../core-api/redesign";
import { createRevisedSave } from "../../core-api/revised-save";
import { EMPTY_INSTRUCTION, editInstruction, isSameActive, isSameDraft, openInstruction, wholeInstruction, type TextsPerMode } from "./instruction-rules";
import { changes } from "./redesign-signals";
import { errorText } from "./use-data";

const AUTOSAVE_DELAY_MS = 500;
const DRAFT_KEPT = "自定义草稿已保留";

export interface EditedInstruction {
  value: RedesignInstruction;
  /** As the Core last answered; none until the first read. */
  server: RedesignInstruction | undefined;
  loading: boolean;
  error: string;
  draftStatus: string;
  /** The last draft was not kept: what was typed is in this editor only. */
  draftRefused: boolean;
}

type Order = CustomTexts | Omit<RedesignInstruction, "history">;

/**
 * Edits one instruction. What is typed in the custom mode goes to the Core as a draft by itself;
 * what new runs use changes only with `saveActive`. Reads and writes follow one another,
 * so that each write carries the revision of the one before.
 */
export function createInstructionEditor(address: string, preferDraft: boolean) {
  let state: EditedInstruction = { value: EMPTY_INSTRUCTION, server: undefined, loading: true, error: "", draftStatus: "", draftRefused: false };
  let typed: TextsPerMode = {};
  let queue: Promise<unknown> = Promise.resolve();
  let autosave: ReturnType<typeof setTimeout> | undefined;
  let ended = false;
  const listeners = new Set<() => void>();

  const save = createRevisedSave<Order, RedesignInstruction>({
    keyOf: () => address,
    save: (order) => ("mode" in order ? saveInstruction(address, order) : saveInstructionDraft(address, order)),
    read: async () => wholeInstruction(await getInstruction(address)),
    holds: (stored, order) => isSameDraft(stored, order) && (!("mode" in order) || isSameActive(stored, order)),
  });

  function set(change: Partial<EditedInstruction>): void {
    state = { ...state, ...change };
    for (const listener of listeners) listener();
  }

  function enqueue<T>(step: () => Promise<T>): Promise<T> {
    const result = queue.then(step);
    queue = result.catch(() => undefined);
    return result;
  }

  function reload(): Promise<void> {
    clearTimeout(autosave);
    set({ loading: true, error: "" });
    return enqueue(async () => {
      if (ended) return;
      try {
        const answer = await getInstruction(address);
        typed = {};
        set({ server: wholeInstruction(answer), value: openInstruction(answer, preferDraft), draftStatus: DRAFT_KEPT, draftRefused: false });
      } catch (error) {
        set({ error: errorText(error) });
      }
      set({ loading: false });
    });
  }

  function update(change: Partial<RedesignInstruction>): void {
    if (!state.server) return;
    const edited = editInstruction(state.value, change, typed);
    typed = edited.typed;
    const draftStatus = isSameDraft(edited.value, state.server) ? state.draftStatus : "自定义草稿待保留";
    set({ value: edited.value, draftStatus });
    clearTimeout(autosave);
    // Writes nothing when the draft is the Core's already; a failure shows in the draft's status.
    autosave = setTimeout(() => void flush().catch(() => undefined), AUTOSAVE_DELAY_MS);
  }

  /** Keeps the draft now; resolves to the record of the Core. */
  function flush(): Promise<RedesignInstruction | undefined> {
    clearTimeout(autosave);
    return enqueue(async () => {
      const { value, server } = state;
      if (!server) return undefined;
      if (isSameDraft(value, server)) {
        set({ draftStatus: DRAFT_KEPT, draftRefused: false });
        return server;
      }
      set({ draftStatus: "正在保留自定义草稿…", error: "" });
      try {
        const { custom_instruction, custom_negative_instruction } = value;
        const answer = await save({ revision: server.revision, custom_instruction, custom_negative_instruction });
        const kept = wholeInstruction(answer);
        set({
          server: kept,
          value: { ...state.value, revision: kept.revision, history: kept.history },
          draftStatus: isSameDraft(state.value, kept) ? DRAFT_KEPT : "还有新输入待保留",
          draftRefused: false,
        });
        return kept;
      } catch (error) {
        set({ error: errorText(error), draftStatus: "草稿尚未保存；输入仍保留", draftRefused: true });
        throw error;
      }
    });
  }

  async function saveActive(): Promise<void> {
    if (!state.server) throw new Error("指令尚未读取完成");
    await flush();
    await enqueue(async () => {
      const { revision, mode, instruction, negative_instruction, custom_instruction, custom_negative_instruction } = state.value;
      const active = { revision, mode, instruction, negative_instruction, custom_instruction, custom_negative_instruction };
      try {
        const answer = await save(active);
        const server = wholeInstruction(answer);
        set({ server, value: { ...state.value, ...server }, draftStatus: "当前指令已保存", error: "" });
      } catch (error) {
        set({ error: errorText(error) });
        throw error;
      }
    });
  }

  function onChanges(): void {
    const { value, server } = state;
    if (server && isSameDraft(value, server) && isSameActive(value, server)) void reload();
  }

  return {
    read: () => state,
    subscribe: (listener: () => void) => {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    /** Returns the way to end; the last draft still goes to the Core. */
    start: () => {
      const unsubscribe = changes.subscribe(onChanges);
      void reload();
      return () => {
        unsubscribe();
        ended = true;
        void flush().catch(() => undefined);
      };
    },
    reload,
    update,
    flush,
    saveActive,
  };
}
