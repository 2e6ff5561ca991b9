/*
 * Checks the store page: the link for binding a store, a store's way onto this computer and off
 * it, and edits of a listed product. Rows are found by the store's external id, and one page
 * serves the tests in turn. Native browser dialogs are answered by the test itself for one step.
 */
import type { Dialog, Page } from "playwright-core";
import { beforeAll, expect, test } from "vitest";
import { openScreen, sharedRun } from "../support/shared-run";

let page: Page;

beforeAll(async () => {
  page = await openScreen("#/shein-stores");
  await page.locator(".store-identity").first().waitFor();
});

const button = (name: string) => page.getByRole("button", { name, exact: true });
const store = (id: string) => page.locator(`tr[data-store-external-id="${id}"]`);

test("the link that binds a store is ready to paste", async () => {
  await button("绑定自运营").click();
  const help = page.getByRole("dialog", { name: "绑定自运营店铺" });
  await help.getByText("绑定链接已复制").waitFor();
  expect(await help.getByLabel("店铺授权链接").inputValue()).toMatch(/^https:\/\/\S+state=/);
  await page.keyboard.press("Escape");
  await help.waitFor({ state: "detached" });
  // The page and the host both run the add-on.
  expect(await button("绑定自运营").count()).toBe(1);
});

test("stores come from the account to this computer, and leave it again", async () => {
  await store("7100009").getByText("同步接入本机").click();
  await store("7100009").getByText("商品管理").waitFor();

  // Collects the kinds of dialog in the order they come: first the question, then the notice after
  // the removal.
  const dialogs: string[] = [];
  const agree = (dialog: Dialog) => {
    dialogs.push(dialog.type());
    void dialog.accept();
  };
  // The listener has to be in place before the click, since a native confirm stops the page until
  // it is answered.
  page.on("dialog", agree);
  await store("7100009").getByText("移除ERP绑定").click();
  await store("7100009").waitFor({ state: "detached" });
  // Polled because the notice may come after the row has gone.
  await expect.poll(() => dialogs).toEqual(["confirm", "alert"]);
  page.off("dialog", agree); // The host answers all others.
});

test("a listed product gets a new price and loses a picture", async () => {
  await store("7100001").getByText("商品管理").click();
  const product = page.locator("tr[data-row-key]").first();
  await product.getByText("修改售价").click();
  await page.getByLabel("批量设置售价").fill("23.5");
  await button("应用到当前站点").click();
  await button("保存售价").click();
  // The typed 23.5 is shown with two decimals.
  await product.getByText("USD 23.50").waitFor();

  await product.getByText("修改图片").click();
  const editor = page.locator(".shein-product-image-editor");
  const pictures = editor.locator(".shein-product-image-scope-row.is-active img");
  await pictures.first().waitFor();
  // The addresses are read in their order before the first picture is deleted. From [a, b, c] the
  // reopened editor must show [b, c], so the rest keeps its order too.
  const before = await pictures.evaluateAll((images) => images.map((image) => (image as HTMLImageElement).src));
  await editor.getByRole("button", { name: "删除图片" }).first().click();
  await button("保存").click();
  await page.getByText(/已一次性提交 SHEIN 审核/).waitFor();
  await product.getByText("修改图片").click();
  await pictures.first().waitFor();
  expect(await pictures.evaluateAll((images) => images.map((image) => (image as HTMLImageElement).src))).toEqual(before.slice(1));
  expect(sharedRun().consoleErrors).toEqual([]);
});
