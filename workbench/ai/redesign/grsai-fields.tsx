/*
 * Renders the Grsai part of the image connection form. It holds no state: the connection and the
 * typed key come in as props, and each control reports its change through a callback. The chosen
 * model from the catalogue decides which output controls appear and what they offer.
 */
import { Alert, Input, Select } from "antd";
import type { ReactNode } from "react";
import type { ImageConnection } from "../../../contracts/core/redesign";
import { GRSAI_DOMESTIC_URL, GRSAI_INTERNATIONAL_URL } from "../../../contracts/grsai-routes";
import { CodeField, NumberField } from "../../shared/fields/typed-fields";
import { chosenModel, WAIT_LIMITS } from "./connection-rules";

/**
 * The values are the addresses stored in `grsai_base_url`, so the selection is written back
 * without translation.
 */
const ROUTES = [
  { value: GRSAI_DOMESTIC_URL, label: "国内线路（默认）" },
  { value: GRSAI_INTERNATIONAL_URL, label: "国际线路" },
];

const QUALITIES: Readonly<Record<string, string>> = {
  auto: "自动",
  low: "低",
  medium: "中",
  high: "高",
  xhigh: "较高",
  max: "最高",
};

/**
 * A value without a label shows as itself, so a quality new to the catalogue can still be chosen.
 * An absent list gives no options.
 */
const options = (values: string[] | undefined, labels: Readonly<Record<string, string>> = {}) =>
  (values ?? []).map((value) => ({ value, label: labels[value] ?? value }));

interface Props {
  connection: ImageConnection;
  /**
   * Just what was typed in this form; the stored key is never shown, only whether one exists.
   */
  typedKey: string;
  disabled: boolean;
  /**
   * Each control hands over its own field alone. An emptied wait field arrives as NaN and not as
   * null, which the number check rejects, so the grsai connection cannot be saved until it is
   * filled in.
   */
  onEdit: (change: Partial<ImageConnection>) => void;
  onTypeKey: (key: string) => void;
}

export function GrsaiFields({ connection, typedKey, disabled, onEdit, onTypeKey }: Props) {
  // May be undefined, which brings up the warning and empties the lists that depend on it. Size
  // and quality disappear when the model lists none, whereas the ratio control stays: its value
  // becomes null then, so the placeholder for automatic matching shows in place of a stored ratio
  // that the model does not offer.
  const model = chosenModel(connection);
  // Picks both the hint and the placeholder: with a key stored, an empty field means keep it;
  // without one, the field asks for a key.
  const keyStored = connection.grsai_api_key_configured;
  let keyHint = keyStored ? "已安全保存；留空保持现有密钥" : "尚未配置";
  // Overrides both hints above, since a key that cannot be read has to be typed again even if it
  // counts as configured.
  if (connection.grsai_key_unavailable) keyHint = "本机已保存的密钥暂时无法读取，请重新填写";

  return (
    <>
      <p className="air-hint">图片通过 Grsai 中转生成，使用所选 Grsai 账户额度。</p>
      {!model && <Alert type="warning" showIcon title="当前模型目录暂不可用，请重新读取连接后选择支持的模型。" />}
      <div className="air-fields">
        <Field label="Grsai 线路">
          <Select
            aria-label="Grsai 线路"
            disabled={disabled}
            options={ROUTES}
            value={connection.grsai_base_url}
            onChange={(grsai_base_url) => onEdit({ grsai_base_url })}
          />
        </Field>
        <Field label="Grsai 图片模型">
          <Select
            aria-label="Grsai 图片生成模型"
            disabled={disabled}
            options={(connection.grsai_models ?? []).map(({ id, label }) => ({ value: id, label: label || id }))}
            value={connection.grsai_image_model}
            onChange={(grsai_image_model) => onEdit({ grsai_image_model })}
          />
        </Field>
        {connection.reference_understanding_enabled && (
          <Field label="Grsai 参考图理解模型（生成前）" hint="仅用于生成前理解参考图；生成后由您人工验收。">
            <CodeField
              aria-label="Grsai 参考图理解模型（生成前）"
              disabled={disabled}
              maxLength={160}
              placeholder="gemini-3.1-pro"
              value={connection.grsai_vision_model}
              onChange={(grsai_vision_model) => onEdit({ grsai_vision_model })}
            />
          </Field>
        )}
        {Boolean(model?.image_sizes?.length) && (
          <Field label="图片分辨率">
            <Select
              aria-label="图片分辨率"
              disabled={disabled}
              options={options(model?.image_sizes)}
              value={connection.grsai_image_size}
              onChange={(grsai_image_size) => onEdit({ grsai_image_size })}
            />
          </Field>
        )}
        {Boolean(model?.qualities?.length) && (
          <Field label="质量档位">
            <Select
              aria-label="质量档位"
              disabled={disabled}
              options={options(model?.qualities, QUALITIES)}
              value={connection.grsai_quality}
              onChange={(grsai_quality) => onEdit({ grsai_quality })}
            />
          </Field>
        )}
        <Field label="画面比例 / 输出尺寸">
          <Select
            aria-label="画面比例 / 输出尺寸"
            disabled={disabled}
            options={options(model?.aspect_ratios, { auto: "自动匹配原图比例" })}
            value={model?.aspect_ratios?.length ? connection.grsai_aspect_ratio : null}
            placeholder="自动匹配原图比例"
            onChange={(grsai_aspect_ratio: string) => onEdit({ grsai_aspect_ratio })}
          />
        </Field>
        <Field label="请求等待时间（秒）">
          <NumberField
            aria-label="请求等待时间（秒）"
            disabled={disabled}
            limits={WAIT_LIMITS}
            value={connection.grsai_timeout_seconds}
            onChange={(seconds) => onEdit({ grsai_timeout_seconds: seconds ?? NaN })}
          />
        </Field>
        <Field label="Grsai API Key" hint={keyHint}>
          <Input.Password
            aria-label="Grsai API Key"
            disabled={disabled}
            maxLength={4096}
            autoComplete="new-password"
            spellCheck={false}
            placeholder={keyStored ? "填写新密钥才会替换，旧密钥不回显" : "粘贴 Grsai API Key"}
            value={typedKey}
            onChange={(event) => onTypeKey(event.target.value)}
          />
        </Field>
      </div>
      {model?.note && <p className="air-hint">{model.note}</p>}
    </>
  );
}

/**
 * The label is a plain span that is not tied to the control, which is why each control above
 * carries its own aria-label; a control added without one would have no accessible name.
 */
function Field({ label, hint, children }: { label: string; hint?: string; children: ReactNode }) {
  return (
    <div className="air-field">
      <span className="air-field-label">{label}</span>
      {children}
      {hint && <small>{hint}</small>}
    </div>
  );
}
