import { App, Form } from "antd";
import { useCallback, useEffect, useRef, useState } from "react";
import type { AppSettings, CustomModelDefaults, ModelSettings } from "../../../contracts/core/settings";
import { getCustomModelDefaults, getModelSettings } from "../../core-api/settings";
import { failureText } from "../../shared/requests/error-message";
import { useLostAnswers } from "../../shared/requests/use-lost-answers";
import { isSameChoice, modelChoiceOf, modelFormValues, type ModelDrafts } from "./model-provider-state";

/** The one copy of the settings on the page, with the models' form, which outlives a change of the tab. */
export function useAppSettings() {
  const { message } = App.useApp();
  const [modelForm] = Form.useForm<ModelSettings>();
  const [settings, setSettings] = useState<AppSettings>();
  const [customDefaults, setCustomDefaults] = useState<CustomModelDefaults>({});
  const [drafts, setDrafts] = useState<ModelDrafts>({ text: {}, image: {} });
  const [loading, setLoading] = useState(true);
  const [failed, setFailed] = useState(false);
  const saves = useRef(0);
  const known = useRef(settings);
  useEffect(() => {
    known.current = settings;
  });

  const readSettings = useCallback(async function read(): Promise<AppSettings> {
    const known = saves.current;
    const record = await getModelSettings();
    // Read before a save had ended, it may lack what was saved.
    return known === saves.current ? record : read();
  }, []);

  const load = useCallback(() => {
    // Only a starting point for a custom service; the form works without it.
    const defaults = getCustomModelDefaults().catch((): CustomModelDefaults => ({}));
    return Promise.all([readSettings(), defaults])
      .then(
        ([record, customModels]) => {
          const before = known.current;
          setCustomDefaults(customModels);
          setSettings(record);
          setFailed(false);
          for (const type of ["text", "image"] as const) {
            const shown = modelChoiceOf(type, modelForm.getFieldsValue(true) as ModelSettings);
            const { provider, name, base_url, api_key } = shown;
            const next = modelChoiceOf(type, record);
            // What is being typed stays, and comes back with its provider when that is another.
            if (provider === next.provider && before && !isSameChoice(shown, modelChoiceOf(type, before))) continue;
            if (provider && provider !== next.provider) {
              setDrafts((drafts) => ({ ...drafts, [type]: { ...drafts[type], [provider]: { name, base_url, api_key } } }));
            }
            modelForm.setFieldsValue(modelFormValues(type, next));
          }
        },
        (error: unknown) => {
          setFailed(true);
          void message.error(failureText("设置加载失败", error));
        },
      )
      .finally(() => setLoading(false));
  }, [readSettings, modelForm, message]);

  useEffect(() => void load(), [load]);

  // What is being typed stays in the forms.
  useLostAnswers(() => readSettings().then(setSettings, () => undefined));

  const reload = useCallback(() => {
    setLoading(true);
    return load();
  }, [load]);

  /** Takes over the answer to a save. */
  const onSaved = useCallback((saved: AppSettings) => {
    saves.current += 1;
    setSettings(saved);
  }, []);

  return { settings, onSaved, loading, failed, reload, modelForm, customDefaults, drafts, setDrafts };
}
