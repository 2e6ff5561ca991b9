import { mkdtempSync, readFileSync } from "node:fs";
import { tmpdir } from "node:os";
import path from "node:path";
import { describe, expect, it } from "vitest";
import type { HostWindow, Rectangle } from "../platform/types";
import { normalizeWindowState, readWindowState, saveWindowState } from "./window-state";

const rectangle = (x: number, y: number, width: number, height: number): Rectangle => ({ x, y, width, height });
const fullHd = rectangle(0, 0, 1920, 1040);

describe("window state", () => {
  // A saved window of 500 by 300 at x 3000 grows to 980 by 680, and its x is drawn back to 1920 -
  // 980 = 940. Without saved bounds, 1440 by 960 is centred: (1920 - 1440) / 2 = 240.
  it.each<[string, unknown, Rectangle, Rectangle, boolean]>([
    ["nothing saved", undefined, fullHd, rectangle(240, 40, 1440, 960), false],
    ["nothing saved on a small display", undefined, rectangle(0, 0, 1366, 728), rectangle(0, 0, 1366, 728), false],
    ["bounds of a display that is gone", { bounds: rectangle(3000, 100, 500, 300) }, fullHd, rectangle(940, 100, 980, 680), false],
    ["more than the display holds", { bounds: rectangle(5, 5, 1200, 900) }, rectangle(0, 0, 800, 600), rectangle(0, 0, 800, 600), false],
    ["a display without width", undefined, rectangle(0, 0, 0, 1040), rectangle(0, 40, 1440, 960), false],
    ["a display narrower than any", undefined, rectangle(0, 0, 500, 600), rectangle(0, 0, 640, 600), false],
    ["numeric text", { bounds: { x: "20", y: 0, width: 1000, height: 700 }, isMaximized: true }, fullHd, rectangle(20, 0, 1000, 700), true],
    ["a missing width", { bounds: { x: 1, y: 1, height: 700 }, isMaximized: true }, fullHd, rectangle(240, 40, 1440, 960), false],
    ["a text in place of the flag", { bounds: rectangle(0, 0, 1000, 700), isMaximized: "true" }, fullHd, rectangle(0, 0, 1000, 700), false],
  ])("%s", (_name, saved, workArea, bounds, isMaximized) => {
    expect(normalizeWindowState(saved, workArea)).toEqual({ bounds, isMaximized });
  });

  it("keeps the normal bounds of a maximised window and reads them back", () => {
    const file = path.join(mkdtempSync(path.join(tmpdir(), "window-")), "window-state.json");
    // No file exists yet in the fresh folder, and that must read as nothing saved.
    expect(readWindowState(file)).toBeUndefined();
    const window = {
      exists: () => true,
      state: () => ({ bounds: fullHd, normalBounds: rectangle(1, 2, 1000, 700), isMaximized: true }),
    } as HostWindow;
    saveWindowState(file, window);
    // The text holds normalBounds, not the full-screen bounds, so a later restore has a size to
    // return to.
    expect(readFileSync(file, "utf8")).toBe('{"bounds":{"x":1,"y":2,"width":1000,"height":700},"isMaximized":true}');
    expect(normalizeWindowState(readWindowState(file), fullHd)).toEqual({ bounds: rectangle(1, 2, 1000, 700), isMaximized: true });
    // A path below a regular file cannot be written; the test passes as long as nothing is thrown.
    saveWindowState(path.join(file, "impossible"), window);
  });
});
