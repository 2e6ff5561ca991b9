/*
 * Pins down how variants are grouped and summed up, which option counts as the main one, and when
 * a product may be published or removed. The fixtures are partial objects cast to the full types,
 * so each test names only the fields its rule reads.
 */
import { describe, expect, it } from "vitest";
import type { Product, ProductOptionValue, ProductVariant } from "../../contracts/core/products";
import { groupVariantsBySkc, mainOptionOf, variantOwnImageIds } from "./product-options";
import { isPublishableProduct, isRemovableProduct, priceRangeSummary } from "./product-records";

/**
 * `fields` is spread last, so a test can override the empty defaults.
 */
const variant = (fields: object) =>
  ({ option_values: [], images: [], attributes: {}, price: "", price_currency: "", ...fields }) as unknown as ProductVariant;
/**
 * The group id is fixed, so two colours share a key when their `id` matches, whatever their
 * captions say.
 */
const colour = (value: string, id = value): ProductOptionValue => ({ group: "颜色", value, source_group_id: "c", source_value_id: id });
const size = (value: string): ProductOptionValue => ({ group: "尺码", value });

describe("SKC groups", () => {
  it("follow the source's ids, keep the first caption and sum up their variants", () => {
    // Six sizes, two more than a summary lists, hence "+2" below.
    const sizes = ["S", "M", "L", "XL", "2XL", "3XL"];
    const groups = groupVariantsBySkc([
      ...sizes.map((value, index) =>
        variant({
          main_option: colour(index ? "Rouge" : "红色", "7"),
          secondary_options: [size(value)],
          price: index % 2 ? "12" : "9.9",
          price_currency: "USD",
          stock_quantity: index,
          image_asset_id: index > 3 ? "b" : "a",
        }),
      ),
      variant({ main_option: colour("蓝色") , secondary_options: [] }),
    ]);
    // Prices alternate between 9.9 and 12, stock runs from 0 to 5, and the picture changes from
    // "a" to "b" at index 4. The blue variant has no price, stock or picture.
    expect(groups).toMatchObject([
      { label: "红色", assetIds: ["a", "b"], secondarySummary: "S / M / L / XL +2", priceSummary: "USD 9.9 ~ USD 12", stockSummary: "0 ~ 5" },
      { label: "蓝色", assetIds: [], secondarySummary: "单规格", priceSummary: "-", stockSummary: "-" },
    ]);
    expect(groups[0]?.variants).toHaveLength(6);
  });

  it("keep variants without options apart", () => {
    // The two variants without options get the keys "--0" and "--2", so their equal label does not
    // merge them.
    expect(groupVariantsBySkc([variant({}), variant({ color: "Red" }), variant({})]).map(({ label }) => label)).toEqual(["-", "Red", "-"]);
  });

  it("take the collected option when the main one has an empty value", () => {
    // The empty `value` is not replaced by the display text, so this option counts as blank.
    const empty = { ...colour(""), display_value: "红" };
    expect(mainOptionOf(variant({ main_option: empty, attributes: { source_main_option: colour("蓝") } })).value).toBe("蓝");
    expect(mainOptionOf(variant({ main_option: empty, attributes: { source_main_option: [] }, option_values: [colour("绿")] })).value).toBe("绿");
  });
});

it("leaves currencies out of prices that have none", () => {
  expect(priceRangeSummary([variant({ price: "5" })])).toBe("5");
});

it("does not count substitute pictures as a variant's own", () => {
  const images = [{ id: "fallback-1", asset_id: "x" }, { id: "2", asset_id: "b" }];
  expect(variantOwnImageIds(variant({ image_asset_id: "a", images }))).toEqual(["a", "b"]);
});

// Each row changes a product that may be both published and removed.
it.each([
  [{}, true, true],
  [{ workflow_status: "发布中" }, false, false],
  [{ workflow_status: "采集失败" }, false, true],
  [{ pack_status: "待生成" }, false, true],
  [{ is_import_placeholder: true }, false, false],
])("product with %o: publishable %s, removable %s", (fields, publishable, removable) => {
  const product = { workflow_status: "发布失败", pack_status: "已生成", ...fields } as Product;
  expect([isPublishableProduct(product), isRemovableProduct(product)]).toEqual([publishable, removable]);
});
