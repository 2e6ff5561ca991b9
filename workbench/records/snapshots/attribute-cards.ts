/*
 * Builds the DOM of an attribute viewer: a search field, a count and one card for each attribute
 * with a table of its fixed values. Cards and their search texts are made once; typing only
 * chooses which of the finished cards stand in the list. The styles for these elements are
 * exported as a string beside them.
 */
import { searchText } from "../../../contracts/checks/search-text";
import { makeElement as make } from "../../shared/document/make-element";
import { attributeSearchText, type FixedValue, type TemplateAttribute } from "./attribute-template-model";
import { permissionPresentation } from "./permission";

/**
 * The search field names this id in aria-controls, so the list must carry the same one.
 */
const LIST_ID = "ai-opportunity-attribute-template-dialog-attribute-list";
/**
 * Ties the label to the field through htmlFor.
 */
const SEARCH_ID = "ai-opportunity-attribute-template-search";

/** The attributes with a field that narrows them down at every keystroke. */
export function searchableAttributes(attributes: readonly TemplateAttribute[]): Node[] {
  const list = make("div", { id: LIST_ID, className: "ai-attr-list", ariaLabel: "属性与固定值" });
  // A polite live region: screen readers announce the new count after each search without
  // interrupting.
  const count = make("span", { className: "ai-attr-result-count", role: "status", ariaLive: "polite" });
  const search = make("input", { id: SEARCH_ID, type: "search", placeholder: "搜索属性名称、属性 ID、固定值 ID 或多语言标签" });
  search.setAttribute("aria-controls", LIST_ID);
  // Pairs each card with its text up front, so a keystroke costs a text comparison per attribute
  // and no new cards.
  const searchable = attributes.map((attribute) => ({ card: attributeCard(attribute), text: attributeSearchText(attribute) }));
  const renderAttributes = () => {
    // The query goes through the same searchText as the attribute texts; otherwise a difference in
    // case alone could hide a match.
    const query = searchText(search.value);
    // An empty query is contained in every text, so it brings back the whole list in its original
    // order.
    const matches = searchable.filter(({ text }) => text.includes(query));
    count.textContent = `显示 ${matches.length} / ${attributes.length} 个属性`;
    // Tells a search without matches from a snapshot that had no attributes to begin with.
    const nothing = attributes.length ? "没有匹配的属性或固定值" : "此快照没有可显示的属性";
    // Replaces all children at once. Cards that drop out stay referenced in searchable and return
    // unchanged when they match again.
    list.replaceChildren(
      ...(matches.length
        ? matches.map(({ card }) => card)
        : [make("p", { role: "status" }, nothing)]),
    );
  };
  search.addEventListener("input", renderAttributes);
  // The first run fills the list and the count before anything is typed.
  renderAttributes();
  // Returns two sibling nodes, tools first, for the caller to insert; nothing is attached to the
  // page here.
  return [make("div", "ai-attr-tools", make("label", { htmlFor: SEARCH_ID }, "搜索属性"), search, count), list];
}

function attributeCard(attribute: TemplateAttribute): HTMLElement {
  // One lookup gives the wording, the class and the state, so the three cannot disagree for a
  // permission.
  const { text, look, state } = permissionPresentation(attribute.customPermission);
  const permission = make("span", `ai-permission ${look}`, text);
  // Puts the state into data-permission-state, readable without parsing the translated wording.
  permission.dataset["permissionState"] = state;
  const heading = make("div", "ai-attribute-heading", make("strong", "", attribute.name));
  if (attribute.isColor) heading.append(make("span", "ai-color-badge", "颜色属性"));
  // Missing facts show a dash, so each card has the same five entries in the same order.
  const facts = make(
    "div",
    "ai-attribute-meta",
    make("span", "", "属性 ID：", make("code", "", attribute.id || "-")),
    make("span", "", `类型：${attribute.type || "-"}`),
    make("span", "", `标签：${attribute.label || "-"}`),
    make("span", "", `模式：${attribute.mode || "-"}`),
    make("span", "", "允许自定义值：", permission),
  );
  // The hint is the one optional fact: without it there is no entry, not even a dash.
  if (attribute.customHint) facts.append(make("span", "", `模板提示：${attribute.customHint}`));
  return make("section", `ai-attribute${attribute.isColor ? " is-color" : ""}`, heading, facts, fixedValueTable(attribute.fixedValues));
}

/**
 * An attribute without values gets a sentence in place of a table with nothing but headers.
 */
function fixedValueTable(values: readonly FixedValue[]): HTMLElement {
  if (!values.length) return make("p", "ai-empty-values", "没有可用的固定值");
  // A value may lack its id or its labels; each gap gets its own wording, so the row still has
  // both cells.
  const rows = values.map(({ id, labels }) =>
    make(
      "tr",
      "",
      make("td", "", make("code", "ai-value-id", id || "无 ID")),
      make(
        "td",
        "",
        ...labels.map(({ language, text }) =>
          make("div", "ai-label-row", make("span", "ai-language", language), text),
        ),
        ...(labels.length ? [] : [make("span", "ai-empty-values", "未提供标签")]),
      ),
    ),
  );
  // The column scope links each header to the cells below it for screen readers.
  const headers = ["固定值 ID", "多语言标签"].map((title) => make("th", { scope: "col" }, title));
  return make(
    "table",
    "ai-fixed-values",
    make("caption", "", `固定值（${values.length}）`),
    make("thead", "", make("tr", "", ...headers)),
    make("tbody", "", ...rows),
  );
}

/**
 * The classes allow, deny and unknown here must match the look that permissionPresentation
 * returns, since attributeCard builds the class name from it.
 */
export const ATTRIBUTE_STYLES = `
.ai-attr-sidebar-title { margin: 0 0 10px; font-size: 13px; font-weight: 600; }
.ai-attr-list { display: grid; gap: 10px; }
.ai-attribute { padding: 12px 14px; border: 1px solid var(--marvik-line); border-radius: var(--marvik-radius); }
.ai-attribute.is-color { border-color: #8fbfff; background: #f8fbff; }
.ai-attribute-heading { display: flex; align-items: center; gap: 8px; }
.ai-color-badge, .ai-permission { padding: 1px 8px; border-radius: 99px; font-size: 12px; }
.ai-color-badge { color: #fff; background: var(--marvik-primary); }
.ai-permission.allow { color: var(--marvik-success); background: var(--marvik-success-soft); }
.ai-permission.deny { color: var(--marvik-danger); background: var(--marvik-danger-soft); }
.ai-permission.unknown { color: var(--marvik-muted); background: var(--marvik-line); }
.ai-attribute-meta { display: flex; flex-wrap: wrap; gap: 4px 18px; margin: 8px 0; color: var(--marvik-ink-soft); font-size: 13px; }
.ai-attribute code, .ai-language { font-family: var(--marvik-font-code); font-size: 12px; }
.ai-fixed-values { width: 100%; border-collapse: collapse; font-size: 13px; }
.ai-fixed-values caption { padding: 4px 0; color: var(--marvik-muted); text-align: start; }
.ai-fixed-values th, .ai-fixed-values td { padding: 5px 8px; border-top: 1px solid var(--marvik-line); text-align: start; vertical-align: top; }
.ai-fixed-values th:first-child { width: 150px; }
.ai-fixed-values th { color: var(--marvik-muted); font-weight: 500; }
.ai-language { display: inline-block; min-width: 52px; margin-inline-end: 8px; color: var(--marvik-muted); }
.ai-empty-values { margin: 0; color: var(--marvik-muted); font-size: 13px; }`;
