/*
 * Dresses a button according to its caption, which is its ARIA label or else its text. The caption
 * is looked up in a map shared by all buttons, which remembers the classes and icon name worked
 * out for it. Running over the same button again is expected: an existing title is kept and an
 * existing icon prevents a second one.
 */
import { addClass } from "../shared/document/dom-text";
import { makeIcon, type IconName } from "./icons";

/** The first pattern found in the caption chooses the icon. */
const BUTTON_RULES: readonly (readonly [RegExp, IconName])[] = [
  [/AI\s*改图|AI\s*换文案|生成|改图/, "sparkle"],
  [/搜索|查询/, "search"],
  [/刷新|重新读取|检查更新/, "refresh"],
  [/发布|提交/, "send"],
  [/保存|应用/, "save"],
  [/新增|创建|添加/, "plus"],
  [/编辑|修改/, "edit"],
  [/删除|清除/, "trash"],
  [/返回/, "back"],
  [/下载/, "download"],
  [/导出/, "export"],
  [/查看|预览|详情/, "eye"],
  [/重试|继续/, "retry"],
  [/设置|配置/, "settings"],
  [/复制|同步/, "copy"],
  [/验收|确认|通过/, "check"],
  [/清理/, "clean"],
  [/备份|素材包/, "box"],
];

const PUBLISHING = /发布至店铺|确认发布/;
const DANGEROUS = /删除|清除|解绑|退出/;
const ARROWS = /[←→↗↻]/;
const WITHOUT_ICON =
  ".ant-pagination-item, .ant-pagination-item-link, .ant-tabs-tab-btn, [role='tab'], .side-menu *, .image-slot-secondary-actions *";
/** A spinner is none: it comes and goes. */
const ANY_ICON = ".marvik-button-icon, .anticon:not(.anticon-loading), svg:not(.anticon-loading *)";

/**
 * The order of the rules decides. "确认发布" fits both the sending rule (发布) and the checking rule
 * (确认), and gets "send" because that rule stands earlier. A caption that already carries an arrow
 * gets no icon.
 */
export function buttonIcon(caption: string): IconName | undefined {
  if (ARROWS.test(caption)) return undefined;
  return BUTTON_RULES.find(([pattern]) => pattern.test(caption))?.[1];
}

interface Decoration {
  classes: string[];
  icon: IconName | undefined;
}

/** A long list repeats a few captions hundreds of times. */
const decorations = new Map<string, Decoration>();
const REMEMBERED = 500;

function decorationOf(caption: string): Decoration {
  let decoration = decorations.get(caption);
  if (!decoration) {
    const classes = [];
    if (PUBLISHING.test(caption)) classes.push("marvik-publish-action");
    if (DANGEROUS.test(caption)) classes.push("marvik-danger-action");
    decoration = { classes, icon: buttonIcon(caption) };
    // Keeps the map bounded: when a new caption meets 500 remembered ones, all are dropped and the
    // map starts again with that one.
    if (decorations.size >= REMEMBERED) decorations.clear();
    decorations.set(caption, decoration);
  }
  return decoration;
}

/** The kit's picture preview names its tools in English only. */
const PREVIEW_TOOLS: Readonly<Record<string, string>> = {
  flipY: "上下翻转",
  flipX: "左右翻转",
  rotateLeft: "向左旋转",
  rotateRight: "向右旋转",
  zoomOut: "缩小",
  zoomIn: "放大",
};

export function enhanceButton(button: HTMLButtonElement): void {
  // Once translated, the label is no longer a key of the table, so a second pass leaves it as it
  // is.
  const tool = PREVIEW_TOOLS[button.ariaLabel ?? ""];
  if (tool) button.ariaLabel = tool;
  const label = button.ariaLabel;
  if (label && !button.title) button.title = label;
  // Runs of white space become one space, so line breaks in the markup do not create separate map
  // entries. A button with neither label nor text is left without classes and icon.
  const caption = (label || (button.textContent ?? "")).replace(/\s+/g, " ").trim();
  if (!caption) return;
  const { classes, icon } = decorationOf(caption);
  if (classes.length) addClass(button, ...classes);
  // The cheap tests come first: the search for an existing icon is skipped when the button has no
  // child element, as with plain text.
  if (!icon || (button.firstElementChild && button.querySelector(ANY_ICON)) || button.matches(WITHOUT_ICON)) return;
  button.prepend(makeIcon(icon));
  button.classList.add("marvik-iconified-button");
}
