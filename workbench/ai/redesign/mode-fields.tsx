/*
 * Renders the fields for an instruction's mode and texts, and holds no state of its own. Each
 * change goes to the editor's update, which decides what the other fields become, and the new
 * value comes back through the editor prop. Leaving the fields calls flush, so that the draft need
 * not wait for the autosave delay.
 */
import { Button, Input, Radio, Select } from "antd";
import type { RedesignInstruction, RedesignMode } from "../../../contracts/core/redesign";
import { timeText } from "./cloud-state";
import { MODES } from "./instruction-rules";
import type { InstructionEditor } from "./use-instruction-editor";

/**
 * Applies to each text area by itself, so the custom mode can hold this much twice.
 */
const MAX_LENGTH = 4_000;

/**
 * The Record type makes a new mode fail to compile until it has a placeholder here.
 */
const PLACEHOLDERS: Readonly<Record<RedesignMode, string>> = {
  background: "例如：更换为简洁浅灰摄影棚背景，保留原人物、发型、服装及姿势。",
  model: "例如：完整更换为齐肩短发模特，保留服装正面角度、领口、图案和纽扣。",
  custom: "请说明本次希望修改的内容。",
};

interface Props {
  editor: InstructionEditor;
  busy: boolean;
}

/** The draft is kept as soon as the focus has left all fields. */
export function ModeFields({ editor, busy }: Props) {
  const { value, update } = editor;
  // Before the first read the editor ignores updates, and a read under way replaces the texts when
  // it ends, so typing is barred in both cases.
  const disabled = busy || editor.loading || !editor.server;
  const custom = value.mode === "custom";
  // The negative text stands in when the positive one is blank, so a draft with only a negative
  // text is still offered. If both are blank this is an empty string and the notice is left out.
  const draft = value.custom_instruction.trim() || value.custom_negative_instruction.trim();
  return (
    <fieldset
      className="air-mode-fields"
      disabled={disabled}
      onBlur={(event) => {
        // React's blur events bubble, so this also runs when focus moves between two fields;
        // relatedTarget is then inside the fieldset and nothing is sent. It is null when focus
        // goes nowhere, which counts as having left. The rejection is dropped because flush has
        // already put the error into the editor's state.
        if (!event.currentTarget.contains(event.relatedTarget)) void editor.flush().catch(() => undefined);
      }}
    >
      <Radio.Group
        aria-label="修改方式"
        className="air-modes"
        disabled={disabled}
        value={value.mode}
        onChange={(event) => update({ mode: event.target.value as RedesignMode })}
      >
        {MODES.map(({ key, title, description }) => (
          <Radio key={key} value={key} className="air-choice">
            <strong>{title}</strong>
            <span>{description}</span>
          </Radio>
        ))}
      </Radio.Group>
      {!custom && draft && (
        <div className="air-draft">
          <span title={draft}>{`未使用的自定义草稿：${draft}`}</span>
          <Button size="small" disabled={disabled} onClick={() => update({ mode: "custom" })}>继续编辑草稿</Button>
        </div>
      )}
      <label className="air-field">
        <span className="air-field-label">{`本次修改要求${custom ? "（必填）" : "（可选）"}`}</span>
        <Input.TextArea
          rows={4}
          maxLength={MAX_LENGTH}
          disabled={disabled}
          placeholder={PLACEHOLDERS[value.mode]}
          value={value.instruction}
          onChange={(event) => update({ instruction: event.target.value })}
        />
      </label>
      {custom && (
        <label className="air-field">
          <span className="air-field-label">不希望出现的内容（反向提示词）</span>
          <Input.TextArea
            rows={3}
            maxLength={MAX_LENGTH}
            disabled={disabled}
            placeholder="例如：衣服变色、增加文字、改变纽扣数量、额外人物。"
            value={value.negative_instruction}
            onChange={(event) => update({ negative_instruction: event.target.value })}
          />
        </label>
      )}
      {custom && value.history.length > 0 && (
        <div className="air-field">
          <span className="air-field-label">最近的自定义提示词</span>
          <Select
            aria-label="最近的自定义提示词"
            disabled={disabled}
            value={null}
            placeholder="选择历史，同时载入正向和反向提示词"
            options={value.history.map((entry) => ({ value: entry.id, label: historyText(entry) }))}
            onChange={(id: string | null) => {
              // Both texts are replaced in one update, so the draft never pairs one entry's
              // positive text with another's negative. The Select's value stays null, which makes
              // it a loader rather than a setting, and the same entry can be picked again.
              const entry = value.history.find((one) => one.id === id);
              if (entry) update({ instruction: entry.instruction, negative_instruction: entry.negative_instruction });
            }}
          />
        </div>
      )}
    </fieldset>
  );
}

/**
 * Shortens the label only, to 40 and 30 characters; picking the entry loads its full texts.
 */
const historyText = (entry: RedesignInstruction["history"][number]) =>
  `${timeText(entry.created_at)} · 正：${entry.instruction.slice(0, 40) || "（空）"} / 反：${entry.negative_instruction.slice(0, 30) || "（空）"}`;
