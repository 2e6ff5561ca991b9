/*
 * Tests the dashboard, the heat images and the trends in the shared window, which is loaded anew
 * only once, before the first test. After that `open` changes just the hash, so what one test
 * leaves on the page is there for the next. `openScreen` empties the list of console errors at the
 * start, and the last test expects it to be empty still.
 */
import type { Page } from "playwright-core";
import { beforeAll, expect, test } from "vitest";
import { openScreen, savedText, sharedRun } from "../support/shared-run";

let page: Page;

beforeAll(async () => {
  page = await openScreen("#/dashboard");
});

const button = (name: string) => page.getByRole("button", { name, exact: true });
const open = (address: string) => page.evaluate((hash) => void (location.hash = hash), address);

test("the dashboard follows its filters, explains its figures and exports what it shows", async () => {
  await open("#/dashboard");
  await button("近30天").click();
  await page.getByText(/币种没有设置汇率/).click();
  await page.getByRole("dialog", { name: "金额与数据覆盖" }).getByText("未计入", { exact: true }).waitFor();
  await page.keyboard.press("Escape");

  await page.getByLabel("经营站点").selectOption("MX");
  await page.locator(".dash-scope").getByText("墨西哥").waitFor();
  await page.getByText("SHEIN / MX").waitFor();
  // Trimming the end keeps a last line break from counting as a row, and the header is skipped, so
  // `rows.length` is the number that the page has to announce.
  const [, ...rows] = (await savedText(() => button("订单明细").click())).trimEnd().split("\r\n");
  await page.getByText(`已生成 ${rows.length} 行订单明细。`).waitFor();
  // The quotes belong to the match: a whole cell must be MX, not a title that happens to contain
  // the letters.
  expect(rows.every((row) => row.includes('"MX"'))).toBe(true);

  await button("自定义").click();
  // A start this late falls after the end date already in the form, so the end need not be
  // touched.
  await page.getByLabel("开始日期").fill("2099-01-01");
  await button("应用日期").click();
  await page.getByRole("alert").getByText("开始日期不能晚于结束日期").waitFor();
});

test("where full screen is refused the dashboard fills the window, and Escape leaves one thing at a time", async () => {
  // Set on the prototype, the refusal meets whichever element asks for full screen, and it lasts
  // until the page is loaded anew.
  await page.evaluate(() => void (Element.prototype.requestFullscreen = () => Promise.reject(new Error("refused"))));
  await button("全屏展示").click();
  await page.getByText("窗口大屏 · Esc 退出").waitFor();
  expect(await page.locator(".analytics-dashboard").boundingBox()).toMatchObject({ x: 0, y: 0 });

  const product = page.locator(".dash-product").first();
  await product.click();
  await page.getByRole("dialog").waitFor();
  await page.keyboard.press("Escape");
  // The first Escape may close only the dialog: the focus is back on the product that opened it,
  // and the window view is still there for the second Escape to end.
  await expect.poll(() => product.evaluate((element) => element === document.activeElement)).toBe(true);
  await page.getByText("窗口大屏 · Esc 退出").waitFor();
  await page.keyboard.press("Escape");
  await button("全屏展示").waitFor();
  await button("经营视图").waitFor();
});

test("heat images are added under a new tag, also one named all, and listed by it", async () => {
  await open("#/heat-maps");
  await page.locator(".heat-card").first().waitFor();
  await button("批量新增").click();
  const dialog = page.getByRole("dialog", { name: "批量新增核价图" });
  await dialog.getByRole("combobox").focus();
  await page.keyboard.type("all");
  await page.getByText("新建标签「all」").waitFor();
  await page.keyboard.press("Enter");
  // A picture of a card serves as a valid PNG. The second file has the name and type of one but
  // holds plain text, so of two files exactly one must fail, and the message must name it.
  const image = await page.locator(".heat-card").first().screenshot();
  await dialog.locator("input[type=file]").setInputFiles([
    { name: "a.png", mimeType: "image/png", buffer: image },
    { name: "b.png", mimeType: "image/png", buffer: Buffer.from("no picture") },
  ]);
  await dialog.getByRole("button", { name: "批量新增" }).click();
  await page.getByText(/成功 1 张，失败 1 张；b\.png：/).waitFor();
  await page.locator(".heat-card header").getByText("all", { exact: true }).waitFor();

  await page.getByLabel("素材标签", { exact: true }).click();
  await page.locator(".ant-select-item-option").getByText("all", { exact: true }).waitFor();
  await page.keyboard.press("ArrowUp"); // The newest tag is the last one.
  await page.keyboard.press("Enter");
  // At least one card was there before the upload, so a list of everything would hold two or more;
  // a total of 1 shows that the tag named all filters like any other.
  await page.getByText("共 1 张素材").waitFor();
});

test("heat images of a listed product go after a look at them", async () => {
  await open("#/shein-stores/store-us-1/products");
  await page.locator(".ant-table-row input").first().click();
  await page.getByRole("button", { name: /批量删除核价图/ }).click();
  const dialog = page.getByRole("dialog", { name: "按 SKC 删除热图" });
  // The `$` keeps a label such as 图片 40 from matching.
  await dialog.getByRole("checkbox", { name: /图片 4$/ }).first().click();
  await dialog.getByLabel(/我已核对选中的图片/).click();
  await dialog.getByRole("button", { name: /确认处理 1 个 SKC/ }).click();
  await dialog.getByText(/本轮处理结束。已提交待审核 1/).waitFor();
  await page.keyboard.press("Escape");
  await dialog.waitFor({ state: "detached" });
});

test("every screen fits the smallest window, and the console stays empty", async () => {
  await page.setViewportSize({ width: 980, height: 680 });
  for (const [address, landmark] of [["#/dashboard", ".dash-product"], ["#/heat-maps", ".heat-card"], ["#/trends", ".ant-table-row"]] as const) {
    await open(address);
    // The landmark appears only with the screen's content; measured before that, an empty page
    // would pass.
    await page.locator(landmark).first().waitFor();
    // Content wider than the window raises `scrollWidth` above the 980 of the viewport. The
    // message names the screen that failed.
    await expect.poll(() => page.evaluate(() => document.documentElement.scrollWidth), { message: address }).toBe(980);
  }
  expect(sharedRun().consoleErrors).toEqual([]);
});
