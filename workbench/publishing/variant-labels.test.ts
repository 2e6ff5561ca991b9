/*
 * Pins down how variants are labelled, pictured and counted, using partial variants that hold just
 * the fields a case depends on.
 */
import { describe, expect, it } from "vitest";
import type { ProductVariant } from "../../contracts/core/products";
import { variantAssetIds, variantLabel, variantStockSummary } from "./variant-labels";

const variant = (fields: Partial<ProductVariant>) => ({ option_values: [], images: [], ...fields }) as unknown as ProductVariant;
/**
 * Sort orders run against the order of writing: for Size then Color they are 2 and 1. Labels must
 * therefore begin with the colour, which proves that they follow `sort_order`.
 */
const options = (...pairs: [group: string, value: string][]) =>
  variant({ option_values: pairs.map(([group, value], index) => ({ group, value, sort_order: pairs.length - index })) });

describe("variant labels", () => {
  it("leaves out a size that every variant shares, unless it is all there is", () => {
    // Both spellings normalize to "onesize", so the size group holds a single value and is
    // dropped.
    const dresses = [options(["Size", "One Size"], ["Color", "Red"]), options(["Size", "one-size"], ["Color", "Blue"])];
    expect(dresses.map((dress) => variantLabel(dress, dresses))).toEqual(["Red", "Blue"]);
    const hat = options(["Size", "One Size"]);
    expect(variantLabel(hat, [hat])).toBe("One Size");
    // "M" and "OS" are two values of one group, so the size tells the variants apart and stays,
    // even where it reads "OS".
    const mixed = [options(["Size", "M"], ["Color", "Red"]), options(["Size", "OS"], ["Color", "Red"])];
    expect(mixed.map((item) => variantLabel(item, mixed))).toEqual(["Red-M", "Red-OS"]);
  });

  it.each([
    [{ option_signature: "Color=Red|Size=OS" }, "Red"],
    [{ option_signature: "Size=OS" }, "OS"],
    [{ option_signature: "Color=red|Tone=RED|=" }, "RED"],
    [{ option_signature: "", color: "Red", size: "L" }, "Red-L"],
    [{}, "-"],
  ])("falls back on older fields: %o", (fields, label) => {
    const item = variant(fields);
    expect(variantLabel(item, [item])).toBe(label);
  });
});

it("lists a variant's pictures once, its main one first", () => {
  // "a" comes first as the main picture and is not repeated; the empty id is dropped.
  const images = [{ id: "1", asset_id: "b" }, { id: "fallback-2", asset_id: "c" }, { id: "3", asset_id: "a" }, { id: "4", asset_id: "" }];
  expect(variantAssetIds(variant({ image_asset_id: "a", images }))).toEqual(["a", "b", "c"]);
});

it.each([
  [[5, "5", 12], "5 ~ 12"],
  [[5, "现货"], "5 / 现货"],
  [[0], "0"],
  [[null, " "], "-"],
])("stock of %o reads %s", (stocks, summary) => {
  // Text goes to `stock_text`, anything else to `stock_quantity`. "5" and 5 thus arrive by
  // different fields and must still count as one value.
  const variants = stocks.map((stock) =>
    variant(typeof stock === "string" ? { stock_quantity: null, stock_text: stock } : { stock_quantity: stock, stock_text: "" }),
  );
  expect(variantStockSummary(variants)).toBe(summary);
});
