import { App, Form } from "antd";
import { useCallback, useEffect, useState } from "react";
import type { AppSettings, CollectionSettings, CustomModelDefaults, ModelSettings } from "../../../contracts/core/settings";
import { getCustomModelDefaults, getModelSettings } from "../../core-api/settings";
import { collectionFormValues } from "./collection-payload";
import { modelChoiceOf, modelFormValues, type ModelDrafts } from "./model-provider-state";

/** The one copy of the settings on the page, with the two forms that show it. They outlive a change of the tab. */
export function useAppSettings() {
  const { message } = App.useApp();
  const [collectionForm] = Form.useForm<CollectionSettings>();
  const [modelForm] = Form.useForm<ModelSettings>();
  const [settings, setSettings] = useState<AppSettings>();
  const [customDefaults, setCustomDefaults] = useState<CustomModelDefaults>({});
  const [drafts, setDrafts] = useState<ModelDrafts>({ text: {}, image: {} });
  const [loading, setLoading] = useState(true);

  const load = useCallback(() => {
    // Only a starting point for a custom service; the form works without it.
    const defaults = getCustomModelDefaults().catch((): CustomModelDefaults => ({}));
    return Promise.all([getModelSettings(), defaults])
      .then(
        ([record, customModels]) => {
          setCustomDefaults(customModels);
          setSettings(record);
          collectionForm.setFieldsValue(collectionFormValues(record));
          for (const type of ["text", "image"] as const) modelForm.setFieldsValue(modelFormValues(type, modelChoiceOf(type, record)));
        },
        () => void message.error("设置加载失败"),
      )
      .finally(() => setLoading(false));
  }, [collectionForm, modelForm, message]);

  useEffect(() => void load(), [load]);

  const reload = useCallback(() => {
    setLoading(true);
    return load();
  }, [load]);

  return { settings, setSettings, loading, reload, collectionForm, modelForm, customDefaults, drafts, setDrafts };
}
