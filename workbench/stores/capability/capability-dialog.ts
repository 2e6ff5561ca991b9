/*
 * Shows one store's capabilities in a modal over the page, read through the Core's own API.
 * Opening builds the dialog first, then fetches the store list and hands it over, which fills the
 * select and starts the first read. Choosing another store reads again, and the refresh button
 * asks for a new probe. Closing aborts a running request and gives the focus back.
 */
import type { StoreCapabilitySnapshot, StoreCredential } from "../../../contracts/core/stores";
import { keepFocusInside } from "../../shared/document/keep-focus-inside";
import { makeElement as make } from "../../shared/document/make-element";
import { errorMessageOr } from "../../shared/requests/error-message";
import { QUOTAS_UPDATED_EVENT } from "../store-events";
import { CAPABILITY_STYLE } from "./capability-style";
import { modeLabel, renderSnapshot } from "./capability-view";
import { requestJson } from "./request-json";

/**
 * The stylesheet selects the overlay by this same id, so the two must change together.
 */
const DIALOG_ID = "ai-store-capability-dialog";
const STYLE_ID = "ai-store-capability-style";

/**
 * A store without name and supplier still gets a readable first part: "未命名店铺 · US · …".
 */
const optionText = ({ store_name, supplier_id, market_code, supplier_business_mode }: StoreCredential) =>
  [store_name || supplier_id || "未命名店铺", market_code, modeLabel(supplier_business_mode)].join(" · ");

/** What the Core knows of a store's operation at SHEIN; nothing here changes anything there. */
export function createCapabilityDialog() {
  let opening: Promise<void> | undefined;
  // Does nothing until the first dialog exists; each opening then puts that dialog's own close
  // here.
  let close = () => {};

  async function open(): Promise<void> {
    // Removes the dialog of an earlier opening, so that its id and its key listener are not there
    // twice.
    close();
    const dialog = buildDialog();
    close = dialog.close;
    dialog.message("正在读取本地店铺能力…");
    try {
      const listed = await requestJson("/api/shein/stores");
      // A reply that is no list counts as no stores and ends in the empty message of offer.
      const stores = Array.isArray(listed) ? (listed as StoreCredential[]) : [];
      // Closed while the stores were read, it stays closed.
      if (dialog.isOpen()) dialog.offer(stores.filter(({ id, auth_status }) => id && auth_status === "已授权"));
    } catch (error) {
      dialog.message(errorMessageOr(error, "店铺能力读取失败"), true);
    }
  }

  return {
    // Calls made while the store list is being read share one promise, so a double click builds
    // one dialog.
    open: () => (opening ??= open().finally(() => (opening = undefined))),
    // Looks the variable up at each call; passing close itself would keep the empty function from
    // the start.
    close: () => close(),
  };
}

function buildDialog() {
  if (!document.getElementById(STYLE_ID)) document.head.append(make("style", { id: STYLE_ID, textContent: CAPABILITY_STYLE }));
  // Must be read before the close button takes the focus, or there would be nothing to return to.
  const focusedBefore = document.activeElement;
  const select = make("select", { ariaLabel: "选择 希音店铺后台管理", disabled: true });
  const refresh = make("button", { className: "plain-button is-primary", disabled: true }, "只读刷新");
  refresh.dataset.capRefresh = "";
  const closeButton = make("button", { className: "plain-button" }, "关闭");
  const body = make("div", { className: "ai-cap-body" });
  const title = make("h2", { id: `${DIALOG_ID}-title`, className: "ai-cap-title" }, "店铺运营能力");
  const overlay = make(
    "div",
    { id: DIALOG_ID, role: "dialog", ariaModal: "true" },
    make("div", { className: "ai-cap-panel" }, make("header", { className: "ai-cap-header" }, title, select, refresh, closeButton), body),
  );
  overlay.setAttribute("aria-labelledby", title.id);

  let request: AbortController | undefined;
  const message = (text: string, isError = false) =>
    body.replaceChildren(make("p", { className: isError ? "ai-cap-error" : "ai-cap-loading", role: isError ? "alert" : "status" }, text));

  /** The latest request is the only one that counts. */
  async function load(isRefresh: boolean): Promise<void> {
    if (!select.value) return;
    // Each call keeps its own signal, so an older one can tell that it was replaced or that the
    // dialog closed.
    request?.abort();
    const { signal } = (request = new AbortController());
    refresh.disabled = true;
    message(isRefresh ? "正在执行只读能力探测…" : "正在读取店铺能力…");
    const path = `/api/shein/stores/${encodeURIComponent(select.value)}/capabilities`;
    try {
      const snapshot = await (isRefresh ? requestJson(`${path}/refresh`, { method: "POST", signal }) : requestJson(path, { signal }));
      if (signal.aborted) return;
      body.replaceChildren(...renderSnapshot(snapshot as StoreCapabilitySnapshot));
      // Sent after a probe only, because a plain read asks for no new figures.
      if (isRefresh) window.dispatchEvent(new Event(QUOTAS_UPDATED_EVENT));
    } catch (error) {
      // The abort itself rejects the request and lands here; it must not show as an error over the
      // newer request's text.
      if (signal.aborted) return;
      message(errorMessageOr(error, "店铺能力读取失败"), true);
    }
    // Replaced requests return earlier and leave the button disabled for the one still running.
    refresh.disabled = false;
  }

  const close = () => {
    // Makes a second close harmless: it would otherwise move the focus again.
    if (!overlay.isConnected) return;
    request?.abort();
    overlay.remove();
    document.removeEventListener("keydown", onKey);
    if (focusedBefore instanceof HTMLElement) focusedBefore.focus();
  };
  const onKey = (event: KeyboardEvent) => {
    if (event.key === "Escape") close();
    if (event.key === "Tab") keepFocusInside(overlay, event);
  };
  select.addEventListener("change", () => void load(false));
  refresh.addEventListener("click", () => void load(true));
  closeButton.addEventListener("click", close);
  // Clicks inside the panel bubble up here too, but their target is not the overlay itself.
  overlay.addEventListener("click", (event) => {
    if (event.target === overlay) close();
  });
  document.addEventListener("keydown", onKey);
  document.body.append(overlay);
  closeButton.focus();

  return {
    close,
    message,
    isOpen: () => overlay.isConnected,
    // The browser selects the first option without a change event, so the first read is started by
    // hand.
    offer(stores: readonly StoreCredential[]): void {
      select.append(...stores.map((store) => make("option", { value: store.id }, optionText(store))));
      select.disabled = !stores.length;
      if (stores.length) void load(false);
      else message("当前账号没有已绑定的 希音店铺后台管理");
    },
  };
}
