// Simpler settings: the tenant's words and icons, without the items that only experts need.
import { addClass, normalizedText } from "../shared/document/dom-text";
import { makeIcon, type IconName } from "./icons";
import { makeElement } from "../shared/document/make-element";
import { COLLECTION_SETTING_COPY, MODEL_SETTING_COPY, rewriteTexts } from "./settings-copy";

const RETIRED = "marvik-retired-settings";

const CODE_NOTE =
  "例如 ABC-SH-MX-10234567；Temu 美国采集后发布到墨西哥，仍用 ABC-TM-US-601099512。尚未分配货号的新商品按此格式生成，已有货号继续复用；普通发布与机会商品发布共用货号。";

const STEPS = ["选择服务商和模型", "填写模型 Key", "测试连接并保存"];

/**
 * The first entry whose text occurs in the title wins, so a more specific text would have to stand
 * before a general one.
 */
const PANEL_ICONS: readonly (readonly [string, IconName])[] = [
  ["任务速度", "gauge"],
  ["发布库存与售价", "coins"],
  ["自定义货号", "code"],
  ["新素材包内容", "images"],
  ["文案模型", "text"],
  ["图片模型", "image"],
];

/**
 * Compares by inclusion, so "SKU：" would be found for "SKU". With several matches the first in the
 * document counts.
 */
function fieldLabelled(panel: Element, label: string): Element | undefined {
  return [...panel.querySelectorAll(".ant-form-item")].find((item) =>
    item.querySelector(".ant-form-item-label")?.textContent?.includes(label),
  );
}

/**
 * Made to run again and again on a page that renders itself. The texts are rewritten first, and
 * the panels are then told apart by what they say.
 */
export function simplifyCollectionSettings(): void {
  const card = document.querySelector(".collection-settings-card");
  if (!card) return;
  rewriteTexts(document.querySelector(".settings-refresh") ?? card, COLLECTION_SETTING_COPY);

  const panels = [...card.querySelectorAll(".collection-settings-panel")];
  const proxy = panels.find((panel) => normalizedText(panel).includes("网络与代理"));
  if (proxy) addClass(proxy, RETIRED);

  // Accepts two wordings of the title, so the panel is found whichever of them it carries at the
  // moment.
  const codes = panels.find((panel) => /自定义货号|货号生成/.test(normalizedText(panel)));
  if (!codes) return;
  const ownCodes = codes.querySelector<HTMLInputElement>("input[type='radio'][value='custom']");
  // A click, unlike setting the property, raises the events through which the screen learns of the
  // choice. The check before it keeps each pass from clicking again.
  if (ownCodes && !ownCodes.checked) ownCodes.click();
  const rule = fieldLabelled(codes, "生成规则");
  if (rule) addClass(rule, RETIRED);
  // Last, also when the screen adds its field later.
  const note = codes.querySelector(".marvik-custom-code-note") ?? makeElement("p", "marvik-custom-code-note", CODE_NOTE);
  // append moves a note that is already there, so no second one arises. Testing its position first
  // spares the document a change when the note is last anyway.
  if (codes.lastElementChild !== note) codes.append(note);
}

/** Runs between the two rewritings: collection panels are known by their new titles, model panels by their old ones. */
export function refreshSettingsIcons(): void {
  for (const kind of ["collection", "model"]) {
    for (const panel of document.querySelectorAll(`.${kind}-settings-panel`)) {
      const header = panel.querySelector(`.${kind}-settings-panel-header`);
      const host = panel.querySelector(`.${kind}-settings-panel-icon`);
      if (!header || !host) continue;
      const title = normalizedText(header);
      const icon = PANEL_ICONS.find(([text]) => title.includes(text))?.[1];
      // The class records which icon was drawn. The same title leaves the host untouched, while a
      // title that now calls for another icon has its drawing replaced.
      if (!icon || host.querySelector(`.marvik-settings-icon-${icon}`)) continue;
      host.replaceChildren(makeIcon(icon, `marvik-settings-icon marvik-settings-icon-${icon}`, 1.7));
    }
  }
}

export function simplifyModelSettings(): void {
  const card = document.querySelector(".model-settings-card");
  if (!card) return;
  rewriteTexts(card, MODEL_SETTING_COPY);

  const intro = card.querySelector(".model-settings-intro");
  // The steps are built only once per intro; if the screen renders a new intro, the test fails to
  // find them and they are added again.
  if (intro && !intro.querySelector(".marvik-model-steps")) {
    const steps = STEPS.map((text, index) => makeElement("span", "", makeElement("b", "", String(index + 1)), text));
    intro.append(makeElement("div", "marvik-model-steps", ...steps));
  }
  // forEach passes the position along, and simplifyModelPanel depends on it.
  card.querySelectorAll(".model-settings-panel").forEach(simplifyModelPanel);
}

/**
 * The position alone tells the kinds apart: the first panel is taken for the text model, any later
 * one for the image model. The address field is shown only while the chosen provider's name
 * contains "自定义"; a panel without a readable choice has an empty provider and so hides it.
 */
function simplifyModelPanel(panel: Element, index: number): void {
  addClass(panel, index === 0 ? "marvik-text-model-panel" : "marvik-image-model-panel");
  const choice = panel.querySelector(".ant-select-content");
  const provider = choice ? normalizedText(choice) : "";

  // The kit rewrites the classes of a field whenever its state changes, but not those of the frame around it.
  fieldLabelled(panel, "接口地址")?.parentElement?.classList.toggle(RETIRED, !provider.includes("自定义"));
  for (const guidance of panel.querySelectorAll(".agnes-model-guidance, .custom-model-guidance")) addClass(guidance, RETIRED);

  const text = provider.includes("Agnes")
    ? "Agnes模型权限、免费额度和Token Plan以当前账号实际权益为准。"
    : "模型权限、调用额度和计费规则以服务商账号为准。";
  const shown = panel.querySelector(".marvik-model-note");
  // The provider can change while the page is open, so the note is compared on each pass and
  // written only when its wording differs.
  if (shown && shown.textContent !== text) shown.textContent = text;
  if (!shown) {
    const note = makeElement("p", "marvik-model-note", text);
    // The note belongs above the panel's buttons; a panel without an action bar takes it at its
    // end.
    const actions = panel.querySelector(".model-settings-panel-actions");
    if (actions) actions.before(note);
    else panel.append(note);
  }

  const verify = [...panel.querySelectorAll("button")].find((button) => /验证(?:文字|图片)模型/.test(normalizedText(button)));
  if (!verify) return;
  addClass(verify, "marvik-iconified-button", "marvik-model-verify-action");
  // The class on the button may be added repeatedly without effect, but an icon would pile up,
  // hence the test.
  if (!verify.querySelector(".marvik-button-icon")) verify.prepend(makeIcon("check"));
}
