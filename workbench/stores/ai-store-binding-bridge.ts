// Brings the binding of SHEIN stores to the member account onto the stores page. Runs apart from the page's own
// code: as a script of the page, and once more from the host after every load.
import { hostBridge } from "../shared/bridge";
import { createAuthorization } from "./binding/authorization";
import { createBindingConditions } from "./binding/binding-conditions";
import { buildBindingGroup, positionBindingGroup, updateBindingGroup } from "./binding/binding-group";
import { createRowUnbinding } from "./binding/row-unbinding";
import { bindingGroup, storesToolbar, toolbarButton, watchStoresPage } from "./page-elements";
import { STORE_AUTHORIZED_EVENT } from "./store-events";
import { externalStoreId } from "./store-identity";

declare global {
  interface Window {
    /**
     * The mark sits on the window, so a second run of the script in the same document finds it and
     * does nothing, while a newly loaded document has a new window and starts afresh.
     */
    __AI_STORE_BINDING_BRIDGE_LOADED__?: boolean;
  }
}

const CONDITIONS_LAST_MS = 30_000;

function start(): void {
  // This callback and the one for onSettled name constants declared further down. That holds
  // because conditions.read puts its work off to a microtask, so neither runs before start has set
  // them all.
  const updateButtons = () => updateBindingGroup(conditions, authorization.isBusy());
  const conditions = createBindingConditions({ onChange: updateButtons, onSettled: () => requestMount() });
  const authorization = createAuthorization({ conditions, onChange: updateButtons });
  const rows = createRowUnbinding({ conditions, onChange: updateButtons });

  function mount(): void {
    const toolbar = storesToolbar();
    if (!toolbar) {
      bindingGroup()?.remove();
      return;
    }
    const refresh = toolbarButton(toolbar, "刷新");
    if (refresh) {
      const existing = bindingGroup();
      const group = existing ?? buildBindingGroup(refresh, (mode) => void authorization.begin(mode));
      positionBindingGroup(group, toolbar, refresh);
      // Only a newly built group asks for the conditions. A finished read requests another mount,
      // so reading on each mount would go round without end.
      if (!existing) void conditions.read();
    }
    rows.decorateRows();
  }

  const requestMount = watchStoresPage(mount);

  const unsubscribe = hostBridge()?.onSheinOAuthResult?.((result) => {
    const storeId = externalStoreId({ externalStoreId: result?.externalStoreId });
    if (!storeId) return;
    authorization.complete(storeId);
    window.dispatchEvent(new CustomEvent(STORE_AUTHORIZED_EVENT, { detail: result }));
  });
  window.addEventListener("pagehide", () => unsubscribe?.(), { once: true });

  document.addEventListener("click", ({ target }) => {
    // The listener sits on the document and looks the button up at each click, so it still works
    // after the page has replaced its toolbar. A click on an icon or text inside the button counts
    // through closest.
    const button = target instanceof Element ? target.closest("button") : null;
    if (button && bindingGroup() && button === toolbarButton(storesToolbar(), "刷新")) void conditions.read();
  });
  window.addEventListener("focus", () => {
    // With a limit of 30,000 ms, coming back 31 seconds after the last read reads again, and after
    // 10 seconds it does not.
    if (bindingGroup() && !authorization.isBusy() && conditions.age() > CONDITIONS_LAST_MS) void conditions.read();
  });
}

if (!window.__AI_STORE_BINDING_BRIDGE_LOADED__) {
  window.__AI_STORE_BINDING_BRIDGE_LOADED__ = true;
  start();
}
