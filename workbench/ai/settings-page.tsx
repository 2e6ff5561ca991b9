/*
 * Shows the settings screen as tabs and opens the one that the URL hash names at the first render.
 * A single useAppSettings call feeds both the store tab and the models tab, so a save in either
 * hands its answer to the same onSaved. Until there are settings, these two tabs show a loading or
 * error state in place of their forms. The remaining tabs take nothing from this state.
 */
import { Tabs } from "antd";
import type { ReactNode } from "react";
import { useState } from "react";
import { PageHeader } from "../shared/page/page-header";
import { ErrorState, LoadingState } from "../shared/page/state-view";
import { BitBrowserSettingsPanel } from "../stores/bitbrowser-ui";
import { AIModelSettings } from "./ai-model-settings";
import { ImageConnectionPanel } from "./redesign/image-connection";
import { ImagePromptStudio } from "./redesign/prompt-studio";
import { modelChanges } from "../shared/requests/signals";
import { CollectionSettingsCard } from "./settings/collection-settings";
import { ModelProviderCard } from "./settings/model-provider-card";
import { firstSettingsTab, SETTINGS_TABS, type SettingsTab } from "./settings/settings-tabs";
import { SystemCard } from "./settings/system-card";
import { useAppSettings } from "./settings/use-app-settings";
import "./settings/settings.css";

export default function SettingsPage() {
  // The hash is read once, when the page mounts. Tabs takes the result as its default key, so a
  // later change of the hash does not move the user to another tab.
  const [firstTab] = useState(() => firstSettingsTab(window.location.hash));
  const { settings, onSaved, loading, failed, reload, modelForm, customDefaults, drafts, setDrafts } = useAppSettings();
  // A retry sets loading while failed may still be true, so the loading text wins over the old
  // error.
  const unread = failed && !loading ? <ErrorState message="设置暂时无法读取，请重试。" onRetry={reload} /> : <LoadingState text="正在读取设置…" />;

  // The Record type makes the type check demand content for every tab key.
  const contents: Record<SettingsTab, ReactNode> = {
    system: <SystemCard />,
    store: <CollectionSettingsCard settings={settings} unread={unread} onSaved={onSaved} />,
    models: (
      <AIModelSettings
        nativePanel={
          settings ? (
            <ModelProviderCard
              form={modelForm}
              settings={settings}
              customDefaults={customDefaults}
              drafts={drafts}
              onDrafts={setDrafts}
              loading={loading}
              onSaved={(saved) => {
                onSaved(saved);
                // Sent after onSaved, so the page's own settings are handed over before listeners
                // hear of the change.
                modelChanges.send();
              }}
            />
          ) : (
            unread
          )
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

/**
 * The note is hidden from screen readers, which leaves the label alone as the tab's name. An empty
 * note gives the bare label.
 */
function TabLabel({ label, note }: { label: string; note: string }) {
  if (!note) return label;
  return (
    <span className="settings-tab-label">
      <strong>{label}</strong>
      <small aria-hidden="true">{note}</small>
    </span>
  );
}
