// The rows of the pack's SKU editor: what is edited, and how it is gathered for display.
import type { MaterialPack, PackVariant, PackVariantUpdate } from "../../../contracts/core/packs";
import type { ProductOptionValue } from "../../../contracts/core/products";
import { variantLabeler } from "../../publishing/variant-labels";
import { isRecord } from "../../../contracts/checks/contract-values";
import { skuProblem, skuValues } from "../../shared/fields/sku-values";
import { buildImageScopes, buildPackSkcGroups, type PackSkcGroup } from "../skc-groups";

export const EDITED_STATUS = "资料包手动";

export interface SkuEditorRow extends Omit<PackVariantUpdate, "main_option_value"> {
  /** The SKC that the SKU is renamed and removed with. */
  main_key: string;
  main_label: string;
  option_signature: string;
  sku_spec: string;
  /** The code is still to be assigned online. */
  supplier_code_pending: boolean;
}

export interface SkuDisplayRow {
  /** A SKU can stand under two SKCs. */
  key: string;
  row: SkuEditorRow;
  /** Label of the SKC that the row is shown under. */
  label: string;
  /** Rows that the SKC's cells cover; 0 for all but the first. */
  span: number;
  group?: PackSkcGroup;
}

type Option = Partial<ProductOptionValue>;

const isOption = (value: unknown): value is Option => isRecord(value);
const shownText = (option: Option) => String(option.display_value ?? option.value ?? "").trim();

function mainOption(variant: PackVariant): Option {
  if (isOption(variant.main_option) && Object.keys(variant.main_option).length) return variant.main_option;
  const collected = variant.attributes?.source_main_option;
  return isOption(collected) ? collected : (variant.option_values?.[0] ?? {});
}

function mainOptionKey(variant: PackVariant, label: string): string {
  const option = mainOption(variant);
  const group = String(option.source_group_id ?? option.group ?? "");
  const value = String(option.source_value_id ?? option.value ?? "");
  return group || value ? `${group}:${value}` : label || variant.id;
}

export function skuSpecText(variant: PackVariant): string {
  const collected = variant.attributes?.source_secondary_options;
  const options = Array.isArray(variant.secondary_options)
    ? variant.secondary_options
    : Array.isArray(collected)
      ? collected.filter(isOption)
      : (variant.option_values ?? []).slice(1);
  return options.map(shownText).filter(Boolean).join("-");
}

export function isSupplierCodePending(variant: PackVariant): boolean {
  const defaults = variant.attributes?.pack_snapshot_auto_defaults;
  return typeof defaults === "object" && defaults !== null && "supplier_code_status" in defaults && defaults.supplier_code_status === "pending";
}

/**
 * A SKU belongs to the last SKC whose pictures are linked to it. Only a SKU that none is linked to falls to the last
 * one that merely lists it: it would otherwise be saved under a colour that is not its own.
 */
export function openSkuRows(pack: MaterialPack): { rows: SkuEditorRow[]; groups: PackSkcGroup[] } {
  const scopes = buildImageScopes(pack.images);
  const groups = buildPackSkcGroups(scopes, pack.variants);
  const labelOf = variantLabeler(pack.variants);
  const rows = pack.variants.map((variant): SkuEditorRow => {
    const label = labelOf(variant);
    const owner =
      scopes.findLast((scope) => scope.variantIds.includes(variant.id)) ??
      groups.findLast((group) => group.variants.includes(variant));
    return {
      id: variant.id,
      main_key: owner?.key ?? mainOptionKey(variant, label),
      main_label: owner?.label ?? (shownText(mainOption(variant)) || label || "-"),
      option_signature: label,
      sku_spec: skuSpecText(variant) || "单规格",
      ...skuValues(variant),
      supplier_code_pending: isSupplierCodePending(variant),
    };
  });
  return { rows, groups };
}

export function buildSkuEditorRows(rows: readonly SkuEditorRow[], groups: readonly PackSkcGroup[]): SkuDisplayRow[] {
  const byId = new Map(rows.map((row) => [row.id, row]));
  const placed = new Set<string>();
  const grouped = groups.flatMap((group) => {
    const own = group.variants.flatMap((variant) => byId.get(variant.id) ?? []);
    return own.map((row, index): SkuDisplayRow => {
      placed.add(row.id);
      const label = own[0]?.main_label ?? group.label;
      return { key: `${group.key}|${row.id}`, row, group, label, span: index === 0 ? own.length : 0 };
    });
  });
  const alone = rows.filter((row) => !placed.has(row.id));
  return [...grouped, ...alone.map((row) => ({ key: row.id, row: { ...row, sku_spec: "单规格" }, label: row.main_label, span: 1 }))];
}

const nameOf = (row: SkuEditorRow | undefined) => row?.main_label.trim().toLowerCase();

/** Why the rows can't be saved, as a sentence that names the place. What stands as it was opened never refuses the save. */
export function skuRowsProblem(rows: readonly SkuEditorRow[], opened: ReadonlyMap<string, SkuEditorRow>): string | undefined {
  for (const row of rows) {
    const name = nameOf(row);
    if (name === nameOf(opened.get(row.id))) continue;
    if (!name) return "请填写主规格名称";
    // They would be published as one colour with every size twice.
    const isTaken = rows.some((other) => other.main_key !== row.main_key && nameOf(other) === name);
    if (isTaken) return `两个主规格不能使用同一个名称「${row.main_label.trim()}」`;
  }
  const problemOf = (row: SkuEditorRow) => skuProblem(row, opened.get(row.id));
  const wrong = rows.find(problemOf);
  return wrong && `${wrong.main_label} · ${wrong.sku_spec}：${problemOf(wrong)}`;
}

export const variantUpdate = (row: SkuEditorRow): PackVariantUpdate => ({
  id: row.id,
  main_option_value: row.main_label,
  ...skuValues(row),
  status: row.status || EDITED_STATUS,
});
