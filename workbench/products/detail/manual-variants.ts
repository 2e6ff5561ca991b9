// The variants that the seller's own options give.
import type { ManualVariant, ProductOptionValue } from "../../../contracts/core/products";

/**
 * Raw form input: each field may be missing, and texts may carry outer spaces. Names and values
 * are trimmed while the variants are built.
 */
export interface ManualVariantsForm {
  sku_prefix?: string;
  price?: string;
  price_currency?: string;
  default_stock_quantity?: number | null;
  main_option_name?: string;
  main_option_values?: string;
  secondary_option_name?: string;
  secondary_option_values?: string;
}

/** Spellings that differ only in letter case are one value: at the first's place, as the last is written. */
export function splitOptionValues(text = ""): string[] {
  // A blank is no separator, so "Navy Blue" stays one value; a run of separators counts as one,
  // and empty pieces are dropped.
  const values = text.split(/[\t\r\n,，、;；/]+/).map((value) => value.trim()).filter(Boolean);
  // Setting a key again in a Map keeps its position but replaces its value.
  return [...new Map(values.map((value) => [value.toLowerCase(), value])).values()];
}

/**
 * "Navy Blue" becomes "navy-blue". Text without Latin letters, digits or Chinese characters has
 * nothing left and becomes "spec", so the result is never empty.
 */
export const optionSlug = (text: string): string =>
  text.trim().toLowerCase().replace(/[^a-z0-9\u4e00-\u9fa5]+/g, "-").replace(/^-+|-+$/g, "") || "spec";

export const skuCodeSegment = (text: string): string =>
  text.trim().toUpperCase().replace(/[^A-Z0-9\u4E00-\u9FA5]+/g, "-").replace(/^-+|-+$/g, "") || "SKU";

/** Different values may shorten to the same text (XL and XL+, or any two Cyrillic words); the later ones get a number. */
function distinctTexts(texts: readonly string[]): string[] {
  // Holds the texts as they came, so a numbered text cannot take the form that a later value has
  // by itself.
  const taken = new Set(texts);
  const used = new Set<string>();
  return texts.map((text) => {
    let own = text;
    // The first holder of a text keeps it, as own still equals text then. For A, A, A-2 the second
    // A finds A used and A-2 taken and becomes A-3, while the last stays A-2.
    for (let number = 2; used.has(own) || (own !== text && taken.has(own)); number += 1) own = `${text}-${number}`;
    used.add(own);
    return own;
  });
}

interface OptionEntry {
  segment: string;
  option?: ProductOptionValue;
}

function optionEntries(name: string, values: readonly string[], role: "main" | "secondary"): OptionEntry[] {
  const groupId = `manual-${role}-${optionSlug(name)}`;
  // Made distinct apart from the slugs, as the two fall back to different words; both lists keep
  // the order of the values, so one index fits all three.
  const segments = distinctTexts(values.map(skuCodeSegment));
  const slugs = distinctTexts(values.map(optionSlug));
  return values.map((value, index) => ({
    segment: segments[index]!,
    ...(name && {
      option: {
        group: name,
        value,
        source_group_id: groupId,
        source_value_id: `${groupId}-${slugs[index]}`,
        sort_order: role === "main" ? 0 : 1,
        sale_role: role,
      },
    }),
  }));
}

export function buildManualVariants(form: ManualVariantsForm, productSku: string): { variants: ManualVariant[] } {
  // The main option has a default name, the secondary one has none: without a name its values
  // still multiply the variants but carry no option.
  const main = optionEntries(form.main_option_name?.trim() || "颜色", splitOptionValues(form.main_option_values), "main");
  if (!main.length) throw new Error("请至少填写一个主规格值");
  const secondary = optionEntries(form.secondary_option_name?.trim() ?? "", splitOptionValues(form.secondary_option_values), "secondary");
  const prefix = (form.sku_prefix?.trim() || productSku.trim() || "SKU").replace(/\s+/g, "-").toUpperCase();
  // A stock of 0 is kept and written "0"; a missing one is null with an empty text.
  const stock = form.default_stock_quantity ?? null;

  const variantOf = (entries: readonly OptionEntry[]): ManualVariant => ({
    sku_code: [prefix, ...entries.map(({ segment }) => segment)].join("-"),
    price: form.price?.trim() ?? "",
    price_currency: form.price_currency ?? "",
    stock_quantity: stock,
    stock_text: stock === null ? "" : String(stock),
    status: "手动",
    options: entries.flatMap(({ option }) => option ?? []),
  });
  // Two main and three secondary values give six variants; without secondary values there is one
  // for each main value.
  return {
    variants: main.flatMap((first) => (secondary.length ? secondary.map((second) => variantOf([first, second])) : [variantOf([first])])),
  };
}
