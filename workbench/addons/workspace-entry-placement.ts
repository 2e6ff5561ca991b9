// Shows the download of the collector extension where collecting happens: first in the product library's toolbar.
import { addClass, writeAttribute } from "../shared/document/dom-text";
import { makeElement } from "../shared/document/make-element";
import "./workspace-entry-placement.css";

const PROXY = "workspace-download-proxy";

/**
 * The style alone is not enough: an element inside a hidden parent keeps its own display value but
 * has no size. Measuring comes last because it is the costly part.
 */
function isVisible(element: HTMLElement): boolean {
  if (!element.isConnected) return false;
  const { display, visibility, opacity } = getComputedStyle(element);
  if (display === "none" || visibility === "hidden" || opacity === "0") return false;
  const { width, height } = element.getBoundingClientRect();
  return width > 0 && height > 0;
}

const findTargets = () => {
  const area = document.querySelector(".sidebar-download-area");
  const field = document.querySelector<HTMLInputElement>(".table-page-toolbar input[placeholder='搜索商品标题、SKU']");
  const toolbar = field?.closest(".table-page-toolbar");
  return {
    area,
    source: area?.querySelector<HTMLButtonElement>(".sidebar-download-button"),
    field,
    toolbar,
    actions: toolbar?.querySelector(".table-page-toolbar-actions"),
  };
};

/**
 * Writes only a differing state, because the observer below watches the disabled attribute and
 * would be woken by an equal value as well.
 */
function syncProxyButton(proxy: HTMLButtonElement, source: HTMLButtonElement): void {
  if (proxy.disabled !== source.disabled) proxy.disabled = source.disabled;
  writeAttribute(proxy, "aria-disabled", String(source.disabled));
}

export function placeExtensionDownload({ area, source, field, actions } = findTargets()): void {
  if (!area || !source) return;
  // The original button stays in the document, since the proxy passes its clicks on to it.
  addClass(area, "workspace-download-source");
  writeAttribute(area, "aria-hidden", "true");
  if (!actions || !field || !isVisible(field)) {
    // Searched in the whole document, as the toolbar that held a proxy may no longer be the one
    // found.
    for (const proxy of document.querySelectorAll(`.${PROXY}`)) proxy.remove();
    return;
  }
  // An existing proxy is used again, so repeated runs do not add a second button.
  let proxy = actions.querySelector<HTMLButtonElement>(`:scope > .${PROXY}`);
  if (!proxy) {
    proxy = makeElement("button", `plain-button ${PROXY}`, "下载采集插件");
    // Asked at the click: the side bar may have made its button anew.
    proxy.addEventListener("click", () => findTargets().source?.click());
    actions.prepend(proxy);
  }
  syncProxyButton(proxy, source);
}

export function startEntryPlacement(): void {
  let targets = findTargets();
  let pending = false;

  const reconcilePlacement = () => {
    // Many changes in one turn lead to a single run in the microtask.
    if (pending) return;
    pending = true;
    queueMicrotask(() => {
      // Cleared before the work, so changes made during it or an error in it cannot block later
      // runs.
      pending = false;
      try {
        targets = findTargets();
        placeExtensionDownload(targets);
      } catch (error) {
        console.error("[workspace-entry-placement] entry placement failed", error);
      }
    });
  };

  /** Measuring costs a layout. Rows that come and go beside settled targets cannot move them. */
  const concerns = ({ target }: MutationRecord) => {
    const { area, toolbar } = targets;
    // While a target is missing or detached, any change may be the one that brings it back.
    if (!area?.isConnected || !toolbar?.isConnected) return true;
    // A change matters inside a target or on one of its ancestors, which may hide or move it.
    return [area, toolbar].some((place) => place.contains(target) || target.contains(place));
  };

  new MutationObserver((records) => {
    if (records.some(concerns)) reconcilePlacement();
  }).observe(document.documentElement, {
    attributeFilter: ["class", "disabled", "hidden", "style"],
    childList: true,
    subtree: true,
  });
  // These can change what is visible without a change that the observer watches.
  for (const event of ["popstate", "hashchange", "resize"]) window.addEventListener(event, reconcilePlacement);
  reconcilePlacement();
}
