/*
 * Checks the settings page through its forms and, where storing matters, through the Core's own
 * answers. The tests share one page and go from tab to tab; the multiplier 3.5 stored by the first
 * is what later ones expect to find again. Two of them replace the page's fetch for a single
 * request, once to spoil an answer and once to hold it back, and the replacement takes itself out
 * again. The console check at the end covers what came before.
 */
import type { Page } from "playwright-core";
import { beforeAll, expect, test } from "vitest";
import { openScreen, screenshot, sharedRun } from "../support/shared-run";

let page: Page;

beforeAll(async () => {
  page = await openScreen("#/settings");
});

/**
 * The name is matched in part, so "保存" also finds "保存设置". Calls with such a short name therefore
 * add last() to pick the later button.
 */
const button = (name: string) => page.getByRole("button", { name });
const told = (text: string) => page.getByText(text).first().waitFor();
/**
 * Asks the Core past the form, so a value that is merely shown cannot pass for a stored one. The
 * path is handed over as an argument because the function runs in the browser and cannot see the
 * test's variables.
 */
const readCore = (path: string) => page.evaluate(async (path) => (await fetch(`http://127.0.0.1:17891${path}`)).json(), path);

test("the collection settings come first, in the tenant's words, and are stored without touching hidden values", async () => {
  await page.getByText("发布库存与售价").waitFor();
  // isVisible answers at once without waiting. The heading awaited above makes sure that the page
  // is drawn, or the absence would prove nothing.
  expect(await page.getByText("网络与代理").isVisible()).toBe(false);
  expect(await page.getByRole("tab", { name: /系统设置/ }).isVisible()).toBe(false);

  // Taken before saving, to show that the stock number and the supplier prefix, which are not
  // edited here, come through the save unchanged.
  const before = await readCore("/api/settings/model");
  await page.getByText("按采集库存").click();
  await page.getByLabel("售价倍率").fill("3.5");
  await button("保存设置").click();
  await told("采集与发布设置已保存");
  expect(await readCore("/api/settings/model")).toMatchObject({
    publish_inventory_rule: "source",
    publish_inventory: before.publish_inventory,
    publish_price_multiplier: 3.5,
    supplier_code_prefix: before.supplier_code_prefix,
  });
});

test("settings that could not be read are never saved over", async () => {
  await page.evaluate(() => {
    const send = window.fetch;
    window.fetch = async (address, init) => {
      // Other requests pass through. The first one for the settings puts the real fetch back and
      // gets an empty object with status 200, so the page has to notice the missing values itself,
      // and the retry reaches the Core.
      if (!String(address).endsWith("/settings/model")) return send(address, init);
      window.fetch = send;
      return Response.json({});
    };
    // Leaving and coming back makes the page read its settings again, this time through the
    // patched fetch.
    location.hash = "#/orders";
  });
  // The settings must be gone before the route turns back; otherwise the two changes could run
  // together and the page stay as it was.
  await page.getByText("发布库存与售价").waitFor({ state: "detached" });
  await page.evaluate(() => void (location.hash = "#/settings"));
  await told("设置暂时无法读取，请重试。");
  expect(await button("保存设置").count()).toBe(0);
  await button("重试").click();
  // The value saved by the first test shows that the retry has brought the stored settings, not
  // defaults.
  await expect.poll(() => page.getByLabel("售价倍率").inputValue()).toBe("3.5");
  await page.locator(".marvik-merged-system + .collection-settings-actions").waitFor();
});

test("side bar and reload ask before typed settings are lost", async () => {
  await page.getByLabel("售价倍率").fill("8");
  // Both ways out meet the same question. Declining it has to leave the typed 8 in the field in
  // either case.
  for (const leave of [() => page.keyboard.press("F5"), () => page.getByRole("menuitem", { name: /订单管理/ }).click()]) {
    await leave();
    await button("接着填写").click();
    // The next round looks for the same button, so the closing question must be gone first, or the
    // click could land on it.
    await button("接着填写").waitFor({ state: "detached" });
    expect(await page.getByLabel("售价倍率").inputValue()).toBe("8");
  }
  await page.getByRole("menuitem", { name: /订单管理/ }).click();
  await button("放弃并离开").click();
  await page.getByText("发布库存与售价").waitFor({ state: "detached" });
  await page.getByRole("menuitem", { name: /设置/ }).click();
  // The discarded 8 was not stored: the page reads 3.5 again.
  await expect.poll(() => page.getByLabel("售价倍率").inputValue()).toBe("3.5");
});

test("a running action shows its progress in place of its icon", async () => {
  await page.evaluate(() => {
    const send = window.fetch;
    window.fetch = async (address, init) => {
      // The first PATCH is held until the test sends "save-now", which gives a loading state of
      // known length. The real fetch is put back before the wait, so later requests are not held.
      if (init?.method === "PATCH") {
        window.fetch = send;
        await new Promise((resolve) => document.addEventListener("save-now", resolve, { once: true }));
      }
      return send(address, init);
    };
  });
  // Counts the visible icons of both kinds, the button's own and the kit's. One during loading
  // means that the spinner has replaced the icon; two would mean that it stands beside it.
  const icons = button("保存设置").locator(".marvik-button-icon, .ant-btn-icon").filter({ visible: true });
  await button("保存设置").click();
  await button("保存设置").locator(".ant-btn-loading-icon").waitFor();
  await expect.poll(() => icons.count()).toBe(1);
  await page.evaluate(() => document.dispatchEvent(new Event("save-now")));
  await button("保存设置").locator(".ant-btn-loading-icon").waitFor({ state: "detached" });
  await expect.poll(() => icons.count()).toBe(1);
});

test("an exchange rate that is no rate is refused, and the dialog keeps what was typed", async () => {
  await button("汇率配置").click();
  await page.getByLabel("1 GBP = 多少 CNY").fill("-3");
  await button("保存").last().click();
  await told("请输入不小于 0.0001 的数字");
  // The field is filled again without opening the dialog anew, which works just because the
  // refusal has left it open.
  await page.getByLabel("1 GBP = 多少 CNY").fill("9.5");
  await button("保存").last().click();
  await told("汇率配置已保存");
  expect(await readCore("/api/pricing-templates/exchange-rates/all")).toContainEqual({ currency_code: "GBP", cny_per_unit: "9.5", status: "启用" });
});

test("the maintenance block cleans the cache and backs the database up", async () => {
  const dialog = page.getByRole("dialog", { name: "清理本地缓存" });
  // Opened and closed once before it is used, so that the steps below run on a dialog opened for
  // the second time.
  await button("清理缓存").click();
  await dialog.waitFor();
  await page.keyboard.press("Escape");
  await dialog.waitFor({ state: "detached" });
  await button("清理缓存").click();
  const chosen = dialog.getByRole("checkbox", { checked: true });
  await chosen.first().waitFor();
  // The locator is evaluated anew in each round, so every unticked box leaves the set until the
  // count is 0. As count does not wait, the first ticked box is awaited above.
  while (await chosen.count()) await chosen.first().uncheck();
  await dialog.getByText("开始清理").click();
  await dialog.getByText("请至少选择一个清理项目。").waitFor();
  await dialog.getByRole("checkbox", { name: /图片缓存/ }).check();
  await dialog.getByText("开始清理").click();
  await told("缓存清理完成，释放 ");
  await button("备份数据库").click();
  await told("数据库备份完成 · ");
  await screenshot("settings-maintenance");
});

test("one Agnes key serves texts and images; its settings appear per provider as well", async () => {
  await page.getByRole("tab", { name: /AI大模型设置/ }).click();
  // The blanks around the key are typed on purpose. The mask looked for further down ends in 1234,
  // without a blank behind it.
  await page.getByLabel("API Key", { exact: true }).fill("  sk-agnes-1234 ");
  await button("验证文字并保存").click();
  await told("文字连接已通过，配置已保存。可以继续验证图片连接。");
  await button("验证图片连接").click();
  await button("生成 1 张测试图").click();
  await told("图片连接通过，已返回 1024 × 1024 测试图片。");
  await screenshot("settings-agnes");

  await page.getByRole("tab", { name: "其他服务商与高级设置" }).click();
  const texts = page.locator(".marvik-text-model-panel");
  await texts.getByText("Key 已配置").waitFor();
  // The key entered on the other tab appears here too, as eight dots and its last four characters.
  expect(await texts.getByLabel("API Key").inputValue()).toBe("••••••••1234");
  await texts.getByText("验证文字模型").click();
  await told("文案模型测试成功：");

  // The address field belongs to the custom provider. Changing there and back must hide it again
  // and leave the key as it was.
  expect(await texts.getByLabel("接口地址").isVisible()).toBe(false);
  await texts.getByLabel("服务商").click();
  await page.getByTitle("自定义服务").last().click();
  await texts.getByLabel("接口地址").waitFor();
  await texts.getByLabel("服务商").click();
  await page.getByTitle("Agnes AI").last().click();
  await texts.getByLabel("接口地址").waitFor({ state: "hidden" });
  expect(await texts.getByLabel("API Key").inputValue()).toBe("••••••••1234");
  await texts.getByText("清除密钥").click();
  await page.locator(".ant-modal-confirm").getByText("清除", { exact: true }).click();
  await told("文案模型 Key 已清除");
  await texts.getByText("Key 未配置").waitFor();
});

test("the account cloud synchronises on demand", async () => {
  await page.getByRole("tab", { name: /AI 图片工作室/ }).click();
  // The caption tells the present choice, and a click moves on to the other one. Two clicks leave
  // the setting as it was found.
  await button("关闭前同步：退出时询问").click();
  await button("关闭前同步：每次").click();
  await button("关闭前同步：退出时询问").waitFor();
  await button("立即同步").click();
  await told("轻量设置与发布记录已同步");
  await button("查看云端发布记录").click();
  await page.getByRole("dialog").getByText("发布成功").first().waitFor();
  await button("关闭").last().click();
});

test("a prompt template is copied, edited, made the default and replaced again", async () => {
  await page.evaluate(() => void (location.hash = "#/prompts"));
  // The exact name keeps "生活场景" from matching its copy "生活场景 - 副本" as well.
  const card = (name: string) => page.locator(".prompt-card", { has: page.getByText(name, { exact: true }) });
  await card("生活场景").getByText("创建副本").click();
  await told("已创建自定义提示词副本");
  await card("生活场景 - 副本").getByText("编辑").click();
  await page.getByLabel("模板名称").fill("海边场景");
  await button("保存").click();
  await told("模板已保存");
  await card("海边场景").getByText("设为默认").click();
  await card("海边场景").getByText("默认场景展示").waitFor();
  // The default goes back to the original before the copy is deleted, so the deleted template is
  // not the default one.
  await card("生活场景").getByText("设为默认").click();
  await card("生活场景").getByText("默认场景展示").waitFor();
  await card("海边场景").getByText("删除").click();
  await page.locator(".ant-modal-confirm").getByText("删除", { exact: true }).click();
  await told("模板已删除");
  await card("海边场景").waitFor({ state: "detached" });
  const kept = await readCore("/api/prompts");
  // The original must still hold its own negative prompt after its copy was renamed and deleted.
  expect(kept.find((template: { name: string }) => template.name === "生活场景")).toMatchObject({ negative_prompt: "文字，水印，商品变形" });
});

test("the pages' consoles stay empty", () => {
  expect(sharedRun().consoleErrors).toEqual([]);
});
