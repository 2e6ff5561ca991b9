// The seller's BitBrowser profiles: which store is signed in where, and the panel that settles it.
import { Button, Modal } from "antd";
import { useState, type ReactNode } from "react";
import { BitBrowserPanel } from "./bitbrowser/bitbrowser-panel";
import type { LocalStoreRow } from "./store-management-model";
import "./bitbrowser-ui.css";

export { BitBrowserBindingCell } from "./bitbrowser/binding-cell";
export { BitBrowserPanel, BitBrowserPanel as BitBrowserSettingsPanel } from "./bitbrowser/bitbrowser-panel";
export type { BitBrowserBinding } from "./bitbrowser/bitbrowser-records";
export { useBitBrowserBindings } from "./bitbrowser/use-bitbrowser-bindings";

export function BitBrowserToolbar({ onChanged }: { onChanged?: () => void }) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <Button className="bit-toolbar-button" onClick={() => setIsOpen(true)}>
        比特浏览器接入
      </Button>
      {isOpen && (
        <PanelDialog title="比特浏览器接入" onClose={() => setIsOpen(false)}>
          <BitBrowserPanel onChanged={onChanged} />
        </PanelDialog>
      )}
    </>
  );
}

interface StoreButtonProps {
  store: LocalStoreRow;
  disabled?: boolean;
  onChanged?: () => void;
}

export function BitBrowserStoreButton({ store, disabled = false, onChanged }: StoreButtonProps) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <Button className="bit-store-button" size="small" disabled={disabled} onClick={() => setIsOpen(true)}>
        比特环境
      </Button>
      {isOpen && (
        <PanelDialog title="比特浏览器 · 店铺环境" onClose={() => setIsOpen(false)}>
          <BitBrowserPanel key={store.id} store={store} onChanged={onChanged} />
        </PanelDialog>
      )}
    </>
  );
}

const PanelDialog = ({ title, onClose, children }: { title: string; onClose: () => void; children: ReactNode }) => (
  <Modal open className="bit-browser-modal" width={1000} title={title} footer={null} onCancel={onClose}>
    {children}
  </Modal>
);
