import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { chromium, type Browser, type Page } from "playwright-core";
import { vi } from "vitest";

export interface ConnectedWindow {
  page: Page;
  disconnect(): Promise<void>;
}

/** Connects to a window that the host has opened, by the profile folder of that window's browser. */
export async function connectToWindow(profile: string, timeout = 30_000): Promise<ConnectedWindow> {
  const browser = await vi.waitFor(() => connect(profile), { timeout, interval: 100 });
  const [context] = browser.contexts();
  const page = context?.pages()[0];
  if (!page) throw new Error(`The browser of ${profile} has no window`);
  // The host answers the page's questions; a second answer from here would be in its way.
  page.on("dialog", () => {});
  return { page, disconnect: () => browser.close() };
}

function connect(profile: string): Promise<Browser> {
  const file = join(profile, "DevToolsActivePort");
  if (!existsSync(file)) throw new Error(`The host has not opened the window of ${profile}`);
  const [port] = readFileSync(file, "utf8").split("\n");
  return chromium.connectOverCDP(`http://127.0.0.1:${port}`);
}
