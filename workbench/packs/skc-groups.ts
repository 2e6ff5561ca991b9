// A pack seen by SKC: its image scopes, and the SKUs behind each of them.
import type { PackImage, PackVariant } from "../../contracts/core/packs";
import { variantAssetIds, variantStockSummary } from "../publishing/variant-labels";
import { DEFAULT_SCOPE, hasImageContent, imageVersionKey, scopeKeyOf } from "./slots";

interface MainImage {
  hasMainImageSlot: boolean;
  /** Present once the main slot has a picture. */
  mainImageId?: string;
  mainImageVersion?: string;
  mainImageAssetId?: string | null;
}

export interface ImageScope extends MainImage {
  key: string;
  label: string;
  /** SKUs that the scope's slots are linked to. */
  variantIds: string[];
}

export interface PackSkcGroup extends MainImage {
  key: string;
  label: string;
  variants: PackVariant[];
  assetIds: string[];
  skuCount: number;
  priceSummary: string;
  stockSummary: string;
}

const DEFAULT_LABEL = "默认 SKC";

export function buildImageScopes(images: readonly PackImage[]): ImageScope[] {
  const scopes = new Map<string, ImageScope>();
  for (const image of images) {
    const key = scopeKeyOf(image);
    const scope = scopes.get(key) ?? { key, label: image.scope_label || DEFAULT_LABEL, variantIds: [], hasMainImageSlot: false };
    scopes.set(key, scope);
    if (image.slot_key === "main") {
      scope.hasMainImageSlot = true;
      scope.mainImageAssetId = image.asset_id;
      if (hasImageContent(image)) {
        scope.mainImageId = image.id;
        scope.mainImageVersion = imageVersionKey(image);
      }
    }
    const linked = image.source_variant_snapshot_ids.filter(Boolean);
    scope.variantIds = [...new Set([...scope.variantIds, ...linked])];
  }
  return [...scopes.values()];
}

/** A scope that links no SKU stands for all of them. */
export function buildPackSkcGroups(scopes: readonly ImageScope[], variants: readonly PackVariant[]): PackSkcGroup[] {
  if (!scopes.length) {
    return variants.length ? [{ key: DEFAULT_SCOPE, label: DEFAULT_LABEL, hasMainImageSlot: false, ...summaryOf(variants) }] : [];
  }
  const byId = new Map(variants.map((variant) => [variant.id, variant]));
  return scopes.map(({ variantIds, ...scope }) => {
    const linked = variantIds.flatMap((id) => byId.get(id) ?? []);
    return { ...scope, ...summaryOf(linked.length ? linked : variants) };
  });
}

function summaryOf(variants: readonly PackVariant[]) {
  return {
    variants: [...variants],
    assetIds: [...new Set(variants.flatMap(variantAssetIds))],
    skuCount: variants.length,
    priceSummary: priceSummary(variants),
    stockSummary: variantStockSummary(variants),
  };
}

/** First and last price in the pack's order; the product library words its own differently. */
function priceSummary(variants: readonly PackVariant[]): string {
  const prices = variants.map((variant) => [variant.price_currency, variant.price].filter(Boolean).join(" "));
  const distinct = [...new Set(prices.filter(Boolean))];
  return distinct.length > 1 ? `${distinct[0]} ~ ${distinct.at(-1)}` : (distinct[0] ?? "");
}
