/*
 * Renders a stored instruction as plain text, with set phrases for an unknown mode or an empty
 * text; the negative text appears in the custom mode only, even if another mode's record has one.
 */
import type { RedesignInstruction } from "../../../contracts/core/redesign";
import { modeTitle } from "./instruction-rules";

/** An instruction to read, not to edit. */
export function InstructionText({ record }: { record: Pick<RedesignInstruction, "mode" | "instruction" | "negative_instruction"> }) {
  const { mode, instruction, negative_instruction } = record;
  return (
    <div className="air-instruction">
      <strong>{modeTitle(mode) ?? "均衡改图"}</strong>
      <p>{instruction || "使用所选修改方式，无额外文字要求。"}</p>
      {mode === "custom" && <p>{`不希望出现：${negative_instruction || "（未填写）"}`}</p>}
    </div>
  );
}
