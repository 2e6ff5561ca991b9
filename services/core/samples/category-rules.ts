/*
 * Holds fixed sample data for a store's catalogue and puts together the attribute template of a
 * category. The template is found by leaf id, and the first name in the leaf's path decides which
 * measurements it asks for. The attribute constants are handed out as they are, not copied, so a
 * caller that changes one changes it for later calls too.
 */
import type { CategoryAttributeRule, ManualCategoryRules, ManualStoreCatalog } from "../../../contracts/core/manual-products";
import { LEAF_CATEGORIES } from "../../shared/category-table";

const LEAVES = Object.values(LEAF_CATEGORIES);

export const CATEGORIES: ManualStoreCatalog["categories"] = LEAVES.map(({ id, path }) => ({ category_id: id, path_names: path }));

/**
 * The two groups spell their keys differently, `warehouseCode` and `warehouse_code`, so whatever
 * reads this has to accept both.
 */
export const WAREHOUSES = {
  groups: [
    { region: "华南", list: [{ warehouseCode: "GZ01", warehouseName: "广州一仓" }, { warehouseCode: "FS02", warehouseName: "佛山二仓" }] },
    { region: "华东", list: [{ warehouse_code: "YW01", warehouse_name: "义乌仓" }] },
  ],
};

export const BRANDS = { data: [{ brand_code: "2k8j1", brand_name: "Morning Glow" }, { brand_code: "2k8j2", brand_name: "Sailaway" }] };

/**
 * Numbers the values upwards from `first`: 110 gives 黑色 110, 白色 111 and so on to 绿色 114. A name
 * inserted in the middle therefore shifts the ids of those after it; new ones belong at the end.
 */
const values = (first: number, names: [chinese: string, english: string][]) =>
  names.map(([attribute_value, attribute_value_en], index) => ({
    attribute_value_id: first + index, attribute_value, attribute_value_en, is_show: 1, is_black: 0,
  }));

/**
 * The last two values are written out because their flags differ from what `values` sets: 190 has
 * `is_show` 0, and 191 has `is_black` 1. Their ids stay clear of the numbered run, which ends at
 * 114.
 */
const COLOUR: CategoryAttributeRule = {
  attribute_id: 27, attribute_name: "颜色", attribute_name_en: "Color", attribute_type: 1, attribute_label: 1, attribute_status: 3,
  attribute_value_info_list: [
    ...values(110, [["黑色", "Black"], ["白色", "White"], ["红色", "Red"], ["蓝色", "Blue"], ["绿色", "Green"]]),
    { attribute_value_id: 190, attribute_value: "旧色号", attribute_value_en: "Legacy", is_show: 0 },
    { attribute_value_id: 191, attribute_value: "受限色", attribute_value_en: "Restricted", is_show: 1, is_black: 1 },
  ],
};
/**
 * The sample products use this id, 87, as the source group of their sizes, and 27 for their
 * colours.
 */
const SIZE: CategoryAttributeRule = {
  attribute_id: 87, attribute_name: "尺码", attribute_name_en: "Size", attribute_type: 1, attribute_status: 3,
  attribute_value_info_list: values(410, [["S", "S"], ["M", "M"], ["L", "L"], ["XL", "XL"], ["均码", "One-Size"]]),
};
const MATERIAL: CategoryAttributeRule = {
  attribute_id: 160, attribute_name: "成分", attribute_name_en: "Composition", attribute_type: 3, attribute_mode: 4, attribute_status: 3,
  attribute_value_info_list: values(520, [["棉", "Cotton"], ["聚酯纤维", "Polyester"], ["氨纶", "Elastane"], ["亚麻", "Linen"]]),
};
const PATTERN: CategoryAttributeRule = {
  attribute_id: 101, attribute_name: "图案", attribute_name_en: "Pattern Type", attribute_type: 4, attribute_mode: 1,
  attribute_value_info_list: values(610, [["纯色", "Plain"], ["条纹", "Striped"], ["波点", "Polka Dot"]]),
};
const CARE: CategoryAttributeRule = { attribute_id: 1000, attribute_name: "护理说明", attribute_name_en: "Care Instructions", attribute_type: 4 };
/**
 * Measurements carry no value list. The ids 20 and 55 are the ones that the sample size tables use
 * for Bust and Length.
 */
const measured = (attribute_id: number, attribute_name: string, attribute_name_en: string): CategoryAttributeRule =>
  ({ attribute_id, attribute_name, attribute_name_en, attribute_type: 2, attribute_status: 3 });

/** The attribute template of a category, as a store's platform gives it. */
export function categoryRules(categoryId: string): ManualCategoryRules | undefined {
  const leaf = LEAVES.find(({ id }) => id === categoryId);
  if (!leaf) return undefined;
  // Compares the exact text of the path's first name, so renaming that category in the table would
  // drop the bust measurement from its templates.
  const isClothing = leaf.path[0] === "女装";
  // Id 55 appears in both cases, only under another Chinese name.
  const sizes = isClothing ? [measured(20, "胸围", "Bust"), measured(55, "衣长", "Length")] : [measured(55, "长度", "Length")];
  return {
    category: { category_id: categoryId, product_type_id: String(leaf.productType) },
    attributes: [COLOUR, SIZE, MATERIAL, PATTERN, CARE, ...sizes],
  };
}
