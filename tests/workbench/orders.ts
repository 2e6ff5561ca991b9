/*
 * Works through the order board as a seller would: shipping a parcel, keeping notes and purchases,
 * exporting, and negotiating prices. The tests share one page and build on each other's state,
 * such as the search that is left in the field or the route that is open. The detour to price
 * negotiations ends by going back to the orders, where the last test resets the filter and
 * measures the board.
 */
import type { Page } from "playwright-core";
import { beforeAll, expect, test } from "vitest";
import { closeDialog, openScreen, savedText, sharedRun } from "../support/shared-run";

let page: Page;

beforeAll(async () => {
  page = await openScreen("#/orders");
});

const button = (name: string) => page.getByRole("button", { name, exact: true });

/**
 * Works for keywords that leave exactly one order, since it waits for a total of 1. Filling
 * replaces the keyword of the search before.
 */
async function search(keyword: string) {
  await page.getByLabel("搜索订单或商品").fill(keyword);
  await page.keyboard.press("Enter");
  await page.locator(".order-pagination").getByText("共 1 条").waitFor();
  await page.locator(".order-board tbody").getByText(keyword).waitFor(); // the search before may have had one result as well
}

test("a seller's own parcel: from the waiting order to its tracking number", async () => {
  await page.locator(".order-board tbody").first().waitFor();
  await search("GSO0001N1011");
  await button("SHEIN 自发货 · 填写物流").click();
  await page.getByLabel("自发货物流渠道").click();
  // The same text may occur more than once in the document; the last one is taken.
  await page.getByText("USPS USPS-GA").last().click();
  await page.getByLabel("物流单号", { exact: true }).fill("9400111899");
  await button("预览确认自发货").click();
  await button("确认提交").click();
  await page.locator(".fulfillment-messages").getByText("物流单号已上传").waitFor();
  await closeDialog(page, ".fulfillment");
  const row = page.locator(".order-board tbody");
  await row.getByText("待揽收").waitFor();
  await row.getByText("9400111899").waitFor();
});

test("a dialog that is still closing takes the focus from no field", async () => {
  // The order is in view because the test before left its search in place.
  await page.locator(".order-board tbody").getByText("GSO0001N1011").click();
  await page.getByRole("dialog", { name: "订单详情" }).getByRole("heading", { name: "GSO0001N1011" }).waitFor();
  await page.keyboard.press("Escape");
  // The field is focused while the dialog is still on its way out. A dialog that handed the focus
  // back on closing would take it away again, which is why the check waits for the detachment.
  await page.getByLabel("搜索订单或商品").focus();
  await page.getByRole("dialog", { name: "订单详情" }).waitFor({ state: "detached" });
  expect(await page.evaluate(() => document.activeElement?.getAttribute("aria-label"))).toBe("搜索订单或商品");
});

test("notes and purchases stay with the order and leave with its export", async () => {
  await search("GSO0001N1213");
  await button("＋ 备注").click();
  await page.getByLabel("订单本地备注").fill("=加急，周五前发出");
  await button("保存备注").click();
  await button("备注：=加急，周五前发出").waitFor();

  await page.locator(".order-board").getByText(/添加采购|编辑采购记录/).click();
  await page.getByLabel("采购单号 1").fill("PO-7788");
  await button("保存采购记录").click();
  await page.locator(".order-board").getByText("PO-7788").waitFor();

  const csv = await savedText(() => button("导出筛选结果").click());
  // Trimming drops a closing line break. Two lines then remain: the headings and the one order
  // that the search let through.
  expect(csv.trimEnd().split("\r\n")).toHaveLength(2);
  // A spreadsheet reads a cell that begins with = as a formula. The export is expected to put an
  // apostrophe in front, so the note stays text.
  expect(csv).toContain(`"'=加急，周五前发出"`);
});

test("a price is negotiated: the queue read, a new quote confirmed, a sample's snapshot imported", async () => {
  // A new hash changes the route without loading the document again; void keeps the assignment's
  // value from being returned.
  await page.evaluate(() => void (location.hash = "#/price-negotiations"));
  await button("同步待确认").click();
  await page.getByLabel("同步店铺 晨光家居墨西哥店").check();
  await page.getByRole("button", { name: /^开始同步/ }).click();
  await page.getByText("同步结束。可查看各店同步结果；未提交任何价格。").waitFor();

  await button("重新报价").first().click();
  await page.getByLabel("确认目标金额与采购基准").check();
  await button("核对目标报价").click();
  await button("确认提交新报价").click();
  await page.locator(".negotiation-records").getByText("议价处理已确认").waitFor();

  await page.getByRole("tab", { name: "核样议价 · 读取核对" }).click();
  // The file is made in memory and given to the input as a buffer, so nothing has to lie on the
  // disk. Its single item explains the count of 1 imported and 0 kept.
  const snapshot = { kind: "sample_negotiation", supplier_id: "7100003", captured_at: "2026-04-01T10:00:00+08:00", items: [{ discuss_sn: "HY-77", title: "样衣" }] };
  const content = Buffer.from(JSON.stringify(snapshot));
  await page.getByLabel("核样单文件").setInputFiles({ name: "核样单.json", mimeType: "application/json", buffer: content });
  await button("确认导入本机").click();
  await page.getByText("本机已导入 1 单，0 单保留原记录。").waitFor();
  await page.getByText("议价单 HY-77").waitFor();
  await page.evaluate(() => void (location.hash = "#/orders"));
});

test("the board fits the smallest window, and the console stays empty", async () => {
  await page.setViewportSize({ width: 980, height: 680 });
  await button("重置筛选").click();
  await page.locator(".order-pagination").getByText("共 200 条").waitFor();
  // The scroll width is never below the width of the view, so exactly 980 means that nothing
  // sticks out to the side. It is polled because the layout may settle after the rows have
  // arrived.
  await expect.poll(() => page.evaluate(() => document.documentElement.scrollWidth)).toBe(980);
  expect(sharedRun().consoleErrors).toEqual([]);
});
