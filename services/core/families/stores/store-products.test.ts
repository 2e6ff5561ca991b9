/*
 * Checks paging, live edits and prices of listed products through the routes of a test Core. The
 * first test follows a product from search through two edits to the end of its review. The others
 * replace or disturb the gateway's command so that requests or answers are lost, late or
 * unreadable, and then look at what the seller is told and what is sent again.
 */
import { expect, test } from "vitest";
import type { StoreProductDetail, StoreProductPage } from "../../../../contracts/core/store-products";
import { GatewayError } from "../../gateway";
import { loseNext, openTestCore, type TestCore } from "../../test-core";

const PRODUCTS = "/api/shein/stores/store-us-1/products";
const LIVE = { confirm_live_edit: true };

test("listed products are paged beyond SHEIN's own pages, and changed only on the seller's word", async () => {
  const { call } = openTestCore();
  const search = (body: object) => call<StoreProductPage>("POST", `${PRODUCTS}/search`, { page_num: 1, page_size: 15, language_list: ["en"], ...body });
  const first = await search({});
  // Starts at entry 15, in the middle of SHEIN's second page of ten, so five entries of that page
  // must be skipped.
  const second = await search({ page_num: 2 });
  expect([first.items.length, second.items.length]).toEqual([15, first.total - 15]);
  // As many different names as the total: no product is repeated or lost where the two pages meet.
  expect(new Set([...first.items, ...second.items].map((item) => item.spu_name)).size).toBe(first.total);

  const spu = first.items[0]?.spu_name ?? "";
  const detail = () => call<StoreProductDetail>("POST", `${PRODUCTS}/${spu}/detail`, { language: "en" });
  const row = (await detail()).price_rows.find((entry) => entry.price_kind === "selling");
  const item = { price_kind: "selling", skc_name: row?.skc_name, product_code: row?.sku_code, currency_code: row?.currency, site: row?.site, price: 33.5 };
  // The same change without the seller's confirmation is refused, so the price is still untouched
  // when the next call sets it.
  await call("POST", `${PRODUCTS}/${spu}/prices`, { items: [item] }, 400);
  await call("POST", `${PRODUCTS}/${spu}/prices`, { items: [item], ...LIVE });
  const changed = await detail();
  // The price goes out as the text "33.5" and is read back as a number.
  expect(changed.price_rows.find((entry) => entry.sku_code === row?.sku_code && entry.price_kind === "selling")?.base_price).toBe(33.5);

  const [group] = changed.image_scopes;
  // A reversed copy holds the same pictures, so the comparison below can succeed only if the new
  // order was saved.
  const images = group?.images.toReversed();
  await call("POST", `${PRODUCTS}/${spu}/edit`, { scope_type: "skc", skc_updates: [{ skc_name: group?.scope_id, image_group_code: group?.image_group_code, images }], ...LIVE });
  const edited = await detail();
  expect(edited.image_scopes[0]?.images).toEqual(images);
  // synced_count counts the reviews that were open when the sync began, so the third run still
  // reports one although nothing is pending after it.
  const reviews = () => call("POST", `${PRODUCTS}/reviews/sync`);
  expect([await reviews(), await reviews(), await reviews()]).toEqual([
    { synced_count: 1, pending_count: 1 }, { synced_count: 1, pending_count: 1 }, { synced_count: 1, pending_count: 0 },
  ]);
});

const SPU = "g2500010001";
/**
 * Saves a supply price for one fixed SKU. With a status given, the call expects that answer
 * instead of success.
 */
const saveCost = ({ call }: TestCore, price: number, status?: number) =>
  call<{ detail: string }>("POST", `${PRODUCTS}/${SPU}/prices`, { items: [{ price_kind: "cost", product_code: "I25000100011", currency_code: "CNY", price }], ...LIVE }, status);

// The number is how many requests get through: a lost request is not among them, so only the
// second save counts, while a lost answer had already arrived and makes two.
test.each([["request", 1], ["answer", 2]] as const)("an edit whose %s was lost is saved again as the same request", async (lost, arrivals) => {
  const open = openTestCore();
  const arrived: unknown[] = [];
  const { command } = open.core.gateway;
  open.core.gateway.command = (...given) => {
    // The fourth argument carries the request id, which is collected to compare the two saves.
    if (given[1] === "update_product_cost") arrived.push(given[3]?.requestId);
    return command(...given);
  };
  loseNext(open, "update_product_cost", lost);
  expect((await saveCost(open, 20, 409)).detail).toContain("可能已生效");
  await saveCost(open, 20);
  // One distinct id, however many arrived, shows that the second save repeats the first and is no
  // new change.
  expect([arrived.length, new Set(arrived).size]).toEqual([arrivals, 1]);
});

test("a lost edit that arrives late does not undo a newer one", async () => {
  const open = openTestCore();
  const { gateway } = open.core;
  const { command } = gateway;
  let deliver: (() => Promise<unknown>) | undefined;
  gateway.command = (...given) => {
    if (given[1] !== "update_product_cost") return command(...given);
    // Puts the real command back at once, so only the first cost change is held and the newer one
    // goes through.
    gateway.command = command;
    deliver = () => command(...given);
    // This failure leaves open whether the change was received, so the first save is answered with
    // 409.
    return Promise.reject(new GatewayError(503, "SERVICE_UNAVAILABLE", ""));
  };
  await saveCost(open, 30, 409);
  await saveCost(open, 31);
  // The held request is delivered after the newer save and has to be turned away, or the price
  // would fall back from 31 to 30.
  await expect(deliver?.()).rejects.toMatchObject({ code: "PREVIOUSLY_FAILED" });
});

test("a save of both kinds of price says that the first was done, and that an answer too large to read leaves the second open", async () => {
  const { call, core } = openTestCore();
  const { command } = core.gateway;
  core.gateway.command = async <T>(...given: Parameters<typeof command>): Promise<T> => {
    // The real command runs first and its reply is then replaced by an error, so the supply price
    // has been processed although the caller cannot know it.
    const reply = await command<T>(...given);
    if (given[1] === "update_product_cost") throw new GatewayError(502, "SHEIN_RESPONSE_TOO_LARGE", "SHEIN 返回的数据超过读取上限，请联系管理员处理。");
    return reply;
  };
  const price = { skc_name: "", product_code: "I25000100011", currency_code: "USD", price: 20 };
  const items = [{ ...price, price_kind: "selling", site: "shein-us" }, { ...price, price_kind: "cost" }];
  const { detail } = await call<{ detail: string }>("POST", `${PRODUCTS}/g2500010001/prices`, { items, ...LIVE }, 409);
  // The message begins with the selling price, which was sent first and accepted, and then gives
  // the open outcome of the supply price.
  expect(detail).toMatch(/^买家售价已修改。供货价：没有收到 SHEIN 的明确结果，本次修改可能已生效/);
});
