import type { Page } from "playwright-core";
import type { RunningApplication } from "./application";
import { signIn } from "./member-account";

/** Signs the development member in and waits for the workbench. */
export async function enterWorkbench(application: RunningApplication): Promise<Page> {
  await signIn(await application.signInWindow());
  const page = await application.mainWindow();
  await page.locator(".app-header").waitFor();
  return page;
}

/** As `enterWorkbench`, and closes what greets a new member. */
export async function openWorkbench(application: RunningApplication): Promise<Page> {
  const page = await enterWorkbench(application);
  await page.locator(".corvel-message-urgent[open] .corvel-message-primary").click();
  await page.locator(".first-use-guide-modal").waitFor();
  await page.keyboard.press("Escape");
  return page;
}
