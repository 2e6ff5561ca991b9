/*
 * Turns the controls of the model cards into form changes and writes to the stored settings. A
 * write takes the choice shown in the form, sends a payload built from it and passes the returned
 * record to onSaved. After a save or a test the form is refilled from that record, unless the user
 * has typed in the meantime. Switching the provider writes nothing: the values left behind become
 * a draft. A test has to save first, because the request after it runs on the stored settings.
 */
import { App, type FormInstance } from "antd";
import type { AppSettings, CustomModelDefaults, ModelSettings, ModelType } from "../../../contracts/core/settings";
import { runImageModelTest, updateModelSettings } from "../../core-api/settings";
import { confirmWith } from "../../shared/page/confirm-with";
import { errorMessageOr } from "../../shared/requests/error-message";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { useReportFailure } from "../../shared/requests/use-report-failure";
import { validateTextConnection } from "../text-validation";
import {
  buildModelPayload,
  buildTestPayload,
  isSameChoice,
  modelChoiceOf,
  modelField,
  modelFields,
  modelFormValues,
  startingChoice,
  type ModelChoice,
  type ModelDrafts,
} from "./model-provider-state";
import { MODEL_TEXTS } from "./model-texts";

export interface ModelCardState {
  form: FormInstance<ModelSettings>;
  settings: AppSettings;
  customDefaults: CustomModelDefaults;
  drafts: ModelDrafts;
  /**
   * Replaces the drafts of both types, so the entries that did not change must be passed along.
   */
  onDrafts: (drafts: ModelDrafts) => void;
  /** Receives the whole record after every write. */
  onSaved: (settings: AppSettings) => void;
}

const TEST_IMAGE = {
  provider_name: "model-service-image",
  prompt: "Generate a clean SHEIN product display image of a summer beach dress on a plain light background.",
  negative_prompt: "No text. No logo. No watermark. No distorted product.",
  usage: "scene",
  size: "1024x1024",
};

/** One real request with the stored settings; resolves with what the seller is told about it. */
async function tryModel(type: ModelType, saved: AppSettings): Promise<string> {
  // The check takes no arguments and may join one that is already under way, so it can only speak
  // for settings stored before it began.
  if (type === "text") return (await validateTextConnection()).title;
  const { width, height } = await runImageModelTest({ ...TEST_IMAGE, model_name: saved.image_model_name });
  return `${width}x${height}`;
}

export function useModelActions({ form, settings, customDefaults, drafts, onDrafts, onSaved }: ModelCardState) {
  const { message, modal } = App.useApp();
  const report = useReportFailure();
  const saving = useGuardedOperation();
  const testingText = useGuardedOperation();
  const testingImage = useGuardedOperation();
  const testing = { text: testingText, image: testingImage };

  // With true, antd returns the whole form store, including values whose fields are not mounted at
  // the moment.
  const shown = (type: ModelType) => modelChoiceOf(type, form.getFieldsValue(true) as ModelSettings);

  /** What the seller has typed since the request stays. */
  function refill(type: ModelType, sent: ModelChoice, saved: AppSettings): void {
    // If the name was sent as "a" and the form now shows "ab", the two choices differ and the form
    // is left alone.
    if (isSameChoice(shown(type), sent)) form.setFieldsValue(modelFormValues(type, modelChoiceOf(type, saved)));
  }

  function switchModelProvider(type: ModelType, previous: string | undefined, next: string): void {
    const option = settings.model_service_options.find(({ id }) => id === next);
    // An id that is not among the options changes neither the form nor the drafts.
    if (!option) return;
    if (previous) {
      // Must be read before the form is refilled below, while the fields still hold the values of
      // the previous provider.
      const { name, base_url, api_key } = shown(type);
      onDrafts({ ...drafts, [type]: { ...drafts[type], [previous]: { name, base_url, api_key } } });
    }
    // The drafts used here lack the entry just added, which does no harm: that entry belongs to
    // the previous provider, and the lookup is for the next one.
    form.setFieldsValue(modelFormValues(type, startingChoice(type, option, { settings, customDefaults, drafts })));
  }

  const testModel = (type: ModelType) =>
    testing[type].run(async () => {
      const { name } = MODEL_TEXTS[type];
      try {
        // Only the fields of this type are checked, so an incomplete card of the other type does
        // not stop the test. A rejection ends in the catch before anything is sent.
        await form.validateFields(modelFields(type));
        const sent = shown(type);
        // From here on the settings are stored, even if the trial request below then fails.
        const saved = await updateModelSettings(buildTestPayload(type, sent));
        onSaved(saved);
        refill(type, sent, saved);
        void message.success(`${name}测试成功：${await tryModel(type, saved)}`);
      } catch (error) {
        void message.error(errorMessageOr(error, `${name}测试失败，请检查 Key、接口地址和模型名称`));
      }
    });

  const saveModelSettings = () =>
    saving.run(async () => {
      try {
        // Both choices are captured before the request, so each card is compared on its own:
        // typing in one does not keep the other from being refilled.
        const [text, image] = [shown("text"), shown("image")];
        const saved = await updateModelSettings({ ...buildModelPayload("text", text, "keeps"), ...buildModelPayload("image", image, "keeps") });
        onSaved(saved);
        refill("text", text, saved);
        refill("image", image, saved);
        void message.success("AI 模型已保存");
      } catch (error) {
        void message.error(errorMessageOr(error, "AI配置保存失败"));
      }
    });

  function clearModelKey(type: ModelType): void {
    const { name } = MODEL_TEXTS[type];
    const { provider } = shown(type);
    confirmWith(modal, {
      title: `清除${name} Key`,
      subject: settings.model_service_options.find(({ id }) => id === provider)?.display_name,
      content: "会删除本机保存的 API Key，后续真实模型调用会变为未配置状态。",
      okText: "清除",
      okButtonProps: { danger: true },
      cancelText: "取消",
      onOk: async () => {
        try {
          // The form is read again on confirmation, so the other values it shows at that moment
          // are written together with the emptied key.
          onSaved(await updateModelSettings(buildModelPayload(type, { ...shown(type), api_key: "" }, "clears")));
          // Sets this one field only; a full refill would overwrite whatever else has been typed.
          form.setFieldValue(modelField(type, "api_key"), "");
          void message.success(`${name} Key 已清除`);
        } catch (error) {
          report("模型 Key 清除失败", error);
        }
      },
    });
  }

  return {
    switchModelProvider,
    testModel,
    saveModelSettings,
    clearModelKey,
    saving: saving.busy,
    testing: { text: testingText.busy, image: testingImage.busy },
  };
}
