// Gives the page the built-in brand, whatever captions the screens render.
import { addClass, createPassScheduler } from "../shared/document/dom-text";
import { changedElements, observeChanges, wholeDocument, type Changes } from "../shared/document/document-changes";
import { BRAND_ICON_URL } from "../workbench-visuals";

const BRAND_NAME = "Corvel ERP";
const SCOPES = ["quenta-workbench-branded", "corvel-marvik-ui"];

/** In this order, each on the result of the ones before. */
const REPLACEMENTS: readonly (readonly [found: string, shown: string])[] = [
  ["批量发布", "多商品发布至店铺"],
  ["发布到 SHEIN", "发布至店铺"],
  ["确认并发布", "确认发布"],
  ["热图", "核价图"],
  ["SHEIN Lumora", BRAND_NAME],
  ["Quenta工作台", BRAND_NAME],
  ["QUENTA WORKBENCH", "CROSS-BORDER OPERATIONS"],
];

/**
 * The texts go into the pattern unescaped, so a new entry with a character that is special in
 * regular expressions would need escaping here.
 */
const ANY_CAPTION = new RegExp(REPLACEMENTS.map(([found]) => found).join("|"));
/**
 * Holds for text at any depth within such an element, since closest climbs all ancestors.
 */
const PRESERVED_PLACES = "[data-branding-preserve], code, pre, textarea, script, style, [contenteditable='true']";
/** Paths and addresses, which must stay usable as they are. */
const PATH_OR_ADDRESS = /\\|[a-z]:\/|(?:https?|file):\/\/|(?:^|[\s（(：:])\/\S/i;

const LOGO_IMAGES =
  "img.brand-app-icon, img.halcy-original-logo, .workspace-loading-logo-wrap img, .desktop-update-icon img, img[alt='logo']";

/**
 * A text that holds a path or an address is returned whole, even if a caption stands beside it.
 * The order matters elsewhere: "确认并发布到 SHEIN" first becomes "确认并发布至店铺" and then "确认发布至店铺".
 */
export function brandedText(text: string): string {
  if (!ANY_CAPTION.test(text) || PATH_OR_ADDRESS.test(text.trim())) return text;
  return REPLACEMENTS.reduce((result, [found, shown]) => result.replaceAll(found, shown), text);
}

function replaceBrandText({ added, touched }: Changes) {
  const rewrite = (node: Node) => {
    const text = node.nodeValue ?? "";
    const branded = brandedText(text);
    // Written only when the text differs, so that nodes already branded cause no further change to
    // the document.
    if (branded !== text && !node.parentElement?.closest(PRESERVED_PLACES)) node.nodeValue = branded;
  };
  for (const part of added) {
    const walker = document.createTreeWalker(part, NodeFilter.SHOW_TEXT);
    for (let node = walker.nextNode(); node; node = walker.nextNode()) rewrite(node);
  }
  // Here only the element's own text nodes are looked at; whatever was newly put inside it comes
  // through added.
  for (const element of touched) {
    for (const node of element.childNodes) if (node.nodeType === Node.TEXT_NODE) rewrite(node);
  }
}

function applyLogo(changes: Changes) {
  for (const image of changedElements<HTMLImageElement>(changes, LOGO_IMAGES)) {
    if (image.src !== BRAND_ICON_URL) image.src = BRAND_ICON_URL;
  }
  // The class added below takes the mark out of this selector, so each one is emptied and given
  // its picture once.
  for (const mark of changedElements<HTMLElement>(changes, ".brand-mark:not(.ai-brand-logo)")) {
    mark.textContent = "";
    mark.style.backgroundImage = `url("${BRAND_ICON_URL}")`;
    mark.classList.add("ai-brand-logo");
  }
}

/**
 * Can be repeated at will: captions, title and pictures are written only where they differ.
 * Without an argument it covers the whole document.
 */
export function applyBranding(changes = wholeDocument()) {
  const html = document.documentElement;
  if (html.dataset.workbenchBrand !== BRAND_NAME) html.dataset.workbenchBrand = BRAND_NAME;
  if (document.title !== BRAND_NAME) document.title = BRAND_NAME;
  addClass(html, ...SCOPES);
  // There is no body yet when this runs from the head of the page.
  if (document.body) addClass(document.body, ...SCOPES);
  replaceBrandText(changes);
  applyLogo(changes);
}

export function startBranding() {
  // Names changes before that constant exists, so pass must not run until the next line is done;
  // an earlier call would throw.
  const pass = () => changes.quietly(() => applyBranding(changes.take()));
  const changes = observeChanges(createPassScheduler(pass));
  // Brands what already stands in the page, without waiting for a first change.
  pass();
}
