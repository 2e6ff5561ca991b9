/*
 * Starts the application on a state folder of its own and leads one window through what a new
 * member meets: the guide, an urgent message, a market switch. The tests share `page` and run in
 * order, since each starts from what the one before has closed. The last one judges the console
 * errors collected until then.
 */
import { mkdirSync } from "node:fs";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { createStateFolder, startApplication, type RunningApplication } from "./support/application";
import { signIn } from "./support/member-account";

const state = createStateFolder();
let application: RunningApplication;
let page: Page;

/**
 * Without SCREENSHOTS in the environment this does nothing, so an ordinary run writes no pictures.
 */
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
  await page.waitForSelector(".app-header", { timeout: 40_000 });
});

afterAll(async () => {
  // `application` is still undefined when the start itself has thrown. The folder is removed last
  // because the application runs on it until it has stopped.
  await application?.stop();
  state.remove();
});

test("a new member is welcomed once, then finds the workbench", async () => {
  const guide = page.locator(".first-use-guide-modal");
  await guide.getByText("欢迎使用Corvel ERP").waitFor();
  await shot("guide");
  await page.keyboard.press("Escape");
  await guide.waitFor({ state: "hidden" });
  await page.getByText("CROSS-BORDER OPERATIONS").first().waitFor();
  await shot("workbench");
});

test("an urgent message of the member service stays until it is closed", async () => {
  const urgent = page.locator(".corvel-message-urgent[open]");
  await urgent.waitFor();
  await shot("urgent");
  await page.keyboard.press("Escape");
  await page.keyboard.press("Escape");
  // `count` does not wait, so it tells what two presses of Escape have left standing.
  expect(await urgent.count()).toBe(1);
  await urgent.locator(".corvel-message-primary").click();
  await urgent.waitFor({ state: "hidden" });
  await page.getByRole("button", { name: /^消息中心/ }).click();
  // Closing by the primary button also marks the message as read, which its row in the message
  // centre has to show.
  await page.locator(".corvel-message-row", { hasText: "紧急" }).getByText("已读").waitFor();
  await shot("messages");
  await page.locator(".corvel-message-center").getByText("关闭").click();
});

test("a market switch is stored by the Core", async () => {
  await page.getByRole("button", { name: /切换站点/ }).click();
  await page.getByText("英国").click();
  await page.getByText("已切换至英国").waitFor();
  // Asks the Core itself, because the notice on the screen would not prove that the choice was
  // stored.
  const stored = await page.evaluate(async () => (await fetch("http://127.0.0.1:17891/api/settings/active-market")).json());
  expect(stored).toEqual({ market_code: "GB" });
  await page.getByRole("button", { name: "切换站点，当前英国（GB）" }).waitFor();
});

test("the pages' consoles stay empty", () => {
  expect(application.consoleErrors).toEqual([]);
});
