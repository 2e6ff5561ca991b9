import type { ProductVariant, VariantUpdate } from "../../../contracts/core/products";
import { variantLabeler } from "../../publishing/variant-labels";
import { skuValues } from "../../shared/fields/sku-values";
import { groupVariantsBySkc, secondaryOptionLabel } from "../product-options";

/** One SKU as the batch editor shows it. */
export interface SkuDraftRow extends VariantUpdate {
  option_signature: string;
  product_id: string;
  main_key: string;
  main_label: string;
  /** Empty when the SKC has no picture. */
  main_image_asset_id: string;
  sku_spec: string;
}

/** The SKUs in the order of their SKCs. */
export function skuDraftRows(variants: readonly ProductVariant[]): SkuDraftRow[] {
  const labelOf = variantLabeler(variants);
  return groupVariantsBySkc(variants).flatMap((group) =>
    group.variants.map((variant) => ({
      id: variant.id,
      option_signature: labelOf(variant),
      ...skuValues(variant),
      product_id: variant.product_id,
      main_key: group.key,
      main_label: group.label,
      main_image_asset_id: group.assetIds[0] ?? "",
      sku_spec: secondaryOptionLabel(variant) || "单规格",
    })),
  );
}

/** How many of the shown rows the SKC's cells cover: all of its rows at the first one, none at the others. */
export function mainRowSpans(rows: readonly SkuDraftRow[]): ReadonlyMap<string, number> {
  const spans = new Map<string, number>();
  let first = rows[0];
  for (const row of rows) {
    if (first && row.main_key === first.main_key && row !== first) {
      spans.set(row.id, 0);
      spans.set(first.id, (spans.get(first.id) ?? 1) + 1);
    } else {
      first = row;
      spans.set(row.id, 1);
    }
  }
  return spans;
}

export const variantUpdate = (row: SkuDraftRow): VariantUpdate => ({
  id: row.id,
  ...skuValues(row),
  status: row.status || "手动",
});
