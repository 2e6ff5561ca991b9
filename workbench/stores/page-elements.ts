// How add-ons find the stores page: by what stands in the document, for they share no code with the screen.
import { compactText, createPassScheduler } from "../shared/document/dom-text";

export const GROUP_ID = "ai-store-binding-bridge";
const SEARCH_FIELD = 'input[placeholder*="搜索店铺"]';
const OVERLAYS = ".ant-popover, .ant-modal, .ant-dropdown, [role='dialog']";

const MOUNT_INTERVAL_MS = 5_000;

/** Nodes whose coming or going may change what an add-on has to do. */
const CONCERNING = `${SEARCH_FIELD}, tbody, tr, #${GROUP_ID}`;

/** Has the add-on look after its controls whenever the stores page may have changed. Returns how to ask for it. */
export function watchStoresPage(mount: () => void): () => void {
  const requestMount = createPassScheduler(mount);
  new MutationObserver((changes) => {
    const nodes = changes.flatMap(({ addedNodes, removedNodes }) => [...addedNodes, ...removedNodes]);
    if (nodes.some((node) => node instanceof Element && (node.matches(CONCERNING) || node.querySelector(CONCERNING)))) requestMount();
  }).observe(document.documentElement, { childList: true, subtree: true });
  document.addEventListener("DOMContentLoaded", requestMount, { once: true });
  window.addEventListener("resize", requestMount);
  setInterval(requestMount, MOUNT_INTERVAL_MS);
  requestMount();
  return requestMount;
}

export const bindingGroup = (): HTMLElement | null => document.getElementById(GROUP_ID);

/** The toolbar of the stores table while the page shows it. */
export function storesToolbar(isShown = isVisible): HTMLElement | null {
  const field = [...document.querySelectorAll<HTMLElement>(SEARCH_FIELD)].find(isShown);
  return field?.closest<HTMLElement>(".table-page-toolbar") ?? null;
}

export function toolbarButton(toolbar: Element | null, caption: string): HTMLButtonElement | undefined {
  const buttons = [...(toolbar?.querySelectorAll("button") ?? [])].filter(
    (button) => !button.closest(`#${GROUP_ID}`) && !button.closest(OVERLAYS),
  );
  return (
    buttons.find((button) => compactText(button) === caption) ??
    buttons.find((button) => (button.getAttribute("aria-label") ?? "").replace(/\s+/g, "") === caption)
  );
}

/** Laid out, be it outside the window. */
export function isDisplayed(element: Element): boolean {
  const { width, height } = element.getBoundingClientRect();
  return width > 0 && height > 0 && getComputedStyle(element).visibility !== "hidden";
}

export function isVisible(element: Element): boolean {
  if (!element.isConnected || !isDisplayed(element)) return false;
  for (let part: Element | null = element; part && part !== document.documentElement; part = part.parentElement) {
    const { display, visibility, opacity } = getComputedStyle(part);
    if (display === "none" || visibility === "hidden" || opacity === "0") return false;
  }
  const { left, right, top, bottom } = element.getBoundingClientRect();
  return right > 0 && bottom > 0 && left < innerWidth && top < innerHeight;
}
