/*
 * Reads and saves the redesign wishes kept under one scope string. A write must name the revision
 * it was based on: a mismatch is refused with 409, otherwise the record is stored with its
 * revision raised by one. A draft save changes only the two custom texts, while a full save also
 * sets the mode, the instructions and the history.
 */
import { randomUUID } from "node:crypto";
import type { RedesignInstruction } from "../../../contracts/core/redesign";
import { refuse } from "../api-error";
import type { Core } from "../core";

const KEPT_HISTORY = 20;
const BLANK: RedesignInstruction = {
  revision: 0, mode: "background",
  instruction: "保持商品的款式、颜色和图案不变，更换为干净明亮的生活场景背景",
  negative_instruction: "文字，水印，商品变形",
  custom_instruction: "", custom_negative_instruction: "", history: [],
};

type Change = Partial<RedesignInstruction> & { draft_only?: boolean };

/** One record for all, one for each pack and one for each image; none inherits from another. */
export function instructionOf(core: Core, scope: string) {
  const stored = core.store.value<RedesignInstruction>(`redesign-instruction:${scope}`, BLANK);
  return {
    read: stored.get,
    write({ draft_only, revision, ...change }: Change): RedesignInstruction {
      const current = stored.get();
      if (revision !== current.revision) refuse(409, "改图要求已在其他窗口修改，请重新打开后再保存");
      const { custom_instruction = current.custom_instruction, custom_negative_instruction = current.custom_negative_instruction } = change;
      // Fields are picked by name, so a `history` sent along in the change is never stored.
      const next = { ...current, revision: current.revision + 1, custom_instruction, custom_negative_instruction };
      if (draft_only) return stored.set(next);
      // Only the mode falls back to its stored value; an instruction left out of a full save
      // becomes empty.
      const { mode = current.mode, instruction = "", negative_instruction = "" } = change;
      const entry = { id: randomUUID(), created_at: core.now(), instruction, negative_instruction };
      // Newest first: the 21st save in custom mode drops the oldest entry.
      const history = mode === "custom" ? [entry, ...current.history].slice(0, KEPT_HISTORY) : current.history;
      return stored.set({ ...next, mode, instruction, negative_instruction, history });
    },
  };
}
