/*
 * Tests the store-product routes against the test Core: paging, edits that need an explicit
 * confirmation, and what happens when the platform's reply is lost. The later tests replace
 * core.gateway.command to watch or break single commands, and the expected messages tell the
 * seller which changes are done and which are uncertain.
 */
import { expect, test } from "vitest";
import type { StoreProductDetail, StoreProductPage } from "../../../contracts/core/store-products";
import { GatewayError } from "../gateway";
import { loseNext, openTestCore } from "../test-core";

const PRODUCTS = "/api/shein/stores/store-us-1/products";
const LIVE = { confirm_live_edit: true };

test("listed products are paged beyond SHEIN's own pages, and changed only on the seller's word", async () => {
  const { call } = openTestCore();
  const search = (body: object) => call<StoreProductPage>("POST", `${PRODUCTS}/search`, { page_num: 1, page_size: 15, language_list: ["en"], ...body });
  const first = await search({});
  const second = await search({ page_num: 2 });
  expect([first.items.length, second.items.length]).toEqual([15, first.total - 15]);
  // Distinct names equal to the total prove that the two pages neither repeat a product nor skip
  // one.
  expect(new Set([...first.items, ...second.items].map((item) => item.spu_name)).size).toBe(first.total);

  const spu = first.items[0]?.spu_name ?? "";
  const detail = () => call<StoreProductDetail>("POST", `${PRODUCTS}/${spu}/detail`, { language: "en" });
  const row = (await detail()).price_rows.find((entry) => entry.price_kind === "selling");
  const item = { price_kind: "selling", skc_name: row?.skc_name, product_code: row?.sku_code, currency_code: row?.currency, site: row?.site, price: 33.5 };
  // The same body without confirm_live_edit is refused; only the flag differs in the next call.
  await call("POST", `${PRODUCTS}/${spu}/prices`, { items: [item] }, 400);
  await call("POST", `${PRODUCTS}/${spu}/prices`, { items: [item], ...LIVE });
  const changed = await detail();
  expect(changed.price_rows.find((entry) => entry.sku_code === row?.sku_code && entry.price_kind === "selling")?.base_price).toBe(33.5);

  const [group] = changed.image_scopes;
  // toReversed returns a copy, so a new order is sent while the group read before stays as it was.
  const images = group?.images.toReversed();
  await call("POST", `${PRODUCTS}/${spu}/edit`, { scope_type: "skc", skc_updates: [{ skc_name: group?.scope_id, image_group_code: group?.image_group_code, images }], ...LIVE });
  const edited = await detail();
  expect(edited.image_scopes[0]?.images).toEqual(images);
  const reviews = () => call("POST", `${PRODUCTS}/reviews/sync`);
  // The review stays pending for two syncs and is settled by the third.
  expect([await reviews(), await reviews(), await reviews()]).toEqual([
    { synced_count: 1, pending_count: 1 }, { synced_count: 1, pending_count: 1 }, { synced_count: 1, pending_count: 0 },
  ]);
});

test.each(["request", "answer"] as const)("an edit whose %s was lost is made once, and the product's fresh state frees the store", async (lost) => {
  const open = openTestCore();
  const { call, core } = open;
  const spu = "g2500010001";
  const edit = (price: number, status?: number) =>
    call<{ detail: string }>("POST", `${PRODUCTS}/${spu}/prices`, { items: [{ price_kind: "cost", skc_name: "", product_code: "I25000100011", currency_code: "CNY", price }], ...LIVE }, status);
  const sent: unknown[] = [];
  const { command } = core.gateway;
  // Records the request id of each cost update that gets this far, then passes the call on
  // unchanged.
  core.gateway.command = (...given) => {
    if (given[1] === "update_product_cost") sent.push(given[3]?.requestId);
    return command(...given);
  };
  loseNext(open, "update_product_cost", lost);
  expect((await edit(20, 409)).detail).toContain("可能已生效");
  await edit(20);
  // A lost request never reached the recorder, so only the repeat is counted. A lost answer means
  // both attempts did, and the single distinct id below is what lets the repeat count as the same
  // edit.
  expect(sent).toHaveLength(lost === "answer" ? 2 : 1);
  expect(new Set(sent).size).toBe(1);

  // Repeating the same price was allowed above, but a different one is not: 31 after an uncertain
  // 30 is refused until the product's detail has been read again.
  loseNext(open, "update_product_cost", "request");
  await edit(30, 409);
  expect((await edit(31, 409)).detail).toContain(`请先核对商品 ${spu}`);
  await call("POST", `${PRODUCTS}/${spu}/detail`, { language: "en" });
  await edit(31);
});

test("a save of both kinds of price says that the first was done, and that an answer too large to read leaves the second open", async () => {
  const { call, core } = openTestCore();
  const { command } = core.gateway;
  // The real command runs first and the error is thrown afterwards, so the cost change has been
  // made although its reply can't be read.
  core.gateway.command = async <T>(...given: Parameters<typeof command>): Promise<T> => {
    const reply = await command<T>(...given);
    if (given[1] === "update_product_cost") throw new GatewayError(502, "SHEIN_RESPONSE_TOO_LARGE", "SHEIN 返回的数据超过读取上限，请联系管理员处理。");
    return reply;
  };
  const price = { skc_name: "", product_code: "I25000100011", currency_code: "USD", price: 20 };
  // One save with two kinds of price: the selling price goes through, and only the cost price
  // meets the error.
  const items = [{ ...price, price_kind: "selling", site: "shein-us" }, { ...price, price_kind: "cost" }];
  const { detail } = await call<{ detail: string }>("POST", `${PRODUCTS}/g2500010001/prices`, { items, ...LIVE }, 409);
  // The message must keep the two outcomes apart, so that the seller doesn't take the finished
  // part for uncertain.
  expect(detail).toMatch(/^买家售价已修改。供货价：没有收到 SHEIN 的明确结果，本次修改可能已生效/);
});
