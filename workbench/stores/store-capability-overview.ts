// Adds "运营能力" to the toolbar of the stores page. Runs apart from the page's own code, as a script of the page.
import { makeElement } from "../shared/document/make-element";
import { createCapabilityDialog } from "./capability/capability-dialog";
import { bindingGroup, isDisplayed, storesToolbar, toolbarButton, watchStoresPage } from "./page-elements";

declare global {
  interface Window {
    __AI_STORE_CAPABILITY_OVERVIEW_LOADED__?: boolean;
  }
}

const BUTTON_ID = "ai-store-capability-button";

function start(): void {
  const dialog = createCapabilityDialog();

  function mount(): void {
    const toolbar = storesToolbar(isDisplayed);
    const existing = document.getElementById(BUTTON_ID);
    if (!toolbar) {
      existing?.remove();
      dialog.close();
      return;
    }
    const refresh = toolbarButton(toolbar, "刷新");
    if (refresh) place(existing ?? makeButton(refresh), refresh);
  }

  function makeButton(model: HTMLButtonElement): HTMLButtonElement {
    const button = makeElement("button", { id: BUTTON_ID, className: model.className }, "运营能力");
    Object.assign(button.style, { height: "32px", marginRight: "8px", borderColor: "#1677ff", color: "#0b5fd8", fontWeight: "600", whiteSpace: "nowrap" });
    button.addEventListener("click", () => void dialog.open());
    return button;
  }

  watchStoresPage(mount);
}

/** Before the binding buttons, or first among the toolbar's actions while there are none. */
function place(button: HTMLElement, refresh: HTMLButtonElement): void {
  const group = bindingGroup();
  const container = group?.parentElement ?? refresh.closest(".table-page-toolbar-actions") ?? refresh.parentElement;
  if (button.parentElement !== container) container?.insertBefore(button, group ?? container.firstChild);
}

if (!window.__AI_STORE_CAPABILITY_OVERVIEW_LOADED__) {
  window.__AI_STORE_CAPABILITY_OVERVIEW_LOADED__ = true;
  start();
}
