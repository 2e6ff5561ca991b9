// What a category's attribute template asks, and the rows that answer it.
import type {
  AttributeValueRow,
  CategoryAttributeRule,
  CategoryAttributeValue,
  ManualSkc,
} from "../../../contracts/core/manual-products";
import { readNumber } from "../../../contracts/checks/number-text";
import { numberProblem } from "../../shared/fields/number-limits";
import { filled, SHARE } from "./draft-records";

export const titleOf = (rule: CategoryAttributeRule): string =>
  rule.attribute_name || rule.attribute_name_en || String(rule.attribute_id);

export const attrType = (rule: CategoryAttributeRule): number => Number(rule.attribute_type);

export const required = (rule: CategoryAttributeRule): boolean => Number(rule.attribute_status) === 3;

/** Held once per style. */
export const mainAttr = (rule: CategoryAttributeRule): boolean => attrType(rule) === 1 && Number(rule.attribute_label) === 1;

/** Held per SKU. */
export const skuAttr = (rule: CategoryAttributeRule): boolean => attrType(rule) === 1 && !mainAttr(rule);

export const measurement = (rule: CategoryAttributeRule): boolean => attrType(rule) === 2;

export const productAttr = (rule: CategoryAttributeRule): boolean => [3, 4].includes(attrType(rule));

const modeOf = (rule: CategoryAttributeRule): number => Number(rule.attribute_mode ?? 3);

export const takesSeveral = (rule: CategoryAttributeRule): boolean => productAttr(rule) && [1, 4].includes(modeOf(rule));

/** Each chosen value wants a text of its own beside it. */
export const takesExtra = (rule: CategoryAttributeRule): boolean => modeOf(rule) === 4;

/** The extra values are shares of a whole, such as the fibres of a fabric. */
export const isComposition = (rule: CategoryAttributeRule): boolean => takesExtra(rule) && attrType(rule) === 3;

export const isSameId = (left: unknown, right: unknown): boolean => String(left) === String(right);

type RowOfAttribute = Pick<AttributeValueRow, "attribute_id">;

export const rowsOf = <Row extends RowOfAttribute>(rule: CategoryAttributeRule, rows: readonly Row[]): Row[] =>
  rows.filter((row) => isSameId(row.attribute_id, rule.attribute_id));

/** A style's main sale attribute as a list, as the other rows are kept. */
export const saleRows = ({ sale_attribute }: ManualSkc): AttributeValueRow[] =>
  Object.keys(sale_attribute).length ? [sale_attribute as AttributeValueRow] : [];

export const compositionTotal = (rows: readonly AttributeValueRow[]): number =>
  rows.reduce((sum, row) => sum + (readNumber(row.attribute_extra_value ?? "") ?? 0), 0);

/** Also an optional composition must not be sent with a share that is no number. */
export const hasBadShare = (rule: CategoryAttributeRule, rows: readonly AttributeValueRow[]): boolean =>
  isComposition(rule) && rowsOf(rule, rows).some((row) => numberProblem(row.attribute_extra_value, SHARE));

export function attrFilled(rule: CategoryAttributeRule, rows: readonly AttributeValueRow[]): boolean {
  const own = rowsOf(rule, rows);
  if (!own.length) return false;
  if (!takesExtra(rule)) return own.every((row) => filled(row.attribute_value_id) || filled(row.attribute_extra_value));
  return (
    own.every((row) => filled(row.attribute_value_id) && filled(row.attribute_extra_value)) &&
    !hasBadShare(rule, own) &&
    (!isComposition(rule) || Math.abs(compositionTotal(own) - 100) <= 1e-6)
  );
}

const valueCaption = (value: CategoryAttributeValue): string =>
  value.attribute_value || value.attribute_value_en || String(value.attribute_value_id);

export const valueOptions = (rule: CategoryAttributeRule) =>
  (rule.attribute_value_info_list ?? []).map((value) => ({
    value: String(value.attribute_value_id),
    label: valueCaption(value),
    disabled: Number(value.is_show) === 0 || Number(value.is_black) === 1,
  }));

/** The list with `own` in place of the attribute's rows. */
export const withRows = <Row extends RowOfAttribute>(rule: CategoryAttributeRule, rows: readonly Row[], own: readonly Row[]): Row[] => [
  ...rows.filter((row) => !isSameId(row.attribute_id, rule.attribute_id)),
  ...own,
];

/** The rows after a choice; a value that stays chosen keeps its extra value. */
export function chooseValues(rule: CategoryAttributeRule, rows: readonly AttributeValueRow[], chosen: readonly string[]) {
  const { attribute_id, attribute_value_info_list: values } = rule;
  const before = rowsOf(rule, rows);
  const own = chosen.map((id): AttributeValueRow => {
    const listed = values?.find((value) => isSameId(value.attribute_value_id, id));
    return {
      ...before.find((row) => isSameId(row.attribute_value_id, id)),
      attribute_id,
      attribute_value_id: listed?.attribute_value_id ?? id,
    };
  });
  return withRows(rule, rows, own);
}

export const writeText = (rule: CategoryAttributeRule, rows: readonly AttributeValueRow[], text: string) =>
  withRows(rule, rows, text ? [{ attribute_id: rule.attribute_id, attribute_extra_value: text }] : []);

export const writeExtra = (rows: readonly AttributeValueRow[], changed: AttributeValueRow, text: string) =>
  rows.map((row) => (row === changed ? { ...row, attribute_extra_value: text } : row));
