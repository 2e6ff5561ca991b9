/*
 * Tests the window against a fake browser session, an event emitter whose commands are answered by
 * a function of the test. The tests play the browser's events and look at what the window and its
 * page tell. One covers the end of loading, the other the heartbeat that finds a hung page.
 */
import { EventEmitter } from "node:events";
import { mkdtempSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, expect, it, vi } from "vitest";
import type { Dialogs, WindowOptions } from "../types";
import type { BrowserSession } from "./browser-connection";
import type { MeasuredDisplays } from "./displays";
import { createHostWindow } from "./host-window";

// The fake clock leaves this one alone.
vi.mock("node:timers/promises", () => ({ setTimeout: (delay: number, value: unknown) => new Promise((resolve) => setTimeout(resolve, delay, value)) }));
afterEach(() => void vi.useRealTimers());

/**
 * The bridge script has to exist, since attaching reads it from the folder, but it may be empty.
 * The window's closed promise never settles, so nothing ends the window during a test.
 */
async function openWindow(send: (method: string) => Promise<unknown>) {
  const bridgeFolder = mkdtempSync(join(tmpdir(), "workbench-bridge-"));
  writeFileSync(join(bridgeFolder, "window-bridge.js"), "");
  const session = Object.assign(new EventEmitter(), { send }) as unknown as BrowserSession & EventEmitter;
  const window = createHostWindow({
    options: { bounds: { width: 1, height: 1 }, bridge: "window-bridge" } as WindowOptions,
    launch: async () => ({ browser: session, session, targetId: "", folder: bridgeFolder, closed: new Promise(() => {}), end: async () => {} }),
    bridgeFolder,
    answer: async () => undefined,
    headerRules: [],
    menu: [],
    dialogs: { messageBox: () => new Promise<number>(() => {}) } as unknown as Dialogs,
    displays: { measure: async () => {} } as unknown as MeasuredDisplays,
  });
  // Listeners are added only after launching or attaching has settled. An event emitted earlier
  // would be lost.
  const isHeard = (event: string) => vi.waitUntil(() => session.listenerCount(event) > 0);
  return { window, session, isHeard };
}

it("tells of the end of a load only for pages of the host's own", async () => {
  const { window, session, isHeard } = await openWindow(async () => ({ result: {} }));
  const loaded = vi.fn();
  window.page.onLoaded(loaded);
  await isHeard("Page.loadEventFired");
  // No navigation came before this, so the top address is still empty and the event must be
  // ignored.
  session.emit("Page.loadEventFired");
  expect([loaded.mock.calls.length, window.page.isLoading()]).toEqual([0, true]);
  session.emit("Page.frameNavigated", { frame: { id: "top", url: "file:///index.html" } });
  session.emit("Page.loadEventFired");
  expect([loaded.mock.calls.length, window.page.isLoading()]).toEqual([1, false]);
});

it("takes a page that stands still for hung, unless it waits for the member's answer", async () => {
  let isStanding = false;
  // While the page stands still, evaluations never settle, just as in a browser whose page is
  // blocked. Other commands are still answered.
  const send = async (method: string) => (method === "Runtime.evaluate" && isStanding ? new Promise(() => {}) : {});
  vi.useFakeTimers();
  const { window, session, isHeard } = await openWindow(send);
  const told: string[] = [];
  window.onUnresponsive(() => told.push("hung"));
  window.onResponsive(() => told.push("back"));
  await isHeard("Page.javascriptDialogOpening");

  isStanding = true;
  session.emit("Page.javascriptDialogOpening", { type: "confirm", message: "删除？" });
  // Several beats go unanswered in this minute, but the open question excuses them.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(told).toEqual([]);
  session.emit("Page.javascriptDialogClosed", { result: true });
  // Twenty seconds leave room for a beat every 10 seconds and the 5 seconds it waits for an
  // answer. The same holds for the recovery below.
  await vi.advanceTimersByTimeAsync(20_000);
  isStanding = false;
  await vi.advanceTimersByTimeAsync(20_000);
  expect(told).toEqual(["hung", "back"]);
});
