/*
 * Drives the editor for manual products in one running application: a product goes from blank to
 * the publication queue, blanks are archived, edits survive a reload, and a refused save does not
 * block closing. The tests share the page and build on each other. The third looks for the product
 * that the first one published and renames the sample product; the fourth finds that new title and
 * types into the editor left open.
 */
import { mkdirSync } from "node:fs";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { createStateFolder, portIsFree, startApplication, type RunningApplication } from "./support/application";
import { openWorkbench } from "./support/open-workbench";

const state = createStateFolder();
let application: RunningApplication;
let page: Page;

beforeAll(async () => {
  application = startApplication(state.path);
  page = await openWorkbench(application);
  await page.getByRole("menuitem", { name: "商品库" }).click();
  await page.getByRole("link", { name: "自主商品" }).click();
});

afterAll(async () => {
  await application?.stop();
  state.remove();
});

/**
 * Does nothing unless SCREENSHOTS names a folder. Otherwise it writes one picture for each of two
 * window sizes: shot("list") gives manual-list-1440.png and manual-list-980.png.
 */
const shot = async (name: string) => {
  const folder = process.env.SCREENSHOTS;
  if (!folder) return;
  mkdirSync(folder, { recursive: true });
  for (const [width, height] of [[1440, 960], [980, 680]] as const) {
    await page.setViewportSize({ width, height });
    await page.waitForTimeout(400);
    await page.screenshot({ path: `${folder}/manual-${name}-${width}.png` });
  }
  // Back to the wide size, so that the steps after a shot do not run in the narrow layout.
  await page.setViewportSize({ width: 1440, height: 960 });
};
const button = (name: string) => page.getByRole("button", { name, exact: true });
/**
 * Opens the last field with this label, types to filter its list and clicks the first option that
 * contains the text. Ant Design keeps closed lists in the document, so the selector leaves out the
 * hidden ones; otherwise an option of an earlier field could match.
 */
const pick = async (field: string, option: string) => {
  await page.getByLabel(field, { exact: true }).last().click();
  await page.keyboard.type(option);
  await page.locator(".ant-select-dropdown:not(.ant-select-dropdown-hidden) .ant-select-item-option", { hasText: option }).first().click();
};
const saved = () => page.getByText("✓ 已自动保存").waitFor();
/**
 * Draws a plain 800 by 800 picture in the page and returns the base64 part of its data URL, the
 * text after the comma. The same colour gives the same bytes, which the duplicate upload below
 * relies on.
 */
const colouredPicture = (colour: string) =>
  page.evaluate((fill) => {
    const canvas = Object.assign(document.createElement("canvas"), { width: 800, height: 800 });
    const brush = canvas.getContext("2d")!;
    brush.fillStyle = fill;
    brush.fillRect(0, 0, 800, 800);
    return canvas.toDataURL("image/png").split(",")[1]!;
  }, colour);

test("a product grows from blank to the publication queue, saved as it is typed", async () => {
  await page.getByText("定制刺绣抱枕套").waitFor();
  await shot("list");
  await button("＋ 新建自主商品").click();
  await button("下一步：店铺与类目").click();
  await page.getByText("这一页还有未完成项：填写商品标题").waitFor();
  // The failed step must move the focus to the missing title: the typing that follows goes to
  // whatever has the focus, without a click.
  await vi.waitFor(async () => expect(await page.getByLabel("* 商品标题").evaluate((input) => input === document.activeElement)).toBe(true));
  await shot("basics-missing");

  await page.keyboard.type("亚麻夏季衬衫裙");
  await pick("* 文案语言", "英语");
  await page.getByLabel("* 商品描述").fill("透气亚麻，宽松版型。");
  await saved();
  await shot("basics");
  await button("下一步：店铺与类目").click();

  await page.getByLabel("* 发布店铺").click();
  await page.locator(".ant-select-item-option").first().click();
  await page.getByText(/^发布站点 US$/).waitFor();
  await pick("* 发布仓库", "义乌仓");
  await pick("* 末级类目", "连衣裙");
  await page.getByText("0 / 3 已填写").waitFor();
  await pick("* 成分", "棉");
  await pick("* 成分", "亚麻");
  // A list with several choices stays open after a pick; Escape closes it before the next fields
  // are used.
  await page.keyboard.press("Escape");
  await page.getByLabel("成分 520 补充值").fill("40");
  await page.getByLabel("成分 523 补充值").fill("50");
  // 40 + 50 makes 90, short of the required total; raising the second share to 60 makes 40 + 60 =
  // 100.
  await page.getByText("合计 90.00% / 100%").waitFor();
  await shot("store");
  await page.getByLabel("成分 523 补充值").fill("60");
  await page.getByText("合计 100.00% / 100%").waitFor();
  await button("下一步：图片与规格").click();

  // The colours are parted by a full-width comma and the sizes by a plain one, so both separators
  // are exercised. Two colours by two sizes give the 4 SKUs in the preview.
  await page.getByPlaceholder("红色,蓝色").fill("白色，红色");
  await page.getByPlaceholder("S,M,L").fill("S,M");
  await button("批量添加规格").click();
  await page.getByText("规格已添加，原有资料已保留").waitFor();
  // The third picture repeats the colour of the first. Three files therefore leave two materials,
  // with one counted as reused.
  const files = await Promise.all(["#f4efe6", "#c0392b", "#f4efe6"].map(async (colour, index) => ({
    name: `${index}.png`, mimeType: "image/png", buffer: Buffer.from(await colouredPicture(colour), "base64"),
  })));
  await page.getByLabel("上传商品图片").setInputFiles(files);
  await page.getByText("已添加 3 张图片，复用重复文件 1 张").waitFor();
  await page.getByText("已选 2 张").waitFor();

  for (const colour of ["白色", "红色"]) {
    await page.getByRole("button", { name: new RegExp(`^${colour}.*个规格`) }).click();
    await pick("* 颜色", colour);
    for (const role of ["商品图", "方形图", "色块图"]) {
      await pick("分配图片用途", role);
      // check leaves a ticked box ticked, so this holds whether or not the previous assignment
      // cleared the selection.
      await page.getByRole("checkbox", { name: colour === "白色" ? /素材 1/ : /素材 2/ }).check();
      await button(`添加到 ${colour}`).click();
    }
    for (const [index, size] of ["S", "M"].entries()) {
      await page.getByLabel("* 尺码").nth(index).click();
      // The title must match exactly, since a loose S would also match a size such as XS.
      await page.locator(".ant-select-dropdown:not(.ant-select-dropdown-hidden)").getByTitle(size, { exact: true }).last().click();
    }
  }
  await shot("images");
  await button("下一步：价格与库存").click();

  await page.getByLabel("选择全部规格").check();
  for (const [field, value] of [["发布价格", "29.9"], ["库存", "40"], ["重量 g", "320"], ["长 cm", "30"], ["宽 cm", "25"], ["高 cm", "3"]]) {
    await page.locator(".mp-batch").getByLabel(field!, { exact: true }).fill(value!);
  }
  await button("应用到所选规格").click();
  // Overrides the 40 from the batch for one variant. A stock of zero counts as filled in, as the
  // preview later accepts it.
  await page.getByLabel("白色 M stock").fill("0");
  await shot("prices");
  await button("检查并预览").click();
  // The eight are the measurements filled in below: 胸围 and 衣长 for each of the 4 SKUs, 2 × 4 = 8.
  await page.getByText("还有 8 项资料需要补充，请先完成下方检查项").waitFor();
  await shot("prices-missing");
  // all() takes the inputs present at this moment and does not wait; with no match the loop would
  // fill nothing.
  for (const input of await page.getByLabel(/ (胸围|衣长)$/).all()) await input.fill("88");
  await saved();
  await shot("prices-done");

  await button("检查并预览").click();
  await page.getByText("2 SKC / 4 SKU").waitFor();
  await shot("preview");
  expect(await button("确认发布到该店铺").isEnabled()).toBe(false);
  await page.getByLabel("我已核对店铺、资料、图片、价格和库存，确认提交。").check();
  await button("确认发布到该店铺").click();
  await page.getByText("已加入普通发布队列").waitFor();
  // page.url() is read once without waiting, so the editor has to be gone before the address is
  // compared.
  await page.locator(".mp-controls").waitFor({ state: "detached" });
  expect(new URL(page.url()).hash).toBe("#/publish");
});

test("a double click archives one product, not the one that moves up as well", async () => {
  await page.evaluate(async () => {
    // Each creation is awaited before the hash changes, so the list opens with both blanks in it.
    for (let count = 0; count < 2; count += 1) await fetch("http://127.0.0.1:17891/api/manual-products", { method: "POST" });
    location.hash = "#/products/manual";
  });
  const blank = page.getByRole("row", { name: /未命名自主商品/ });
  await expect.poll(() => blank.count()).toBe(2);
  // The second click lands on the same spot, where the next row may have moved up by then.
  await blank.first().getByRole("button", { name: "归档" }).dblclick({ delay: 60 });
  await expect.poll(() => blank.count()).toBe(1);
  // The poll above would also pass on the way from 2 to 0. The pause gives a second archiving time
  // to show.
  await page.waitForTimeout(1000);
  expect(await blank.count()).toBe(1);
  await blank.getByRole("button", { name: "归档" }).click();
  await blank.waitFor({ state: "detached" });
});

test("what was typed survives a reload, and the last words also a quick leave", async () => {
  await page.evaluate(() => void (location.hash = "#/products/manual"));
  const row = (title: string) => page.getByRole("row", { name: new RegExp(title) });
  await row("亚麻夏季衬衫裙").getByText(/排队中|发布中|发布成功/).waitFor();
  await row("定制刺绣抱枕套").getByRole("button", { name: "编辑" }).click();
  // Holds the first PUT until the page receives a save-now event. The original fetch is put back
  // as soon as that PUT arrives, so later saves pass straight through.
  await page.evaluate(() => {
    const send = window.fetch;
    window.fetch = async (address, init) => {
      if (init?.method === "PUT") {
        window.fetch = send;
        await new Promise((resolve) => document.addEventListener("save-now", resolve, { once: true }));
      }
      return send(address, init);
    };
  });
  await page.getByLabel("* 商品标题").fill("手工刺绣抱枕套");
  await page.getByText("正在保存…").waitFor();
  await page.keyboard.press("F5"); // waits for the save
  // Released only after F5, so that the reload meets a save still under way.
  await page.evaluate(() => document.dispatchEvent(new Event("save-now")));
  await row("手工刺绣抱枕套").getByRole("button", { name: "编辑" }).click();
  await page.getByLabel("* 商品描述").fill("全手工");
  // Leaves right after typing, without waiting for the saved notice, so the last edit has to be
  // stored on the way out.
  await page.getByRole("menuitem", { name: "商品库" }).click();
  await page.getByRole("link", { name: "自主商品" }).click();
  await row("手工刺绣抱枕套").getByRole("button", { name: "编辑" }).click();
  await vi.waitFor(async () => expect(await page.getByLabel("* 商品描述").inputValue()).toBe("全手工"));
  // Covers the whole run up to here; the next test has a save refused on purpose.
  expect(application.consoleErrors).toEqual([]);
});

test("the application closes although a refused save has left edits behind", async () => {
  const input = page.getByLabel("* 商品标题");
  await page.evaluate(async () => {
    const core = "http://127.0.0.1:17891/api/manual-products";
    const { items } = await (await fetch(`${core}?page=1&search=`)).json();
    const { id, revision, data } = items.find((draft: { data: { title: string } }) => draft.data.title === "手工刺绣抱枕套");
    // Saves the unchanged data past the open editor. The editor then holds an outdated revision,
    // and its next save is refused.
    await fetch(`${core}/${id}`, { method: "PUT", headers: { "Content-Type": "application/json" }, body: JSON.stringify({ revision, data }) });
  });
  await input.fill("改不了的标题");
  await page.getByText("商品已在其他窗口修改，请重新打开后再保存").waitFor();
  await page.getByText("待保存").waitFor();

  application.answer("关闭Corvel ERP", "完全退出软件");
  application.answer("关闭前同步会员数据", "本次不同步");
  await page.close({ runBeforeUnload: true }); // what the close button does
  expect(await application.exited).toBe(0);
  await portIsFree();
});
