// @vitest-environment jsdom
import { expect, it, vi } from "vitest";
import type { NewOrderAlert } from "../../../contracts/bridge";
import { startOrderAlerts } from "./order-alerts";

it("shows one toast at a time and leads to the orders", () => {
  vi.useFakeTimers();
  // Filled when startOrderAlerts subscribes, so the test can send alerts as the host would.
  let announce!: (alert: NewOrderAlert) => void;
  const bridge = {
    onNewOrderAlert: vi.fn((listener: typeof announce) => {
      announce = listener;
      return () => {};
    }),
  };
  startOrderAlerts(bridge);
  // The second start must not subscribe again, or each alert would be handled twice.
  startOrderAlerts(bridge);
  expect(bridge.onNewOrderAlert).toHaveBeenCalledTimes(1);
  const tell = (count: number, test = false) => announce({ count, test, voice: false, at: "" });
  const toasts = () => [...document.querySelectorAll(".order-alert-toast")].map((toast) => toast.querySelector("strong")?.textContent);

  // One value below the range, one above the limit of 500 and one that is not whole.
  for (const wrong of [0, 501, 2.5]) tell(wrong);
  expect(toasts()).toEqual([]);
  tell(1);
  vi.advanceTimersByTime(29_000);
  tell(3);
  // The first toast would be 58 seconds old by now, but the second replaced it and is only 29
  // seconds old. One more second ends it.
  vi.advanceTimersByTime(29_000);
  expect(toasts()).toEqual(["您有 3 个新的 SHEIN 订单"]);
  vi.advanceTimersByTime(1000);
  expect(toasts()).toEqual([]);

  const opened = vi.fn();
  window.addEventListener("corvel:open-orders", opened);
  tell(1, true);
  // Picks the first button in the toast, the one that opens the orders.
  document.querySelector<HTMLButtonElement>(".order-alert-toast button")?.click();
  expect(window.location.hash).toBe("#/orders");
  expect(opened).toHaveBeenCalledTimes(1);
  expect(toasts()).toEqual([]);
});
