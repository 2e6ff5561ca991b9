/*
 * Publishes products, reports a store's limits and hands out supplier codes. A new product is
 * built from the payload by `newProduct`, which calls `addSkc` for its variants, images, prices
 * and stock, and is then added to `products` before its review starts. The `quotas` section keeps
 * two things per store: the number of products published here and the supplier code of each
 * product identity. Names of products, SKCs, SKUs and image groups all derive from that number, so
 * the count must not go backwards.
 */
import type { StoreImageScope, StorePriceRow } from "../../../contracts/core/store-products";
import { canonicalJson } from "../../../contracts/checks/canonical-json";
import { isRecord, type JsonRecord, recordsIn } from "../../../contracts/checks/contract-values";
import { beijingText } from "../../shared/beijing-time";
import type { ServiceContext } from "../context";
import { refuse } from "../errors";
import type { BoundStore } from "../stores";
import { currencyOf } from "./catalogue-operations";
import type { ListedProduct, ListedProducts } from "./listed-products";
import type { Operations } from "./operations";

interface StoreQuota {
  /**
   * Raised by `newProduct` only; editing an existing product does not use up the quota.
   */
  published: number;
  /** Supplier codes by the product they were given to. */
  codes: Record<string, string>;
}

const PRODUCT_LIMIT = 100;
const SHELF_LIMIT = 2000;
/** Each store counts from a number of its own: orders are traced by these codes, whatever store they come from. */
const firstCode = ({ externalStoreId }: BoundStore) => Number(externalStoreId.slice(-2)) * 10_000 + 1;

export function publicationOperations({ state, now }: ServiceContext, products: ListedProducts) {
  const quotas = state.section<Record<string, StoreQuota>>("quotas", () => ({}));
  const quotaOf = (store: BoundStore) => (quotas[store.externalStoreId] ??= { published: 0, codes: {} });

  function newProduct(store: BoundStore, payload: Readonly<JsonRecord>): ListedProduct {
    const quota = quotaOf(store);
    // Checked before counting, so a refused product takes no number. The 100th product passes and
    // the 101st is refused.
    if (quota.published >= PRODUCT_LIMIT) refuse("SHEIN_UPSTREAM_REJECTED");
    quota.published += 1;
    // For a store id ending in 0001, the first product is g2600010011: the four digits, 001 for
    // the count and a closing 1.
    const spu = `g26${store.externalStoreId.slice(-4)}${String(quota.published).padStart(3, "0")}1`;
    const time = beijingText(now());
    const product: ListedProduct = {
      spu_name: spu, title: titleOf(payload), category_id: String(payload.category_id), latest_review: null, image_scopes: [], price_rows: [],
      created_at: time, updated_at: time, skcs: [], inventory_total: 0, review_steps: 0, pending_costs: [],
    };
    // SKCs are numbered from 1 after the product's name, so the first one of g2600010011 is
    // g26000100111.
    for (const [index, skc] of recordsIn(payload.skc_list).entries()) addSkc(product, `${spu}${index + 1}`, skc, store);
    return product;
  }

  return {
    check_publish_permission({ store }) {
      // Uses the same limit and counter as `newProduct`, so the two agree on when a store is full.
      const availableLimit = PRODUCT_LIMIT - quotaOf(store).published;
      return { allowed: availableLimit > 0, availableLimit, totalLimit: PRODUCT_LIMIT };
    },
    query_shelf_quota: ({ store }) => ({ need: true, remain_count: SHELF_LIMIT - products.of(store).length, total_quota_count: SHELF_LIMIT }),

    allocate_supplier_code({ store, payload }) {
      const { codes } = quotaOf(store);
      // The serialized identity is the key: the same identity finds its code again on a later
      // call.
      const product = canonicalJson(payload.identity);
      const given = codes[product];
      // Includes the product's own code. Asking again for the code it already has therefore counts
      // as taken and returns it as `existing`.
      const taken = new Set(Object.values(codes));
      const preferred = payload.preferred_supplier_code as string;
      // A product changes its code only for a free one that the seller has chosen.
      if (given && (!preferred || taken.has(preferred))) return { supplier_code: given, status: "existing", requires_manual_resolution: false };
      // The product is on sale under a code that now belongs to another one: only the seller can tell them apart.
      if (preferred && taken.has(preferred) && payload.has_successful_publish) return { supplier_code: preferred, status: "legacy_conflict", requires_manual_resolution: true };
      let code = preferred;
      // A free preferred code ends the loop before its first step. Otherwise counting starts past
      // the codes already given: for a store id ending in 01 with two codes, at 10001 + 2 = 10003,
      // and goes on while a number is taken.
      for (let number = firstCode(store) + taken.size; !code || taken.has(code); number += 1) code = `${payload.supplier_code_prefix as string}${number}`;
      // Overwrites the product's earlier code, which becomes free for others.
      codes[product] = code;
      // A preferred code that was kept is `imported` if the product was already published, else
      // `allocated`. A different code is `reassigned` if one had been preferred, else `allocated`.
      const status = code !== preferred ? (preferred ? "reassigned" : "allocated") : payload.has_successful_publish ? "imported" : "allocated";
      return { supplier_code: code, status, requires_manual_resolution: false };
    },

    publish_or_edit({ store, payload }) {
      let product: ListedProduct;
      // With a name, the product must exist already; without one, a new product is created and
      // counted.
      if (payload.spu_name) {
        product = products.find(store, payload.spu_name) ?? refuse("SHEIN_UPSTREAM_REJECTED");
        product.title = titleOf(payload);
      } else {
        product = newProduct(store, payload);
        products.add(store, product);
      }
      products.startReview(product);
      return { spu_name: product.spu_name, info: { skc_list: product.skcs.map(({ skc_name, skus }) => ({ skc_name, sku_list: skus })) } };
    },
  } satisfies Partial<Operations>;
}

function titleOf({ multi_language_name_list: names }: Readonly<JsonRecord>): string {
  // The first name in the list serves as the title, and an empty text if there is none.
  return String(recordsIn(names)[0]?.name ?? "");
}

function addSkc(product: ListedProduct, skc_name: string, skc: JsonRecord, store: BoundStore) {
  // Codes follow the SKC: the first SKU of g26000100111 is I260001001111. `source` keeps the
  // payload row for prices and stock below and is not stored with the product.
  const skus = recordsIn(skc.sku_list).map((sku, index) => ({ sku_code: `I${skc_name.slice(1)}${index + 1}`, supplier_sku: String(sku.supplier_sku ?? ""), source: sku }));
  product.skcs.push({ skc_name, supplier_code: String(skc.supplier_code ?? ""), on_shelf: true, skus: skus.map(({ sku_code, supplier_sku }) => ({ sku_code, supplier_sku })) });
  product.image_scopes.push(imageScope(skc_name, skc));
  for (const { sku_code, source } of skus) {
    const named = { skc_name, skc_label: valueOf(skc.sale_attribute), sku_code, sku_label: recordsIn(source.sale_attribute_list).map(valueOf).join(" / ") };
    product.price_rows.push(...priceRows(named, source, store));
    // Stock of all rows and SKUs adds up in one total: rows of 5 and 7 raise it by 12, and a
    // missing number counts as 0.
    product.inventory_total += recordsIn(source.stock_info_list).reduce((total, stock) => total + Number(stock.inventory_num ?? 0), 0);
  }
}

function imageScope(skc_name: string, { image_info, sale_attribute }: JsonRecord): StoreImageScope {
  // An SKC without images still gets a scope with an empty list, so a later image edit can find
  // its group.
  const images = isRecord(image_info) ? recordsIn(image_info.image_info_list) : [];
  return {
    scope_type: "skc",
    scope_id: skc_name,
    label: valueOf(sale_attribute),
    image_group_code: `G${skc_name.slice(1)}`,
    images: images.map((image, index) => ({ image_item_id: `${skc_name.slice(1)}${index}`, image_type: Number(image.image_type ?? 2), image_url: String(image.image_url ?? "") })),
  };
}

function priceRows(named: Pick<StorePriceRow, "skc_name" | "skc_label" | "sku_code" | "sku_label">, sku: JsonRecord, store: BoundStore): StorePriceRow[] {
  // One selling row per price entry, always for the store's own site. A missing currency falls
  // back to that of the site.
  const rows: StorePriceRow[] = recordsIn(sku.price_info_list).map((price) => ({
    ...named, price_kind: "selling", site: store.siteCode, currency: String(price.currency ?? currencyOf(store.siteCode)), base_price: Number(price.base_price ?? 0),
  }));
  const cost = isRecord(sku.cost_info) ? sku.cost_info : undefined;
  // A cost row carries no site, and its currency falls back to CNY instead of the site's. Without
  // `cost_info` there is no cost row at all.
  if (cost) rows.push({ ...named, price_kind: "cost", currency: String(cost.currency ?? "CNY"), base_price: Number(cost.cost_price ?? 0) });
  return rows;
}

/** What a sale attribute says, such as a colour or a size. */
const valueOf = (attribute: unknown): string => (isRecord(attribute) ? String(attribute.attribute_value ?? "") : "");
