/*
 * Shows a modal dialog with the steps of an authorization and hands the caller a small handle to
 * it. The link field starts hidden and the copy button disabled; ready fills the one and enables
 * both, while status changes the message at any time. Closing by button or Escape removes the
 * dialog, ends its key handling and gives the focus back.
 */
import { hostBridge } from "../../shared/bridge";
import { keepFocusInside } from "../../shared/document/keep-focus-inside";
import { makeElement as make } from "../../shared/document/make-element";
import { HELP_STYLE } from "./help-style";
import { readableError } from "./readable-error";

const OVERLAY_ID = "ai-binding-help";
const STYLE_ID = "ai-binding-help-style";
const STEPS = [
  "打开你平时登录目标 SHEIN 店铺的浏览器。",
  "在地址栏粘贴授权链接，登录要绑定的店铺并完成授权。",
  "回到工作台，在希音店铺后台管理点击“刷新”，确认店铺已显示。",
];

export interface HelpWindow {
  readonly closed: boolean;
  status(text: string, isError?: boolean): void;
  /** Shows the link and lets it be copied again. */
  ready(url: string): void;
}

/** The instructions for one authorization, open while its link is being made and afterwards. */
export function openHelpWindow(modeLabel: string): HelpWindow {
  document.getElementById(OVERLAY_ID)?.remove();
  // Read before the dialog takes the focus, otherwise close would have no earlier element to
  // return to.
  const focusedBefore = document.activeElement;
  // The style element stays in the head after closing, and its id keeps later windows from adding
  // it again.
  if (!document.getElementById(STYLE_ID)) document.head.append(make("style", { id: STYLE_ID, textContent: HELP_STYLE }));

  const title = make("h2", { id: `${OVERLAY_ID}-title` }, `绑定${modeLabel}店铺`);
  const status = make("p", { className: "ai-binding-help-status", role: "status", ariaLive: "polite" }, "正在核对绑定条件…");
  const link = make("input", { type: "text", readOnly: true, hidden: true, ariaLabel: "店铺授权链接" });
  const copy = make("button", { className: "plain-button", disabled: true }, "重新复制链接");
  const done = make("button", { className: "plain-button is-primary" }, "我知道了");
  const dialog = make(
    "section",
    { role: "dialog", ariaModal: "true" },
    title,
    make("p", {}, "按以下步骤完成绑定，工作台不会自动打开浏览器。"),
    status,
    make("ol", {}, ...STEPS.map((step) => make("li", {}, step))),
    link,
    make("footer", {}, copy, done),
  );
  dialog.setAttribute("aria-labelledby", title.id);
  const overlay = make("div", { id: OVERLAY_ID }, dialog);

  let closed = false;
  const showStatus = (text: string, isError = false) => {
    status.textContent = text;
    // Written as "true" or "false" to match the selector in the stylesheet, so an ordinary message
    // after an error also drops the warning colours.
    status.dataset.error = String(isError);
  };
  const close = () => {
    closed = true;
    overlay.remove();
    // The capture flag must equal the one given when the listener was added, or the handler would
    // stay on the document.
    document.removeEventListener("keydown", onKey, true);
    if (focusedBefore instanceof HTMLElement) focusedBefore.focus();
  };
  const onKey = (event: KeyboardEvent) => {
    if (event.key === "Escape") {
      // The handler runs in the capture phase, so stopping Escape here keeps it from handlers
      // deeper in the page.
      event.stopPropagation();
      close();
    }
    if (event.key === "Tab") keepFocusInside(dialog, event);
  };
  const copyAgain = async () => {
    copy.disabled = true;
    try {
      await hostBridge()!.copySheinAuthorizationUrl(link.value);
      showStatus("授权链接已复制，请前往目标店铺浏览器粘贴。");
    } catch (error) {
      showStatus(`复制失败，请选中下方链接手动复制：${readableError(error)}`, true);
    }
    copy.disabled = false;
  };
  done.addEventListener("click", close);
  copy.addEventListener("click", () => void copyAgain());
  document.addEventListener("keydown", onKey, true);
  document.body.append(overlay);
  done.focus();

  return {
    // A getter, because callers ask again after each wait; a plain property would keep the value
    // false from the time of opening.
    get closed() {
      return closed;
    },
    status: showStatus,
    ready(url) {
      link.value = url;
      link.hidden = false;
      copy.disabled = false;
    },
  };
}
