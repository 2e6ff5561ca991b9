/*
 * Puts the text and image model settings into one form with a shared save button. Both panels
 * write to the same form under differently prefixed names, so a submit covers both types. The
 * handlers for switching, testing, clearing and saving come from useModelActions, which works on
 * the same form and settings that are passed in.
 */
import { Button, Card, Form, Tag } from "antd";
import type { ModelType } from "../../../contracts/core/settings";
import { useUnsavedInput } from "../../shared/page/unsaved-input";
import { isKeyConfigured, isSameChoice, modelChoiceOf, modelField } from "./model-provider-state";
import { ModelPanel } from "./model-panel";
import { useModelActions, type ModelCardState } from "./use-model-actions";

/**
 * Sets the order of the panels and the types that are checked for unsaved input.
 */
const TYPES: readonly ModelType[] = ["text", "image"];

/**
 * `loading` is split off because the actions take only the rest; here it just disables the save
 * button.
 */
export function ModelProviderCard({ loading, ...state }: ModelCardState & { loading: boolean }) {
  const { form, settings } = state;
  const actions = useModelActions(state);
  // One differing field in either type is enough, such as retries changed from 3 to 4. Both sides
  // are built by modelChoiceOf, so their keys have the same order and can be compared as JSON.
  useUnsavedInput(() => TYPES.some((type) => !isSameChoice(modelChoiceOf(type, form.getFieldsValue(true)), modelChoiceOf(type, settings))), { busy: actions.saving });

  return (
    <Card className="model-settings-card">
      <div className="model-settings-intro">
        <div>
          <h4>AI大模型设置</h4>
          <p>分别选择文案与图片模型，填写服务商提供的 Key，测试成功后保存。</p>
        </div>
        <div>
          <KeyTag type="text" caption="文案 Key" state={state} />
          <KeyTag type="image" caption="图片 Key" state={state} />
        </div>
      </div>
      <Form form={form} layout="vertical" requiredMark={false} onFinish={actions.saveModelSettings}>
        <div className="model-settings-layout">
          {TYPES.map((type) => (
            <ModelPanel
              key={type}
              type={type}
              settings={settings}
              testing={actions.testing[type]}
              onSwitch={(previous, next) => actions.switchModelProvider(type, previous, next)}
              onTest={() => actions.testModel(type)}
              onClearKey={() => actions.clearModelKey(type)}
            />
          ))}
        </div>
        <div className="model-settings-actions">
          <span>先点击对应的模型测试，再保存配置。文案和图片可选择不同服务商。</span>
          <Button type="primary" htmlType="submit" disabled={loading} loading={actions.saving}>保存AI大模型设置</Button>
        </div>
      </Form>
    </Card>
  );
}

/**
 * Rendered outside the Form element, where no form context exists, so the form must be passed to
 * the watch explicitly. The tag follows the provider on screen, even before it is saved.
 */
function KeyTag({ type, caption, state: { form, settings } }: { type: ModelType; caption: string; state: ModelCardState }) {
  const provider = Form.useWatch(modelField(type, "provider"), form);
  const configured = isKeyConfigured(settings, type, provider);
  return (
    <Tag color={configured ? "green" : "orange"}>
      {caption} {configured ? "已配置" : "未配置"}
    </Tag>
  );
}
