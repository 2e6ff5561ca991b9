/*
 * Follows two products from a price edit through a picture change, a batch publication and a retry
 * to the exported workbook. State runs through the whole file: the price typed in the first test
 * is looked up in the last, and the batch gives records that the export must contain. The shared
 * page is replaced halfway, when the application is restarted. A test taken out or moved therefore
 * breaks those behind it.
 */
import { join } from "node:path";
import ExcelJS from "exceljs";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { PublicationRecordPage } from "../../contracts/core/publication";
import { createStateFolder } from "../support/application";
import { holdOperation } from "../support/member-account";
import { openScreen, restartSharedRun, screenshot, sharedFolder, sharedRun } from "../support/shared-run";

// The way of a product, as a seller walks it. Every step goes on where the one before has ended.
const disk = createStateFolder();
const MUG = "波点陶瓷马克杯";
const SWEATER = "绞花圆领针织衫";
let page: Page;

/**
 * Matches a part of the caption, unlike an exact role name, and skips hidden buttons. Like the two
 * helpers below, it reads the page variable at the call, so it goes on working after the restart
 * has put a new page there.
 */
const button = (caption: string) => page.locator("button:visible", { hasText: caption });
const row = (text: string) => page.locator(".ant-table-row", { hasText: text });
/**
 * The kit draws the options in a layer outside the field, and closed layers can stay in the
 * document; hence the search in the visible one.
 */
const choose = async (label: string, option: string) => {
  await page.getByLabel(label, { exact: true }).click();
  await page.locator(".ant-select-dropdown:visible").getByTitle(option, { exact: true }).click();
};

beforeAll(async () => {
  page = await openScreen("#/products");
  await page.locator(".library-table .ant-table-row").first().waitFor();
});
afterAll(disk.remove);

test("a product is searched, and one of its SKUs gets a new price", async () => {
  await page.getByPlaceholder("搜索商品标题、SKU").fill(MUG);
  await page.keyboard.press("Enter");
  // The other product's disappearance shows that the search has taken effect. The mug's row alone
  // proves nothing, as the unfiltered list may hold it too.
  await row(SWEATER).waitFor({ state: "detached" });
  await row(MUG).getByRole("button", { name: "原链接信息编辑" }).click();
  const drawer = page.locator(".product-drawer");
  await drawer.getByRole("button", { name: "批量编辑 SKU" }).click();
  const editor = page.getByRole("dialog", { name: "批量编辑 SKU" });
  await editor.getByLabel("价格").first().fill("7.35");
  await editor.getByRole("button", { name: "保存" }).click();
  await page.getByText("SKU 已保存").waitFor();
  await drawer.getByText(/USD 7\.35/).first().waitFor();
  await page.keyboard.press("Escape");
  await drawer.waitFor({ state: "hidden" });
});

test("a picture of its pack is replaced by another of the source", async () => {
  await row(MUG).getByRole("button", { name: "采集素材包" }).click();
  const slot = page.getByRole("article", { name: "细节图 1", exact: true });
  // The address is compared here, not the content: a replaced picture has to come under another
  // address.
  const shown = () => slot.locator(".pack-image-preview").getAttribute("src");
  const before = await shown();
  await page.getByRole("button", { name: /^拖入 / }).last().click();
  await slot.locator(".image-slot-media").click();
  await page.getByText("已用采集原图替换该图位。").waitFor();
  await expect.poll(shown).not.toBe(before);
  await screenshot("road-pack");
  await page.getByText("返回采集商品库").click();
});

test("two products go to two stores, and the batch survives a restart and is followed to its end", async () => {
  // The first test left its keyword in the field. It has to go so that both products are listed
  // and can be ticked.
  await page.getByPlaceholder("搜索商品标题、SKU").fill("");
  await page.keyboard.press("Enter");
  await row(MUG).getByRole("checkbox").check();
  await row(SWEATER).getByRole("checkbox").check();
  await button("多商品发布至店铺").click();
  const dialog = page.locator(".publish-dialog");
  // One store is ticked by the dialog itself, and the click has to wait for that. With the first
  // unticked one added there are two stores, and 2 products × 2 stores make the 4 combinations
  // expected below.
  await dialog.locator(".shein-store-checkbox-grid input:checked").waitFor();
  await dialog.locator(".shein-store-checkbox-grid input:not(:checked)").first().check();
  await screenshot("road-dialog");
  // What has begun must not end before the restart.
  await holdOperation(sharedFolder(), "query_store_info");
  await dialog.getByText("确认发布").click();
  await page.getByText("已接收 4 个组合").waitFor();
  await dialog.waitFor({ state: "hidden" });
  await expect.poll(() => page.locator(".library-table tbody input:checked").count()).toBe(0);

  // Opened once before and once after the restart, because the second page starts without the
  // panel. The states function reads the list anew at each call, which makes it fit for polling.
  const openBatch = async () => {
    await button("后台发布批次").click();
    const batch = page.locator(".publication-background");
    await batch.getByText("共 4 项").waitFor();
    return { batch, states: () => batch.locator(".publication-status").allTextContents() };
  };
  const { states } = await openBatch();
  // Two items run at a time while the other two wait. The held operation keeps the list in this
  // state until the restart.
  await expect.poll(states).toEqual(["发布中", "发布中", "等待中", "等待中"]);
  await screenshot("road-batch");

  await restartSharedRun();
  // The page from before the restart is given up. Without this assignment the helpers would go on
  // asking the old one.
  page = await openScreen("#/products");
  const resumed = await openBatch();
  // The slice leaves the third and fourth item, those that were waiting at the restart. What the
  // first two show at this point is left open.
  await expect.poll(async () => (await resumed.states()).slice(2)).toEqual(["中断待确认", "中断待确认"]);
  await screenshot("road-interrupted");
  await button("继续未完成").click();
  await button("确认继续").click();
  // This wait has a limit of its own, 80 seconds, because the remaining items have to run to their
  // end.
  await resumed.batch.getByText("已处理 4 项").waitFor({ timeout: 80_000 });
  // A full-managed store asks for settings of its own, which each record has and a batch has not.
  const items = await resumed.batch.locator("li", { has: page.locator(".publication-status") }).allTextContents();
  // Two successes and two failures add up to the 4 items, so none may be missing or end in another
  // state.
  expect(items.filter((text) => text.endsWith("发布成功"))).toHaveLength(2);
  expect(items.filter((text) => text.includes("晨光全托管店") && text.includes("发布前字段需要补齐") && text.endsWith("发布失败"))).toHaveLength(2);
  await screenshot("road-batch-end");
  await button("关闭，后台继续").click();
});

test("a failed publication is opened and sent again, and succeeds", async () => {
  await page.getByRole("menuitem", { name: "发布商品记录" }).click();
  await choose("发布状态", "失败");
  // The record is picked by its error text, which differs from the missing fields that stopped the
  // batch's failed items.
  await row("方形图尺寸不符合要求").first().getByRole("button", { name: "发布详情" }).click();
  const drawer = page.locator(".ant-drawer:visible");
  // The title is kept to show after the retry that the drawer still stands on the same
  // publication.
  const title = (await drawer.locator(".shein-pipeline-target strong").textContent()) ?? "";
  await screenshot("road-failed");
  await drawer.getByRole("button", { name: "重试" }).click();
  await drawer.locator(".record-drawer-tags").getByText(/成功$/).waitFor();
  expect(await drawer.locator(".shein-pipeline-target strong").textContent()).toBe(title);
  await screenshot("road-retried");
  await page.keyboard.press("Escape");
  await drawer.waitFor({ state: "hidden" });
});

test("the exported workbook holds the records of the list", async () => {
  // The target is set before the export begins, and the same path is read back below.
  sharedRun().answer("导出发布记录", join(disk.path, "records.xlsx"));
  await choose("发布状态", "成功");
  await button("批量导出记录").click();
  await page.getByText("按当前筛选导出").click();
  await button("导出 Excel").click();
  await page.getByText(/^已导出 \d+ 条发布记录$/).waitFor();

  const { items, total } = await page.evaluate(async () => {
    // The same status filter as in the list, so both sides speak of the same records.
    const query = new URLSearchParams({ target_market: "US", display_status: "成功", page_size: "200" });
    return (await fetch(`http://127.0.0.1:17891/api/shein/publish/records?${query}`)).json() as Promise<PublicationRecordPage>;
  });
  // One page brings up to 200 records. Were there more, the total would exceed the items and the
  // comparison with the workbook would be incomplete.
  expect(items).toHaveLength(total);
  const workbook = new ExcelJS.Workbook();
  await workbook.xlsx.readFile(join(disk.path, "records.xlsx"));
  // ExcelJS counts rows and cells from 1 and leaves place 0 empty. The slice drops the empty row,
  // while the cells keep their empty place in headings and rows alike. A heading in column A is
  // thus found at 1, and cells[1] is its value.
  const [headings = [], ...rows] = (workbook.worksheets[0]?.getSheetValues() ?? []).slice(1) as unknown[][];
  const column = (heading: string) => rows.map((cells) => cells[headings.indexOf(heading)]);
  // Whole columns are compared, so the order of the rows must agree with the list as well.
  expect(column("商品标题")).toEqual(items.map((record) => record.product_title));
  expect(column("店铺")).toEqual(items.map((record) => record.store_name));
  for (const published of [MUG, SWEATER]) expect(column("商品标题")).toContainEqual(expect.stringContaining(published));
  // The price that the seller gave the product at the beginning of the road.
  const mug = items.find((record) => record.product_title.includes(MUG));
  // The prices are turned into numbers first, so that 7.35 is found whether it comes as text or as
  // a number.
  expect(mug?.draft?.sku_summaries?.map((sku) => Number(sku.source_price))).toContain(7.35);
  expect(sharedRun().consoleErrors).toEqual([]);
});
