/*
 * Writes a whole sample product into the records: pictures, variants, import source and last the
 * product itself. Each colour's pictures are stored before its variants, which refer to them by
 * asset id, and the running picture count ends up in the product. Ids, codes, prices and stock are
 * computed from the plan without chance, so the same plan gives the same values again.
 */
import type { ImportSource, Product, ProductOptionValue, ProductVariant, ProductWorkflowStatus } from "../../../contracts/core/products";
import { sourcePictureAddress } from "../../shared/source-pictures";
import { COLOURS } from "../../shared/pictures/colours";
import { pictureName, thumbnailName } from "../../shared/pictures/named-picture";
import { type PictureOrder, VIEWS } from "../../shared/pictures/picture";
import { newProduct, type CoreRecords, type StoredAsset } from "../records";
import { sampleMeasurements } from "./measurements";
import { DESCRIPTIONS, type SampleProduct, SIZES } from "../../shared/product-table";

export interface ProductPlan {
  /**
   * Feeds the id, source id, code, stock and measurements. It must be unique within a market,
   * because the product's id consists of just these two.
   */
  number: number;
  sample: SampleProduct;
  market: string;
  currency: string;
  /** Dollars to the market's currency. */
  rate: number;
  platform: string;
  status: ProductWorkflowStatus;
  tags: string[];
  at: string;
  /** The source page offered nothing to choose from. */
  withoutSkus?: boolean;
}

/** A product's code tells its source, as the collector gives it. */
const SOURCE_CODES: Readonly<Record<string, string>> = { SHEIN: "SH", TEMU: "TM", 1688: "AL", LOCAL: "LOCAL" };

/** Platforms that are collected from in one market only. */
const SOURCE_MARKETS: Readonly<Record<string, string>> = { 1688: "CN", AMAZON: "US", TIKTOK_SHOP: "US" };

/** Stores a sample product as a collection from its source page would have left it. */
export function storeSampleProduct(records: CoreRecords, plan: ProductPlan): Product {
  const { sample, number, market, currency, platform, at } = plan;
  // Market US with number 7 gives `product-us-007`; numbers above 999 simply grow longer.
  const id = `product-${market.toLowerCase()}-${String(number).padStart(3, "0")}`;
  // Number 7 gives 4100000 + 55433 = 4155433.
  const sourceId = `${platform === "AMAZON" ? "B00" : ""}${4_100_000 + number * 7919}`;
  // SHEIN, US and number 7 give `SHUS1007`; a platform without a code of its own starts with
  // `SKU`.
  const sku = `${SOURCE_CODES[platform] ?? "SKU"}${market}${String(1000 + number)}`;
  const price = (sample.price * plan.rate).toFixed(2);
  // A shape without sizes still gets one, so that its colours have a variant each.
  const sizes = SIZES[sample.shape].length ? SIZES[sample.shape] : ["均码"];
  // Runs on across the colours and is never reset, since asset ids are built from it and would
  // otherwise repeat.
  let imageNumber = 0;

  for (const [colourIndex, colour] of sample.colours.entries()) {
    const colourAssets = VIEWS.map((view) => {
      imageNumber += 1;
      const order = { shape: sample.shape, pattern: sample.pattern, colour, view };
      return storePicture(records, id, `${platform}-${sourceId}-${imageNumber}.jpg`, `${id}-a${imageNumber}`, order);
    });
    // Without SKUs only the variants are left out; the pictures above are stored all the same.
    for (const [sizeIndex, size] of (plan.withoutSkus ? [] : sizes).entries()) {
      const main = option("颜色", COLOURS[colour].name, `colour-${colour}`, 0, "main");
      const secondary = option("尺码", size, `size-${sizeIndex + 1}`, 1, "secondary");
      // Always 0 to 239. Number 7, second colour, third size: 259 + 53 + 58 = 370, and 370 % 240 =
      // 130. A remainder of 0 makes the variant sold out.
      const stock = (number * 37 + colourIndex * 53 + sizeIndex * 29) % 240;
      // The signature, `color`, `size` and the option fields all repeat the same two choices, so a
      // change to one of them has to reach the others.
      const variant: ProductVariant = {
        id: `${id}-v${colourIndex + 1}-${sizeIndex + 1}`,
        product_id: id,
        sku_code: `${sku}-${colour.slice(0, 3).toUpperCase()}-${sizeIndex + 1}`,
        price,
        price_currency: currency,
        stock_quantity: stock,
        stock_text: String(stock),
        status: stock === 0 ? "sold_out" : "采集",
        option_values: [main, secondary],
        option_signature: `颜色=${main.value}|尺码=${size}`,
        main_option: main,
        secondary_options: [secondary],
        attributes: { measurements: sampleMeasurements(sample.shape, number, colourIndex, sizeIndex) },
        color: main.value,
        size,
        image_asset_id: colourAssets[0]?.id ?? "",
        images: colourAssets.map((asset, index) => ({ id: `${id}-v${colourIndex + 1}-${sizeIndex + 1}-i${index}`, asset_id: asset.id })),
      };
      records.variants.put(variant);
    }
  }

  const sourceUrl = `https://source.example/${platform.toLowerCase()}/${sourceId}.html`;
  // Only 采集失败 counts as a failed import; any other workflow status is recorded as complete. The
  // source market can differ from the target market: 1688 is CN whatever the plan says.
  const source: ImportSource = {
    id: `${id}-source`,
    source_platform: platform,
    source_market: SOURCE_MARKETS[platform] ?? market,
    import_status: plan.status === "采集失败" ? "失败" : "完成",
    source_url: sourceUrl,
    source_product_id: sourceId,
    normalized_url: sourceUrl,
    imported_at: at,
  };
  records.importSources.put({ ...source, product_id: id });

  return records.products.put(newProduct({
    id,
    title: sample.title,
    sku,
    price,
    price_currency: currency,
    description: DESCRIPTIONS[sample.shape],
    image_count: imageNumber,
    workflow_status: plan.status,
    updated_at: at,
    tags: plan.tags,
    target_market: market,
    import_source_platform: platform,
  }));
}

/**
 * The group ids 27 and 87 are those of the colour and size attributes in the category rules.
 */
function option(group: string, value: string, valueId: string, order: number, role: "main" | "secondary"): ProductOptionValue {
  return {
    group,
    value,
    display_value: value,
    source_group_id: role === "main" ? "27" : "87",
    source_value_id: valueId,
    sort_order: order,
    sale_role: role,
  };
}

/**
 * Both paths are built from the picture order alone, so products that share shape, pattern, colour
 * and view point to the same files; only the id and name are their own.
 */
function storePicture(records: CoreRecords, productId: string, name: string, id: string, order: PictureOrder): StoredAsset {
  return records.assets.put({
    id,
    product_id: productId,
    original_name: name,
    content_type: "image/svg+xml",
    usage: "collected",
    thumbnail_path: `products/samples/${thumbnailName(order)}`,
    file_path: `products/samples/${pictureName(order)}`,
    source_url: sourcePictureAddress(order),
  });
}
