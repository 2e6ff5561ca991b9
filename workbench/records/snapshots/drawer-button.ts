/*
 * Keeps a button in place on a page that redraws itself. Each change of the document plans one
 * placement for the next frame, and the placement either finds the button where it belongs or
 * creates or moves it. The category button is the anchor when it exists; otherwise the visible
 * drawer's header is.
 */
import { makeElement as make } from "../../shared/document/make-element";

const CATEGORY_BUTTON = "ai-opportunity-category-tree-drawer-button";
const DRAWER_TITLE = "发布详情·机会商品发布";

const isVisible = (target: Element) => {
  const { width, height } = target.getBoundingClientRect();
  const { display, visibility } = getComputedStyle(target);
  return width > 0 && height > 0 && display !== "none" && visibility !== "hidden";
};

/** Where the open drawer of an opportunity publication has its own buttons. */
function drawerActions(): Element | null | undefined {
  // Ignores white space in the title and skips hidden drawers, which may stay in the document with
  // the same title.
  const title = [...document.querySelectorAll(".ant-drawer-title")].find(
    (candidate) => candidate.textContent?.replace(/\s/g, "") === DRAWER_TITLE && isVisible(candidate),
  );
  const header = title?.closest(".ant-drawer-header");
  return header?.querySelector(".ant-drawer-extra") ?? header;
}

/** Keeps a button in the drawer, whichever way the page draws and removes it. */
export function keepDrawerButton(id: string, caption: string, open: () => void): void {
  let isPlanned = false;

  const place = () => {
    isPlanned = false;
    const categoryButton = document.getElementById(CATEGORY_BUTTON);
    const own = document.getElementById(id);
    // Without this exit each placement would change the document and so plan the next. With no
    // category button both sides are null when the button stands first.
    if (own && (id === CATEGORY_BUTTON || own.previousElementSibling === categoryButton)) return;
    const host = categoryButton?.parentElement ?? drawerActions();
    if (!host) return;
    // A button that is still in the document is moved, not rebuilt, so its click listener is
    // attached once.
    const button = own ?? make("button", { id, className: "ai-snapshot-entry", ariaHasPopup: "dialog" }, caption);
    if (!own) button.addEventListener("click", open);
    if (categoryButton) categoryButton.after(button);
    else if (button.parentElement !== host) host.prepend(button);
  };
  // Many changes within one frame lead to a single placement.
  const plan = () => {
    if (isPlanned) return;
    isPlanned = true;
    requestAnimationFrame(place);
  };

  plan();
  new MutationObserver(plan).observe(document.documentElement, { childList: true, subtree: true });
}
