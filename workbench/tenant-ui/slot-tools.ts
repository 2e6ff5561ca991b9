import { changedElements, type Changes } from "../shared/document/document-changes";
import { addClass, writeAttribute } from "../shared/document/dom-text";

/** The material pack's image tools show only icons; their names become tooltips. */
export function enhanceSlotTools(changes: Changes): void {
  for (const tool of changedElements(changes, ".image-slot-secondary-actions button[aria-label]")) {
    writeAttribute(tool, "title", tool.getAttribute("aria-label") ?? "");
    addClass(tool, "marvik-image-tool");
  }
}
