// The tenant's product tables: no source column but a badge before the product's code, and clearer captions.
import { changedElements, type Changes } from "../shared/document/document-changes";
import { addClass, compactText, normalizedText, writeAttribute } from "../shared/document/dom-text";
import { makeElement } from "../shared/document/make-element";

/**
 * The keys are upper case because platformStyle looks them up that way. The numeric key 1688 is
 * stored as the string "1688", so text finds it too.
 */
const PLATFORM_STYLES: Readonly<Record<string, readonly [badge: string, kind: string]>> = {
  SHEIN: ["S", "shein"],
  TEMU: ["T", "temu"],
  1688: ["8", "alibaba"],
  AMAZON: ["a", "amazon"],
  LOCAL: ["L", "local"],
};

/**
 * A prefix followed by at least five letters, digits, hyphens or underscores, in either case and
 * anywhere in the text. "SKU-77120" fits with the six characters "-77120"; "123" has no prefix.
 */
const PRODUCT_CODE = /(?:LOCAL|SZ|SW|SH|SR|SKU|TM|AL)[-_A-Z0-9]{5,}/i;
/**
 * Holds the final caption "素材包状态", not the one the screen renders, because alignLibrary renames
 * the header before it looks here.
 */
const ALIGNED_COLUMNS = new Set(["价格", "图片", "状态 / 失败原因", "素材包状态"]);

/**
 * An unknown platform shows its first character, taken by code point so that a surrogate pair is
 * not cut in half: "TIKTOK_SHOP" gives "T" and "other". Empty text gives "·".
 */
export function platformStyle(platform: string): readonly [badge: string, kind: string] {
  const text = platform.toUpperCase();
  return PLATFORM_STYLES[text] ?? [[...text][0] ?? "·", "other"];
}

export function enhanceProductTables(changes: Changes): void {
  // Columns are found by exact caption and addressed by position from then on, so a header's index
  // must equal the index of its cell in each row. An absent column gives -1 and its branch is
  // skipped.
  for (const table of changedElements(changes, ".table-page-card .ant-table-wrapper")) {
    const headers = [...(table.querySelector(".ant-table-thead > tr")?.children ?? [])];
    const captions = headers.map(compactText);
    const column = (caption: string) => captions.indexOf(caption);
    const source = column("采集来源");
    const product = column("商品");
    const store = column("发布店铺");

    if (source >= 0 && product >= 0) {
      markColumn(table, headers, source, "marvik-source-column");
      const withBadges = !captions.includes("发布模式");
      for (const row of bodyRows(table)) relocateSource(row.children[source], row.children[product], withBadges);
    }
    if (store >= 0) {
      markColumn(table, headers, store, "marvik-published-store-column");
      for (const row of bodyRows(table)) showFullText(row.children[store]);
    }
    // Both captions count, since the first pass turns the one into the other and later passes must
    // still recognise the table.
    if (captions.includes("采集素材包") || captions.includes("素材包状态")) alignLibrary(table, headers);
  }
}

const bodyRows = (table: Element) => table.querySelectorAll(".ant-table-tbody > .ant-table-row");

/** With a fixed head the kit renders two tables, each with its own column group and the second with a row that measures. */
function markColumn(table: Element, headers: Element[], index: number, className: string): void {
  const rows = table.querySelectorAll("colgroup, .ant-table-tbody > :is(.ant-table-row, .ant-table-measure-row)");
  // A group or row with fewer children than the header has no element at this index, so such gaps
  // are skipped.
  for (const cell of [headers[index], ...[...rows].map((row) => row.children[index])]) if (cell) addClass(cell, className);
}

function relocateSource(source: Element | undefined, product: Element | undefined, withBadge: boolean): void {
  if (!source || !product) return;
  // Once renamed, the button is no longer found by this caption, so later passes leave it alone
  // until the screen renders "详情" again.
  const details = [...product.querySelectorAll("button")].find((button) => compactText(button) === "详情");
  if (details) {
    // Only the text changes, so that the button keeps the elements its screen has made.
    const text = document.createTreeWalker(details, NodeFilter.SHOW_TEXT).nextNode();
    if (text) text.nodeValue = "原链接信息编辑";
    addClass(details, "marvik-source-edit-action");
  }
  if (withBadge) addSourceBadge(product, normalizedText(source));
}

function addSourceBadge(product: Element, platform: string): void {
  if (product.querySelector(".marvik-source-badge")) return;
  // Only elements without children qualify: the text of an outer div contains the code as well,
  // and the badge would end up in front of the whole block.
  const code = [...product.querySelectorAll("span, div")].find(
    (element) => !element.childElementCount && PRODUCT_CODE.test(element.textContent ?? ""),
  );
  if (!code) return;
  const [text, kind] = platformStyle(platform);
  const badge = makeElement("span", `marvik-source-badge marvik-source-${kind}`, text);
  badge.title = `采集来源：${platform || "未知"}`;
  badge.setAttribute("role", "img");
  badge.setAttribute("aria-label", badge.title);
  code.prepend(badge);
  addClass(code, "marvik-product-code-line");
}

function showFullText(cell: Element | undefined): void {
  const text = cell && normalizedText(cell);
  // An empty cell gets no tooltip.
  if (text) writeAttribute(cell, "title", text);
}

function alignLibrary(table: Element, headers: Element[]): void {
  addClass(table, "marvik-collection-table");
  headers.forEach((header, index) => {
    if (normalizedText(header) === "采集素材包") {
      // The header may hold other elements beside its caption, so only the text node that consists
      // of the caption is changed. If the caption is split over several nodes, the walk ends at
      // null and nothing is written.
      const walker = document.createTreeWalker(header, NodeFilter.SHOW_TEXT);
      let text = walker.nextNode();
      while (text && text.nodeValue?.trim() !== "采集素材包") text = walker.nextNode();
      if (text) text.nodeValue = "素材包状态";
    }
    if (ALIGNED_COLUMNS.has(normalizedText(header))) markColumn(table, headers, index, "marvik-collection-aligned-column");
  });
}
