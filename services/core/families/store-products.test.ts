import { expect, test } from "vitest";
import type { StoreProductDetail, StoreProductPage } from "../../../contracts/core/store-products";
import { openTestCore } from "../test-core";

const PRODUCTS = "/api/shein/stores/store-us-1/products";
const LIVE = { confirm_live_edit: true };

test("listed products are paged beyond SHEIN's own pages, and changed only on the seller's word", async () => {
  const { call } = openTestCore();
  const search = (body: object) => call<StoreProductPage>("POST", `${PRODUCTS}/search`, { page_num: 1, page_size: 15, language_list: ["en"], ...body });
  const first = await search({});
  const second = await search({ page_num: 2 });
  expect([first.items.length, second.items.length]).toEqual([15, first.total - 15]);
  expect(new Set([...first.items, ...second.items].map((item) => item.spu_name)).size).toBe(first.total);

  const spu = first.items[0]?.spu_name ?? "";
  const detail = () => call<StoreProductDetail>("POST", `${PRODUCTS}/${spu}/detail`, { language: "en" });
  const row = (await detail()).price_rows.find((entry) => entry.price_kind === "selling");
  const item = { price_kind: "selling", skc_name: row?.skc_name, product_code: row?.sku_code, currency_code: row?.currency, site: row?.site, price: 33.5 };
  await call("POST", `${PRODUCTS}/${spu}/prices`, { items: [item] }, 400);
  await call("POST", `${PRODUCTS}/${spu}/prices`, { items: [item], ...LIVE });
  const changed = await detail();
  expect(changed.price_rows.find((entry) => entry.sku_code === row?.sku_code && entry.price_kind === "selling")?.base_price).toBe(33.5);

  const [group] = changed.image_scopes;
  const images = group?.images.toReversed();
  await call("POST", `${PRODUCTS}/${spu}/edit`, { scope_type: "skc", skc_updates: [{ skc_name: group?.scope_id, image_group_code: group?.image_group_code, images }], ...LIVE });
  const edited = await detail();
  expect(edited.image_scopes[0]?.images).toEqual(images);
  const reviews = () => call("POST", `${PRODUCTS}/reviews/sync`);
  expect([await reviews(), await reviews(), await reviews()]).toEqual([
    { synced_count: 1, pending_count: 1 }, { synced_count: 1, pending_count: 1 }, { synced_count: 1, pending_count: 0 },
  ]);
});
