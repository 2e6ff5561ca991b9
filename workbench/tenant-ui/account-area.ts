// The personal centre of the side bar opens and closes; it starts closed.
import { writeAttribute, writeText } from "../shared/dom-text";

const COLLAPSED = "marvik-collapsed";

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
  if (!area.hasAttribute("data-marvik-collapse-ready")) {
    area.setAttribute("data-marvik-collapse-ready", "1");
    area.classList.add(COLLAPSED);
  }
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

function collapse(): void {
  const area = document.querySelector(`.sidebar-account:not(.${COLLAPSED})`);
  if (!area) return;
  area.classList.add(COLLAPSED);
  updateToggle(area);
}

export function collapseAccountOnLeaving(): void {
  document.addEventListener(
    "pointerdown",
    (event) => {
      const area = document.querySelector(".sidebar-account");
      if (area && event.target instanceof Node && !area.contains(event.target)) collapse();
    },
    true,
  );
  document.addEventListener("keydown", (event) => {
    if (event.key === "Escape") collapse();
  });
}
