import { Tabs } from "antd";
import type { ReactNode } from "react";
import { useState } from "react";
import { PageHeader } from "../shared/page/page-header";
import { BitBrowserSettingsPanel } from "../stores/bitbrowser-ui";
import { AIModelSettings } from "./ai-model-settings";
import { ImageConnectionPanel } from "./redesign/image-connection";
import { ImagePromptStudio } from "./redesign/prompt-studio";
import { CollectionSettingsCard } from "./settings/collection-settings";
import { ModelProviderCard } from "./settings/model-provider-card";
import { firstSettingsTab, SETTINGS_TABS, type SettingsTab } from "./settings/settings-tabs";
import { SystemCard } from "./settings/system-card";
import { useAppSettings } from "./settings/use-app-settings";
import "./settings/settings.css";

export default function SettingsPage() {
  const [firstTab] = useState(() => firstSettingsTab(window.location.hash));
  const { settings, setSettings, loading, reload, collectionForm, modelForm, customDefaults, drafts, setDrafts } = useAppSettings();

  const contents: Record<SettingsTab, ReactNode> = {
    system: <SystemCard />,
    store: <CollectionSettingsCard form={collectionForm} settings={settings} onSaved={setSettings} />,
    models: (
      <AIModelSettings
        nativePanel={
          <ModelProviderCard
            form={modelForm}
            settings={settings}
            customDefaults={customDefaults}
            drafts={drafts}
            onDrafts={setDrafts}
            loading={loading}
            onSaved={setSettings}
          />
        }
        imagePanel={<ImageConnectionPanel />}
        onChanged={reload}
      />
    ),
    prompts: <ImagePromptStudio />,
    bitbrowser: <BitBrowserSettingsPanel />,
  };

  return (
    <div className="settings-refresh">
      <PageHeader title="设置" />
      <Tabs
        className="settings-tabs"
        defaultActiveKey={firstTab}
        items={SETTINGS_TABS.map((tab) => ({ key: tab.key, label: <TabLabel {...tab} />, children: contents[tab.key] }))}
      />
    </div>
  );
}

function TabLabel({ label, note }: { label: string; note: string }) {
  if (!note) return label;
  return (
    <span className="settings-tab-label">
      <strong>{label}</strong>
      <small aria-hidden="true">{note}</small>
    </span>
  );
}
