/*
 * Pins down the rules behind the product list and its editors: how a filter form becomes a query,
 * how image groups keep their main image, and how prices are rounded, checked and collected. The
 * tests call plain functions with small rows built by two helpers, scope and price, so nothing is
 * rendered or requested. Several tests build on one set of values and change it step by step, so
 * the order of their lines matters.
 */
import { expect, it, test } from "vitest";
import type { StoreImageScope, StorePriceRow } from "../../../contracts/core/store-products";
import { appendImage, buildImageGroupEdit, deleteImage, imageGroupFault, moveImage, normaliseScopeImages } from "./image-groups";
import { collectPriceChanges, currentPrice, priceFault, priceRowKey, roundPrice, skcRowSpans } from "./price-rules";
import { defaultSiteGroup, makeSellingUpdate, retailRowKey, sellingRows, type SellingRow } from "./retail-prices";
import { formatPriceRange } from "./store-product-columns";
import { buildStoreProductQuery, codesNote, EMPTY_FILTERS, parseCodeList } from "./store-product-query";

it("searches for what the form says and leaves out what it leaves open", () => {
  // Shared by the calls below; shelf "all" must add no shelf_status to the query.
  const place = { page: 2, pageSize: 50, shelf: "all" as const, language: "es" };
  expect(buildStoreProductQuery(EMPTY_FILTERS, place)).toEqual({ page_num: 2, page_size: 50, language_list: ["es"] });
  const [early, late] = ["2026-01-05 08:00:00", "2026-01-05 09:00:00"] as const;
  // The codes mix an ASCII comma, a full-width comma, line breaks and a repeat, and must come out
  // as three distinct codes. Of the categories just the positive whole numbers 12 and 7 survive.
  // Blank supplier codes and a period without an end are left out.
  const filters = {
    ...EMPTY_FILTERS, codeType: "spu" as const, codes: "A1, A1，A2\n\n A3", supplierCodes: " ", categories: "12,x,-3,0,4.5,7",
    published: [early, late] as [string, string], updated: [early, ""] as [string, string],
  };
  // Shelf 0 is falsy yet a real choice, so it must reach the query as shelf_status 0.
  expect(buildStoreProductQuery(filters, { ...place, shelf: 0 })).toEqual({
    page_num: 2, page_size: 50, language_list: ["es"], shelf_status: 0, spu_name_list: ["A1", "A2", "A3"], category_ids: [12, 7],
    create_time_start: "2026-01-05 08:00:00", create_time_end: "2026-01-05 09:00:00",
  });
  // One code over the limit: ten are searched for, and the note tells the user that the last 1 is
  // not.
  const eleven = Array.from({ length: 11 }, (_, index) => `C${index}`).join(",");
  expect(parseCodeList(eleven)).toHaveLength(10);
  expect(codesNote(eleven)).toContain("最后 1 个不参与搜索");
  // Full-width digits are read as the number 1745. A period that ends before it starts, or whose
  // end is no date, is dropped whole instead of being sent half.
  expect(buildStoreProductQuery({ ...EMPTY_FILTERS, categories: "１７４５", published: [late, early], updated: [early, "明天"] }, place)).toEqual({
    page_num: 2, page_size: 50, language_list: ["es"], category_ids: [1745],
  });
});

// A missing bound gives a dash even when the other is known, equal bounds collapse to one price,
// and an empty currency leaves no leading space.
test.each([
  [{ price_min: null, price_max: 3, currency: "USD" }, "-"],
  [{ price_min: 3, price_max: 3, currency: "USD" }, "USD 3.00"],
  [{ price_min: 3, price_max: 4.5, currency: "" }, "3.00 - 4.50"],
])("price range of %j", (prices, text) => expect(formatPriceRange(prices)).toBe(text));

/**
 * Image ids are the scope id plus the position, so scope "a" with two types holds "a0" and "a1".
 * The expectations below rely on this.
 */
const scope = (type: "spu" | "skc", id: string, ...types: number[]): StoreImageScope => ({
  scope_type: type, scope_id: id, label: "", image_group_code: `G-${id}`,
  images: types.map((image_type, index) => ({ image_item_id: `${id}${index}`, image_type, image_url: `https://img/${id}${index}` })),
});

it("keeps a group's first image, and no other, its main image", () => {
  // Types 5, 1, 6 become 1, 2, 6: the first image turns into the main one, the former main image
  // further down is demoted to 2, and 6 is left alone.
  const images = normaliseScopeImages([scope("skc", "a", 5, 1, 6)])["skc:a"]!;
  const types = (list: readonly { image_type: number }[]) => list.map(({ image_type }) => image_type);
  expect(types(images)).toEqual([1, 2, 6]);
  // With the main image gone, the 2 that moves up to the front becomes 1.
  expect(types(deleteImage(images, 0))).toEqual([1, 6]);
  expect(types(moveImage(images, 2, -1))).toEqual([1, 6, 2]);
  // Refused moves leave the list as it was: the main image can't go down, the second can't take
  // its place, and the last can't go past the end.
  for (const [position, step] of [[0, 1], [1, -1], [2, 1]] as const) expect(moveImage(images, position, step)).toEqual(images);
  // The first image of an empty group becomes the main one, whatever type it came with.
  expect(appendImage([], { image_type: 5, image_url: "u" })).toEqual([{ image_type: 1, image_url: "u" }]);
});

it("submits every group, and none while one is incomplete", () => {
  const scopes = [scope("spu", "p", 1), scope("skc", "a", 1, 2)];
  const working = normaliseScopeImages(scopes);
  // The product's own group sits at the top level and the colours go into skc_updates. Images that
  // already exist are sent with their image_item_id.
  expect(buildImageGroupEdit({ image_scopes: scopes }, working)).toMatchObject({
    scope_type: "spu", image_group_code: "G-p", images: [{ image_item_id: "p0" }], confirm_live_edit: true,
    skc_updates: [{ skc_name: "a", image_group_code: "G-a", images: [{ image_item_id: "a0" }, { image_item_id: "a1" }] }],
  });
  // Without a product-level group the edit is of type "skc" and must have no images key at all,
  // which is why the absence is tested separately.
  const withoutProduct = buildImageGroupEdit({ image_scopes: scopes.slice(1) }, working);
  expect(withoutProduct).toMatchObject({ scope_type: "skc" });
  expect(withoutProduct).not.toHaveProperty("images");
  expect(imageGroupFault(scopes, working)).toBe("");
  // The fault names the group by its scope id. An empty group and a link of blanks are both
  // refused, with different texts.
  expect(imageGroupFault(scopes, { ...working, "skc:a": [] })).toBe("a 图片列表不能为空");
  expect(imageGroupFault(scopes, { ...working, "skc:a": [{ image_type: 1, image_url: " " }] })).toBe("a 存在未填写完整的图片链接");
});

const price = (changes: Partial<StorePriceRow>): StorePriceRow => ({
  price_kind: "selling", skc_name: "a", sku_code: "s1", site: "US", currency: "USD", base_price: 20, ...changes,
});

// Yen has no decimals, so 12.5 becomes 13, and the currency code may be in lower case. A positive
// price never rounds to nothing here: 0.004 USD becomes 0.01 and 0.2 yen becomes 1. The product
// 19.99 * 0.85 is 16.9915 and gives 16.99.
test.each([[12.5, "JPY", 13], [12.5, "USD", 12.5], [0.004, "USD", 0.01], [19.99 * 0.85, "USD", 16.99], [0.2, "jpy", 1]])(
  "rounds %d %s to %d", (value, currency, rounded) => expect(roundPrice(value, currency)).toBe(rounded),
);

it("sends changed prices only, supply prices with the reason of their colour", () => {
  const rows = [price({}), price({ price_kind: "cost", special_price: 18 }), price({ price_kind: "cost", sku_code: "s2" }), price({ skc_name: "b" })];
  // Every field starts 0.0005 away from its current price, a difference too small to count as a
  // change, so the first collection is empty.
  const values = Object.fromEntries(rows.map((row) => [priceRowKey(row), String(currentPrice(row) + 0.0005)]));
  expect(collectPriceChanges(rows, values, { a: "R1" })).toEqual([]);
  values[priceRowKey(rows[0]!)] = "21";
  values[priceRowKey(rows[1]!)] = "17";
  // The first two rows share SKC, SKU and site and differ in kind, so their keys must differ for
  // 21 and 17 to stay apart. Just the cost row carries the reason chosen for colour "a".
  expect(collectPriceChanges(rows.slice(0, 3), values, { a: "R1" })).toEqual([
    { price_kind: "selling", skc_name: "a", product_code: "s1", currency_code: "USD", site: "US", price: 21 },
    { price_kind: "cost", skc_name: "a", product_code: "s1", currency_code: "USD", site: "US", price: 17, change_reason_code: "R1" },
  ]);
  // Each text goes into the s2 row, so the fault must name that SKU. The pattern accepts either
  // message: no valid price, or too many decimals.
  for (const typed of ["", "abc", "-5", "0", "1.234"]) {
    expect(priceFault(rows, { ...values, [priceRowKey(rows[2]!)]: typed }), typed).toMatch(/^SKU s2：请输入|^SKU s2：最多/);
  }
  // The s2 field still differs from its current price by 0.0005, but a row that counts as
  // unchanged is not held to the decimals rule.
  expect(priceFault(rows, values)).toBe("");
  // Three rows of colour "a" merge into one cell of span 3, with 0 for the two it covers; the
  // single row of "b" keeps 1.
  expect(skcRowSpans(rows)).toEqual([3, 0, 0, 1]);
});

// A group is named site|currency. A site name that carries the market beats another site that
// merely has its currency. Otherwise one site in the market's currency is taken, while two of
// them, or none, give an empty result. With no market the one group present is used.
test.each([
  ["MX", [["shein-mx", "USD"], ["other", "MXN"]], "shein-mx|USD"],
  ["MX", [["a", "MXN"], ["b", "MXN"]], ""],
  ["MX", [["a", "MXN"], ["b", "USD"]], "a|MXN"],
  ["US", [["a", "MXN"]], ""],
  ["", [["a", "MXN"]], "a|MXN"],
])("for market %j and sites %j edits %j first", (market, sites, group) => {
  const rows = sites.map(([site, currency]) => price({ site: site!, currency: currency! }) as SellingRow);
  expect(defaultSiteGroup(rows, market)).toBe(group);
});

it("takes buyers' prices of one site, in the decimals of its currency", () => {
  const yen = price({ site: "JP", currency: "JPY", base_price: 1300 });
  // Returns a function, so the same helper serves both results and toThrow. Every row given gets
  // the same typed value.
  const update = (value: string, ...rows: StorePriceRow[]) => () => makeSellingUpdate(rows, Object.fromEntries(rows.map((row) => [retailRowKey(row), value])));
  expect(update("1350", yen)()).toMatchObject([{ price: 1350, site: "JP" }]);
  // 1300 is already the price, so the update has no entries and does not throw.
  expect(update("1300", yen)()).toEqual([]);
  expect(update("1350.5", yen)).toThrow("JPY 的小数位数不正确");
  expect(update("abc", yen)).toThrow("请输入大于 0 的有效售价");
  // Yen and US rows together are refused, and so is a cost row below: one update covers buyers'
  // prices of a single site.
  expect(update("5", yen, price({}))).toThrow("只能提交当前一个站点的买家售价");
  expect(update("5", price({ price_kind: "cost" }))).toThrow("只能提交当前一个站点的买家售价");
  // A selling row without a site and a cost row are both left out, so just the yen row remains.
  expect(sellingRows({ price_rows: [price({ site: "" }), price({ price_kind: "cost" }), yen] })).toEqual([yen]);
});
