import { readFileSync, writeFileSync } from "node:fs";
import type { HostWindow, Rectangle } from "../platform/types";

export interface FittedWindowState {
  bounds: Rectangle;
  isMaximized: boolean;
}

export const DEFAULT_SIZE = { width: 1440, height: 960 };
export const MINIMUM_SIZE = { width: 980, height: 680 };

const limit = (value: number, lowest: number, highest: number) => Math.min(Math.max(value, lowest), highest);

/** The bounds of a saved state as numbers, when all four are finite. */
export function savedBounds(state: unknown): Rectangle | undefined {
  const bounds = (state as { bounds?: Record<string, unknown> } | null | undefined)?.bounds;
  if (typeof bounds !== "object" || bounds === null) return undefined;
  const rectangle = { x: Number(bounds.x), y: Number(bounds.y), width: Number(bounds.width), height: Number(bounds.height) };
  return Object.values(rectangle).every(Number.isFinite) ? rectangle : undefined;
}

/** Fits a saved window state to the work area of a display. */
export function normalizeWindowState(state: unknown, workArea: Rectangle): FittedWindowState {
  const area = {
    x: Number(workArea.x) || 0,
    y: Number(workArea.y) || 0,
    width: Math.max(640, Number(workArea.width) || DEFAULT_SIZE.width),
    height: Math.max(480, Number(workArea.height) || DEFAULT_SIZE.height),
  };
  const saved = savedBounds(state);
  if (!saved) {
    const width = Math.min(DEFAULT_SIZE.width, area.width);
    const height = Math.min(DEFAULT_SIZE.height, area.height);
    const x = area.x + Math.floor((area.width - width) / 2);
    const y = area.y + Math.floor((area.height - height) / 2);
    return { bounds: { x, y, width, height }, isMaximized: false };
  }
  const width = limit(Math.round(saved.width), Math.min(MINIMUM_SIZE.width, area.width), area.width);
  const height = limit(Math.round(saved.height), Math.min(MINIMUM_SIZE.height, area.height), area.height);
  return {
    bounds: {
      x: limit(Math.round(saved.x), area.x, area.x + area.width - width),
      y: limit(Math.round(saved.y), area.y, area.y + area.height - height),
      width,
      height,
    },
    isMaximized: (state as { isMaximized?: unknown }).isMaximized === true,
  };
}

/** The saved state as it stands in the file; nothing when the file is missing or unreadable. */
export function readWindowState(file: string): unknown {
  try {
    return JSON.parse(readFileSync(file, "utf8"));
  } catch {
    return undefined;
  }
}

export function saveWindowState(file: string, window: HostWindow | undefined): void {
  if (!window?.exists()) return;
  try {
    const { bounds, normalBounds, isMaximized } = window.state();
    const { x, y, width, height } = isMaximized ? normalBounds : bounds;
    writeFileSync(file, JSON.stringify({ bounds: { x, y, width, height }, isMaximized }));
  } catch {
    // A geometry that cannot be kept must not hold up the shutdown.
  }
}
