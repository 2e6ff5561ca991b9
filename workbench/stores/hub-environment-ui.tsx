import { Button } from "antd";
import { useState } from "react";
import type { StoreHubBinding } from "../../contracts/core/stores";
import { HubEnvironmentDialog } from "./hub-environment-dialog";
import type { LocalStoreRow } from "./store-management-model";

interface Props {
  store: LocalStoreRow;
  binding: StoreHubBinding | undefined;
  disabled: boolean;
  /** Called with the saved binding, or with none after its removal. */
  onChanged: (binding: StoreHubBinding | undefined) => void;
}

/** Binds a store to a browser environment of this computer. */
export function HubEnvironmentButton({ store, binding, disabled, onChanged }: Props) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <Button size="small" disabled={disabled} onClick={() => setIsOpen(true)}>
        {binding ? "修改本机环境" : "绑定本机环境"}
      </Button>
      {isOpen && <HubEnvironmentDialog store={store} onChanged={onChanged} onClose={() => setIsOpen(false)} />}
    </>
  );
}
