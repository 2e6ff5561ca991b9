/*
 * Tests the product library: its table, the edit drawer, SKU prices, the way back from the pack
 * page, deletion and tags. The tests depend on their order: the second leaves the drawer open, the
 * third works in it and closes it, and the fourth clears the search. `core` reads the stored
 * records beside the page, so that a check need not rely on what the screen says.
 */
import type { Page } from "playwright-core";
import { beforeAll, expect, test } from "vitest";
import { openScreen, sharedRun } from "../support/shared-run";

let page: Page;

const row = (title: string) => page.locator(".library-table .ant-table-row", { hasText: title });
const search = async (text: string) => {
  await page.getByPlaceholder("搜索商品标题、SKU").fill(text);
  await page.keyboard.press("Enter");
};
/** What the Core holds, read as the page reads it. */
const core = <T>(path: string, init?: RequestInit) =>
  page.evaluate(async ([path, init]) => (await fetch(`http://127.0.0.1:17891${path}`, init)).json(), [path, init] as const) as Promise<T>;

beforeAll(async () => {
  page = await openScreen("#/products");
  await row("法式碎叶印花").waitFor();
});

test("a badge tells the source in place of a column, and the extension's download stands in the toolbar", async () => {
  const product = row("法式碎叶印花");
  await product.getByLabel("采集来源：SHEIN").waitFor();
  await product.hover(); // The kit writes the classes of the row's cells anew.
  // The header can have an extra cell above the scroll bar, with no cell below it in the rows. It
  // is left out: 8 visible columns must give 8 on both sides.
  expect(await product.locator("td:visible").count()).toBe(await page.locator(".library-table thead th:visible:not(.ant-table-cell-scrollbar)").count());
  await page.locator(".table-page-toolbar").getByRole("button", { name: "下载采集插件" }).waitFor();
  await page.locator(".side-menu").getByText("订单管理").click();
  await page.getByRole("button", { name: "下载采集插件" }).waitFor({ state: "detached" });
  await page.locator(".side-menu").getByText("商品库").click();
  await product.waitFor();
});

test("a product is found, edited while its record changes, and saved", async () => {
  await search("花瓶");
  // The search has taken effect once a product that does not match is gone; a click before that
  // could land in the old list.
  await row("法式碎叶印花").waitFor({ state: "detached" });
  await row("北欧哑光陶瓷花瓶").getByRole("button", { name: "原链接信息编辑" }).click();
  const drawer = page.locator(".product-drawer");
  await drawer.getByText("规格与图片（3 个 SKC / 6 个 SKU）").waitFor();
  await drawer.getByText("3 SKC · 6 SKU").waitFor();
  // Typed but not saved, so the change made elsewhere below competes with it.
  await drawer.getByLabel("商品标题").fill("手工花瓶");

  const { items } = await core<{ items: { id: string; sku: string }[] }>("/api/products?search=北欧哑光陶瓷花瓶&target_market=US");
  const { id = "", sku = "" } = items[0] ?? {};
  const change = { title: "别处改的花瓶", sku, price: "9.50", price_currency: "USD", description: "别处改的描述" };
  await core(`/api/products/${id}`, { method: "PATCH", headers: { "Content-Type": "application/json" }, body: JSON.stringify(change) });
  // The untouched field takes over the outside value. Only after that does the next check mean
  // something: the typed title has survived the same update.
  await expect.poll(() => drawer.getByLabel("基础描述").inputValue()).toBe("别处改的描述");
  expect(await drawer.getByLabel("商品标题").inputValue()).toBe("手工花瓶");

  await drawer.getByRole("button", { name: "保存" }).click();
  await page.getByText("商品已保存").waitFor();
  // The saved record joins both sides: the title typed here, with the price and description set
  // elsewhere.
  expect(await core(`/api/products/${id}`)).toMatchObject({ ...change, title: "手工花瓶" });
});

test("a price typed for one SKU is kept by the Core", async () => {
  const drawer = page.locator(".product-drawer");
  await drawer.getByRole("button", { name: "批量编辑 SKU" }).click();
  const editor = page.getByRole("dialog", { name: "批量编辑 SKU" });
  const prices = editor.getByLabel("价格");
  // One price field for each of the 6 SKUs that the drawer has counted.
  expect(await prices.count()).toBe(6);
  await prices.nth(1).fill("15.25");
  await editor.getByRole("button", { name: "保存" }).click();
  await page.getByText("SKU 已保存").waitFor();
  await drawer.getByText(/USD 15\.25/).first().waitFor();
  await page.keyboard.press("Escape");
  await drawer.waitFor({ state: "hidden" });
});

test("the pack page leads back to the library as it was left", async () => {
  // The search for the vase is still set from the second test and would leave no second page to go
  // to.
  await search("");
  await page.locator(".library-table .ant-pagination-item-2").click();
  const body = page.locator(".library-table .ant-table-body");
  // Pages hold 20 products, so the second begins with number 21. Waiting for it keeps the
  // scrolling below from happening on the first page's rows.
  await expect.poll(() => page.locator(".library-table .ant-table-row td:nth-child(2)").first().textContent()).toBe("21");
  await body.evaluate((element) => element.scrollTo(0, 400));
  await page.locator(".library-table .ant-table-row").nth(4).getByRole("button", { name: "采集素材包" }).click();
  await page.getByText("返回采集商品库").click();
  await expect.poll(() => page.locator(".library-table .ant-table-row td:nth-child(2)").first().textContent()).toBe("21");
  // The click on a row may itself scroll it into view, so the position need not be exactly 400;
  // above 200 still tells it from a list that starts at the top.
  await expect.poll(() => body.evaluate((element) => element.scrollTop)).toBeGreaterThan(200);
});

test("deleted products leave the library, tags given to others appear in it", async () => {
  const rows = page.locator(".library-table .ant-table-row");
  const tick = (index: number) => rows.nth(index).getByRole("checkbox").click();
  // Reads the total out of the text under the table: 共 57 条记录 gives 57.
  const count = async () => Number(/共 (\d+) 条/.exec((await page.getByText(/^共 \d+ 条记录$/).textContent()) ?? "")?.[1]);
  const before = await count();
  await tick(0);
  await tick(1);
  await page.getByRole("button", { name: "批量删除（2）" }).click();
  await page.locator(".ant-modal-confirm").getByRole("button", { name: "批量删除" }).click();
  await page.getByText("已删除 2 个商品").waitFor();
  // Polled, because the total may change only after the notice has appeared.
  await expect.poll(count).toBe(before - 2);

  await tick(0);
  // The 1 in the name also shows that the two deleted products no longer count as ticked.
  await page.getByRole("button", { name: "标签管理（1）" }).click();
  const dialog = page.getByRole("dialog", { name: "商品标签管理" });
  await dialog.getByPlaceholder("例如：新品, 待审核, 夏季").fill("圣诞，礼物");
  await dialog.getByRole("button", { name: "添加到勾选商品" }).click();
  await page.getByText("已给 1 个商品添加标签").waitFor();
  await dialog.getByRole("button", { name: "关闭" }).last().click();
  await page.getByLabel("按商品标签筛选").selectOption("圣诞");
  await expect.poll(count).toBe(1);
  // The full-width comma made two tags of the entry. `textContent` joins their labels without a
  // gap, hence 圣诞礼物.
  expect(await rows.first().locator(".catalog-row-tags").textContent()).toContain("圣诞礼物");
});

test("the page's console stays empty", () => {
  expect(sharedRun().consoleErrors).toEqual([]);
});
