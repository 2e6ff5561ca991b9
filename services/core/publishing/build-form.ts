/*
 * Turns a collected pack into a publication form, and sums up a form for the records list.
 * buildForm checks the options, picks the variants that may go out, groups them by colour and
 * makes one SKC per group with its pictures and SKUs. Prices come from a function that pricing
 * prepares once per form. Pictures leave here with empty upload fields, and the payload takes only
 * those that have since got a shein_image_url. describeForm works from the form alone, so it
 * serves collected and own products alike.
 */
import { marketLanguage } from "../../../contracts/checks/market-language";
import { LEAST_SOURCE_STOCK, PRICE_MULTIPLIER, PUBLISHED_STOCK } from "../../../contracts/checks/publication-limits";
import { roundHalfUp } from "../../../contracts/checks/round-half-up";
import { isStopped } from "../../../contracts/checks/stopped-sku";
import type { DraftForm, DraftFormSkc, DraftFormSku, DraftSkuSummary, PublishDraft } from "../../../contracts/core/publication";
import type { PackImage, PackVariant } from "../../../contracts/core/packs";
import type { Product } from "../../../contracts/core/products";
import type { StoreCredential } from "../../../contracts/core/stores";
import { sampleOrigin } from "../../shared/source-pictures";
import { refuse } from "../api-error";
import type { Core } from "../core";
import { exchangeRatesOf } from "../settings/exchange-rates";
import { groupBy } from "../group-by";
import { createModelSettings } from "../settings/model-settings";
import { checkNumber } from "../number-rules";
import { isHeatSlot } from "../packs/heat-images";
import { publishedCopy } from "../packs/pack-copy";
import { recordsOf, type StoredPack, variantName } from "../records";
import { publishPolicies } from "./publish-policies";
import { measuredRows, shareSizes, sizeTable } from "./size-table";

export interface PublishOptions {
  /** Null or absent: the collected stock. */
  publish_inventory?: number | null | undefined;
  /**
   * Null or absent: the multiplier from the model settings.
   */
  publish_price_multiplier?: number | null | undefined;
  /** SKUs with less collected stock stay out; those without any always do. */
  minimum_source_stock?: number;
}

/** A picture on its way to SHEIN. */
export interface FormImage {
  title: string;
  scope_label: string;
  image_type: number;
  /** One from the heat library, which the seller takes off the listed product later. */
  is_heat?: boolean;
  /** The picture in the asset folder. */
  local_path: string;
  /** Where it was collected, if it was; SHEIN can fetch it there. */
  original_url: string;
  /**
   * Empty when the form is built; a picture enters the payload only once this is filled.
   */
  shein_image_url: string;
  upload_status: string;
  upload_error: string;
}

/**
 * Has to stay the lowest picture type, because the payload sorts by this number to put the main
 * picture first.
 */
export const MAIN_IMAGE = 1;
const DETAIL_IMAGE = 2;

/**
 * The defaults make null and absent the same for stock and multiplier, and both skip the check,
 * since a fallback stands in for them later.
 */
export function checkPublishOptions({ publish_inventory = null, publish_price_multiplier = null, minimum_source_stock }: PublishOptions): void {
  if (publish_inventory !== null) checkNumber(publish_inventory, PUBLISHED_STOCK, "发布库存");
  if (publish_price_multiplier !== null) checkNumber(publish_price_multiplier, PRICE_MULTIPLIER, "价格倍率");
  if (minimum_source_stock !== undefined) checkNumber(minimum_source_stock, LEAST_SOURCE_STOCK, "最低来源库存");
}

/** Whose words a publication speaks: a full-managed store sells in many markets, and the product was made for one of them. */
export const marketOf = (product: Product | undefined, store: StoreCredential): string =>
  store.supplier_business_mode === "FULL_MANAGED" ? product?.target_market || "US" : store.market_code;

/** What the seller has stopped or the source has sold out never goes out. */
export function publishableVariants({ variants }: StoredPack, { minimum_source_stock, publish_inventory }: PublishOptions): PackVariant[] {
  // Where the seller names the stock and asks for none at the source, one that isn't known may be any.
  const unknown = minimum_source_stock === undefined && typeof publish_inventory === "number" ? 1 : 0;
  // With a publish_inventory of 100 and no least stock, an unknown quantity counts as 1 and passes
  // 1 >= 1; with a least stock of 1 it counts as 0 and stays out. A known 0 fails in both cases,
  // as ?? replaces only null and undefined.
  return variants.filter((variant) => !isStopped(variant) && (variant.stock_quantity ?? unknown) >= (minimum_source_stock ?? 1));
}

/** A publication's form, from the pack and the settings as they stand. */
export function buildForm(core: Core, pack: StoredPack, store: StoreCredential, options: PublishOptions): DraftForm {
  // Comes before any record is read, since stock and multiplier go into the SKUs below without
  // another check.
  checkPublishOptions(options);
  const { products, importSources } = recordsOf(core.store);
  const product = products.get(pack.product_id);
  // Import sources are found by the product's id with "-source" behind it. Without one, the
  // platform is taken from the product and the link stays empty.
  const source = importSources.get(`${pack.product_id}-source`);
  // Decides the words only. The site list below goes by the store's own market_code, which can
  // differ from this for a full-managed store.
  const market = marketOf(product, store);
  // The copy's own language wins; the market's stands in when the copy names none.
  const { title, description, language = marketLanguage(market) } = publishedCopy(pack, market);
  // Made once, so that all SKUs of the form are priced with the same settings and rates.
  const priceOf = pricing(core, store, options);
  // The seller's stock replaces the collected one on each SKU, an explicit 0 included; a stock
  // that neither side knows becomes 0. The package measures are the same for each variant. A
  // variant without a size still gets a size attribute, 均码, because validateForm demands at least
  // one sale attribute per SKU.
  const skuOf = (variant: PackVariant): DraftFormSku => ({
    supplier_sku: "",
    source_variant_id: variant.id,
    source_options: variant.option_values.map(({ group, value }) => ({ group, value })),
    source_sku: variant.sku_code,
    source_price: variant.price,
    source_price_currency: variant.price_currency,
    price: priceOf(variant),
    stock: options.publish_inventory ?? variant.stock_quantity ?? 0,
    length: 30, width: 22, height: 6, weight: 320,
    sale_attribute_list: [{ attribute_id: 87, attribute_name: "尺码", attribute_value: variant.size || "均码" }],
  });

  const publishable = publishableVariants(pack, options);
  // Grouped after the filter, so a colour whose variants all stay out makes no SKC.
  const colours = groupBy(publishable, (variant) => variant.color);
  const measured = measuredRows(publishable);
  // The first_skc policy chooses how the size rows are made. The plain table has no audit, which
  // leaves _publish_size_substitutions undefined in that case.
  const sizes = publishPolicies(core).size.get().first_skc ? shareSizes(publishable, measured) : { rows: sizeTable(measured, colours.size) };
  // Pictures are looked up with the group's own variants, so one that belongs only to variants
  // that stay out isn't taken along.
  const skc_list = Array.from(colours, ([color, variants]): DraftFormSkc => ({
    supplier_code: "",
    source_main_option: { group: "颜色", value: color },
    image_info: imagesOf(core, pack, variants),
    sku_list: variants.map(skuOf),
  }));
  // The category starts empty and validateForm reports that, so a form can't be ready as it leaves
  // here; the category has to be filled in first.
  return {
    title,
    description,
    language,
    brand_code: "",
    category_id: "",
    product_type_id: "",
    product_id: pack.product_id,
    site_list: [{ main_site: "shein", sub_site_list: [`shein-${store.market_code.toLowerCase()}`] }],
    product_attribute_list: [],
    size_attribute_list: sizes.rows,
    _publish_size_substitutions: sizes.audit,
    skc_list,
    source_platform: source?.source_platform ?? product?.import_source_platform ?? "",
    source_url: source?.source_url ?? "",
    source_sku: product?.sku ?? "",
  };
}

/** A SKU's price at the store. An amount whose currency is not known is no price. */
function pricing(core: Core, { site_currency }: StoreCredential, options: PublishOptions): (variant: PackVariant) => string {
  const { exchange_rate_enabled, publish_price_multiplier } = createModelSettings(core).read();
  const rates = exchangeRatesOf(core.store).get();
  // Rates are measured against CNY, which is why it needs no entry. A missing, zero or unreadable
  // rate becomes 0 or NaN, both falsy, and so ends in the refusal, not in a price.
  const rateOf = (currency: string) =>
    currency === "CNY" ? 1 : Number(rates[currency]) || refuse(422, `汇率配置中没有 ${currency}，不能换算成 ${site_currency}，请先补充汇率`);
  const multiplier = options.publish_price_multiplier ?? publish_price_multiplier;
  return (variant) => {
    const { price, price_currency: from } = variant;
    // Asked only while conversion is on; with it off, the currency plays no part in the sum.
    if (exchange_rate_enabled && !from) refuse(422, `规格「${variantName(variant)}」的价格没有币种，不能换算成 ${site_currency}，请先补充`);
    // Goes from the source currency to CNY and on to the store's. At a USD rate of 7.2, a price of
    // CNY 36 with multiplier 2 gives 36 × 2 × 1 / 7.2 = 10.00 USD. Equal currencies skip the
    // rates, so a missing entry can't refuse them.
    const factor = !exchange_rate_enabled || from === site_currency ? 1 : rateOf(from) / rateOf(site_currency);
    // Rounds once, after all factors, so no rounding error gets multiplied. toFixed then pads 10
    // to 10.00; by itself it would go by the binary value and make 1.00 of 1.005.
    return roundHalfUp(Number(price) * multiplier * factor, 2).toFixed(2);
  };
}

/** Every picture that the pack shows for the colour; those from the heat library only while the seller wants them. */
export function imagesOf(core: Core, pack: StoredPack, variants: PackVariant[]): FormImage[] {
  const { assets } = recordsOf(core.store);
  const { heat_map_enabled } = createModelSettings(core).read();
  const ids = new Set(variants.map((variant) => variant.id));
  // Naming one of the colour's variants is enough, so the same picture can appear under several
  // colours.
  const slots = pack.images.filter((image) => (heat_map_enabled || !isHeatSlot(image)) && image.source_variant_snapshot_ids.some((id) => ids.has(id)));
  // A slot with neither a file nor an asset has no picture to send and is dropped.
  return slots.filter((slot) => slot.file_path || slot.asset_id).map((slot: PackImage) => {
    // A file on the slot wins over its asset, which then isn't looked up, and the origin comes
    // from sampleOrigin. An asset id without a record keeps its entry, with an empty local_path.
    const asset = slot.asset_id && !slot.file_path ? assets.get(slot.asset_id) : undefined;
    return {
      title: slot.title,
      scope_label: slot.scope_label,
      image_type: slot.slot_key === "main" ? MAIN_IMAGE : DETAIL_IMAGE,
      is_heat: isHeatSlot(slot),
      local_path: slot.file_path || asset?.file_path || "",
      original_url: asset?.source_url ?? sampleOrigin(slot.file_path),
      shein_image_url: "",
      upload_status: "",
      upload_error: "",
    };
  });
}

/**
 * Anything but an array reads as no pictures, so callers can loop without a check of their own.
 */
export const skcImages = (skc: DraftFormSkc): FormImage[] => (Array.isArray(skc.image_info) ? (skc.image_info as FormImage[]) : []);

/**
 * The part of a PublishDraft that can be worked out from its form and store.
 */
type Description = Pick<
  PublishDraft,
  | "sku_summaries" | "source_price_min" | "source_price_max" | "source_price_currency" | "publish_price_min" | "publish_price_max"
  | "publish_price_currency" | "publish_inventory_min" | "publish_inventory_max" | "original_supplier_code" | "publish_supplier_code"
>;

/** What the SKU was collected at, or what the seller says that his own costs him. */
export const sourcePriceOf = ({ _manual_cost: cost, source_price, source_price_currency }: DraftFormSku) =>
  cost ?? { price: String(source_price ?? ""), currency: String(source_price_currency ?? "") };

/** What the records list shows of a form. */
export function describeForm(form: DraftForm, store: StoreCredential): Description {
  // The colour comes from the SKC and the rest from optionText, so colour Red with options Red and
  // M is named "Red / M". Empty parts are filtered out, which avoids a dangling slash.
  const sku_summaries = (form.skc_list ?? []).flatMap((skc) => (skc.sku_list ?? []).map((sku, index): DraftSkuSummary => ({
    key: String(sku.source_variant_id ?? index),
    name: [skc.source_main_option?.value, optionText(sku)].filter(Boolean).join(" / "),
    source_platform: String(form.source_platform ?? ""),
    source_url: String(form.source_url ?? ""),
    original_supplier_code: String(sku.source_sku ?? ""),
    publish_supplier_code: sku.supplier_sku ?? "",
    source_price: Number(sourcePriceOf(sku).price),
    source_price_currency: sourcePriceOf(sku).currency,
    publish_price: Number(sku.price ?? 0),
    publish_price_currency: store.site_currency,
    publish_inventory: Number(sku.stock ?? 0),
    publish_site: store.market_code,
  })));
  // Amounts in different currencies can't be compared: with USD 5 and CNY 30 the source range is
  // null and its currency empty. The publish prices need no such test, as they all take the
  // store's currency.
  const currencies = new Set(sku_summaries.map((sku) => sku.source_price_currency));
  // Math.min of no values is Infinity, so an empty list answers null for both ends.
  const range = (values: number[]) => (values.length ? { min: Math.min(...values), max: Math.max(...values) } : { min: null, max: null });
  const source = range(currencies.size === 1 ? sku_summaries.map((sku) => Number(sku.source_price)) : []);
  const price = range(sku_summaries.map((sku) => Number(sku.publish_price)));
  const stock = range(sku_summaries.map((sku) => Number(sku.publish_inventory)));
  return {
    sku_summaries,
    source_price_min: source.min, source_price_max: source.max, source_price_currency: currencies.size === 1 ? [...currencies][0] ?? "" : "",
    publish_price_min: price.min, publish_price_max: price.max, publish_price_currency: store.site_currency,
    publish_inventory_min: stock.min, publish_inventory_max: stock.max,
    original_supplier_code: String(form.source_sku ?? ""),
    publish_supplier_code: String(form.supplier_code ?? ""),
  };
}

/**
 * The first option is skipped by its position, whatever its group, because callers put the colour
 * in front themselves. Red and M give "M"; Red alone gives an empty string, which they filter out.
 */
export function optionText({ source_options }: DraftFormSku): string {
  const options = Array.isArray(source_options) ? (source_options as { value?: string }[]) : [];
  return options.slice(1).map((option) => option.value ?? "").join(" / ");
}
