/*
 * Pins down how typed option text becomes manual variants: the splitting, the crossing of main and
 * secondary values, the codes and ids, and the error when no main value is left. The cases call
 * the two exported functions directly and compare plain results.
 */
import { expect, it } from "vitest";
import { buildManualVariants, splitOptionValues } from "./manual-variants";

const codes = (form: object, sku = "") => buildManualVariants(form, sku).variants.map((variant) => variant.sku_code);

// The first row covers repeats: "black" comes second but keeps the first place, with its own
// spelling.
it.each([
  ["Black, black；White", ["black", "White"]],
  ["黑色、白色、粉色", ["黑色", "白色", "粉色"]],
  ["黑色\t白色\r\n红色", ["黑色", "白色", "红色"]],
  [" S / M\n\nL ;, ", ["S", "M", "L"]],
])("splits %j", (text, values) => {
  expect(splitOptionValues(text)).toEqual(values);
});

it("crosses main and secondary values", () => {
  const { variants } = buildManualVariants(
    {
      sku_prefix: "sp us 01", main_option_name: " 颜色 ", main_option_values: "黑色,Navy Blue",
      secondary_option_name: "尺码", secondary_option_values: "S,M", default_stock_quantity: 0, price: " 9.9 ",
    },
    "ignored",
  );
  // The main value is the outer loop, so both sizes of one colour stand together.
  expect(variants.map((variant) => variant.sku_code)).toEqual([
    "SP-US-01-黑色-S", "SP-US-01-黑色-M", "SP-US-01-NAVY-BLUE-S", "SP-US-01-NAVY-BLUE-M",
  ]);
  expect(variants[2]).toEqual({
    sku_code: "SP-US-01-NAVY-BLUE-S", price: "9.9", price_currency: "", stock_quantity: 0, stock_text: "0", status: "手动",
    options: [
      { group: "颜色", value: "Navy Blue", source_group_id: "manual-main-颜色", source_value_id: "manual-main-颜色-navy-blue", sort_order: 0, sale_role: "main" },
      { group: "尺码", value: "S", source_group_id: "manual-secondary-尺码", source_value_id: "manual-secondary-尺码-s", sort_order: 1, sale_role: "secondary" },
    ],
  });
});

it("keeps different values apart whose codes would be equal", () => {
  const { variants } = buildManualVariants({ main_option_values: "Красный,Синий,XL,XL+,XL 2" }, "a");
  // Both Cyrillic words fall back to SKU, so the second becomes SKU-2. "XL 2" gives XL-2 by
  // itself, so XL+, though it comes earlier, skips that number and takes XL-3.
  expect(variants.map((variant) => variant.sku_code)).toEqual(["A-SKU", "A-SKU-2", "A-XL", "A-XL-3", "A-XL-2"]);
  expect(new Set(variants.map((variant) => variant.options[0]?.source_value_id)).size).toBe(5);
});

it("multiplies by secondary values without a name, but tells only the main option", () => {
  const form = { main_option_values: "红", secondary_option_values: "S,M" };
  expect(codes(form)).toEqual(["SKU-红-S", "SKU-红-M"]);
  // An unnamed secondary value still shows in the code, but gives no option entry.
  expect(buildManualVariants(form, "").variants[0]?.options).toHaveLength(1);
});

it("asks for a main value", () => {
  expect(() => codes({ main_option_values: " , " })).toThrow("请至少填写一个主规格值");
});
