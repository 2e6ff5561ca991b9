/*
 * Shows the BitBrowser cards either inside a page or in a dialog. Both forms call
 * useBitBrowserPanel themselves and hand the one resulting model to PanelCards, so the four cards
 * share the same state, lock and messages. They differ in how unsaved connection settings and
 * running writes are guarded: the page form reports them through useUnsavedInput, the dialog
 * passes them to LockedModal.
 */
import { Tag } from "antd";
import { LockedModal } from "../../shared/page/locked-modal";
import { useUnsavedInput } from "../../shared/page/unsaved-input";
import { rowMode, type LocalStoreRow } from "../store-management-model";
import { AuthorizationCard } from "./authorization-card";
import { BindingsCard } from "./bindings-card";
import { ConnectionCard } from "./connection-card";
import { ProfilesCard } from "./profiles-card";
import { useBitBrowserPanel, type BitBrowserPanelModel, type PanelStore } from "./use-bitbrowser-panel";
import "../bitbrowser-ui.css";

interface Props {
  /** Without one the panel works for the whole account. */
  store?: LocalStoreRow;
  /** After the binding of a store has changed. */
  onChanged?: (() => void) | undefined;
}

/**
 * Reduces a table row to what the panel needs. The id later goes out as credential_id, and the
 * supplierId is compared with the Core's replies.
 */
const panelStore = (store: LocalStoreRow): PanelStore => ({
  id: store.id,
  name: store.store_name,
  supplierId: store.supplier_id,
  mode: rowMode(store),
});

/** Ties the workbench to the BitBrowser on this computer: connection, profiles, authorization and bindings. */
export function BitBrowserPanel({ store, onChanged }: Props) {
  // Without a store the hook gets undefined, which makes it work for the whole account and take
  // the business mode from the panel's own choice.
  const panel = useBitBrowserPanel(store && panelStore(store), onChanged);
  useUnsavedInput(() => panel.isDirty, { busy: panel.isWriting });
  return <PanelCards panel={panel} />;
}

/**
 * Holds the model outside the modal's content, because the modal itself needs isWriting and
 * isDirty to decide about closing.
 */
export function BitBrowserDialog({ store, onChanged, onClose }: Props & { onClose: () => void }) {
  const panel = useBitBrowserPanel(store && panelStore(store), onChanged);
  return (
    <LockedModal
      open
      className="bit-browser-modal"
      width={1000}
      title={store ? "比特浏览器 · 店铺环境" : "比特浏览器接入"}
      footer={null}
      busy={panel.isWriting}
      hasChanges={() => panel.isDirty}
      onCancel={onClose}
    >
      <PanelCards panel={panel} />
    </LockedModal>
  );
}

/**
 * Messages stand above the cards, since any card's action can set them. An error is an alert,
 * while a notice is a status that may still be marked bad.
 */
function PanelCards({ panel }: { panel: BitBrowserPanelModel }) {
  const { store } = panel;
  return (
    <section className="bit-panel" aria-label={store ? "比特店铺环境接入" : "比特浏览器接入"}>
      <header className="bit-panel-header">
        <div>
          <h3>比特浏览器接入</h3>
          <p>
            {store
              ? `${store.name || "目标店铺"} · 店铺 ID ${store.supplierId || "待核对"}`
              : "连接本机比特浏览器，准备采集插件，并在指定环境中完成店铺授权。"}
          </p>
        </div>
        <Tag color="geekblue">独立环境绑定</Tag>
      </header>
      {panel.error && <p className="bit-error" role="alert">{panel.error}</p>}
      {panel.notice && <p className={`bit-notice ${panel.isNoticeBad ? "is-bad" : ""}`.trim()} role="status">{panel.notice}</p>}
      <ConnectionCard panel={panel} />
      <ProfilesCard panel={panel} />
      <AuthorizationCard panel={panel} />
      <BindingsCard panel={panel} />
    </section>
  );
}
