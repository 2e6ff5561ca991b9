/*
 * Holds the products listed in each store and runs the review that follows a change. A store's
 * list is generated from the shared product table on first use and then kept in the service state,
 * so later edits to a product persist. Starting a review puts it in progress, and repeated reads
 * move it on until it is approved and waiting supply prices take effect. The running number of a
 * sample decides its discounts, shelf state, review result and special cases, which keeps the data
 * repeatable.
 */
import type { ProductReview, StoreImageScope, StorePriceRow, StoreProductDetail, StoreProductSummary } from "../../../contracts/core/store-products";
import { COLOURS } from "../../shared/pictures/colours";
import { VIEWS } from "../../shared/pictures/picture";
import { sampleCode, SAMPLE_PRODUCTS } from "../../shared/product-table";
import { beijingText } from "../../shared/beijing-time";
import { sheinPictureAddress } from "../../shared/source-pictures";
import type { ServiceContext } from "../context";
import type { BoundStore } from "../stores";
import { currencyOf } from "./catalogue-operations";
import { LEAF_CATEGORIES } from "../../shared/category-table";

/** A product as SHEIN lists it in a store. */
export interface ListedProduct extends StoreProductDetail {
  created_at: string;
  updated_at: string;
  skcs: { skc_name: string; supplier_code: string; on_shelf: boolean; skus: { sku_code: string; supplier_sku: string }[] }[];
  inventory_total: number;
  /** How often a running review still answers "in progress". */
  review_steps: number;
  /** Supply prices that wait for the review. */
  pending_costs: { sku_code: string; price: number }[];
}

export interface ListedProducts {
  of(store: BoundStore): ListedProduct[];
  find(store: BoundStore, spuName: unknown): ListedProduct | undefined;
  add(store: BoundStore, product: ListedProduct): void;
  /** Every change goes through a review of its own. */
  startReview(product: ListedProduct): void;
  /** One more look at a running review; it ends after two. */
  readReview(product: ListedProduct): ProductReview | null;
}

const APPROVED = "审核通过";
const IN_REVIEW = "审核中";
const SAMPLES_PER_STORE = 24;
/**
 * Multipliers from the table price to the store's currency; a currency not listed here uses 1.
 */
const RATES: Record<string, number> = { MXN: 18, CAD: 1.4, CNY: 7.2 };

export function createListedProducts({ state, now }: ServiceContext): ListedProducts {
  const listings = state.section<Record<string, ListedProduct[]>>("products", () => ({}));

  function sampleProducts(store: BoundStore): ListedProduct[] {
    // Starts each store at its own place in the table: 7100003 % 7 is 1, so its first product is
    // the second row. The id has to be numeric, otherwise the index becomes NaN.
    const offset = Number(store.externalStoreId) % 7;
    return Array.from({ length: SAMPLES_PER_STORE }, (_, index) => {
      return sampleProduct((index + offset) % SAMPLE_PRODUCTS.length, index + 1, store, now());
    });
  }

  // The same array is returned each time, and the other methods rely on that when they add to it
  // or change a product in place.
  const of = (store: BoundStore) => (listings[store.externalStoreId] ??= sampleProducts(store));

  return {
    of,
    find: (store, spuName) => of(store).find((product) => product.spu_name === spuName),
    // New products go to the front, ahead of the samples; void drops the new length that unshift
    // returns.
    add: (store, product) => void of(store).unshift(product),
    startReview(product) {
      product.latest_review = reviewOf(product, IN_REVIEW);
      // Two reads still answer in progress, counting 2 down to 0, and the third ends the review.
      product.review_steps = 2;
      product.updated_at = beijingText(now());
    },
    readReview(product) {
      // A finished or absent review is returned untouched, so reading again has no further effect.
      if (product.latest_review?.status !== IN_REVIEW) return product.latest_review;
      if (product.review_steps > 0) {
        product.review_steps -= 1;
        return product.latest_review;
      }
      // Waiting prices are written only when the review ends, and only to cost rows of the same
      // SKU; selling prices stay as they are.
      for (const cost of product.pending_costs) {
        for (const row of product.price_rows) if (row.price_kind === "cost" && row.sku_code === cost.sku_code) row.base_price = cost.price;
      }
      // Emptied so that a later review does not apply the same prices over newer ones.
      product.pending_costs = [];
      product.latest_review = reviewOf(product, APPROVED);
      return product.latest_review;
    },
  };
}

function reviewOf(product: Pick<ListedProduct, "skcs">, status: string, reasons: string[] = []): ProductReview {
  // The product and its skcs receive the same status and share one reasons array, so changing that
  // array in place would alter all of them.
  return { status, failure_reasons: reasons, skc_statuses: product.skcs.map(({ skc_name }) => ({ skc_name, status, failure_reasons: reasons })) };
}

export function summaryOf(product: ListedProduct): StoreProductSummary {
  const selling = product.price_rows.filter((row) => row.price_kind === "selling");
  // Selling prices are preferred; a product with none is summarised from the rows it has.
  const rows = selling.length > 0 ? selling : product.price_rows;
  // Amounts in different currencies cannot be compared, so only rows in the first row's currency
  // count: USD 19.99 beside JPY 1300 gives 19.99 as both minimum and maximum. A special price that
  // is missing or 0 falls back to the base price.
  const prices = rows.filter((row) => row.currency === rows[0]?.currency).map((row) => row.special_price || row.base_price);
  return {
    spu_name: product.spu_name,
    title: product.title,
    image_url: product.image_scopes[0]?.images[0]?.image_url ?? "",
    category_id: product.category_id,
    shelf_status: product.skcs.some((skc) => skc.on_shelf) ? 1 : 0,
    latest_review: product.latest_review,
    skc_count: product.skcs.length,
    sku_count: product.skcs.flatMap((skc) => skc.skus).length,
    price_min: prices.length > 0 ? Math.min(...prices) : null,
    price_max: prices.length > 0 ? Math.max(...prices) : null,
    currency: rows[0]?.currency ?? "",
    inventory_total: product.inventory_total,
  };
}

function sampleProduct(place: number, number: number, store: BoundStore, now: number): ListedProduct {
  const sample = SAMPLE_PRODUCTS[place]!;
  // Built from the store and the number, so it is the same on each run: store 7100003 and number
  // 12 give g2500030012. The skc names add the colour's position to it.
  const spu = `g25${store.externalStoreId.slice(-4)}${String(number).padStart(4, "0")}`;
  const currency = currencyOf(store.siteCode);
  // Rounded to cents: a table price of 9.99 in CAD is 13.986 and becomes 13.99.
  const selling = Math.round(sample.price * (RATES[currency] ?? 1) * 100) / 100;
  const image_scopes: StoreImageScope[] = [];
  const price_rows: StorePriceRow[] = [];
  const skcs: ListedProduct["skcs"] = [];
  // What else sells well, shown behind the product's own pictures.
  const heatPictures = VIEWS.map((view) => sheinPictureAddress({ shape: "tote", colour: "khaki", pattern: "plain", view }));

  // At most two colours are used, and each becomes one skc with a single SKU, one picture group
  // and two price rows. All are linked by the names made here.
  for (const [index, colour] of sample.colours.slice(0, 2).entries()) {
    const skc_name = `${spu}${index + 1}`;
    const label = COLOURS[colour].name;
    const sku_code = `I${skc_name.slice(1)}`;
    // Every sixth product is off the shelf, which summaryOf turns into shelf status 0.
    skcs.push({ skc_name, supplier_code: `${spu.toUpperCase()}-${index + 1}`, on_shelf: number % 6 !== 0, skus: [{ sku_code, supplier_sku: `${sampleCode(place)}-C${index + 1}` }] });
    // Every fourth product has the tote pictures after its own. The first picture has type 1 and
    // the others type 2.
    image_scopes.push({
      scope_type: "skc",
      scope_id: skc_name,
      label,
      image_group_code: `G${skc_name.slice(1)}`,
      images: [...VIEWS.map((view) => sheinPictureAddress({ shape: sample.shape, colour, pattern: sample.pattern, view })), ...(number % 4 === 0 ? heatPictures : [])].map((image_url, position) => ({
        image_item_id: `${skc_name.slice(1)}${position}`, image_type: position === 0 ? 1 : 2, image_url,
      })),
    });
    const row = { skc_name, skc_label: label, sku_code, sku_label: "均码" };
    price_rows.push({ ...row, price_kind: "cost", currency: "CNY", base_price: Math.round(sample.price * 3.2 * 100) / 100 });
    // Every fourth product also has a special price 10% lower: 13.99 becomes 12.59.
    price_rows.push({ ...row, price_kind: "selling", site: store.siteCode, currency, base_price: selling, ...(number % 4 === 0 ? { special_price: Math.round(selling * 90) / 100 } : {}) });
  }

  // Higher numbers are older: number 5 was created 15 days ago and updated 5 days ago, so an
  // update never precedes its creation.
  const product: ListedProduct = {
    spu_name: spu,
    title: sample.title,
    category_id: LEAF_CATEGORIES[sample.shape].id,
    latest_review: null,
    image_scopes,
    price_rows,
    created_at: beijingText(now - number * 3 * 86_400_000),
    updated_at: beijingText(now - number * 86_400_000),
    skcs,
    inventory_total: (number * 37) % 400,
    review_steps: 0,
    pending_costs: [],
  };
  // Numbers 9 and 18 have a failed review with a reason. It is set after the object exists because
  // reviewOf reads its skcs.
  product.latest_review = number % 9 === 0 ? reviewOf(product, "审核失败", ["主图含有文字水印，请更换后重新提交"]) : reviewOf(product, APPROVED);
  return withPeculiarity(product, number);
}

/** The first products each show one case that a seller's list really holds. */
function withPeculiarity(product: ListedProduct, number: number): ListedProduct {
  if (number === 2) {
    const shared = product.image_scopes[0]!;
    // Goes in front, so the summary takes its picture from the product-wide group, which shares
    // its images with the first skc.
    product.image_scopes.unshift({ ...shared, scope_type: "spu", scope_id: product.spu_name, label: "", image_group_code: `G${product.spu_name.slice(1)}` });
  }
  if (number === 3) {
    // Only cost rows remain, in two currencies, which exercises both the fallback and the currency
    // filter in summaryOf.
    product.price_rows = product.price_rows.filter((row) => row.price_kind === "cost").map((row, index) => ({ ...row, currency: index === 0 ? "USD" : "JPY", base_price: index === 0 ? 19.99 : 1300 }));
  }
  if (number === 5) {
    // Repeats each selling row for a second site with the same amount but another currency, and
    // drops the cost rows.
    product.price_rows = product.price_rows
      .filter((row) => row.price_kind === "selling")
      .flatMap((row) => [row, { ...row, site: row.site === "CA" ? "US" : "CA", currency: row.site === "CA" ? "USD" : "CAD" }]);
  }
  // No pictures and no prices: the summary then has an empty image address, null prices and an
  // empty currency.
  return number === 7 ? { ...product, image_scopes: [], price_rows: [] } : product;
}
