/*
 * Edits the connection to one kind of model, text or image, inside a form owned by the parent. The
 * type picks the texts, the field names and the model lists, so the same panel serves both kinds.
 * It watches the provider in the form and adapts tags, fields and guidance to it before anything
 * is saved. Switching, testing and clearing a key are left to the callbacks.
 */
import { FileTextOutlined, PictureOutlined } from "@ant-design/icons";
import { Button, Collapse, Form, Input, Select, Tag } from "antd";
import { useState } from "react";
import type { AppSettings, ModelSettings, ModelType } from "../../../contracts/core/settings";
import { FIND_BY_LABEL } from "../../shared/fields/find-by-label";
import { CodeField, NumberField } from "../../shared/fields/typed-fields";
import { numberProblem } from "../../shared/fields/number-limits";
import { AgnesModelGuidance } from "../agnes-model-guidance";
import { isFreeAgnesModel } from "../agnes/agnes-models";
import { isKeyConfigured, modelChoiceOptions, modelField } from "./model-provider-state";
import { MODEL_TEXTS } from "./model-texts";

interface Props {
  type: ModelType;
  settings: AppSettings;
  testing: boolean;
  /**
   * `previous` is the provider from the render before the choice, so the receiver can still tell
   * whose values the form is holding. It is undefined if none was chosen.
   */
  onSwitch: (previous: string | undefined, next: string) => void;
  onTest: () => void;
  onClearKey: () => void;
}

export function ModelPanel({ type, settings, testing, onSwitch, onTest, onClearKey }: Props) {
  const texts = MODEL_TEXTS[type];
  const form = Form.useFormInstance<ModelSettings>();
  // Read from the form and not from the settings, so the panel follows a choice that has not been
  // saved yet.
  const provider = Form.useWatch(modelField(type, "provider"), form);
  const model = Form.useWatch(modelField(type, "name"), form);
  // Services without a model of this type are not offered. One that lists text models but no image
  // models appears in the text panel only.
  const options = settings.model_service_options.filter((option) => option[`${type}_models`].length > 0);
  // Undefined while no provider is chosen or the chosen one is not on offer. The tag then says so,
  // and the model list is empty.
  const chosen = options.find(({ id }) => id === provider);
  // Asked for the provider on screen, so the tag, the key placeholder and the clear button change
  // along with the selection.
  const configured = isKeyConfigured(settings, type, provider);
  // A custom service takes a typed model ID and an editable address. For the others the model
  // comes from a list and the address is read only.
  const custom = provider === "custom";
  // The fold state is held here so that a failed check can open the section. Its content is
  // rendered even while folded; otherwise its fields would not be registered, and the form would
  // neither check nor submit them.
  const [unfolded, unfold] = useState<string[]>([]);

  return (
    <section className="model-settings-panel">
      <header className="model-settings-panel-header">
        <span className={`model-settings-panel-icon${type === "image" ? " model-settings-panel-icon--image" : ""}`}>
          {type === "text" ? <FileTextOutlined /> : <PictureOutlined />}
        </span>
        <div className="model-settings-panel-heading">
          <strong>{texts.name}</strong>
          <p>{texts.purpose}</p>
        </div>
        <div className="model-settings-panel-tags">
          <Tag color={texts.tagColor}>{chosen?.display_name ?? "未选择"}</Tag>
          {provider === "agnes" && (isFreeAgnesModel(model) ? <Tag color="green">免费模型</Tag> : <Tag color="purple">按账号计费</Tag>)}
          <Tag color={configured ? "green" : "orange"}>{configured ? "Key 已配置" : "Key 未配置"}</Tag>
        </div>
      </header>
      <div className="model-settings-fields model-settings-fields--two">
        <Form.Item name={modelField(type, "provider")} label="服务商" rules={[{ required: true, message: "请选择服务商" }]}>
          <Select
            options={options.map(({ id, display_name }) => ({ value: id, label: display_name }))}
            onChange={(next: string) => onSwitch(provider, next)}
          />
        </Form.Item>
        <Form.Item name={modelField(type, "name")} label="默认模型" rules={[{ required: true, whitespace: true, message: texts.missingModel }]}>
          {custom ? (
            <CodeField maxLength={160} placeholder="填写服务商提供的模型 ID" />
          ) : (
            <Select showSearch={FIND_BY_LABEL} options={modelChoiceOptions(chosen?.[`${type}_models`] ?? [])} />
          )}
        </Form.Item>
        <Form.Item
          className="model-settings-full"
          name={modelField(type, "api_key")}
          label="API Key"
          extra="按服务商分别保存，切换服务商会自动回填对应 Key。"
        >
          <Input.Password autoComplete="new-password" placeholder={`${configured ? "已保存的" : "请输入"}${texts.name} API Key`} />
        </Form.Item>
        <div className="model-settings-full">
          <Form.Item
            name={modelField(type, "base_url")}
            label="接口地址"
            extra={custom && "填写基础地址，例如 https://服务商域名/v1。更换地址后请填写对应的 API Key。"}
            rules={[{ required: true, whitespace: true, message: "请输入接口地址" }]}
          >
            <CodeField
              readOnly={!custom}
              placeholder="https://服务商域名/v1"
              // A key belongs to the service it was made for.
              onChange={() => form.setFieldValue(modelField(type, "api_key"), "")}
            />
          </Form.Item>
        </div>
      </div>
      {provider === "agnes" && <AgnesModelGuidance type={type} />}
      {custom && <aside className="agnes-model-guidance custom-model-guidance">{texts.customNote}</aside>}
      <Collapse
        className="model-settings-advanced"
        size="small"
        activeKey={unfolded}
        onChange={unfold}
        items={[
          {
            key: "advanced",
            label: "高级连接参数",
            forceRender: true,
            // A field that holds up the save must be seen.
            children: <ConnectionLimits type={type} onRefused={() => unfold(["advanced"])} />,
          },
        ]}
      />
      <div className="model-settings-panel-actions">
        <Button loading={testing} onClick={onTest}>{`测试${texts.name}`}</Button>
        <Button danger disabled={!configured} onClick={onClearKey}>清除 Key</Button>
      </div>
    </section>
  );
}

/**
 * `field` is the name without its type prefix; modelField turns "max_retries" into
 * "text_model_max_retries" for texts. The literal types kept by `as const` are what let modelField
 * accept it.
 */
const LIMITS = [
  { field: "connect_timeout_seconds", label: "连接超时（秒）", min: 1, max: 120 },
  { field: "read_timeout_seconds", label: "读取超时（秒）", min: 10, max: 600 },
  { field: "max_retries", label: "最大重试", min: 0, max: 10 },
] as const;

/**
 * Calls onRefused whenever a limit fails its check, whether during typing or on submit, so that
 * the message does not stay hidden in a folded section.
 */
function ConnectionLimits({ type, onRefused }: { type: ModelType; onRefused: () => void }) {
  return (
    <div className="model-settings-advanced-grid">
      {LIMITS.map(({ field, label, min, max }) => (
        <Form.Item
          key={field}
          name={modelField(type, field)}
          label={label}
          rules={[
            {
              // The form reads a resolved promise as valid and shows the message of a rejected
              // one, so a plain return passes and the throw refuses.
              validator: async (_rule, value: number | null) => {
                // Only whole numbers within the limits pass: a connect timeout of 120 is accepted,
                // 121 is not.
                const problem = numberProblem(value, { min, max, decimals: 0 });
                if (!problem) return;
                // Has to come before the throw, which ends the validator.
                onRefused();
                throw new Error(problem);
              },
            },
          ]}
        >
          <NumberField />
        </Form.Item>
      ))}
    </div>
  );
}
