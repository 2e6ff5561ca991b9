/*
 * Follows what the workbench shows unasked during a member's first run and after a restart: an
 * urgent message, the welcome guide and the alert for a new order. One application and page carry
 * through the tests, and each starts from what the one before left: the guide can be dismissed
 * only once the urgent message is closed. The last test starts a new application on the same state
 * folder, so what it finds must have been stored.
 */
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { createStateFolder, startApplication, type RunningApplication } from "./support/application";
import { enterWorkbench } from "./support/open-workbench";
import { closeDialog } from "./support/shared-run";

// What the workbench tells a member by itself.
const state = createStateFolder();
let application: RunningApplication;
let page: Page;

/**
 * Playwright ignores exact when the name is a regular expression, so both kinds can be passed.
 */
const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
/** A setting changed during a check has the next one only a minute later. */
const firstCheckHasEnded = () => page.getByText("运行中 · 首次历史静默，新增订单去重提醒").waitFor();

beforeAll(async () => {
  application = startApplication(state.path);
  page = await enterWorkbench(application);
});

afterAll(async () => {
  await application?.stop();
  state.remove();
});

test("an urgent message of the member service stays until it is closed, and so does what lies behind it", async () => {
  // Matches only while the message is open, so once closed it counts as hidden even if its element
  // remains.
  const urgent = page.locator(".corvel-message-urgent[open]");
  const guide = page.locator(".first-use-guide-modal");
  // Either may come first.
  await Promise.all([urgent.waitFor(), guide.waitFor()]);
  await page.keyboard.press("Escape");
  // Pressed twice, because Chromium may close a dialog on the second Escape even if the page has
  // cancelled the first.
  await page.keyboard.press("Escape");
  expect([await urgent.count(), await guide.isVisible()]).toEqual([1, true]);
  await urgent.locator(".corvel-message-primary").click();
  await urgent.waitFor({ state: "hidden" });
});

test("a new member is welcomed once, then finds the workbench", async () => {
  const guide = page.locator(".first-use-guide-modal");
  await guide.getByText("欢迎使用Corvel ERP").waitFor();
  await page.keyboard.press("Escape");
  await guide.waitFor({ state: "hidden" });
  await page.getByText("CROSS-BORDER OPERATIONS").first().waitFor();
});

test("the message centre keeps the message that was read", async () => {
  await page.getByRole("button", { name: /^消息中心/ }).click();
  // Already read, because the first test closed it with its primary button.
  await page.locator(".corvel-message-row", { hasText: "紧急" }).getByText("已读").waitFor();
  await page.locator(".corvel-message-center").getByText("关闭").click();
});

test("a new order is announced on any screen, once, and leads to the orders", async () => {
  await button(/新订单提醒 · /).click();
  // The first check takes existing orders silently. An order created before its end could pass as
  // history and never be announced.
  await firstCheckHasEnded();
  await page.evaluate(() => fetch("http://127.0.0.1:17891/dev/orders", { method: "POST" }));
  // A changed setting has the host look again at once.
  await page.getByLabel("播放提示音（系统语音或所选音频）").click();
  await closeDialog(page, ".order-alert-settings");
  // Moves to another screen, so that the alert has to appear away from the orders.
  await page.evaluate(() => void (location.hash = "#/products"));
  const toast = page.locator(".order-alert-toast");
  await toast.getByText("您有 1 个新的 SHEIN 订单").waitFor();
  await toast.getByText("打开订单").click();
  await page.locator(".order-board tbody").first().waitFor();
  await toast.waitFor({ state: "detached" });
});

test("the settings outlive the application, and the order is not told again", async () => {
  await application.stop();
  application = startApplication(state.path);
  page = await application.mainWindow();
  await button(/新订单提醒 · /).click();
  await firstCheckHasEnded();
  // The click in the previous test switched the sound off, and that must have survived the
  // restart.
  expect(await page.getByLabel("播放提示音（系统语音或所选音频）").isChecked()).toBe(false);
  await page.getByLabel("播放提示音（系统语音或所选音频）").click();
  expect(await page.locator(".order-alert-toast").count()).toBe(0);
  // Shows that toasts do appear in this run, so the zero above is not for want of them.
  await button("测试弹窗提醒").click();
  await page.locator(".order-alert-toast").getByText("新订单提醒测试").waitFor();
  expect(application.consoleErrors).toEqual([]);
});
