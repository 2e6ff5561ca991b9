/*
 * Holds the rules for an instruction record as pure functions: fill it, open it, edit it, compare
 * it. A record carries two pairs of texts, the active pair shown in the fields and the custom pair
 * kept as a draft, and editInstruction keeps the two in step while the mode is custom. The texts
 * of the other modes live in a separate map that the caller holds and passes back with the next
 * edit.
 */
import type { RedesignEntry, RedesignInstruction, RedesignMode } from "../../../contracts/core/redesign";

/**
 * The order here is the order of the radio buttons in ModeFields. The array type does not force an
 * entry for each mode, and modeTitle gives undefined for one that is absent.
 */
export const MODES: readonly { key: RedesignMode; title: string; description: string }[] = [
  { key: "background", title: "只换背景", description: "保留人物与服装，整理背景和接触关系。" },
  { key: "model", title: "整体更换模特", description: "完整更换面容、发型与人物，保持服装与展示方向。" },
  { key: "custom", title: "自定义修改", description: "只修改本次明确要求的内容，保护服装主体。" },
];

export const modeTitle = (mode: string | undefined) => MODES.find(({ key }) => key === mode)?.title;

export const ENTRY_TEXTS: Readonly<Record<RedesignEntry, string>> = {
  global: "全局批量指令",
  pack: "当前素材包独立指令",
  single: "本次单图独立指令",
};

/**
 * Both the editor's value before its first read and the base for wholeInstruction. A record
 * without a history gets this very array, so it must not be changed in place.
 */
export const EMPTY_INSTRUCTION: RedesignInstruction = {
  revision: 0,
  mode: "background",
  instruction: "",
  negative_instruction: "",
  custom_instruction: "",
  custom_negative_instruction: "",
  history: [],
};

/** The Core may leave fields out. */
export const wholeInstruction = (record: Partial<RedesignInstruction>): RedesignInstruction => ({
  ...EMPTY_INSTRUCTION,
  ...Object.fromEntries(Object.entries(record).filter(([, value]) => value !== null)),
});

type Texts = Pick<RedesignInstruction, "instruction" | "negative_instruction">;

/** What was typed in each mode since the record was read; only the custom texts have a place in the Core. */
export type TextsPerMode = Partial<Record<RedesignMode, Texts>>;

/**
 * Picks just the two texts. They are spread over a newer record later, and a whole record would
 * bring its old mode and revision back with it.
 */
const textsOf = ({ instruction, negative_instruction }: Texts): Texts => ({ instruction, negative_instruction });
const asCustomPair = ({ instruction, negative_instruction }: Texts) => ({
  custom_instruction: instruction,
  custom_negative_instruction: negative_instruction,
});
const customTexts = (record: RedesignInstruction): Texts => ({
  instruction: record.custom_instruction,
  negative_instruction: record.custom_negative_instruction,
});

/**
 * Applies one change and returns new objects; old and typed stay as they were. Example: custom
 * with "A" switched to background keeps "A" as the draft and shows empty texts; "B" is typed
 * there; back in custom "A" shows again, and the next switch to background brings "B". Texts
 * passed along with a switch of mode are replaced by those of the mode switched to.
 */
export function editInstruction(
  old: RedesignInstruction,
  change: Partial<RedesignInstruction>,
  typed: TextsPerMode,
): { value: RedesignInstruction; typed: TextsPerMode } {
  const remembered = { ...typed, [old.mode]: textsOf(old) };
  let value = { ...old, ...change };
  // Matters when custom is being left: the texts on screen become the draft before the other
  // mode's texts take their place.
  if (old.mode === "custom") value = { ...value, ...asCustomPair(old) };
  if (value.mode !== old.mode) {
    // Custom reads its texts from the draft in the record, which outlives this editor; the others
    // can come from the remembered map only, and start empty if nothing is there.
    const texts = value.mode === "custom" ? customTexts(value) : remembered[value.mode];
    value = { ...value, ...(texts ?? { instruction: "", negative_instruction: "" }) };
  }
  // While the mode is custom the draft follows each edit, so isSameDraft can tell that there is
  // something to write.
  if (value.mode === "custom") value = { ...value, ...asCustomPair(value) };
  return { value, typed: remembered };
}

/** The record as an editor opens on it. */
export function openInstruction(record: Partial<RedesignInstruction>, preferDraft: boolean): RedesignInstruction {
  const value = wholeInstruction(record);
  if (!preferDraft || value.mode !== "custom") return value;
  // Reads the raw record, as wholeInstruction has already turned a missing draft into an empty
  // string. A missing draft falls back to the active texts, while a draft stored as empty opens
  // empty.
  return {
    ...value,
    instruction: record.custom_instruction ?? value.instruction,
    negative_instruction: record.custom_negative_instruction ?? value.negative_instruction,
  };
}

type CustomPair = Pick<RedesignInstruction, "custom_instruction" | "custom_negative_instruction">;

/**
 * Spaces at the ends do not count: "red " against "red" is the same draft and causes no write.
 */
export const isSameDraft = (a: CustomPair, b: CustomPair) =>
  a.custom_instruction.trim() === b.custom_instruction.trim() &&
  a.custom_negative_instruction.trim() === b.custom_negative_instruction.trim();

type Active = Pick<RedesignInstruction, "mode" | "instruction" | "negative_instruction">;

/**
 * Compares exactly, unlike isSameDraft, so even one added space counts as a change to the active
 * instruction.
 */
export const isSameActive = (a: Active, b: Active) =>
  a.mode === b.mode && a.instruction === b.instruction && a.negative_instruction === b.negative_instruction;

/** Only the custom texts are kept as a draft. */
export const hasUnkeptText = (value: RedesignInstruction, server: RedesignInstruction) =>
  value.mode !== "custom" && value.instruction.trim() !== (value.mode === server.mode ? server.instruction.trim() : "");

/** In the custom mode there is nothing to do without a request. */
export const isInstructionComplete = ({ mode, instruction }: RedesignInstruction) => mode !== "custom" || instruction.trim() !== "";
