import type { ProductVariant, VariantUpdate } from "../../../contracts/core/products";
import { variantLabeler } from "../../publishing/variant-labels";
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
      sku_code: variant.sku_code,
      price: variant.price,
      price_currency: variant.price_currency,
      stock_quantity: variant.stock_quantity,
      stock_text: variant.stock_text,
      status: variant.status,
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
  sku_code: row.sku_code,
  price: row.price,
  price_currency: row.price_currency,
  stock_quantity: row.stock_quantity ?? null,
  stock_text: row.stock_text,
  status: row.status || "手动",
});
