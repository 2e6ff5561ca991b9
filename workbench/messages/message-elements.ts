/*
 * Builds the header button, the toast and the two dialogs once, and returns them together with
 * functions that write state into them. It keeps no message state of its own: the caller passes in
 * messages and counts and attaches the listeners, except for the list rows, which get theirs on
 * each rebuild. Everything sits in one root element under the body, and the header button moves
 * between that root and the page header. The status line is shared by showUnread and showStatus,
 * so the later call wins.
 */
import type { MemberMessage } from "../../contracts/bridge";
import { formatBeijingTime } from "../shared/beijing-time";
import { closeDialog, openDialog } from "../shared/document/native-dialog";

const messageTime = (message: MemberMessage) => formatBeijingTime(new Date(message.createdAt));

/** The centre's own elements beside the screens; texts of messages only ever enter them as plain text. */
export function createMessageElements(doc: Document) {
  // Strings are handed to append, which turns them into text nodes, so markup inside a title or
  // body appears as characters and is not parsed.
  const make = <K extends keyof HTMLElementTagNameMap>(
    tag: K,
    className = "",
    content: string | Node[] = "",
  ): HTMLElementTagNameMap[K] => {
    const element = doc.createElement(tag);
    if (className) element.className = className;
    // A button's default type is submit, which would send a form if one ever surrounded it.
    if (element instanceof HTMLButtonElement) element.type = "button";
    element.append(...(typeof content === "string" ? [content] : content));
    return element;
  };
  const dialog = (className: string, label: string, content: Node[]) => {
    const element = make("dialog", className, content);
    element.setAttribute("aria-label", label);
    return element;
  };

  const badge = make("span", "corvel-message-badge");
  const toggle = make("button", "plain-button corvel-message-toggle", [make("span", "", "消息"), badge]);
  toggle.setAttribute("aria-label", "消息中心");

  const toastOpen = make("button", "corvel-message-toast-open");
  const toastClose = make("button", "corvel-message-toast-close", "×");
  toastClose.setAttribute("aria-label", "关闭提示");
  const toast = make("div", "corvel-message-toast", [toastOpen, toastClose]);
  toast.setAttribute("role", "status");
  toast.hidden = true;

  const closeCenter = make("button", "plain-button", "关闭");
  const status = make("p", "corvel-message-status");
  status.setAttribute("role", "status");
  const list = make("div", "corvel-message-list");
  const detail = make("div", "corvel-message-detail", "选择一条消息查看");
  const older = make("button", "plain-button corvel-message-older", "加载更早消息");
  const center = dialog("corvel-message-center", "消息中心", [
    make("header", "corvel-message-heading", [make("h2", "", "消息中心"), closeCenter]),
    status,
    make("div", "corvel-message-layout", [make("div", "corvel-message-column", [list, older]), detail]),
  ]);

  const closeUrgent = [make("button", "plain-button", "关闭消息"), make("button", "plain-button is-primary corvel-message-primary", "关闭消息")];
  // Asks for the focus to land on the large button below the text, not on the one in the heading,
  // which comes first in the document.
  closeUrgent[1]!.autofocus = true;
  const urgentTitle = make("h3");
  const urgentTime = make("p", "corvel-message-time");
  const urgentBody = make("p", "corvel-message-body");
  const urgent = dialog("corvel-message-urgent", "紧急消息", [
    make("header", "corvel-message-heading", [make("h2", "", "紧急消息"), closeUrgent[0]!]),
    urgentTitle,
    urgentTime,
    urgentBody,
    closeUrgent[1]!,
  ]);
  urgent.setAttribute("closedby", "none"); // Escape must not close it.

  const root = make("div", "corvel-message-root", [toast, center, urgent]);
  root.setAttribute("data-branding-preserve", "");
  // Stays hidden until setVisible is told that the workspace and an account are there.
  root.hidden = true;
  doc.body.append(root);

  return {
    root,
    toggle,
    center,
    urgent,
    toastOpen,
    toastClose,
    closeCenter,
    closeUrgent,
    older,

    // Without a header the button is parked in the root, so it outlives a screen change and keeps
    // its listeners.
    placeToggleIn(header: Element | null) {
      if (header) {
        header.classList.add("corvel-message-header-ready");
        // Appending again would count as a change of the page and wake the caller's observer,
        // which calls this function once more. The parent check ends that loop.
        if (toggle.parentElement !== header) header.append(toggle);
      } else if (toggle.parentElement !== root) {
        root.prepend(toggle);
      }
    },

    setVisible(visible: boolean) {
      // The toast and both dialogs disappear with the root. The toggle needs its own flag, because
      // it usually sits in the header, outside the root.
      root.hidden = !visible;
      toggle.hidden = !visible;
    },

    showUnread(count: number) {
      // The badge is capped, so 99 shows as 99 and 100 as 99+, while the label for screen readers
      // carries the exact count.
      badge.textContent = count > 99 ? "99+" : String(count);
      badge.hidden = count === 0;
      toggle.setAttribute("aria-label", `消息中心，${count} 条未读`);
      status.textContent = count ? `有 ${count} 条未读消息` : "暂无未读消息";
    },

    showStatus(text: string) {
      status.textContent = text;
    },

    showList(messages: readonly MemberMessage[], open: (message: MemberMessage) => void) {
      if (!messages.length) {
        list.replaceChildren(make("p", "corvel-message-empty", "暂无消息"));
        return;
      }
      // Taken before the rows are replaced, since removing the focused row loses the focus. With
      // the third row focused this is 2; with the focus elsewhere it is -1 and nothing is focused
      // afterwards.
      const focused = [...list.children].indexOf(doc.activeElement as Element);
      list.replaceChildren(
        ...messages.map((message) => {
          const urgentKind = message.priority === "urgent";
          const row = make("button", `corvel-message-row${message.readAt ? "" : " unread"}`, [
            make("span", `corvel-message-kind${urgentKind ? " urgent" : ""}`, urgentKind ? "紧急" : "通知"),
            make("strong", "", message.title),
            make("small", "", `${messageTime(message)}${message.readAt ? " · 已读" : " · 未读"}`),
          ]);
          row.addEventListener("click", () => open(message));
          return row;
        }),
      );
      // The rows are new elements; whoever walks them by keyboard stays where they were.
      if (focused >= 0) (list.children[focused] as HTMLElement | undefined)?.focus();
    },

    showOlderButton(available: boolean, loading: boolean) {
      older.hidden = !available;
      // Disabled while a page is on its way, so the button shows that a further click would do
      // nothing.
      older.disabled = loading;
    },

    showDetail(message: MemberMessage | undefined) {
      // With no message the hint returns, which also removes the text of the former member's
      // message after a reset.
      detail.replaceChildren(
        ...(message
          ? [
              make("h3", "", message.title),
              make("p", "corvel-message-time", messageTime(message)),
              make("p", "corvel-message-body", message.body),
            ]
          : ["选择一条消息查看"]),
      );
    },

    showUrgent(message: MemberMessage) {
      urgentTitle.textContent = message.title;
      urgentTime.textContent = messageTime(message);
      urgentBody.textContent = message.body;
      openDialog(urgent);
    },

    showToast(first: MemberMessage, count: number) {
      // The heading gives the number when there are several, but the line below is still from the
      // first message. Three new ones show the count 3 and at most 100 characters of the first
      // body.
      const heading = count > 1 ? `收到 ${count} 条管理员通知` : first.title;
      toastOpen.replaceChildren(make("strong", "", heading), make("span", "", first.body.slice(0, 100)));
      toast.hidden = false;
    },

    hideToast() {
      toast.hidden = true;
    },

    closeDialogs() {
      closeDialog(center);
      closeDialog(urgent);
    },
  };
}
