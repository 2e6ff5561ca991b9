import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { chromium, type Locator, type Page } from "playwright-core";
import { vi } from "vitest";

export interface ConnectedWindow {
  page: Page;
  disconnect(): Promise<void>;
}

/** Waits for a window that the host opens, by the profile folder of that window's browser. */
export const connectToWindow = (profile: string): Promise<ConnectedWindow> =>
  vi.waitFor(() => connect(profile), { interval: 100 });

/** For a click that ends its window, which may be gone before the click has been reported. */
export const clickLast = (target: Locator): Promise<void> => target.click().catch(() => undefined);

/** One attempt, always waited for: a connection left behind would answer the page's questions in the host's place. */
export async function connect(profile: string): Promise<ConnectedWindow> {
  const file = join(profile, "DevToolsActivePort");
  if (!existsSync(file)) throw new Error(`The host has not opened the window of ${profile}`);
  const [port] = readFileSync(file, "utf8").split("\n");
  // Its defaults would take the downloads away from the host.
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`, { noDefaults: true });
  const page = browser.contexts()[0]?.pages()[0];
  if (!page) {
    await browser.close();
    throw new Error(`The browser of ${profile} has no window`);
  }
  page.setDefaultTimeout(60_000);
  // The host answers the page's questions; a second answer from here would be in its way.
  page.on("dialog", () => {});
  return { page, disconnect: () => browser.close() };
}
