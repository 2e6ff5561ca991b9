/*
 * Checks the page's bridge against a fake transport that records invocations and lets a test push
 * values to listeners. The cases cover the arguments that reach the transport, how listeners are
 * attached and removed, and the check on the authorization listener. Each test builds its own
 * bridge, so no listeners or recorded calls carry over.
 */
import { describe, expect, it, vi } from "vitest";
import { expose } from "./window-bridge";

function bridgeWithTransport() {
  const listeners = new Map<string, Set<(value: unknown) => void>>();
  const invoke = vi.fn((..._args: unknown[]) => Promise.resolve("answer"));
  const { object } = expose({
    invoke,
    subscribe(channel, listener) {
      const set = listeners.get(channel) ?? new Set();
      // `set.add` returns the set itself, so this line stores a new set and extends a known one
      // alike.
      listeners.set(channel, set.add(listener));
      return () => set.delete(listener);
    },
  });
  // Pushing to a channel without listeners does nothing, because the lookup gives undefined.
  const push = (channel: string, value?: unknown) => listeners.get(channel)?.forEach((listener) => listener(value));
  return { bridge: object as unknown as Record<string, (...args: unknown[]) => unknown>, invoke, push, listeners };
}

describe("window bridge", () => {
  it("sends exactly the declared arguments, whatever the page passes", async () => {
    const { bridge, invoke } = bridgeWithTransport();
    // The channel declares no argument, so the path passed here must be missing from the recorded
    // call.
    expect(await bridge.selectOrderAlertAudio!("/etc/passwd")).toBe("answer");
    // A channel with one declared argument still sends two values when the page passes none: the
    // channel and an explicit undefined.
    await bridge.reviewOriginalPublish!();
    await bridge.executeDataLocation!("plan", "more");
    expect(invoke.mock.calls).toEqual([
      ["app:select-order-alert-audio"],
      ["app:original-publish-review", undefined],
      ["app:data-location-execute", "plan"],
    ]);
  });

  it("keeps listeners apart and hands them the value alone", () => {
    const { bridge, push } = bridgeWithTransport();
    const first = vi.fn();
    const second = vi.fn();
    const end = bridge.onOrdersSynced!(first) as () => void;
    bridge.onOrdersSynced!(second);
    push("app:orders-synced", { at: "1" });
    // Ends the first subscription alone; the second listener must still receive the next push.
    end();
    push("app:orders-synced", { at: "2" });
    expect(first.mock.calls).toEqual([[{ at: "1" }]]);
    expect(second.mock.calls).toEqual([[{ at: "1" }], [{ at: "2" }]]);

    const opened = vi.fn();
    bridge.onOpenOrders!(opened);
    push("app:open-orders");
    // One call with an empty argument list, which differs from a call with undefined.
    expect(opened.mock.calls).toEqual([[]]);
  });

  it("refuses a listener of store authorizations that is no function before it attaches anything", () => {
    const { bridge, listeners } = bridgeWithTransport();
    expect(() => bridge.onSheinOAuthResult!(null)).toThrow(new TypeError("Authorization result listener must be a function"));
    // An empty map shows that the error came before `subscribe` was reached.
    expect(listeners.size).toBe(0);
  });
});
