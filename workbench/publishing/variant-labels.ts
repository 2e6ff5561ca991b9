// How a product's variants are named, pictured and counted wherever they are listed.
import type { ProductOptionValue, ProductVariant } from "../../contracts/core/products";

const ONE_SIZE_TOKENS = new Set([
  "onesize", "onesz", "os", "osfm", "freesize", "onefitsall", "onesizefitsall", "均码", "均碼",
]);

const normalized = (value: string) => value.toLowerCase().replace(/[\s_\-/()]/g, "");
const isOneSize = (value: string) => ONE_SIZE_TOKENS.has(normalized(value));
const trimmed = (value: unknown) => (typeof value === "string" ? value.trim() : "");
const groupKey = (option: ProductOptionValue) => option.source_group_id || trimmed(option.group).toLowerCase();

/** Options that tell nothing: beside another option, every variant is "One Size". */
function oneSizeGroups(variants: readonly ProductVariant[]): Set<string> {
  const groups = new Map<string, Set<string>>();
  for (const option of variants.flatMap((variant) => variant.option_values ?? [])) {
    const key = groupKey(option);
    const value = normalized(trimmed(option.value));
    if (key && value) groups.set(key, (groups.get(key) ?? new Set()).add(value));
  }
  if (groups.size < 2) return new Set();
  return new Set([...groups].flatMap(([key, values]) => (values.size === 1 && [...values].every(isOneSize) ? [key] : [])));
}

/** Values that differ only in letter case become one, at the first's place and in the last's spelling. */
function cleanValues(values: readonly string[]): string[] {
  const distinct = [...new Map(values.flatMap((value) => (trimmed(value) ? [[trimmed(value).toLowerCase(), trimmed(value)] as const] : []))).values()];
  const telling = distinct.filter((value) => !isOneSize(value));
  return distinct.length > 1 && telling.length ? telling : distinct;
}

/**
 * Labels every variant of one product; the product's one-size options are looked up once.
 * `variantLabel` serves where a single label is needed.
 */
export function variantLabeler(allVariants: readonly ProductVariant[]): (variant: ProductVariant) => string {
  const untold = oneSizeGroups(allVariants);
  return (variant) => {
    const options = (variant.option_values ?? [])
      .toSorted((left, right) => (left.sort_order ?? 0) - (right.sort_order ?? 0))
      .filter((option) => !untold.has(groupKey(option)))
      .map((option) => trimmed(option.value));
    const told = [...new Set(options.filter(Boolean))].join("-");
    if (told) return told;
    const signature = (variant.option_signature ?? "").split("|").map((pair) => pair.split("=")[pair.includes("=") ? 1 : 0] ?? "");
    return cleanValues(signature).join("-") || cleanValues([variant.color, variant.size]).join("-") || "-";
  };
}

export const variantLabel = (variant: ProductVariant, allVariants: readonly ProductVariant[]): string =>
  variantLabeler(allVariants)(variant);

/** Substitute pictures included. */
export function variantAssetIds(variant: ProductVariant): string[] {
  return [...new Set([variant.image_asset_id, ...(variant.images ?? []).map((image) => image.asset_id)])].filter(Boolean);
}

function stockOf(variant: ProductVariant): number | string {
  if (typeof variant.stock_quantity === "number" && Number.isFinite(variant.stock_quantity)) return variant.stock_quantity;
  const text = trimmed(variant.stock_text);
  return text && Number.isFinite(Number(text)) ? Number(text) : text;
}

/** "5 ~ 12" for numbers, "5 / 现货" as soon as a word is among them, "-" when nothing is known. */
export function variantStockSummary(variants: readonly ProductVariant[]): string {
  const stocks = [...new Set(variants.map(stockOf))].filter((stock) => stock !== "");
  const numbers = stocks.filter((stock) => typeof stock === "number");
  if (stocks.length > 1 && numbers.length === stocks.length) return `${Math.min(...numbers)} ~ ${Math.max(...numbers)}`;
  return stocks.join(" / ") || "-";
}
