/*
 * Lists the profile bindings saved on this computer, for one store or for the whole account, with
 * actions to open or release each. Both the list and the actions belong to the panel model, and a
 * release first goes through a confirmation. When the bindings are stale, the last read list stays
 * visible but its actions are closed until a refresh.
 */
import { App, Button } from "antd";
import { confirmWith } from "../../shared/page/confirm-with";
import { BitBrowserBindingCell } from "./binding-cell";
import type { BitBrowserBinding } from "./bitbrowser-records";
import type { BitBrowserPanelModel } from "./use-bitbrowser-panel";

export function BindingsCard({ panel }: { panel: BitBrowserPanelModel }) {
  const { modal } = App.useApp();
  // Unsaved changes block opening a profile but not releasing a binding; a locked panel or stale
  // bindings block both.
  const { store, isLocked, isDirty, areBindingsStale } = panel;
  const bindings = store ? panel.bindings.filter(({ credential_id }) => credential_id === store.id) : panel.bindings;

  // The subject falls back to ids where names are empty: without a store name, supplier 88 and
  // profile "A" are shown as "店铺 ID：88 · A".
  const remove = (binding: BitBrowserBinding) =>
    confirmWith(modal, {
      title: "解除本机比特绑定",
      subject: [store?.name || `店铺 ID：${binding.supplier_id}`, binding.profile_name || binding.profile_id].join(" · "),
      content: "仅解除这家店铺在本机保存的比特环境绑定，确认继续？",
      okText: "解除绑定",
      okButtonProps: { danger: true },
      cancelText: "取消",
      onOk: () => panel.removeBinding(binding),
    });

  return (
    <div className="bit-card">
      <div className="bit-card-head">
        <h4>{store ? "当前比特绑定" : "本账号的比特绑定"}</h4>
        <Button size="small" disabled={panel.busy} onClick={() => void panel.refreshBindings()}>
          刷新绑定状态
        </Button>
      </div>
      {areBindingsStale && <p className="bit-warning">绑定状态尚未刷新，以下为上次读取结果。</p>}
      {bindings.map((binding) => (
        <div key={binding.credential_id} className="bit-bound">
          <div>
            {!store && <span>店铺 ID：{binding.supplier_id}</span>}
            <BitBrowserBindingCell binding={binding} />
          </div>
          <div className="bit-actions">
            <Button
              size="small"
              disabled={isLocked || isDirty || areBindingsStale}
              onClick={() => void panel.openProfile(binding.profile_id, "seller")}
            >
              打开已绑定环境
            </Button>
            <Button size="small" danger disabled={isLocked || areBindingsStale} onClick={() => remove(binding)}>
              解除本机比特绑定
            </Button>
          </div>
        </div>
      ))}
      {!bindings.length && <p className="bit-note">尚未读取到已保存的比特环境绑定。</p>}
    </div>
  );
}
