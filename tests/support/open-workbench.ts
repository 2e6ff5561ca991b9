import type { Page } from "playwright-core";
import type { RunningApplication } from "./application";

/** Signs the development member in and closes what greets a new one. */
export async function openWorkbench(application: RunningApplication): Promise<Page> {
  const signIn = await application.signInWindow();
  const [, username = "", password = ""] = /开发账号：(\S+)\s+密码：(\S+)/.exec(application.output()) ?? [];
  await signIn.fill("#login-username", username);
  await signIn.fill("#login-password", password);
  await signIn.click("#login-submit:enabled");
  const page = await application.mainWindow();
  await page.locator(".first-use-guide-modal").waitFor({ timeout: 40_000 });
  await page.keyboard.press("Escape");
  await page.locator(".corvel-message-urgent[open] .corvel-message-primary").click();
  return page;
}
