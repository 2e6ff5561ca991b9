/*
 * Shows the connection settings and the buttons to save, re-read and test them. The typed values
 * live in the panel model, not here, so every edit goes through its edit methods and may drop the
 * loaded profiles. A stored key is only hinted at in the placeholder, and leaving the field empty
 * keeps it. Testing needs saved settings, because the test sends none of the typed values.
 */
import { App, Button, Checkbox, Input } from "antd";
import { CodeField } from "../../shared/fields/typed-fields";
import { confirmWith } from "../../shared/page/confirm-with";
import type { BitBrowserPanelModel } from "./use-bitbrowser-panel";

export function ConnectionCard({ panel }: { panel: BitBrowserPanelModel }) {
  // The modal comes from antd's App context, so an App element must stand above this card, as in
  // the tests.
  const { modal } = App.useApp();
  const { settings, address, isDirty, isLocked, isReachable, health } = panel;

  const readAgain = () => {
    // With nothing to lose the reading starts at once, without a question.
    if (!isDirty) return void panel.readConfig();
    confirmWith(modal, {
      title: "重新读取设置",
      content: "重新读取将放弃当前尚未保存的连接设置，确认继续？",
      okText: "重新读取",
      okButtonProps: { danger: true },
      cancelText: "取消",
      // Reading replaces the address and empties the key, so it may run only after the seller has
      // agreed.
      onOk: () => panel.readConfig(),
    });
  };

  return (
    <div className="bit-card">
      <h4>1. 连接设置</h4>
      <p className="bit-note">从比特浏览器“系统设置”复制实际 Local API 地址。</p>
      <div className="bit-fields">
        <label>
          本地 API 地址
          <CodeField
            aria-label="比特本地 API 地址"
            placeholder="http://127.0.0.1:端口"
            value={address}
            disabled={isLocked}
            onChange={panel.editAddress}
          />
        </label>
        <label>
          API 密钥（如已启用鉴权）
          <Input.Password
            aria-label="比特 API 密钥"
            autoComplete="new-password"
            placeholder={settings?.api_key_configured ? "已保存，留空保持原密钥" : "按比特设置填写"}
            value={panel.key}
            disabled={isLocked}
            onChange={({ target }) => panel.editKey(target.value)}
          />
        </label>
      </div>
      {settings?.api_key_configured && (
        <Checkbox checked={panel.clearKey} disabled={isLocked} onChange={({ target }) => panel.editClearKey(target.checked)}>
          清除已保存的 API 密钥
        </Checkbox>
      )}
      <div className="bit-actions">
        <Button type="primary" disabled={isLocked || !settings || !address.trim()} onClick={() => void panel.saveConfig()}>
          保存连接设置
        </Button>
        <Button disabled={isLocked} onClick={readAgain}>
          重新读取设置
        </Button>
        <Button disabled={!isReachable} onClick={() => void panel.testHealth()}>
          检测连接
        </Button>
        {health !== undefined && <span className={health ? "bit-positive" : "muted-text"}>{health ? "Local API 已连接" : "尚未连接"}</span>}
      </div>
      {isDirty && <p className="bit-warning">连接设置已修改，请先保存，再读取或打开环境。</p>}
    </div>
  );
}
