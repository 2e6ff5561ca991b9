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

it("takes a page that stands still for hung, unless it waits for the member's answer", async () => {
  const bridgeFolder = mkdtempSync(join(tmpdir(), "workbench-bridge-"));
  writeFileSync(join(bridgeFolder, "window-bridge.js"), "");
  let isStanding = false;
  const send = async (method: string) => (method === "Runtime.evaluate" && isStanding ? new Promise(() => {}) : {});
  const session = Object.assign(new EventEmitter(), { send }) as unknown as BrowserSession & EventEmitter;
  vi.useFakeTimers();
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
  const told: string[] = [];
  window.onUnresponsive(() => told.push("hung"));
  window.onResponsive(() => told.push("back"));
  const isHeard = (event: string) => vi.waitUntil(() => session.listenerCount(event) > 0);
  await isHeard("Page.javascriptDialogOpening");

  isStanding = true;
  session.emit("Page.javascriptDialogOpening", { type: "confirm", message: "删除？" });
  await vi.advanceTimersByTimeAsync(60_000);
  expect(told).toEqual([]);
  session.emit("Page.javascriptDialogClosed", { result: true });
  await vi.advanceTimersByTimeAsync(20_000);
  isStanding = false;
  await vi.advanceTimersByTimeAsync(20_000);
  expect(told).toEqual(["hung", "back"]);
});
