// How the page reads a variant's options, and how it gathers variants into SKCs.
import type { ProductOptionValue, ProductVariant } from "../../contracts/core/products";
import { variantAssetIds, variantLabeler, variantStockSummary } from "../publishing/variant-labels";
import { isRecord } from "../../contracts/checks/contract-values";
import { priceRangeSummary } from "./product-records";

/**
 * Partial, because collected options come from loosely typed attributes and may lack any field.
 */
type Option = Partial<ProductOptionValue>;

/** The variants of one main option value, usually a colour. */
export interface SkcGroup {
  /**
   * Either "group:value" from the option or, without one, the label plus the variant's index.
   */
  key: string;
  /**
   * Taken from the group's first variant; later captions are ignored.
   */
  label: string;
  variants: ProductVariant[];
  /** Distinct, in first-seen order. */
  assetIds: string[];
  secondarySummary: string;
  priceSummary: string;
  stockSummary: string;
}

/**
 * Checks only that the value is a record. Its fields stay unchecked, which is why they are read
 * through `text`.
 */
const isOption = (value: unknown): value is Option => isRecord(value);

const text = (value: unknown) => String(value ?? "").trim();

/** An empty value counts as given: only an absent one is replaced by the display text. */
export const optionText = (option: Option): string => text(option.value ?? option.display_value);

/**
 * Source ids come before captions, so "红色" and "Rouge" with group id "c" and value id "7" both
 * give "c:7". The result is empty only if both halves are, and the caller must then make its own
 * key.
 */
export function optionKey(option: Option): string {
  const group = text(option.source_group_id ?? option.group).toLowerCase();
  const value = text(option.source_value_id ?? option.value).toLowerCase();
  return group || value ? `${group}:${value}` : "";
}

/**
 * Tries the variant's own option, then the collected one, then the first listed. With none of them
 * it returns an empty object, so callers need no null check.
 */
export function mainOptionOf(variant: ProductVariant): Option {
  if (variant.main_option && optionText(variant.main_option)) return variant.main_option;
  const collected = variant.attributes?.source_main_option;
  return isOption(collected) ? collected : (variant.option_values?.[0] ?? {});
}

/**
 * An empty array is a valid answer and stops the search. The last resort skips the first listed
 * option, since that one stands for the main option.
 */
export function secondaryOptionsOf(variant: ProductVariant): Option[] {
  if (Array.isArray(variant.secondary_options)) return variant.secondary_options;
  const collected = variant.attributes?.source_secondary_options;
  return Array.isArray(collected) ? collected.filter(isOption) : (variant.option_values ?? []).slice(1);
}

export const secondaryOptionLabel = (variant: ProductVariant): string =>
  secondaryOptionsOf(variant).map(optionText).filter(Boolean).join("-");

/** Substitute pictures are shown with a variant but are not its own. */
export function variantOwnImageIds(variant: ProductVariant): string[] {
  // An image without an id counts as the variant's own.
  const own = (variant.images ?? []).filter((image) => !image.id?.startsWith("fallback-"));
  return [...new Set([variant.image_asset_id, ...own.map((image) => image.asset_id)])].filter(Boolean);
}

function secondarySummary(variants: readonly ProductVariant[]): string {
  const labels = [...new Set(variants.map(secondaryOptionLabel).filter(Boolean))];
  if (!labels.length) return "单规格";
  const shown = labels.slice(0, 4).join(" / ");
  // Exactly four labels get no suffix; six give "S / M / L / XL +2".
  return labels.length > 4 ? `${shown} +${labels.length - 4}` : shown;
}

export function groupVariantsBySkc(variants: readonly ProductVariant[]): SkcGroup[] {
  const labelOf = variantLabeler(variants);
  const groups = new Map<string, { label: string; variants: ProductVariant[] }>();
  // The map keeps insertion order, so groups appear in the order of their first variants.
  variants.forEach((variant, index) => {
    const option = mainOptionOf(variant);
    const label = optionText(option) || labelOf(variant);
    // The index keeps variants without a usable option in groups of their own.
    const key = optionKey(option) || `${label}-${index}`;
    const group = groups.get(key);
    if (group) group.variants.push(variant);
    else groups.set(key, { label, variants: [variant] });
  });
  return [...groups].map(([key, group]) => ({
    key,
    ...group,
    assetIds: [...new Set(group.variants.flatMap(variantAssetIds))],
    secondarySummary: secondarySummary(group.variants),
    priceSummary: priceRangeSummary(group.variants),
    stockSummary: variantStockSummary(group.variants),
  }));
}
