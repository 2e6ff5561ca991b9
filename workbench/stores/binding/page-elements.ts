// How add-ons find the stores page: by what stands in the document, for they share no code with the screen.
import { compactText } from "../../tenant-ui/dom-text";

export const GROUP_ID = "ai-store-binding-bridge";
const SEARCH_FIELD = 'input[placeholder*="搜索店铺"]';
const OVERLAYS = ".ant-popover, .ant-modal, .ant-dropdown, [role='dialog']";

/** Nodes whose coming or going may change what the add-on has to do. */
export const CONCERNING = `${SEARCH_FIELD}, tbody, tr, #${GROUP_ID}`;

export const bindingGroup = (): HTMLElement | null => document.getElementById(GROUP_ID);

/** The toolbar of the stores table while it is in view. */
export function storesToolbar(): HTMLElement | null {
  const field = [...document.querySelectorAll<HTMLElement>(SEARCH_FIELD)].find(isVisible);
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

export function isVisible(element: Element): boolean {
  if (!element.isConnected) return false;
  for (let part: Element | null = element; part && part !== document.documentElement; part = part.parentElement) {
    const { display, visibility, opacity } = getComputedStyle(part);
    if (display === "none" || visibility === "hidden" || opacity === "0") return false;
  }
  const { width, height, left, right, top, bottom } = element.getBoundingClientRect();
  return width > 0 && height > 0 && right > 0 && bottom > 0 && left < innerWidth && top < innerHeight;
}
