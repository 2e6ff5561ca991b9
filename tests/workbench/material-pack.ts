/*
 * Drives the picture slots of one product's material pack in a real browser and checks what they
 * show by content. The page opened before the tests is shared by them and they run in order, so
 * each finds the pack as the former one left it. Pictures are compared through digests taken
 * inside the page, before and after an action. The last test damages the page's own fetch, and
 * therefore stands behind the console check.
 */
import type { Page } from "playwright-core";
import { beforeAll, expect, test } from "vitest";
import { openScreen, sharedRun } from "../support/shared-run";

let page: Page;

const card = (name: string) => page.getByRole("article", { name, exact: true });
const button = (name: string) => page.getByRole("button", { name, exact: true });

/** Tells whether two slots show the same picture, whatever its address. */
async function pictureOf(name: string): Promise<string> {
  const address = (await card(name).locator(".pack-image-preview").getAttribute("src")) ?? "";
  // The fetch runs inside the page, so the address is resolved there just as it is for the picture
  // itself. A digest joined to text is handed back because a string compares easily and is cheap
  // to carry over.
  return page.evaluate(async (url) => {
    const content = await (await fetch(url)).arrayBuffer();
    return new Uint8Array(await crypto.subtle.digest("SHA-256", content)).join();
  }, address);
}

beforeAll(async () => {
  page = await openScreen("#/products");
  await page.locator('[data-row-key="product-us-005"]').getByRole("button", { name: "采集素材包" }).click();
  // Pictures can be taken hold of once the Core has said which.
  await page.locator('.image-drag-card[draggable="true"]').first().waitFor();
});

test("a picture dragged onto another changes places with it", async () => {
  // Both digests are taken before the drag. Had the two pictures been equal, a swap could not be
  // told from a drag without effect.
  const [main, scene] = [await pictureOf("主图"), await pictureOf("细节图 2")];
  expect(main).not.toBe(scene);
  await card("主图").locator(".image-slot-media").dragTo(card("细节图 2"));
  await page.getByText("图片位置已保存。").waitFor();
  await expect.poll(() => pictureOf("主图")).toBe(scene);
  expect(await pictureOf("细节图 2")).toBe(main);
  await page.waitForTimeout(800); // right after a drop no click counts
});

test("marked areas are erased, and the version before can be taken back", async () => {
  const before = await pictureOf("细节图 1");
  await card("细节图 1").getByLabel("编辑图片").click();
  const canvas = page.locator(".mask-editor-area canvas");
  // Positions count from the canvas's upper left corner, so the stroke runs from (60, 60) to (200,
  // 240), 140 to the right and 180 down.
  await canvas.hover({ position: { x: 60, y: 60 } });
  await page.mouse.down();
  await canvas.hover({ position: { x: 200, y: 240 } });
  await page.mouse.up();
  await button("擦除选中").click();
  await page.getByText("选中区域已完成本地擦除").waitFor();
  await button("保存").click();
  await expect.poll(() => pictureOf("细节图 1")).not.toBe(before);

  await card("细节图 1").getByLabel("图片版本").click();
  await page.getByRole("button", { name: /版本 1/ }).click();
  await button("使用此版本").click();
  await page.getByText("已使用版本 1").waitFor();
  await expect.poll(() => pictureOf("细节图 1")).toBe(before);
});

test("the pack is published to a store, once", async () => {
  await button("发布至店铺").click();
  await button("确认发布").click();
  await page.getByText("已提交 1 个 SHEIN 发布任务").waitFor();
  await button("发布至店铺").click();
  await button("确认发布").click();
  await page.getByText("所选店铺均已发布或正在发布，无需重复提交").waitFor();
  await button("取消").click();
});

test("the console stays empty", () => {
  // Browsers write a console line for a failed response by themselves, so lines with status 409
  // are let through and others fail the test.
  const unexpected = sharedRun().consoleErrors.filter((line) => !line.includes("409 (Conflict)"));
  expect(unexpected).toEqual([]);
});

test("a move whose answer was lost locks the page until it has been checked, also after a reload", async () => {
  await page.evaluate(() => {
    const send = window.fetch;
    window.fetch = async (address, init) => {
      // The request is really sent and answered first. Just the answer is exchanged for a 502, so
      // the server may have stored a move that the page cannot know about.
      const answer = await send(address, init);
      const lost = init?.method === "POST" && String(address).includes("/image-layout");
      return lost ? Response.json({ detail: "中断" }, { status: 502 }) : answer;
    };
  });
  await page.getByRole("button", { name: /^拖入 / }).first().click();
  await card("细节图 3").locator(".image-slot-media").click();
  const warning = page.getByText("有一项图片调整尚未确认，请先核对保存结果。");
  await warning.waitFor();
  // Reloading also throws away the patched fetch, so the check of the result further down gets
  // genuine answers.
  await page.evaluate(() => location.reload());
  // The old document still shows the warning for a moment. Waiting for it to go first makes sure
  // that the next wait is met by the reloaded page.
  await warning.waitFor({ state: "hidden" });
  await warning.waitFor();
  expect(await button("修改文案").isEnabled()).toBe(false);
  await button("核对保存结果").click();
  await page.getByText("已用采集原图替换该图位。").waitFor();
  await expect.poll(() => button("修改文案").isEnabled()).toBe(true);
  await card("细节图 3").getByLabel("图片版本").click();
  await page.getByText("历史版本（2）").waitFor();
});
