// Tells of new orders on whatever screen the member is on.
import type { NewOrderAlert, WindowBridge } from "../../../contracts/bridge";
import { hostBridge } from "../../shared/bridge";
import { makeElement } from "../../shared/document/make-element";
import "./order-alerts.css";

declare global {
  interface Window {
    __corvelOrderAlertInstalled?: boolean;
  }
}

const SHOWN_MS = 30_000;
const MAX_COUNT = 500;

export function startOrderAlerts(bridge: Partial<WindowBridge> | undefined = hostBridge()): void {
  // The flag sits on the window, so a second call subscribes nothing. It is not set when the
  // bridge lacks the call, which leaves a later start possible.
  if (!bridge?.onNewOrderAlert || window.__corvelOrderAlertInstalled) return;
  window.__corvelOrderAlertInstalled = true;
  // Points at the toast on show, and does nothing before the first one. Calling it again after the
  // toast has gone is harmless.
  let closeToast = () => {};

  const openOrders = () => {
    window.location.hash = "#/orders";
    // Setting the hash to the value it already has fires no hashchange, so the event also reaches
    // listeners when the orders are already open.
    window.dispatchEvent(new Event("corvel:open-orders"));
    closeToast();
  };

  bridge.onOpenOrders?.(openOrders);
  bridge.onNewOrderAlert((alert) => {
    // Counts outside 1 to 500 are ignored before closeToast, so a bad alert leaves the current
    // toast standing.
    if (!Number.isInteger(alert.count) || alert.count < 1 || alert.count > MAX_COUNT) return;
    closeToast();
    // Passed as a function that looks closeToast up on the click, because the variable gets its
    // value for this toast only below.
    const toast = createToast(alert, { openOrders, close: () => closeToast() });
    const timer = setTimeout(() => closeToast(), SHOWN_MS);
    closeToast = () => {
      clearTimeout(timer);
      toast.remove();
    };
    document.body.append(toast);
  });
}

function createToast({ count, test }: NewOrderAlert, actions: { openOrders: () => void; close: () => void }): HTMLElement {
  return makeElement(
    "div",
    { className: "order-alert-toast", role: "status" },
    makeElement("strong", "", test ? "新订单提醒测试" : `您有 ${count} 个新的 SHEIN 订单`),
    makeElement("p", "", test ? "这是一条测试消息，没有新增真实订单。" : "订单已同步到本机，请及时处理。"),
    makeElement("button", { className: "plain-button is-primary", onclick: actions.openOrders }, "打开订单"),
    makeElement("button", { className: "plain-button", onclick: actions.close }, "关闭"),
  );
}
