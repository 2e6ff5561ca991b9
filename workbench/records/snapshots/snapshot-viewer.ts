// The dialog in which a seller reads what was saved of a category: snapshots at the left, the chosen one at the right.
import { keepFocusInside } from "../../shared/document/keep-focus-inside";
import { makeElement as make } from "../../shared/document/make-element";
import { errorMessageOr } from "../../shared/requests/error-message";
import { saveFile } from "../../shared/save-file";

/**
 * Summary is an entry of the list, Detail what is loaded for one id. idOf has to give the same id
 * for both, since the active mark compares one with the other.
 */
export interface SnapshotViewerOptions<Summary, Detail> {
  /** Of every class in the dialog. */
  prefix: string;
  dialogId: string;
  title: string;
  sidebarTitle?: string;
  /** Names the copy and export buttons' data attribute. */
  actionAttribute: string;
  emptyText: string;
  listText: string;
  detailText: string;
  readList(): Promise<Summary[]>;
  readDetail(id: string): Promise<Detail>;
  idOf(snapshot: Summary | Detail): string;
  captionOf?(summary: Summary): string;
  /** The first line is set in bold. */
  linesOf(summary: Summary): string[];
  /**
   * May throw: the error is then shown as a failed load, and the detail does not become the shown
   * one.
   */
  contentOf(detail: Detail): Node[];
  fileNameOf(detail: Detail): string;
  /** A refresh returns to the shown snapshot, and copy and export serve it while another one loads. */
  keepsShown?: boolean;
  /** Tells in the header how copy and export went. */
  announces?: boolean;
}

/**
 * Builds the controls once and keeps its state in this closure; each opening puts the same
 * controls into a new dialog. Opening loads the list, the list loads one detail, and the list is
 * then drawn again to mark it as active.
 */
export function createSnapshotViewer<Summary, Detail>(options: SnapshotViewerOptions<Summary, Detail>) {
  const { prefix, title, idOf } = options;
  let dialog: HTMLElement | undefined;
  let opener: Element | null = null;
  let list: Summary[] = [];
  let shown: Detail | undefined;
  /** Every load and every closing moves it on; an answer from an earlier one is dropped. */
  let epoch = 0;

  const button = (caption: string, look: string | Partial<HTMLButtonElement>, onClick: () => void) => {
    const made = make("button", look, caption);
    made.addEventListener("click", onClick);
    return made;
  };
  const feedback = make("span", { className: `${prefix}-feedback`, role: "status", ariaLive: "polite" });
  const sidebarList = make("div", `${prefix}-sidebar-list`);
  const main = make("main", { className: `${prefix}-main`, ariaLabel: `${title}详情` });
  const refreshButton = button("刷新列表", "", () => void loadSnapshots());
  const copyButton = button("复制 JSON", "", () => void copySnapshot());
  const exportButton = button("导出 JSON", "primary", downloadSnapshot);
  const closeButton = button("关闭", { ariaLabel: `关闭${title}` }, () => closeDialog());
  copyButton.setAttribute(options.actionAttribute, "copy");
  exportButton.setAttribute(options.actionAttribute, "download");

  const isCurrent = (own: number) => own === epoch && dialog !== undefined;

  // The one place that changes the shown detail, so that copy and export are enabled exactly while
  // there is one.
  function setShown(detail: Detail | undefined): void {
    shown = detail;
    copyButton.disabled = !detail;
    exportButton.disabled = !detail;
  }

  function announce(text: string, isError = false): void {
    if (!options.announces) return;
    feedback.textContent = text;
    feedback.classList.toggle("is-error", isError);
  }

  function showMessage(text: string, isError = false): void {
    const classes = `${prefix}-message${isError ? " is-error" : ""}`;
    main.replaceChildren(make("p", { className: classes, role: isError ? "alert" : "status" }, text));
  }

  function showList(): void {
    const shownId = shown && idOf(shown);
    const items = list.map((summary) => {
      const [first = "", ...rest] = options.linesOf(summary);
      const isShown = idOf(summary) === shownId;
      const item = button("", { className: `${prefix}-snapshot${isShown ? " active" : ""}`, ariaPressed: String(isShown) }, () =>
        void loadSnapshot(idOf(summary)),
      );
      if (options.captionOf) item.ariaLabel = options.captionOf(summary);
      item.append(make("strong", "", first), ...rest.map((line) => make("span", "", line)));
      return item;
    });
    // The position has to be read before the children are replaced, because removing the focused
    // button loses the focus. It is -1 when the focus was elsewhere, and then it stays there.
    const focused = [...sidebarList.children].indexOf(document.activeElement!);
    sidebarList.replaceChildren(...(items.length ? items : [make("p", `${prefix}-message`, options.emptyText)]));
    // Without the focus the next key would reach the drawer below.
    if (focused >= 0) (items[focused] ?? refreshButton).focus();
  }

  async function loadSnapshots(): Promise<void> {
    // Numbers this load. If a load takes 5 and another then takes 6, the answer to the first finds
    // 5 outdated and is dropped, and so is its error.
    epoch += 1;
    const own = epoch;
    // Remembered so that the refreshed list can return to the same snapshot; undefined leads to
    // the first entry.
    const previous = options.keepsShown && shown ? idOf(shown) : undefined;
    if (!options.keepsShown) setShown(undefined);
    showMessage(options.listText);
    try {
      const answer = await options.readList();
      if (!isCurrent(own)) return;
      list = answer;
    } catch (error) {
      if (!isCurrent(own)) return;
      list = [];
      showList();
      showMessage(errorMessageOr(error, "快照列表读取失败"), true);
      return;
    }
    showList();
    // Falls back to the newest list's first entry when the earlier snapshot is no longer in it.
    const next = list.find((summary) => idOf(summary) === previous) ?? list[0];
    // The detail goes on under the list's number, so both count as one load.
    if (next) await loadSnapshot(idOf(next), own);
    else showMessage(options.emptyText);
  }

  // A click passes no number, so the default takes a new one and outdates whatever is still
  // loading.
  async function loadSnapshot(id: string, own = (epoch += 1)): Promise<void> {
    if (!options.keepsShown) setShown(undefined);
    showMessage(options.detailText);
    try {
      const detail = await options.readDetail(id);
      if (!isCurrent(own)) return;
      // Built before anything is replaced: if it throws, the shown detail and its buttons stay as
      // they were.
      const content = options.contentOf(detail);
      setShown(detail);
      main.replaceChildren(...content, wholeJson(detail));
      announce("");
    } catch (error) {
      if (!isCurrent(own)) return;
      showMessage(errorMessageOr(error, "快照读取失败"), true);
    }
    // Runs after a failure too, so that the active mark agrees with what copy and export would
    // serve.
    showList();
  }

  const wholeJson = (detail: Detail) =>
    make(
      "details",
      `${prefix}-json`,
      make("summary", "", "查看完整脱敏 JSON"),
      make("pre", { tabIndex: 0, ariaLabel: `完整脱敏${title} JSON` }, jsonOf(detail)),
    );
  const jsonOf = (detail: Detail | undefined) => JSON.stringify(detail, null, 2);

  async function copySnapshot(): Promise<void> {
    try {
      // Absent where the page may not use the clipboard.
      if (!(navigator as Partial<Navigator>).clipboard) throw new Error("当前环境不支持复制到剪贴板");
      // The text is made when the button is pressed, so a snapshot that arrives during the writing
      // does not change what is copied.
      await navigator.clipboard.writeText(jsonOf(shown));
      announce("JSON 已复制");
    } catch (error) {
      announce(errorMessageOr(error, "复制失败"), true);
    }
  }

  function downloadSnapshot(): void {
    if (!shown) return;
    try {
      saveFile(new Blob([jsonOf(shown)], { type: "application/json;charset=utf-8" }), options.fileNameOf(shown), 0);
      announce("JSON 已导出");
    } catch (error) {
      announce(errorMessageOr(error, "导出失败"), true);
    }
  }

  function closeDialog(): void {
    // Outdates the loads still under way, so that a late answer cannot fill the controls after
    // closing or in the next opening.
    epoch += 1;
    dialog?.remove();
    dialog = undefined;
    setShown(undefined);
    // The page may have redrawn the opener in the meantime; a detached element cannot take the
    // focus.
    if (opener instanceof HTMLElement && opener.isConnected) opener.focus();
  }

  // Listens on the backdrop, so it hears only keys pressed while the focus is inside the dialog,
  // which is why the focus is kept there.
  function onKeyDown(event: KeyboardEvent): void {
    if (event.key === "Escape") {
      event.preventDefault();
      event.stopPropagation(); // The drawer below closes on the same key.
      closeDialog();
    }
    if (event.key === "Tab" && dialog) keepFocusInside(dialog, event);
  }

  function open(): void {
    // While a dialog is already open the focused element may lie inside it and is about to go, so
    // the first opener is kept.
    if (!dialog) opener = document.activeElement;
    dialog?.remove();
    setShown(undefined);
    announce("");
    const titleId = `${options.dialogId}-title`;
    const header = make("header", `${prefix}-header`, make("h2", { id: titleId, className: `${prefix}-title` }, title));
    if (options.announces) header.append(feedback);
    header.append(refreshButton, copyButton, exportButton, closeButton);
    const sidebar = make("aside", { className: `${prefix}-sidebar`, ariaLabel: `${title}列表` });
    if (options.sidebarTitle) sidebar.append(make("h3", `${prefix}-sidebar-title`, options.sidebarTitle));
    sidebar.append(sidebarList);
    const layout = make("div", `${prefix}-layout`, sidebar, main);
    // Takes the focus of a click beside any control, so that the keys keep reaching the dialog.
    const panel = make("div", { className: `${prefix}-panel`, tabIndex: -1 }, header, layout);
    const backdrop = make("div", { id: options.dialogId, role: "dialog", ariaModal: "true" }, panel);
    backdrop.setAttribute("aria-labelledby", titleId);
    // Clicks inside the panel bubble up to here as well, but with another target, and must not
    // close the dialog.
    backdrop.addEventListener("click", ({ target }) => target === backdrop && closeDialog());
    backdrop.addEventListener("keydown", onKeyDown);
    document.body.append(backdrop);
    dialog = backdrop;
    // Comes after the backdrop is appended, since an element outside the page cannot be focused.
    refreshButton.focus();
    void loadSnapshots();
  }

  // refresh is the same load that the refresh button starts.
  return Object.freeze({ open, refresh: loadSnapshots });
}
