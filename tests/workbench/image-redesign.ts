/*
 * Takes one picture of a pack from a written instruction to the accepted result, then looks the
 * batch up in the task centre. The first test loses an answer on purpose and orders again, and
 * only one run may come of it. The second test needs the batch that the first has finished.
 */
import type { Page } from "playwright-core";
import { beforeAll, expect, test } from "vitest";
import { openScreen, sharedRun } from "../support/shared-run";

let page: Page;

beforeAll(async () => {
  page = await openScreen("#/products");
});

const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
const footerButton = (name: string) => page.locator(".ant-modal-footer").getByRole("button", { name, exact: true });

/**
 * The number comes from the Core, so it includes a run whose answer never reached the page.
 */
const countRuns = () =>
  page.evaluate(async () => (await (await fetch("http://127.0.0.1:17891/api/ai-redesign/task-center")).json()).total as number);

/** The Core carries the request out all the same. */
const loseNextAnswer = (path: string) =>
  page.evaluate((path) => {
    // Each request is really sent first. For the first matching POST the original `fetch` is put
    // back and the answer replaced by the `TypeError` that a broken connection gives; other
    // requests keep their answers.
    const send = window.fetch;
    window.fetch = async (address, init) => {
      const answer = await send(address, init);
      if (init?.method !== "POST" || !String(address).endsWith(path)) return answer;
      window.fetch = send;
      throw new TypeError("Failed to fetch");
    };
  }, path);

test("one picture of a pack: from its own instruction to the adopted candidate", async () => {
  await page.getByRole("menuitem", { name: "商品库" }).click();
  await button("采集素材包").first().click();
  await button("AI 改图").first().click();
  await page.getByText("自定义修改").click();
  expect(await footerButton("开始生成 1 张").isDisabled()).toBe(true);
  await page.getByLabel("本次修改要求（必填）").fill("换成浅灰摄影棚背景");
  const before = await countRuns();
  await loseNextAnswer("/runs");
  await footerButton("开始生成 1 张").click();
  await page.getByText("没有收到处理结果").waitFor();

  // Ordered again from a new dialog, after other drafts: still the one order.
  await footerButton("关闭并保留草稿").click();
  // The old dialog must have left the document, or the next steps could meet its fields and
  // buttons.
  await footerButton("关闭并保留草稿").waitFor({ state: "detached" });
  await button("AI 改图").first().click();
  await page.getByText("继续编辑草稿").click();
  const wish = page.getByLabel("本次修改要求（必填）");
  await wish.fill("别的背景");
  // Leaving the field stores the other wish as a draft. The first wording then returns, so the
  // second order has the same content as the lost one.
  await wish.blur();
  await page.getByText("自定义草稿已保留").waitFor();
  await wish.fill("换成浅灰摄影棚背景");
  await footerButton("开始生成 1 张").click();

  await button("采用新图").click();
  // Two clicks on the start button, one run: from 3 the total may go to 4, not to 5.
  expect(await countRuns()).toBe(before + 1);
  await page.locator(".air-review").getByText("已采用新图").waitFor();
  await page.getByText("我已检查每张图的采用结果，确认可以使用。").click();
  await footerButton("确认验收").click();
  await page.locator(".air-banner").getByText("已验收 · 已选择 1 / 1 张").waitFor();
  await footerButton("关闭").click();
  await page.locator(".air-pack-bar").getByText("已验收").waitFor();
});

test("the task centre lists the batch and fits the smallest window; the console stays empty", async () => {
  await page.getByRole("menuitem", { name: "AI任务中心" }).click();
  await page.locator(".batch-card").first().getByText("图片选择 1 / 1").waitFor();
  await page.setViewportSize({ width: 980, height: 680 });
  for (const tab of ["标题文案与历史任务", "标题与文案去敏感词", "图片任务"]) {
    await button(tab).click();
    // `clientWidth` leaves out a vertical scroll bar, so the page is measured against the room it
    // really has.
    await expect.poll(() => page.evaluate(() => document.documentElement.scrollWidth <= document.documentElement.clientWidth)).toBe(true);
  }
  expect(sharedRun().consoleErrors).toEqual([]);
});
