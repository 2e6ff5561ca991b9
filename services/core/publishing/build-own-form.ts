/*
 * Builds the form of a product that the seller wrote, in the shape that collected products have,
 * so the same payload and checks serve both. Prices, stock and measures are taken as typed,
 * without exchange rates or a multiplier. Each SKC gets its pictures and SKUs, and the product's
 * one warehouse is put on each SKU. The assigned code is kept as source_sku, and applyCode
 * receives it with the form as the last step.
 */
import type { ManualPictureRole, ManualSkc, ManualSku } from "../../../contracts/core/manual-products";
import type { DraftForm, DraftFormSkc, DraftFormSku } from "../../../contracts/core/publication";
import type { StoreCredential } from "../../../contracts/core/stores";
import type { Core } from "../core";
import { recordsOf } from "../records";
import { type FormImage, MAIN_IMAGE } from "./build-form";
import type { OwnProduct } from "./own-products";
import { sizeTable } from "./size-table";
import { applyCode } from "./steps";

/** The platform's number for the use of a picture; the first one of the gallery leads. */
const IMAGE_TYPES: Record<ManualPictureRole, number> = { gallery: 2, detail: 2, square: 5, swatch: 6 };

/** The form of a product that the seller wrote, not one that was collected. */
export function buildOwnForm(core: Core, { product_id, data, assigned_code: code }: OwnProduct, store: StoreCredential): DraftForm {
  const form: DraftForm = {
    title: data.title,
    description: data.description,
    language: data.language,
    brand_code: data.brand_code,
    category_id: data.category_id,
    product_type_id: data.product_type_id,
    product_id,
    site_list: [{ main_site: "shein", sub_site_list: [`shein-${store.market_code.toLowerCase()}`] }],
    product_attribute_list: data.attributes,
    size_attribute_list: sizeTable(data.skcs.flatMap(measuredSizes), data.skcs.length),
    skc_list: data.skcs.map((skc) => formSkc(core, skc, data.warehouse_id)),
    source_platform: "MANUAL",
    source_url: "",
    source_sku: code,
    _manual_product: true,
  };
  return applyCode(form, code);
}

/** As the seller typed them. */
const measuredSizes = ({ name: color, skus }: ManualSkc) =>
  skus.flatMap((sku) => sku.measurements.filter(({ value }) => value).map(({ attribute_id, name, value }) => (
    { attribute_id, attribute_name: name, attribute_extra_value: value, size: sku.name, color })));

/**
 * The seller's colour name and the platform's attribute travel side by side: skcPayload makes a
 * default attribute from the name and lays sale_attribute over it.
 */
function formSkc(core: Core, skc: ManualSkc, warehouse_code: string): DraftFormSkc {
  const { name, sale_attribute, skus } = skc;
  return {
    source_main_option: { group: "颜色", value: name }, sale_attribute, image_info: ownImagesOf(core, skc),
    sku_list: skus.map((sku) => ({ ...formSku(name, sku), warehouse_code })),
  };
}

/**
 * Gives one entry per picture, in the seller's order. A picture whose asset has no record stays in
 * the list with empty title, path and link.
 */
export function ownImagesOf(core: Core, { name, pictures }: ManualSkc): FormImage[] {
  // Compared by identity below, so only the first gallery picture leads: gallery, gallery, square
  // become 1, 2, 5. Without a gallery picture none is the main one, and validateForm reports it.
  const first = pictures.find((picture) => picture.role === "gallery");
  return pictures.map((picture) => {
    const asset = recordsOf(core.store).assets.get(picture.asset_id);
    return {
      title: asset?.original_name ?? "", scope_label: name, image_type: picture === first ? MAIN_IMAGE : IMAGE_TYPES[picture.role],
      local_path: asset?.file_path ?? "", original_url: asset?.source_url ?? "", shein_image_url: "", upload_status: "", upload_error: "",
    };
  });
}

/**
 * The colour must come first in source_options, as optionText skips the first entry. _manual_cost
 * is added only when a cost was typed; sourcePriceOf then prefers it, and without it reads an
 * empty price and currency.
 */
function formSku(colour: string, { id, name, price, stock, cost, cost_currency, weight, length, width, height, attributes }: ManualSku): DraftFormSku {
  return {
    source_variant_id: id,
    source_options: [{ group: "颜色", value: colour }, { group: "尺码", value: name }],
    price, stock: stock ?? 0, weight, length, width, height,
    // A product without sizes has one specification all the same.
    sale_attribute_list: attributes.length ? attributes : [{ attribute_id: 87, attribute_value: name || "均码" }],
    ...(cost && { _manual_cost: { price: cost, currency: cost_currency } }),
  };
}
