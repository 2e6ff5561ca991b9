// The personal centre of the side bar opens and closes; it starts closed.
import { writeAttribute, writeText } from "../shared/document/dom-text";

const COLLAPSED = "marvik-collapsed";

/**
 * The collapsed class on the area is the only state. Caption and ARIA attributes are derived from
 * it, so this has to run after each change of that class.
 */
function updateToggle(area: Element): void {
  const toggle = area.querySelector(".marvik-account-toggle");
  if (!toggle) return;
  const collapsed = area.classList.contains(COLLAPSED);
  writeText(toggle, collapsed ? "个人中心 ▾" : "个人中心 ▴");
  writeAttribute(toggle, "aria-expanded", String(!collapsed));
  writeAttribute(toggle, "aria-label", collapsed ? "展开个人中心" : "收起个人中心");
}

export function enhanceSidebarAccount(): void {
  const area = document.querySelector(".sidebar-account");
  if (!area) return;
  // The attribute marks the first visit. Without it every further pass would close an area the
  // member has opened.
  if (!area.hasAttribute("data-marvik-collapse-ready")) {
    area.setAttribute("data-marvik-collapse-ready", "1");
    area.classList.add(COLLAPSED);
  }
  // Checked apart from the attribute: if the toggle has been lost from the area, it is built again
  // and the area stays open or closed as it was.
  if (area.querySelector(".marvik-account-toggle")) return;
  const toggle = document.createElement("button");
  toggle.type = "button";
  toggle.className = "marvik-account-toggle";
  toggle.addEventListener("click", (event) => {
    event.stopPropagation();
    area.classList.toggle(COLLAPSED);
    updateToggle(area);
  });
  area.prepend(toggle);
  updateToggle(area);
}

function collapse(area: Element): void {
  area.classList.add(COLLAPSED);
  updateToggle(area);
}

/** Dialogs opened from the area lie outside the page's root: what happens in them leaves it open, as their way back. */
export function collapseAccountOnLeaving(): void {
  // Gives the open area, or null when it is closed or the event came from outside the root. The
  // body counts as page because key presses go there when nothing has focus.
  const openArea = ({ target }: Event) => {
    const isInPage = target instanceof Node && (target === document.body || document.getElementById("root")?.contains(target));
    return isInPage ? document.querySelector(`.sidebar-account:not(.${COLLAPSED})`) : null;
  };
  // Listens in the capture phase, so a page handler that stops the event from bubbling does not
  // keep the area open.
  document.addEventListener(
    "pointerdown",
    (event) => {
      const area = openArea(event);
      if (area && !area.contains(event.target as Node)) collapse(area);
    },
    true,
  );
  document.addEventListener("keydown", (event) => {
    const area = event.key === "Escape" && openArea(event);
    if (!area) return;
    // Asked before collapsing, since focus may be lost once the focused element is hidden. It then
    // moves to the toggle.
    const hadFocus = area.contains(document.activeElement);
    collapse(area);
    if (hadFocus) area.querySelector<HTMLElement>(".marvik-account-toggle")?.focus();
  });
}
