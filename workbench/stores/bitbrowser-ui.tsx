// BitBrowser profiles as stores are bound to them.
import type { StoreRow } from "./store-management-model";

export interface BitBrowserBinding {
  credential_id: string;
}

const NO_BINDINGS = { items: [] as BitBrowserBinding[], error: "", refresh: async () => {} };

export const useBitBrowserBindings = () => NO_BINDINGS;

export function BitBrowserBindingCell(_props: { binding: BitBrowserBinding | undefined }) {
  return null;
}

export function BitBrowserToolbar(_props: { onChanged: () => void }) {
  return null;
}

export function BitBrowserStoreButton(_props: { store: StoreRow; disabled?: boolean; onChanged: () => void }) {
  return null;
}

/** Connection to the local BitBrowser, on the settings page. */
export function BitBrowserSettingsPanel() {
  return null;
}
