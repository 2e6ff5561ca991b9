// The dialog in which a seller reads what was saved of a category: snapshots at the left, the chosen one at the right.
import { saveFile } from "../../shared/save-file";
import { element } from "./element";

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
  contentOf(detail: Detail): Node[];
  fileNameOf(detail: Detail): string;
  /** A refresh returns to the shown snapshot, and copy and export serve it while another one loads. */
  keepsShown?: boolean;
  /** Tells in the header how copy and export went. */
  announces?: boolean;
}

const FOCUSABLE = "button:not(:disabled), input:not(:disabled), summary, [tabindex='0']";
const messageOr = (error: unknown, fallback: string) => (error instanceof Error && error.message) || fallback;

export function createSnapshotViewer<Summary, Detail>(options: SnapshotViewerOptions<Summary, Detail>) {
  const { prefix, title, idOf } = options;
  let dialog: HTMLElement | undefined;
  let opener: Element | null = null;
  let list: Summary[] = [];
  let shown: Detail | undefined;
  /** Every load and every closing moves it on; an answer from an earlier one is dropped. */
  let epoch = 0;

  const button = (caption: string, attributes: Record<string, string>, onClick: () => void) => {
    const made = element("button", { type: "button", ...attributes }, caption);
    made.addEventListener("click", onClick);
    return made;
  };
  const feedback = element("span", { class: `${prefix}-feedback`, role: "status", "aria-live": "polite" });
  const sidebarList = element("div", { class: `${prefix}-sidebar-list` });
  const main = element("main", { class: `${prefix}-main`, "aria-label": `${title}详情` });
  const refreshButton = button("刷新列表", {}, () => void loadSnapshots());
  const copyButton = button("复制 JSON", { [options.actionAttribute]: "copy" }, () => void copySnapshot());
  const exportButton = button("导出 JSON", { [options.actionAttribute]: "download", class: "primary" }, downloadSnapshot);
  const closeButton = button("关闭", { "aria-label": `关闭${title}` }, () => closeDialog());

  const isCurrent = (own: number) => own === epoch && dialog !== undefined;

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
    main.replaceChildren(element("p", { class: classes, role: isError ? "alert" : "status" }, text));
  }

  function showList(): void {
    const shownId = shown && idOf(shown);
    const items = list.map((summary) => {
      const [first = "", ...rest] = options.linesOf(summary);
      const isShown = idOf(summary) === shownId;
      const item = button("", { class: `${prefix}-snapshot${isShown ? " active" : ""}`, "aria-pressed": String(isShown) }, () =>
        void loadSnapshot(idOf(summary)),
      );
      if (options.captionOf) item.setAttribute("aria-label", options.captionOf(summary));
      item.append(element("strong", {}, first), ...rest.map((line) => element("span", {}, line)));
      return item;
    });
    sidebarList.replaceChildren(...(items.length ? items : [element("p", { class: `${prefix}-message` }, options.emptyText)]));
  }

  async function loadSnapshots(): Promise<void> {
    epoch += 1;
    const own = epoch;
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
      showMessage(messageOr(error, "快照列表读取失败"), true);
      return;
    }
    showList();
    const next = list.find((summary) => idOf(summary) === previous) ?? list[0];
    if (next) await loadSnapshot(idOf(next), own);
    else showMessage(options.emptyText);
  }

  async function loadSnapshot(id: string, own = (epoch += 1)): Promise<void> {
    if (!options.keepsShown) setShown(undefined);
    showMessage(options.detailText);
    try {
      const detail = await options.readDetail(id);
      if (!isCurrent(own)) return;
      const content = options.contentOf(detail);
      setShown(detail);
      main.replaceChildren(...content, wholeJson(detail));
      announce("");
    } catch (error) {
      if (!isCurrent(own)) return;
      showMessage(messageOr(error, "快照读取失败"), true);
    }
    showList();
  }

  const wholeJson = (detail: Detail) =>
    element(
      "details",
      { class: `${prefix}-json` },
      element("summary", {}, "查看完整脱敏 JSON"),
      element("pre", { tabindex: "0", "aria-label": `完整脱敏${title} JSON` }, jsonOf(detail)),
    );
  const jsonOf = (detail: Detail | undefined) => JSON.stringify(detail, null, 2);

  async function copySnapshot(): Promise<void> {
    try {
      // Absent where the page may not use the clipboard.
      if (!(navigator as Partial<Navigator>).clipboard) throw new Error("当前环境不支持复制到剪贴板");
      await navigator.clipboard.writeText(jsonOf(shown));
      announce("JSON 已复制");
    } catch (error) {
      announce(messageOr(error, "复制失败"), true);
    }
  }

  function downloadSnapshot(): void {
    if (!shown) return;
    try {
      saveFile(new Blob([jsonOf(shown)], { type: "application/json;charset=utf-8" }), options.fileNameOf(shown), 0);
      announce("JSON 已导出");
    } catch (error) {
      announce(messageOr(error, "导出失败"), true);
    }
  }

  function closeDialog(): void {
    epoch += 1;
    dialog?.remove();
    dialog = undefined;
    setShown(undefined);
    if (opener instanceof HTMLElement && opener.isConnected) opener.focus();
  }

  function onKeyDown(event: KeyboardEvent): void {
    if (event.key === "Escape") {
      event.preventDefault();
      event.stopPropagation(); // The drawer below closes on the same key.
      closeDialog();
    }
    if (event.key !== "Tab" || !dialog) return;
    const stops = [...dialog.querySelectorAll<HTMLElement>(FOCUSABLE)].filter((stop) => stop.offsetParent !== null);
    const [from, to] = event.shiftKey ? [stops[0], stops.at(-1)] : [stops.at(-1), stops[0]];
    if (document.activeElement !== from) return;
    event.preventDefault();
    to?.focus();
  }

  function open(): void {
    if (!dialog) opener = document.activeElement;
    dialog?.remove();
    setShown(undefined);
    announce("");
    const titleId = `${options.dialogId}-title`;
    const header = element("header", { class: `${prefix}-header` }, element("h2", { id: titleId, class: `${prefix}-title` }, title));
    if (options.announces) header.append(feedback);
    header.append(refreshButton, copyButton, exportButton, closeButton);
    const sidebar = element("aside", { class: `${prefix}-sidebar`, "aria-label": `${title}列表` });
    if (options.sidebarTitle) sidebar.append(element("h3", { class: `${prefix}-sidebar-title` }, options.sidebarTitle));
    sidebar.append(sidebarList);
    const layout = element("div", { class: `${prefix}-layout` }, sidebar, main);
    // Takes the focus of a click beside any control, so that the keys keep reaching the dialog.
    const panel = element("div", { class: `${prefix}-panel`, tabindex: "-1" }, header, layout);
    const backdrop = element("div", { id: options.dialogId, role: "dialog", "aria-modal": "true", "aria-labelledby": titleId }, panel);
    backdrop.addEventListener("click", ({ target }) => target === backdrop && closeDialog());
    backdrop.addEventListener("keydown", onKeyDown);
    document.body.append(backdrop);
    dialog = backdrop;
    refreshButton.focus();
    void loadSnapshots();
  }

  return Object.freeze({ open, refresh: loadSnapshots });
}
