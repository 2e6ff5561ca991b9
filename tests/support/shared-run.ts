import { mkdirSync } from "node:fs";
import type { Page } from "playwright-core";
import { createStateFolder, startApplication, type RunningApplication } from "./application";
import { openWorkbench } from "./open-workbench";

// Starting the application takes longer than most of what is tested in it, so the screens share one run.
let state: ReturnType<typeof createStateFolder> | undefined;
let application: RunningApplication;
let page: Page;

export async function startSharedRun(): Promise<void> {
  state = createStateFolder();
  application = startApplication(state.path);
  page = await openWorkbench(application);
}

export const sharedRun = () => application;

/** Kills the application and starts it again on the same state; the window before is gone. */
export async function restartSharedRun(): Promise<void> {
  await application.kill();
  application = startApplication(state!.path);
  page = await application.mainWindow();
  await page.locator(".app-header").waitFor({ timeout: 60_000 });
}

export async function endSharedRun(): Promise<void> {
  await application?.stop();
  state?.remove();
}

/** The shared window on a screen, loaded anew: nothing that an earlier test has left open stands in it. */
export async function openScreen(route: string): Promise<Page> {
  await page.setViewportSize({ width: 1440, height: 960 });
  await page.evaluate((hash) => {
    location.hash = hash;
    document.documentElement.dataset["left"] = "";
    location.reload();
  }, route);
  await page.locator("html:not([data-left]) .app-header").waitFor({ timeout: 30_000 });
  application.consoleErrors.length = 0;
  return page;
}

/** A picture of the shared window, when the environment names a folder for them. */
export async function screenshot(name: string): Promise<void> {
  const folder = process.env.SCREENSHOTS;
  if (!folder) return;
  mkdirSync(folder, { recursive: true });
  await page.screenshot({ path: `${folder}/${name}.png` });
}
