import type { Page } from "playwright-core";
import { beforeAll, expect, test } from "vitest";
import { openScreen, sharedRun } from "../support/shared-run";

let page: Page;

// While it slides open a menu takes no clicks, and a repeated try would scroll the page away under it.
const openedMenu = () => page.locator(".ant-dropdown:not([class*='ant-slide'])");

beforeAll(async () => {
  page = await openScreen("#/orders");
});

test("a market switch is stored by the Core", async () => {
  await page.getByRole("button", { name: /切换站点/ }).click();
  await openedMenu().getByText("英国").click();
  await page.getByText("已切换至英国").waitFor();
  const stored = await page.evaluate(async () => (await fetch("http://127.0.0.1:17891/api/settings/active-market")).json());
  expect(stored).toEqual({ market_code: "GB" });
  await page.getByRole("button", { name: "切换站点，当前英国（GB）" }).click();
  await openedMenu().getByText("美国").click();
  await page.getByText("已切换至美国").waitFor();
});

test("the pages' consoles stay empty", () => {
  expect(sharedRun().consoleErrors).toEqual([]);
});
