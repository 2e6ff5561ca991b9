import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { dirname } from "node:path";
import type { Display, Platform } from "../types";
import type { BrowserSession } from "./browser-connection";

const UNKNOWN: Display = { workArea: { x: 0, y: 0, width: 1440, height: 900 }, scaleFactor: 1 };

export interface MeasuredDisplays {
  facilities: Platform["displays"];
  /** Reads the display from a window that is open on it. */
  measure(session: BrowserSession): Promise<void>;
}

/** Only an open window can tell the size of the display, so the last measure is kept for the next start. */
export function createDisplays(file: string): MeasuredDisplays {
  let display = read(file) ?? UNKNOWN;
  return {
    facilities: { primary: () => display, matching: () => display },
    async measure(session) {
      const expression = `({ workArea: { x: screen.availLeft, y: screen.availTop, width: screen.availWidth, height: screen.availHeight }, scaleFactor: devicePixelRatio })`;
      const { result } = await session.send("Runtime.evaluate", { expression, returnByValue: true });
      if (JSON.stringify(result.value) === JSON.stringify(display)) return;
      display = result.value as Display;
      mkdirSync(dirname(file), { recursive: true });
      writeFileSync(file, JSON.stringify(display));
    },
  };
}

function read(file: string): Display | undefined {
  try {
    return JSON.parse(readFileSync(file, "utf8")) as Display;
  } catch {
    return undefined;
  }
}
