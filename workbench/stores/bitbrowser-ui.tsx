// The seller's BitBrowser profiles: which store is signed in where, and the panel that settles it.
import { Button } from "antd";
import { useState } from "react";
import { BitBrowserDialog } from "./bitbrowser/bitbrowser-panel";
import "./bitbrowser-ui.css";

export { BitBrowserBindingCell } from "./bitbrowser/binding-cell";
export { BitBrowserDialog, BitBrowserPanel, BitBrowserPanel as BitBrowserSettingsPanel } from "./bitbrowser/bitbrowser-panel";
export type { BitBrowserBinding } from "./bitbrowser/bitbrowser-records";
export { useBitBrowserBindings } from "./bitbrowser/use-bitbrowser-bindings";

export function BitBrowserToolbar({ onChanged }: { onChanged?: () => void }) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <Button className="bit-toolbar-button" onClick={() => setIsOpen(true)}>
        比特浏览器接入
      </Button>
      {isOpen && <BitBrowserDialog onChanged={onChanged} onClose={() => setIsOpen(false)} />}
    </>
  );
}

/** Opens the dialog for a row's store. */
export const BitBrowserStoreButton = ({ disabled, onOpen }: { disabled: boolean; onOpen: () => void }) => (
  <Button className="bit-store-button" size="small" disabled={disabled} onClick={onOpen}>
    比特环境
  </Button>
);
