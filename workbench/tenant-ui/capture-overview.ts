// What was collected of a product, summed up at the head of its draft. It follows the form while the member types.
import { normalizedText } from "../shared/document/dom-text";
import { makeElement } from "../shared/document/make-element";

const UNRECORDED = "未记录";
/**
 * At least six digits, with up to four letters and a LOCAL prefix allowed before them:
 * "LOCAL-AB123456" matches whole, while "AB12345" has too few digits.
 */
const SOURCE_ID = /(?:LOCAL[-_])?[A-Z]{0,4}\d{6,}/i;
const FACTS = 6;

export interface CaptureFacts {
  title: string;
  sku: string;
  description: string;
  hasSource: boolean;
  platform: string;
  market: string;
  status: string;
  sourceId: string;
  importedAt: string;
  skcs: number;
  skus: number;
  images: number;
}

export function enhanceCaptureDrafts(): void {
  for (const drawer of document.querySelectorAll<HTMLElement>(".ant-drawer")) {
    const form = drawer.querySelector(".ant-form");
    // A draft that is still being read would sum up as one that lacks everything.
    if (!form || form.matches(".is-incomplete") || !drawer.textContent?.includes("商品详情草稿")) continue;
    // A closed drawer stays in the page. Asked last, as it costs a layout.
    const { width, height } = drawer.getBoundingClientRect();
    if (width > 0 && height > 0) showOverview(form, readFacts(drawer, form));
  }
}

/**
 * Builds the panel once as a direct child of the form and refills it when the facts change.
 * Comparing signatures first spares the document a rewrite on each pass, which would itself count
 * as a change.
 */
function showOverview(form: Element, facts: CaptureFacts): void {
  const { hasSource: _, title, description, ...shown } = facts;
  // The description enters by its length alone, because the panel shows only that length and
  // whether there is one. An edit that keeps the length therefore needs no redraw.
  const signature = [title, ...Object.values(shown), description.length].join("|");
  let overview = form.querySelector<HTMLElement>(":scope > .marvik-capture-overview");
  if (overview?.dataset.signature === signature) return;
  if (!overview) {
    overview = makeElement("section", "marvik-capture-overview");
    form.prepend(overview);
  }
  overview.dataset.signature = signature;
  overview.replaceChildren(...overviewContent(facts));
}

/**
 * Takes the facts from the rendered form, by class names and by the wording on screen, so a
 * changed caption there turns into the fallback value here instead of an error. The import time is
 * read up to the first 打 or 开, where the text of the neighbouring control begins.
 */
function readFacts(drawer: Element, form: Element): CaptureFacts {
  const source = form.querySelector(".source-info-row");
  // The tags are told apart by position alone: platform, market, then status. A leading check mark
  // is removed.
  const tags = [...(source?.querySelectorAll(".ant-tag") ?? [])].map((tag) => normalizedText(tag).replace(/^✓\s*/, ""));
  const sourceTexts = [...(source?.querySelectorAll("span, div, .ant-typography") ?? [])].map(normalizedText);
  const text = normalizedText(form);
  // "规格与图片（3 个 SKC / 12 个 SKU）" gives "3" and "12". Without a match both stay undefined and become
  // 0 below.
  const [, skcs, skus] = /规格与图片（\s*(\d+)\s*个\s*SKC\s*\/\s*(\d+)\s*个\s*SKU\s*）/i.exec(text) ?? [];
  const uploaded = /当前已上传\s*(\d+)\s*张参考图/.exec(text)?.[1];
  // The match is a string, so a stated "0" is truthy and stands as zero; the tiles are counted
  // only when the sentence is absent. The image count is then the larger of this number and the
  // number of variant thumbnails, not their sum.
  const references = uploaded ? Number(uploaded) : form.querySelectorAll(".supplemental-reference-tile").length;
  return {
    title: drawerField(form, "商品标题"),
    sku: drawerField(form, "SKU"),
    description: drawerField(form, "基础描述"),
    hasSource: source !== null,
    platform: tags[0] || UNRECORDED,
    market: tags[1] || UNRECORDED,
    status: tags[2] || (source ? "已记录" : "未采集"),
    sourceId: SOURCE_ID.exec(sourceTexts.find((part) => !part.includes("最近导入") && SOURCE_ID.test(part)) ?? "")?.[0] ?? UNRECORDED,
    importedAt: (source && /最近导入\s*([^打开]*)/.exec(normalizedText(source))?.[1]?.trim()) || UNRECORDED,
    skcs: Number(skcs ?? 0),
    skus: Number(skus ?? 0),
    images: Math.max(references, drawer.querySelectorAll(".variant-image-thumb").length),
  };
}

/**
 * The label must be equal once its colons are removed, so "SKU：" is found as "SKU" but a longer
 * label containing it is not. A missing field and an empty one both give an empty string.
 */
function drawerField(form: Element, label: string): string {
  const item = [...form.querySelectorAll(".ant-form-item")].find(
    (candidate) => candidate.querySelector(".ant-form-item-label")?.textContent?.replace(/[：:]/g, "").trim() === label,
  );
  return item?.querySelector<HTMLInputElement | HTMLTextAreaElement>("input, textarea")?.value.trim() ?? "";
}

function overviewContent(facts: CaptureFacts): HTMLElement[] {
  const { title, sku, description, hasSource, skcs, skus, images } = facts;
  // The number of entries here must equal `FACTS`. With title, SKU, source and 4 SKUs present but
  // no description and 0 images, the result is 4/6. The SKC count is shown but does not take part.
  const complete = [title, sku, description, hasSource, skus, images].filter(Boolean).length;
  // Names four of the six counted facts. An empty title or SKU lowers the count without appearing
  // in this list.
  const missing = [
    !hasSource && "来源记录",
    !description && "基础描述",
    !skus && "SKU规格",
    !images && "商品图片",
  ].filter((name) => name !== false);

  return [
    makeElement(
      "header",
      "",
      makeElement("div", "", makeElement("strong", "", "采集资料概览"), makeElement("small", "", "汇总采集时已保存的信息；未采集内容会明确标出")),
      makeElement("span", complete === FACTS ? "is-complete" : "is-partial", `资料完整度 ${complete}/${FACTS}`),
    ),
    makeElement(
      "div",
      "marvik-capture-metrics",
      metric("来源平台", facts.platform, facts.market === UNRECORDED ? "站点未记录" : facts.market),
      metric("款色与规格", `${skcs} SKC · ${skus} SKU`, skus ? "已采集规格数据" : "规格待补充"),
      metric("图片资料", `${images} 张`, images ? "商品及参考图片" : "图片待补充"),
      metric("采集状态", facts.status, facts.importedAt),
    ),
    makeElement(
      "div",
      "marvik-capture-details",
      detail("源商品号", facts.sourceId, facts.sourceId === UNRECORDED && "missing"),
      detail("本地商品编号", sku || "未填写", !sku && "missing"),
      detail("描述内容", description ? `${description.length} 个字符` : "未采集", !description && "missing"),
      detail("资料缺项", missing.join("、") || "未发现明显缺项", missing.length ? "warning" : "complete"),
    ),
  ];
}

function metric(caption: string, value: string, note: string): HTMLElement {
  const tile = makeElement("div", "marvik-capture-metric", makeElement("span", "", caption), makeElement("strong", "", value));
  tile.append(makeElement("small", "", note));
  return tile;
}

/**
 * With `false` as its state the line keeps only the base class; any other state adds an "is-"
 * class for the stylesheet.
 */
function detail(caption: string, value: string, state: false | "missing" | "warning" | "complete"): HTMLElement {
  const line = makeElement("div", `marvik-capture-detail${state ? ` is-${state}` : ""}`);
  line.append(makeElement("span", "", caption), makeElement("strong", "", value));
  return line;
}
