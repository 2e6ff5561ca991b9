import type { FullManagedSkc, SkuAttributeRule, SkuAttributeSelection } from "../../../contracts/core/full-managed-publish";
import type { DraftForm, DraftFormSkc, DraftFormSku } from "../../../contracts/core/publication";
import type { Core } from "../core";

/** What a full-managed store asks about a draft beside the common form. */
export interface FullManagedSettings {
  /** The draft's id. */
  id: string;
  rules_digest: string;
  skcs: FullManagedSkc[];
  sample_sku: string;
  spot_flag: 1 | 2 | null;
  sku_attributes: Record<string, SkuAttributeSelection[]>;
}

export const fullManagedSettingsOf = (core: Core) => core.store.collection<FullManagedSettings>("full-managed-settings");

const values = (first: number, names: string[]) => names.map((attribute_value, index) => ({ attribute_value_id: first + index, attribute_value, is_show: 1, is_black: false }));

/** A rule for each way in which an attribute is filled, and one that this version does not know. */
export const SKU_RULES: SkuAttributeRule[] = [
  { attribute_id: 1001, attribute_name: "包装重量（克）", attribute_mode: 0, required: true },
  { attribute_id: 1002, attribute_name: "适用季节", attribute_mode: 1, attribute_input_num: 2, attribute_value_info_list: values(2001, ["春", "夏", "秋", "冬"]) },
  { attribute_id: 1003, attribute_name: "包装方式", attribute_mode: 3, required: true, attribute_value_info_list: values(2101, ["普通袋装", "盒装"]) },
  { attribute_id: 1004, attribute_name: "成分比例", attribute_mode: 4, attribute_value_info_list: values(2201, ["棉", "聚酯纤维", "氨纶"]) },
  { attribute_id: 1005, attribute_name: "质检报告", attribute_mode: 9 },
];

// Before its codes are allocated, a form's colours and SKUs are known by what they were made from; both names stay valid.
const skcNames = (skc: DraftFormSkc) => [skc.supplier_code, skc.source_main_option?.value].filter(Boolean).map(String);
const skuNames = (sku: DraftFormSku) => [sku.supplier_sku, sku.source_variant_id].filter(Boolean).map(String);
export const skcName = (skc: DraftFormSkc) => skcNames(skc)[0] ?? "";
export const skuName = (sku: DraftFormSku) => skuNames(sku)[0] ?? "";

export const skcSettings = ({ skcs }: FullManagedSettings, skc: DraftFormSkc) => skcs.find((entry) => skcNames(skc).includes(entry.supplier_code));
const skuSettings = ({ sku_attributes }: FullManagedSettings, sku: DraftFormSku) => skuNames(sku).flatMap((name) => sku_attributes[name] ?? []);
export const skusOf = (form: DraftForm) => (form.skc_list ?? []).flatMap((skc) => skc.sku_list ?? []);

/** One SKU of several needs no attributes of its own. */
export const isExempt = (form: DraftForm, sku: DraftFormSku) => skusOf(form).length > 1 && sku === skusOf(form).at(-1);

/** What the store still asks for at this moment. */
export function fullManagedIssues(form: DraftForm, settings: FullManagedSettings | undefined, now: string): string[] {
  if (!settings) return ["请读取最新店铺规则，填写上架、样品和 SKU 要求"];
  const messages = (form.skc_list ?? []).flatMap((skc) => {
    const { shelf_require, shelf_way, hope_on_sale_date } = skcSettings(settings, skc) ?? {};
    if (!shelf_require) return [`${skcName(skc)}：请选择到仓后是否上架`];
    if (shelf_require === "1" && !shelf_way) return [`${skcName(skc)}：请选择上架方式`];
    if (shelf_require !== "1" || shelf_way !== "2") return [];
    if (!hope_on_sale_date) return [`${skcName(skc)}：请填写期望上架时间`];
    return Date.parse(`${hope_on_sale_date.replace(" ", "T")}+08:00`) > Date.parse(now) ? [] : [`${skcName(skc)}：期望上架时间须晚于现在`];
  });
  if (!skusOf(form).some((sku) => skuNames(sku).includes(settings.sample_sku))) messages.push("请选择样品 SKU");
  if (!settings.spot_flag) messages.push("请选择样品是否现货");
  for (const sku of skusOf(form).filter((entry) => !isExempt(form, entry))) {
    for (const { attribute_id, attribute_name, attribute_mode, required } of SKU_RULES) {
      const chosen = skuSettings(settings, sku).filter((row) => String(row.attribute_id) === String(attribute_id));
      if (required && !chosen.length) messages.push(`${skuName(sku)}：缺少必填属性「${attribute_name}」`);
      if (attribute_mode === 4 && chosen.some((row) => !row.attribute_extra_value)) messages.push(`${skuName(sku)}：请填写「${attribute_name}」各选项的数值`);
    }
  }
  return messages;
}

/** The settings as they go to SHEIN, beside the common fields of the product, a colour and a SKU. */
export const fullManagedFields = (form: DraftForm, settings: FullManagedSettings) => ({
  product() {
    const sample = skusOf(form).find((sku) => skuNames(sku).includes(settings.sample_sku));
    return sample && settings.spot_flag ? { sample_info: { supplier_sku: skuName(sample), spot_flag: settings.spot_flag } } : {};
  },
  skc(skc: DraftFormSkc) {
    const { shelf_require, shelf_way, hope_on_sale_date } = skcSettings(settings, skc) ?? {};
    return {
      ...(shelf_require && { shelf_require }),
      ...(shelf_require === "1" && shelf_way && { shelf_way }),
      ...(shelf_require === "1" && shelf_way === "2" && hope_on_sale_date && { hope_on_sale_date }),
    };
  },
  sku(sku: DraftFormSku) {
    const chosen = skuSettings(settings, sku);
    return chosen.length ? { sku_attribute_list: chosen } : {};
  },
});
