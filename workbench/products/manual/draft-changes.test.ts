/*
 * Tests the functions that change a draft's data, without any UI: the SKU matrix, batch fill,
 * picture roles and changes of category or store, together with the warehouse lookup. The drafts
 * come from `sampleDraft` and the blank record makers, and `names` reduces them to style and size
 * names where nothing else matters.
 */
import { expect, it } from "vitest";
import { applyBatch } from "./batch-fill";
import { setCategory, setStore } from "./category-values";
import { warehouseChoices } from "./choices";
import { blankSkc, blankSku } from "./draft-records";
import { assignPicture, pictureCaption } from "./pictures";
import { sampleDraft } from "./sample-draft";
import { matrix } from "./sku-matrix";

const withSkcs = (...skcs: ReturnType<typeof blankSkc>[]) => ({ ...sampleDraft().data, skcs });
/**
 * `matrix` reports a refusal by returning `{ error }`; throwing it here makes the test fail with
 * that message.
 */
const expanded = (data: ReturnType<typeof withSkcs>, colours: string, sizes: string) => {
  const result = matrix(data, colours, sizes);
  if ("error" in result) throw new Error(result.error);
  return result.data;
};
/**
 * One string for each style, its name followed by its SKU names, as in "红色 S M". An unnamed style
 * with one unnamed SKU becomes a single space.
 */
const names = ({ skcs }: ReturnType<typeof withSkcs>) => skcs.map(({ name, skus }) => [name, ...skus.map((sku) => sku.name)].join(" "));

it("adds colours in sizes once, in place of a blank style", () => {
  // The input mixes full-width and ASCII separators and names 红色 twice, which has to give one
  // style.
  const first = expanded(withSkcs(blankSkc()), "红色，蓝色；红色", "S,M");
  expect(names(first)).toEqual(["红色 S M", "蓝色 S M"]);
  const second = expanded(first, "红色", "M,L");
  expect(names(second)).toEqual(["红色 S M L", "蓝色 S M"]);
  // `toBe` compares identity: the S that was there has to remain the same record, not a new one of
  // the same name.
  expect(second.skcs[0]!.skus[0]).toBe(first.skcs[0]!.skus[0]);
  expect(matrix(first, "红色", " ;")).toEqual({ error: "请输入颜色和尺码，以逗号分隔" });
});

it("keeps an unnamed style in which anything was typed", () => {
  expect(names(expanded(withSkcs(blankSkc("", [{ ...blankSku(), stock: 5 }])), "红色", "S"))).toEqual([" ", "红色 S"]);
});

it("grows a draft to 300 SKUs and no further", () => {
  // 298 SKUs plus one colour in two sizes make exactly 300, which passes; a third size makes 301
  // and is refused.
  const data = withSkcs(blankSkc("大", Array.from({ length: 298 }, (_, index) => blankSku(`${index}`))));
  expect(expanded(data, "红色", "S,M").skcs[1]!.skus).toHaveLength(2);
  expect(matrix(data, "红色", "S,M,L")).toEqual({ error: "添加后超过 300 个 SKU，请减少颜色或尺码" });
});

it("fills the chosen SKUs and leaves what is there", () => {
  // Only SKU "1" is chosen, so "2" stays blank in both runs. The price of 12 survives with
  // `onlyBlank` and becomes 20 without it, while the null stock takes the 3 either way.
  const fill = (onlyBlank: boolean) => {
    const data = withSkcs(blankSkc("红", [{ ...blankSku(), id: "1", price: "12" }, { ...blankSku(), id: "2" }]));
    applyBatch(data, { price: "20", stock: "3", weight: "" }, new Set(["1"]), onlyBlank);
    return data.skcs[0]!.skus.map(({ price, stock, weight }) => [price, stock, weight]);
  };
  expect(fill(true)).toEqual([["12", 3, ""], ["", null, ""]]);
  expect(fill(false)).toEqual([["20", 3, ""], ["", null, ""]]);
});

it("keeps one square picture, and calls the first product picture the main one", () => {
  const skc = blankSkc();
  // The second "b" adds nothing, and "d" takes the square role from "a", which leaves the list.
  // "b" is then the first picture and gets the main caption.
  for (const [asset, role] of [["a", "square"], ["b", "gallery"], ["c", "gallery"], ["b", "gallery"], ["d", "square"]] as const) {
    assignPicture(skc, asset, role);
  }
  expect(skc.pictures.map(({ asset_id }, index) => `${asset_id} ${pictureCaption(skc, index)}`)).toEqual(["b 主图", "c 商品图", "d 方形图"]);
});

it("drops with the category what it asked for, and with the store also its own lists", () => {
  const { data } = sampleDraft();
  setCategory(data, "c2", "t2");
  expect(data).toMatchObject({ category_id: "c2", warehouse_id: "w1", attributes: [], skcs: [{ sale_attribute: {}, skus: [{ price: "12", attributes: [], measurements: [] }] }] });
  setStore(data, "s2");
  expect(data).toMatchObject({ store_id: "s2", category_id: "", product_type_id: "", warehouse_id: "", title: "衬衫" });
});

it("finds warehouses at any depth, each once", () => {
  // "A" occurs under two different keys and keeps its first name; "B" has no name and is labelled
  // by its id.
  const nested = { groups: [{ list: [{ warehouseCode: "A", warehouseName: "一仓" }, { warehouse_code: "B" }] }, { warehouse_id: "A", name: "又一次" }] };
  expect(warehouseChoices(nested)).toEqual([{ value: "A", label: "一仓" }, { value: "B", label: "B" }]);
});
