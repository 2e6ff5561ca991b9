/*
 * Puts a removal button into the table rows whose data attributes allow it and carries out the
 * removal. decorateRows may run again and again: it keeps a fitting button, replaces one made for
 * another store and clears rows that no longer qualify. A click passes through unbind, which
 * blocks repeats for the same store, to removeBinding, which checks the row again, asks the seller
 * and calls the host. The outcome reaches the rest of the page as a window event.
 */
import { hostBridge } from "../../shared/bridge";
import { addClass, writeAttribute, writeText } from "../../shared/document/dom-text";
import { STORE_UNBOUND_EVENT } from "../store-events";
import { externalStoreId } from "../store-identity";
import type { BindingConditions } from "./binding-conditions";
import { bindingGroup, storesToolbar, toolbarButton } from "../page-elements";
import { readableError } from "./readable-error";

const ACTION = "data-ai-store-binding-action";
const CAPTION = "移除ERP绑定";

/** Gives each store whose binding may be removed a button for it. */
export function createRowUnbinding({ conditions, onChange }: { conditions: BindingConditions; onChange: () => void }) {
  // Keyed weakly by row, so rows dropped by the table can be collected. The store id is kept
  // beside the button to notice when a row has been given another store.
  const buttons = new WeakMap<HTMLElement, { storeId: string; button: HTMLButtonElement }>();
  // Holds store ids, not buttons, so a button rebuilt during a removal is disabled as well.
  const pending = new Set<string>();

  const storeIdOf = ({ dataset }: HTMLElement) =>
    dataset.storeCanUnbind === "true" ? externalStoreId({ externalStoreId: dataset.storeExternalId }) : "";

  function decorate(row: HTMLElement): void {
    const storeId = storeIdOf(row);
    const cell = storeId ? actionCell(row) : null;
    const known = buttons.get(row);
    // A row that showed store 101 and now shows 202 fails the id comparison: the old button is
    // removed below and a new one is made for 202. The same happens when the page has redrawn the
    // row and lost the button.
    const reusable = cell && known?.storeId === storeId && row.contains(known.button) ? known.button : undefined;
    for (const button of row.querySelectorAll(`[${ACTION}]`)) if (button !== reusable) button.remove();
    if (!cell) {
      buttons.delete(row);
      row.removeAttribute("data-ai-store-unbind-ready");
      return;
    }
    const button = reusable ?? makeButton(row, cell, storeId);
    writeText(button, CAPTION);
    button.disabled = pending.has(storeId);
    // Appending a button that is already in the cell moves it to the end, behind actions the page
    // has added since.
    if (cell.lastElementChild !== button) cell.append(button);
    writeAttribute(row, "data-ai-store-unbind-ready", "1");
  }

  function makeButton(row: HTMLElement, cell: Element, storeId: string): HTMLButtonElement {
    const button = document.createElement("button");
    button.type = "button";
    button.className = cell.querySelector("button")?.className ?? "";
    button.setAttribute(ACTION, "1");
    Object.assign(button.style, { whiteSpace: "nowrap", flexShrink: "0" });
    if (cell.matches(".store-inline-actions-core")) addClass(button, "marvik-store-unbind");
    else button.style.marginLeft = "6px";
    // The click keeps the store id from the time the button was made, which is why removeBinding
    // compares it with the row before acting.
    button.addEventListener("click", () => void unbind(row, storeId, button));
    buttons.set(row, { storeId, button });
    return button;
  }

  async function unbind(row: HTMLElement, storeId: string, button: HTMLButtonElement): Promise<void> {
    if (pending.has(storeId)) return;
    pending.add(storeId);
    button.disabled = true;
    try {
      if (bindingGroup()) await conditions.read();
      await removeBinding(row, storeId);
    } catch (error) {
      window.alert(`移除ERP绑定未完成：${readableError(error)}`);
    } finally {
      // Runs after a refusal in the confirmation too, so the store can be tried again.
      pending.delete(storeId);
      button.disabled = false;
    }
  }

  async function removeBinding(row: HTMLElement, storeId: string): Promise<void> {
    // The table reuses its rows: this one may show another store by now.
    if (!row.isConnected || storeIdOf(row) !== storeId) return window.alert("店铺列表已变化，请刷新后核对。");
    const question = [
      `确认从当前Corvel ERP账号移除店铺 ${storeId} 的绑定？`,
      "此操作不会撤销 SHEIN 平台对应用的授权；如需撤销，请在 SHEIN 商家后台的应用授权管理中办理。",
    ];
    if (!window.confirm(question.join("\n"))) return;
    const bridge = hostBridge();
    if (!bridge?.unbindSheinStore) return window.alert("当前客户端未启用店铺解绑接口。");
    try {
      await bridge.unbindSheinStore({ storeId, reason: "用户在桌面客户端主动解绑店铺" });
      // Reached only when the host call has succeeded; a failure skips the dimming and the success
      // message and is reported by unbind.
      row.style.opacity = "0.55";
    } finally {
      // Also when the answer was lost: the account's list then tells whether the store is gone.
      window.dispatchEvent(new CustomEvent(STORE_UNBOUND_EVENT, { detail: { externalStoreId: storeId } }));
    }
    onChange();
    window.alert(`店铺 ${storeId} 已移除ERP绑定；原商品和发布记录保留。SHEIN平台授权未撤销。`);
    // This click also reaches the bridge's listener on the document, which starts a read of the
    // conditions; the call below then shares that read.
    toolbarButton(storesToolbar(), "刷新")?.click();
    if (bindingGroup()) await conditions.read();
  }

  return {
    decorateRows(): void {
      for (const row of document.querySelectorAll<HTMLElement>("tbody tr")) decorate(row);
    },
  };
}

/** The row's own action group; a row without one gets it below the store's name. */
function actionCell(row: HTMLElement): Element | null {
  const group = row.querySelector(".store-inline-actions-core");
  if (group) return group;
  const identity = row.querySelector(".store-identity");
  // With neither an action group nor a store name, the last cell of the row is used. If that is
  // missing too, the result is null and the row gets no button.
  if (!identity) return row.querySelector(":scope > td:last-child");
  const made = document.createElement("div");
  made.className = "store-inline-actions-core";
  identity.append(made);
  return made;
}
