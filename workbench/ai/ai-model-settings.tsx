/*
 * Puts the quick set-up and the panels for individual providers on two tabs. The quick form
 * reports each state it takes over through onState, which updates the tag in the header and, the
 * first time only, may open the other tab. It also reports when it is busy, and both tabs are then
 * disabled so the user can't leave in the middle of a save.
 */
import { Alert, Collapse, Tabs, Tag } from "antd";
import { useCallback, useRef, useState, type ReactNode } from "react";
import type { AgnesSetup } from "../../contracts/core/agnes-setup";
import { AgnesQuickSetup } from "./agnes/quick-setup";

interface Props {
  /** The settings per provider. */
  nativePanel: ReactNode;
  /** The connection of the image redesign. */
  imagePanel: ReactNode;
  /** Awaited after a save of the quick set-up. */
  onChanged: () => Promise<unknown>;
}

export function AIModelSettings({ nativePanel, imagePanel, onChanged }: Props) {
  const [view, setView] = useState("quick");
  const [summary, setSummary] = useState<AgnesSetup["summary"]>();
  const [busy, setBusy] = useState(false);
  // A ref, because changing it needs no new render and onState can read it without being
  // recreated.
  const decided = useRef(false);

  // The summary follows every state, but the tab is decided once. Later saves and reads would
  // otherwise move a user who has since picked a tab. With recommended_active and is_new both
  // false the advanced tab opens; a new installation stays on the quick one.
  const onState = useCallback((setup: AgnesSetup) => {
    setSummary(setup.summary);
    if (decided.current) return;
    decided.current = true;
    // Whoever has set up providers one by one finds them first.
    if (!setup.recommended_active && !setup.is_new) setView("advanced");
  }, []);

  return (
    <section className="ai-model-settings">
      <header className="ai-model-settings-header">
        <div>
          <h3>AI大模型设置</h3>
          <p>配置商品文案、图片生成和 AI 改图使用的服务。</p>
        </div>
        {summary && <Tag>{`当前改图：${summary.image_workspace_provider === "grsai" ? "Grsai" : "Agnes"}`}</Tag>}
      </header>
      <Tabs
        aria-label="AI 配置方式"
        activeKey={view}
        onChange={setView}
        items={[
          {
            key: "quick",
            label: "Agnes 快捷配置",
            disabled: busy,
            forceRender: true,
            children: <AgnesQuickSetup onChanged={onChanged} onState={onState} onBusy={setBusy} />,
          },
          {
            key: "advanced",
            label: "其他服务商与高级设置",
            disabled: busy,
            children: (
              <div className="ai-model-settings-advanced">
                <Alert
                  type="info"
                  showIcon
                  title="需要分别配置文案、图片服务商，或使用 Grsai 改图时，在这里设置。Agnes 的常用配置可在“快捷配置”统一完成。"
                />
                {nativePanel}
                <Collapse items={[{ key: "redesign", label: "AI 改图专用服务 · Agnes / Grsai", forceRender: true, children: imagePanel }]} />
              </div>
            ),
          },
        ]}
      />
    </section>
  );
}
