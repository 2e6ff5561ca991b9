/*
 * Turns a draft and the rules of its category into an ordered list of what is still to be filled
 * in. Every check is a row that says whether something is missing and where it is mended; `found`
 * keeps the rows that apply. Checks of the product come first, then those of each style, directly
 * followed by the checks of its SKUs.
 */
import type { CategoryAttributeRule, ManualProductData, ManualSkc, ManualSku } from "../../../contracts/core/manual-products";
import { attrFilled, hasBadShare, mainAttr, measurement, productAttr, required, rowsOf, saleRows, skuAttr, titleOf } from "./attribute-rules";
import { numberProblem } from "../../shared/fields/number-limits";
import { COST, filled, positive, skcName, skuName } from "./draft-records";

export interface DraftIssue {
  /** Index of the editor step that mends it. */
  step: number;
  /**
   * Shown to the seller as it stands, with the style or SKU named in front where one is concerned.
   */
  message: string;
  /** The `data-field` to scroll to. */
  field: string;
}

/**
 * The first entry is true when something is wrong, so conditions are written as the fault, not as
 * the requirement.
 */
type Check = [isMissing: boolean, step: number, message: string, field: string];

const found = (checks: Check[]): DraftIssue[] =>
  checks.filter(([isMissing]) => isMissing).map(([, step, message, field]) => ({ step, message, field }));

/** What a draft lacks before it can be checked by the platform, in the order in which it is to be filled in. */
export function missingFields(
  data: ManualProductData | undefined,
  attributes: readonly CategoryAttributeRule[],
  hasRules: boolean,
): DraftIssue[] {
  // No draft means no issues, not a complete draft.
  if (!data) return [];
  const needed = attributes.filter(required);
  // Shared by all styles, so that a repeated colour and size is found across them as well.
  const seen = new Set<string>();
  return [
    ...found([
      [!filled(data.title), 0, "填写商品标题", "title"],
      [!data.language, 0, "选择文案语言", "language"],
      [!filled(data.description), 0, "填写商品描述", "description"],
      [!data.store_id, 1, "选择发布店铺", "store_id"],
      [!data.category_id, 1, "选择末级类目", "category_id"],
      [Boolean(data.category_id) && !hasRules, 1, "加载当前类目的属性模板", "category_id"],
      [!data.warehouse_id, 1, "选择发布仓库", "warehouse_id"],
      ...attributes.filter(productAttr).map((rule): Check =>
        [required(rule) ? !attrFilled(rule, data.attributes) : hasBadShare(rule, data.attributes), 1, `补充 ${titleOf(rule)}`, `attr-${rule.attribute_id}`]),
      [!data.skcs.length, 2, "添加颜色 / 款式", "skcs"],
    ]),
    ...data.skcs.flatMap((skc, index) => {
      const name = skcName(skc, index);
      return [
        ...found(skcChecks(skc, name, needed)),
        ...skc.skus.flatMap((sku) => {
          // " red" and "m " give "red|m", the same as "Red" and "M". Only the later SKU is
          // reported. An unnamed style enters with its substitute name, such as 款式 1.
          const key = `${name.trim().toLowerCase()}|${sku.name.trim().toLowerCase()}`;
          const isRepeated = seen.has(key);
          seen.add(key);
          return found(skuChecks(sku, `${name} / ${skuName(sku)}`, skc.id, isRepeated, attributes));
        }),
      ];
    }),
  ];
}

function skcChecks(skc: ManualSkc, name: string, needed: readonly CategoryAttributeRule[]): Check[] {
  // Square and swatch need exactly one picture each, so a second one is reported like a missing
  // one; gallery pictures need at least one.
  const pictures = (role: string) => skc.pictures.filter((picture) => picture.role === role).length;
  return [
    [!filled(skc.name), 2, `${name}：填写名称`, skc.id],
    ...needed.filter(mainAttr).map((rule): Check => [!attrFilled(rule, saleRows(skc)), 2, `${name}：选择${titleOf(rule)}`, skc.id]),
    [!pictures("gallery"), 2, `${name}：添加商品图`, skc.id],
    [pictures("square") !== 1, 2, `${name}：指定一张方形图`, skc.id],
    [pictures("swatch") !== 1, 2, `${name}：指定一张色块图`, skc.id],
    [!skc.skus.length, 2, `${name}：添加规格`, skc.id],
  ];
}

function skuChecks(
  sku: ManualSku,
  label: string,
  skcId: string,
  isRepeated: boolean,
  attributes: readonly CategoryAttributeRule[],
): Check[] {
  // Cost is optional: this counts only when a cost is filled in, and then "5" without a currency
  // is reported.
  const isCostSound = !numberProblem(sku.cost, COST) && Boolean(sku.cost_currency);
  // Zero is a valid stock; null and 1.5 are not whole numbers and fail.
  const isStockSound = Number.isInteger(sku.stock) && Number(sku.stock) >= 0;
  // Without rows only a required measurement is missing. Where rows exist, each value must be
  // positive, even for an optional rule.
  const isMeasured = (rule: CategoryAttributeRule) => {
    const values = rowsOf(rule, sku.measurements).map(({ value }) => value);
    return values.length ? values.every(positive) : !required(rule);
  };
  return [
    [isRepeated, 2, `${label}：颜色与规格组合重复`, skcId],
    ...attributes.filter((rule) => required(rule) && skuAttr(rule)).map((rule): Check => [!attrFilled(rule, sku.attributes), 2, `${label}：选择${titleOf(rule)}`, skcId]),
    [!positive(sku.price), 3, `${label}：填写发布价格`, sku.id],
    [!isStockSound, 3, `${label}：填写有效库存`, sku.id],
    [filled(sku.cost) && !isCostSound, 3, `${label}：核对成本和币种`, sku.id],
    [![sku.weight, sku.length, sku.width, sku.height].every(positive), 3, `${label}：填写重量和包装尺寸`, sku.id],
    ...attributes.filter(measurement).map((rule): Check => [!isMeasured(rule), 3, `${label}：填写${titleOf(rule)}`, sku.id]),
  ];
}
