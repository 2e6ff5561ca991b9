/*
 * Answers searches and edits for products that are already listed. Reads go through `products` and
 * return reduced views, while edits change the stored product in place. Selling prices take effect
 * immediately; edits to images, supply costs and shelf state call `startReview` once the change is
 * recorded. An operation that needs one particular product refuses when it is not found.
 */
import { randomUUID } from "node:crypto";
import type { StoreProductImage } from "../../../contracts/core/store-products";
import { isRecord, type JsonRecord, recordsIn } from "../../../contracts/checks/contract-values";
import { refuse } from "../errors";
import type { BoundStore } from "../stores";
import { type ListedProduct, type ListedProducts, summaryOf } from "./listed-products";
import type { Operations } from "./operations";

export function productOperations(products: ListedProducts) {
  const known = (store: BoundStore, spuName: unknown) => products.find(store, spuName) ?? refuse("SHEIN_UPSTREAM_REJECTED");
  const detail = (store: BoundStore, spuName: unknown) => {
    // Picks fields by name, so a new field on the product stays out of the answer until it is
    // added here. Supplier SKUs are gathered from all SKCs into one flat list.
    const { spu_name, title, category_id, latest_review, image_scopes, price_rows, skcs } = known(store, spuName);
    const supplier_skus = skcs.flatMap((skc) => skc.skus.map((sku) => sku.supplier_sku));
    return { spu_name, title, category_id, latest_review, image_scopes, price_rows, supplier_skus };
  };

  return {
    search_products({ store, payload }) {
      const found = products.of(store).filter((product) => isSearched(product, payload));
      const pageSize = payload.pageSize as number;
      // `pageNum` starts at 1: page 3 of size 20 begins at index 40. `total` counts all matches,
      // not just the page.
      const start = ((payload.pageNum as number) - 1) * pageSize;
      return { items: found.slice(start, start + pageSize).map(summaryOf), total: found.length };
    },
    query_product_detail: ({ store, payload }) => detail(store, payload.spuName),
    query_spu_info: ({ store, payload }) => detail(store, payload.spu_name),
    query_document_state({ store, payload }) {
      // Accepts both bare names and rows with a `spu_name`.
      const names = (payload.spuList as unknown[]).map((row) => (isRecord(row) ? row.spu_name : row));
      return {
        items: names.flatMap((name) => {
          // A name without a product is skipped, so the answer can be shorter than the request.
          const product = products.find(store, name);
          return product ? [{ spu_name: product.spu_name, ...products.readReview(product) }] : [];
        }),
      };
    },

    /** `image_info` and each row of `skc_list` carry an `image_group_code` and its new `images`. */
    partial_edit_product({ store, payload }) {
      const product = known(store, payload.spu_name);
      const groups = recordsIn([payload.image_info, ...recordsIn(payload.skc_list)]);
      for (const { image_group_code, images } of groups) {
        const scope = product.image_scopes.find((candidate) => candidate.image_group_code === image_group_code);
        // Replaces the group's whole set of images, so those not sent again are gone. A group code
        // that the product does not have is passed over.
        if (scope && Array.isArray(images)) scope.images = withItemIds(scope.image_group_code, images as StoreProductImage[]);
      }
      products.startReview(product);
      return { spu_name: product.spu_name, accepted: true };
    },

    /** Rows name `product_code`, `site`, `currency_code` and `price`; the buyer's prices change at once. */
    update_product_price({ store, payload }) {
      for (const update of recordsIn(payload.productPriceList)) {
        for (const product of products.of(store)) {
          for (const row of product.price_rows) {
            // Code, site and currency must all match, and cost rows are never touched here. An
            // update that matches nothing changes nothing.
            const isMeant = row.price_kind === "selling" && row.sku_code === update.product_code && row.site === update.site && row.currency === update.currency_code;
            // Clears the special price too, so that no earlier discount remains beside the new
            // base price.
            if (isMeant) Object.assign(row, { base_price: Number(update.price), special_price: undefined });
          }
        }
      }
      return { pending_count: 0 };
    },

    /** Rows name `product_code` and `price`; supply prices wait for the review. */
    update_product_cost({ store, payload }) {
      const product = known(store, payload.spu_name);
      const costs = recordsIn(payload.skc_info_list).map((row) => ({ sku_code: String(row.product_code), price: Number(row.price) }));
      // Costs are queued and `price_rows` keeps its present values here. They must be in the queue
      // before the review starts.
      product.pending_costs.push(...costs);
      products.startReview(product);
      return { pending_count: costs.length };
    },

    /** `skc_name`, and `shelf_status` 1 to put it back on the shelf. */
    modify_skc_shelf({ store, payload }) {
      // Found through its SKC, as the payload names no product. The review that follows is for the
      // whole product.
      const product = products.of(store).find((candidate) => candidate.skcs.some((skc) => skc.skc_name === payload.skc_name)) ?? refuse("SHEIN_UPSTREAM_REJECTED");
      // Any value other than 1 takes the SKC off the shelf. Its sibling SKCs keep their state.
      for (const skc of product.skcs) if (skc.skc_name === payload.skc_name) skc.on_shelf = payload.shelf_status === 1;
      products.startReview(product);
      return { accepted: true };
    },
  } satisfies Partial<Operations>;
}

function withItemIds(group: string, images: StoreProductImage[]): StoreProductImage[] {
  // An image that already has an id keeps it, so it can still be recognised after the edit. A new
  // one in group G26000100111 gets an id like 26000100111N1a2b3c4d.
  return images.map((image) => ({ ...image, image_item_id: image.image_item_id ?? `${group.slice(1)}N${randomUUID().slice(0, 8)}` }));
}

/**
 * A product must pass all conditions, and a condition absent from the query lets it through.
 */
function isSearched(product: ListedProduct, query: Readonly<JsonRecord>): boolean {
  const skus = product.skcs.flatMap((skc) => skc.skus);
  // One shared value is enough, so a product is found by any one of its SKUs. A list that is
  // present but empty matches nothing.
  const names = (key: string, values: string[]) => !Array.isArray(query[key]) || values.some((value) => (query[key] as string[]).includes(value));
  // Times are compared as text with both ends included; a bound that is not a string leaves that
  // side open.
  const within = (start: unknown, end: unknown, time: string) => (typeof start !== "string" || time >= start) && (typeof end !== "string" || time <= end);
  return (
    names("spuNameList", [product.spu_name]) &&
    names("skcNameList", product.skcs.map((skc) => skc.skc_name)) &&
    names("skcSupplierCodeList", product.skcs.map((skc) => skc.supplier_code)) &&
    names("skuCodeList", skus.map((sku) => sku.sku_code)) &&
    names("supplierSkuList", skus.map((sku) => sku.supplier_sku)) &&
    names("categoryIds", [String(product.category_id)]) &&
    (query.skcShelfStatus === undefined || summaryOf(product).shelf_status === query.skcShelfStatus) &&
    within(query.createTimeStart, query.createTimeEnd, product.created_at) &&
    within(query.updateTimeStart, query.updateTimeEnd, product.updated_at)
  );
}
