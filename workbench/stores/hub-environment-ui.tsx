import type { StoreHubBinding } from "../../contracts/core/stores";
import type { LocalStoreRow } from "./store-management-model";

interface Props {
  store: LocalStoreRow;
  binding: StoreHubBinding | undefined;
  disabled: boolean;
  /** Called with the saved binding, or with none after its removal. */
  onChanged: (binding: StoreHubBinding | undefined) => void;
}

/** Binds a store to a browser environment of this computer. */
export function HubEnvironmentButton(_props: Props) {
  return null;
}
