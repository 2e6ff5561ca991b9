import { addClass, normalizedText } from "../shared/document/dom-text";

/** Marks open drawers that show a publication, and which kind it is. */
export function enhancePublishDetails(): void {
  for (const summary of document.querySelectorAll(".shein-pipeline-summary")) {
    const drawer = summary.closest(".ant-drawer");
    const title = drawer?.querySelector(".ant-drawer-title");
    if (!drawer || !title) continue;
    const kind = normalizedText(title).includes("机会商品") ? "opportunity" : "normal";
    addClass(drawer, "marvik-publish-detail", "marvik-publish-detail-root", `marvik-publish-${kind}`);
  }
}
