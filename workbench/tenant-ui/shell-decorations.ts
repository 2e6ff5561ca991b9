/*
 * Decorates the frame around the screens and the status tags within them, and records on the body
 * which page is open. The status tags are taken from the changes passed in, while the header, the
 * side menu and the route are looked up afresh on each call. Additions are made only where their
 * own class is not yet found, so the functions can run repeatedly over the same document. No state
 * is kept beside the document: what a function needs to know about an earlier run it reads from
 * the classes and data attributes left there.
 */
import { changedElements, type Changes } from "../shared/document/document-changes";
import { normalizedText, writeText } from "../shared/document/dom-text";
import { makeIcon, type IconName } from "./icons";

const HEADER_CAPTION = "采集 · 创作 · 发布 · 运营";

/**
 * Matched by inclusion in the item's text, first entry first, so a counter beside the caption does
 * no harm.
 */
const SIDEBAR_ICON_RULES: readonly (readonly [string, IconName])[] = [
  ["采集商品库", "library"],
  ["核价图", "shieldImage"],
  ["店铺后台管理", "store"],
  ["发布商品记录", "publish"],
  ["订单管理", "orders"],
  ["AI任务中心", "tasks"],
  ["设置", "settings"],
];

const SUCCESS_TEXTS = new Set([
  "已生成",
  "AI文案生成完成",
  "文案生成完成",
  "可采用",
  "已验收",
  "采集成功",
  "发布成功",
  "已授权",
  "已启用",
  "有效",
  "成功",
]);

/** The first word found in the route names the page for the style sheets. */
const PAGE_CLASSES: readonly (readonly [word: string, page: string])[] = [
  ["generator", "generator"],
  ["products", "products"],
  ["heat", "heatmaps"],
  ["shein-stores", "stores"],
  ["publication", "publication"],
  ["orders", "orders"],
  ["tasks", "tasks"],
  ["settings", "settings"],
];

export function enhanceAppHeader(): void {
  const header = document.querySelector(".app-header");
  if (!header) return;
  const caption = header.querySelector(".halcy-header-caption");
  if (caption) writeText(caption, HEADER_CAPTION);
  if (header.querySelector(".marvik-header-system-badge")) return;
  const badge = document.createElement("span");
  badge.className = "marvik-header-system-badge";
  badge.append(document.createElement("i"), "ERP CONTROL CENTER");
  header.append(badge);
}

export function enhanceStatusTags(changes: Changes): void {
  for (const tag of changedElements(changes, ".ant-tag")) {
    const icon = tag.querySelector(".marvik-status-icon");
    // The mark is part of the tag's text, so a marked tag reads "✓采集成功". Without cutting it off,
    // the text would miss the set and the next pass would take the mark away again.
    const text = normalizedText(tag).replace(/^✓\s*/, "");
    if (SUCCESS_TEXTS.has(text)) {
      // A tag that already has the mark, or a drawing of its own, is left as it is.
      if (icon || tag.querySelector(".anticon, svg")) continue;
      const mark = document.createElement("span");
      mark.className = "marvik-status-icon";
      mark.setAttribute("aria-hidden", "true");
      mark.textContent = "✓";
      tag.prepend(mark);
      tag.classList.add("marvik-success-status");
    } else if (icon || tag.classList.contains("marvik-success-status")) {
      // The kit reuses a tag for the next status: a failure must not keep the mark of the success before it.
      icon?.remove();
      tag.classList.remove("marvik-success-status");
    }
  }
}

export function enhanceSidebarIcons(): void {
  for (const item of document.querySelectorAll(".side-menu .ant-menu-item")) {
    if (item.querySelector(".marvik-nav-icon")) continue;
    const text = item.textContent ?? "";
    const rule = SIDEBAR_ICON_RULES.find(([part]) => text.includes(part));
    if (!rule) continue;
    const icon = makeIcon(rule[1], "anticon ant-menu-item-icon marvik-nav-icon", 1.7);
    // Only a direct child is replaced. The new icon carries the kit's own icon classes, so the
    // kit's rules for menu icons still apply to it.
    const own = item.querySelector(":scope > .anticon");
    if (own) own.replaceWith(icon);
    else item.prepend(icon);
  }
}

export function pageClass(route: string): string {
  // Order matters when several words occur: "#/shein-stores/9/products" is a products page because
  // that word is tried before "shein-stores".
  return PAGE_CLASSES.find(([word]) => route.includes(word))?.[1] ?? "workspace";
}

export function classifyPage(): void {
  const { hash, pathname } = window.location;
  // Hash and path are searched together, so either may name the page; lower case matches the words
  // in the table.
  const page = pageClass(`${hash} ${pathname}`.toLowerCase());
  // Even writing the same value would count as an attribute mutation, so the comparison keeps an
  // unchanged page quiet.
  if (document.body.dataset.marvikPage !== page) document.body.dataset.marvikPage = page;
}
