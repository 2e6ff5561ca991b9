// A draft that lacks nothing, for tests.
import type { CategoryAttributeRule, ManualProductDraft } from "../../../contracts/core/manual-products";
import { blankSku } from "./draft-records";

/**
 * Each number becomes both the id and the end of the label, so values(11) gives one entry with id
 * 11 and label 值11.
 */
const values = (...ids: number[]) => ids.map((id) => ({ attribute_value_id: id, attribute_value: `值${id}` }));

/**
 * The draft below refers to these rules by id: style value 11 belongs to rule 1, SKU value 21 to
 * rule 2, product value 31 to rule 3 and the measurement to rule 4. Change both sides together.
 * Rule 5 has no value in the draft.
 */
export const sampleRules: CategoryAttributeRule[] = [
  { attribute_id: 1, attribute_name: "颜色", attribute_type: 1, attribute_label: 1, attribute_status: 3, attribute_value_info_list: values(11) },
  { attribute_id: 2, attribute_name: "尺码", attribute_type: 1, attribute_status: 3, attribute_value_info_list: values(21) },
  { attribute_id: 3, attribute_name: "成分", attribute_type: 3, attribute_mode: 4, attribute_status: 3, attribute_value_info_list: values(31, 32, 33) },
  { attribute_id: 4, attribute_name: "衣长", attribute_type: 2, attribute_status: 3 },
  { attribute_id: 5, attribute_name: "图案", attribute_type: 4 },
];

export function sampleDraft(): ManualProductDraft {
  // The blank SKU is spread first so that the filled fields written after it win.
  const sku = {
    ...blankSku("M"), id: "sku", price: "12", stock: 0, weight: "0.5", length: "3", width: "2", height: "1",
    attributes: [{ attribute_id: "2", attribute_value_id: 21 }],
    measurements: [{ attribute_id: 4, value: "80", name: "衣长", unit: "cm" }],
  };
  // All three roles point at asset "a", which must stay in the draft's assets list.
  const pictures = (["gallery", "square", "swatch"] as const).map((role) => ({ asset_id: "a", role }));
  return {
    id: "d1",
    product_id: "p1",
    revision: 1,
    data: {
      title: "衬衫", language: "en", merchant_code: "", description: "亚麻", store_id: "s1", warehouse_id: "w1", category_id: "c1",
      product_type_id: "t1", brand_code: "",
      attributes: [{ attribute_id: 3, attribute_value_id: 31, attribute_extra_value: "100" }],
      size_attributes: [],
      skcs: [{ id: "skc", name: "Red", sale_attribute: { attribute_id: 1, attribute_value_id: 11 }, pictures, skus: [sku] }],
    },
    assets: [{ id: "a", original_name: "a.png" }],
    publications: [],
    updated_at: "2026-05-01T08:00:00Z",
  };
}
