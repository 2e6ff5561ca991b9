/*
 * Builds, places and updates the group of binding buttons that is added to the stores toolbar.
 * Each button carries its business mode in a data attribute, which updateBindingGroup reads back
 * to ask the conditions about that mode. Updating looks the group up in the document, so it does
 * nothing while no group is there.
 */
import type { BusinessMode } from "../../../contracts/bridge";
import { BUSINESS_MODE_LABELS } from "../../shared/business-mode";
import { writeAttribute } from "../../shared/document/dom-text";
import type { BindingConditions } from "./binding-conditions";
import { bindingGroup, GROUP_ID, isVisible } from "../page-elements";

const MODES = Object.keys(BUSINESS_MODE_LABELS) as BusinessMode[];
const COMPACT_BELOW = 1600;

/** One button for each business mode, in the look of the toolbar's own. */
export function buildBindingGroup(model: HTMLButtonElement, onBind: (mode: BusinessMode) => void): HTMLElement {
  const group = document.createElement("div");
  group.id = GROUP_ID;
  Object.assign(group.style, { flexWrap: "wrap", gap: "6px", zIndex: "20", maxWidth: "100%", flex: "none", margin: "0 8px 0 auto" });
  for (const mode of MODES) {
    const button = document.createElement("button");
    button.type = "button";
    button.className = model.className;
    button.dataset.businessMode = mode;
    button.textContent = `绑定${BUSINESS_MODE_LABELS[mode]}`;
    Object.assign(button.style, { height: "32px", color: "#fff", border: "0", background: "linear-gradient(135deg, #7c5cdb, #5b3fb8)" });
    button.addEventListener("click", () => onBind(mode));
    group.append(button);
  }
  return group;
}

/** Between the toolbar's search controls and its actions. */
export function positionBindingGroup(group: HTMLElement, toolbar: HTMLElement, refresh: HTMLButtonElement): void {
  // While the refresh button is out of view, the group keeps its last place and display.
  if (!isVisible(refresh)) return;
  // The slot is the direct child of the toolbar that holds the refresh button, or is that button
  // itself, since contains also accepts the node it is called on.
  const slot = [...toolbar.children].find((child) => child.contains(refresh));
  if (!slot) {
    group.style.display = "none";
    return;
  }
  // The group moves only when it is out of place, because reinserting it would take the keyboard
  // focus from its buttons.
  if (group.nextElementSibling !== slot) slot.before(group);
  // A window 1599 pixels wide gets the compact sizes, one of 1600 the wider ones.
  const isCompact = innerWidth < COMPACT_BELOW;
  writeAttribute(group, "data-compact", isCompact ? "1" : "0");
  group.style.display = "inline-flex";
  const size = isCompact ? { minWidth: "72px", padding: "0 6px", fontSize: "11px" } : { minWidth: "82px", padding: "0 9px", fontSize: "12px" };
  for (const button of group.children) Object.assign((button as HTMLElement).style, size);
}

export function updateBindingGroup(conditions: BindingConditions, isPreparing: boolean): void {
  for (const button of bindingGroup()?.querySelectorAll<HTMLButtonElement>("[data-business-mode]") ?? []) {
    const obstacle = conditions.obstacle(button.dataset.businessMode as BusinessMode);
    // A read in progress closes the buttons of all modes, also of those that have no obstacle of
    // their own.
    button.disabled = isPreparing || conditions.isReading() || obstacle !== "";
    button.style.opacity = button.disabled ? "0.5" : "";
    button.title = isPreparing ? "正在准备授权链接" : obstacle || "查看绑定操作说明，并复制授权链接";
  }
}
