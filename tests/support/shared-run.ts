import { mkdirSync, readFileSync, statSync } from "node:fs";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { expect } from "vitest";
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
export const sharedFolder = () => state!.path;

/** Kills the application and starts it again on the same state; the window before is gone. */
export async function restartSharedRun(): Promise<void> {
  await application.kill();
  application = startApplication(state!.path);
  page = await application.mainWindow();
  await page.locator(".app-header").waitFor();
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
  await page.locator("html:not([data-left]) .app-header").waitFor();
  application.consoleErrors.length = 0;
  return page;
}

/** Closes the dialog with that content once its work is done: before, it stays whatever is pressed. */
export async function closeDialog(page: Page, content: string): Promise<void> {
  const dialog = page.locator(".ant-modal", { has: page.locator(content) });
  await dialog.locator(".ant-modal-close").click();
  await dialog.waitFor({ state: "hidden" });
}

/** The text of the file that the action has the window save; the host asks where to. */
export async function savedText(action: () => Promise<void>): Promise<string> {
  const file = join(state!.path, `saved-${Date.now()}`);
  application.answer("保存文件", file);
  await action();
  await expect.poll(() => statSync(file, { throwIfNoEntry: false })?.size ?? 0).toBeGreaterThan(0);
  return readFileSync(file, "utf8");
}

/** A picture of the shared window, when the environment names a folder for them. */
export async function screenshot(name: string): Promise<void> {
  const folder = process.env.SCREENSHOTS;
  if (!folder) return;
  mkdirSync(folder, { recursive: true });
  await page.screenshot({ path: `${folder}/${name}.png` });
}
