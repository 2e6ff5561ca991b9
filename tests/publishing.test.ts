/*
 * Starts the whole application on a temporary state folder, signs in and publishes two products to
 * two stores through the real pages. `beforeAll` leaves the main window in `page`, which the test
 * and `shot` share. Screenshots are written only when `SCREENSHOTS` names a folder.
 */
import { mkdirSync } from "node:fs";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { createStateFolder, startApplication, type RunningApplication } from "./support/application";
import { signIn } from "./support/member-account";

const state = createStateFolder();
let application: RunningApplication;
let page: Page;

const shot = async (name: string) => {
  const folder = process.env.SCREENSHOTS;
  if (!folder) return;
  mkdirSync(folder, { recursive: true });
  await page.screenshot({ path: `${folder}/${name}.png` });
};

beforeAll(async () => {
  application = startApplication(state.path);
  await signIn(await application.signInWindow());
  page = await application.mainWindow();
  await page.setViewportSize({ width: 1440, height: 960 });
  // What greets a new member closes whenever it stands in the way.
  for (const [greeting, button] of [[".first-use-guide-modal", "稍后再看"], [".corvel-message-urgent[open]", "关闭消息"]] as const) {
    const shown = page.locator(greeting);
    await page.addLocatorHandler(shown, () => shown.getByRole("button", { name: button }).last().click());
  }
});

afterAll(async () => {
  // Stop first: the application works in the state folder until it has ended. `?.` covers a start
  // that failed.
  await application?.stop();
  state.remove();
});

test("publishes two products to two stores and follows the batch to its end", async () => {
  await page.getByText("商品库", { exact: true }).first().click();
  // The locator is evaluated anew at each use, so `nth(1)` is the second product only while the
  // first still matches once checked.
  const free = page.locator(".library-table tbody tr", { hasText: "采集成功" }).filter({ hasText: "发布至店铺" });
  await free.first().waitFor();
  await shot("library");
  await free.nth(0).getByRole("checkbox").check();
  await free.nth(1).getByRole("checkbox").check();
  await page.locator("button", { hasText: "多商品发布至店铺" }).click();

  const dialog = page.locator(".publish-dialog");
  await dialog.locator(".shein-store-checkbox-grid input:checked").waitFor();
  // One store is ticked beforehand; this adds a second, and 2 products × 2 stores give the 4
  // combinations expected below.
  await dialog.locator(".shein-store-checkbox-grid input:not(:checked)").first().check();
  await shot("dialog");
  await dialog.getByText("确认发布").click();
  await page.getByText("已接收 4 个组合").waitFor();
  await dialog.waitFor({ state: "hidden" });
  expect(await page.locator(".library-table tbody input:checked").count()).toBe(0);

  await page.getByText("后台发布批次", { exact: true }).click();
  const batch = page.locator(".publication-background");
  await batch.getByText("共 4 项").waitFor();
  await shot("batch");
  await vi.waitFor(async () => expect(await batch.locator(".publication-status.success").count()).toBe(4), { timeout: 80_000, interval: 500 });
  await batch.getByText("已处理 4 项").waitFor();
  await shot("batch-end");
  expect(application.consoleErrors).toEqual([]);
}, 150_000);
