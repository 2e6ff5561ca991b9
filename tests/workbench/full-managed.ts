/*
 * Follows the full-managed screen from purchase orders and stock to a delivery batch, its label
 * and the start of the next batch. The store chosen before the tests applies to both of them, and
 * they use one window, so the second begins on the stock view that the first leaves open.
 */
import type { Page } from "playwright-core";
import { beforeAll, expect, test } from "vitest";
import { openScreen, sharedRun } from "../support/shared-run";

let page: Page;

beforeAll(async () => {
  page = await openScreen("#/orders");
  await button("全托管采购备货").click();
  // Takes the first option that ends in a digit and does not begin with 请选择: 甲店 7 would match, 请选择
  // 7 would not.
  await choose("全托管店铺", /^(?!请选择).*\d$/);
});

const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });

async function choose(label: string, option: string | RegExp) {
  await page.getByLabel(label, { exact: true }).click();
  // A list that was opened earlier stays in the document with a hidden class, so the selector has
  // to ask for the open one; disabled options are passed over.
  await page.locator(".ant-select-dropdown:not(.ant-select-dropdown-hidden) .ant-select-item-option:not(.ant-select-item-option-disabled)").filter({ hasText: option }).first().click();
}

test("purchase orders with their lines, and stock by warehouse", async () => {
  await button("查询").click();
  await page.getByText(/共 \d+ 单 · 第 1 页/).waitFor();
  await button("查看规格").first().click();
  await page.getByRole("region", { name: "单据明细" }).getByText("采购规格明细").waitFor();
  const sku = await page.getByRole("region", { name: "单据明细" }).locator(".ant-table-row td").first().textContent();
  await button("入仓与JIT库存").click();
  // One SKU comes from an order just read, the other is made up, and a full-width comma parts
  // them. The page must report the second as not returned instead of showing a stock of 0.
  await page.getByLabel("平台SKU（最多100个）").fill(`${sku}，IUNKNOWN9`);
  await button("查询").click();
  await page.getByText("以下平台SKU未返回库存，不能视为库存为0：IUNKNOWN9").waitFor();
  await button("仓库明细").click();
});

test("one batch from the options to its label, then the next one", async () => {
  await button("采购备货单").click();
  await button("查询").click();
  // The row must be both 普通备货 and 发货中; its first cell gives the order number used from here to the
  // end.
  const order = (await page.locator("tbody tr", { hasText: "普通备货" }).filter({ hasText: "发货中" }).first().locator("td").first().textContent()) ?? "";
  await button("创建与核对发货").click();
  await page.getByLabel("待发采购单号").fill(order);
  await button("读取发货资料").click();
  await choose("发货地址", "义乌");
  await choose("商家发货仓", "义乌自有仓");
  await choose("快递公司", "顺丰速运");
  await page.getByLabel("运单号", { exact: true }).fill("SF1402233518");
  await page.getByLabel("包裹总数").fill("2");
  await page.getByLabel("操作人").fill("小林");
  await page.getByLabel("预约取件（北京时间）").fill("2099-01-02 10:00:00");
  await page.keyboard.press("Enter");
  await page.getByLabel(/^本批数量/).first().fill("5");
  // The form is left and taken up again. Nothing is filled in a second time before the preview, so
  // the entries must have been kept.
  await button("消费者订单").click();
  await button("接着填写").click();
  await button("生成发货预览").click();
  await page.getByRole("region", { name: "发货预览" }).waitFor();
  await page.getByText("我已核对数量、包裹、地址和运单，确认创建发货单").click();
  await button("确认创建发货单").click();
  // Creating only hands the order in; the outcome shows after it has been asked for.
  await page.getByText("正在处理，请查询结果").waitFor();
  await button("查询发货结果").click();
  await page.getByText("创建成功").waitFor();
  await button("获取面单PDF").click();
  expect(await page.getByText("打开面单PDF（可打印）").getAttribute("href")).toMatch(/^https:/);
  await button("查询批次历史").click();
  await button("查看此批").waitFor();
  await page.setViewportSize({ width: 980, height: 680 });
  await expect.poll(() => page.evaluate(() => document.documentElement.scrollWidth)).toBe(980);
  await button("准备下一批").click();
  await button("读取发货资料").click();
  // The number is not typed again: the next batch stays with the same order, and its field is
  // locked.
  await page.getByText(`采购单：${order}`).waitFor();
  expect(await page.getByLabel("待发采购单号").isDisabled()).toBe(true);
  expect(sharedRun().consoleErrors).toEqual([]);
});
