/*
 * Answers the catalogue queries about a store from fixed lists, the shared category and attribute
 * tables and the store's own record. Each operation takes the call's store or payload and returns
 * a plain object without changing any state. Operations that read a list from the payload need it
 * to be an array. The closing `satisfies` checks each one against Operations yet keeps the exact
 * set of keys for the type.
 */
import { isRecord } from "../../../contracts/checks/contract-values";
import { attributeTemplate } from "../../shared/attribute-table";
import { categoryTree, LEAF_CATEGORIES } from "../../shared/category-table";
import type { Operations } from "./operations";

const CURRENCIES: Record<string, string> = { US: "USD", CA: "CAD", MX: "MXN", GB: "GBP", FR: "EUR", DE: "EUR", JP: "JPY", GLOBAL: "CNY" };

/**
 * The code must match a key exactly, as "FR" does for EUR; any code outside the table gives USD.
 */
export const currencyOf = (siteCode: string) => CURRENCIES[siteCode] ?? "USD";

/** What SHEIN says about a store and about what may be sold in it. */
export const catalogueOperations = {
  query_store_info: ({ store }) => ({
    storeInfo: { supplierId: store.externalStoreId, storeName: store.displayName, siteCode: store.siteCode, businessMode: store.businessMode ?? null },
  }),
  query_site_list: ({ store }) => ({ sites: [{ site_code: store.siteCode, currency: currencyOf(store.siteCode) }] }),
  warehouse_list: () => ({
    warehouses: [
      { warehouse_code: "WH-YW-01", warehouse_name: "义乌自有仓" },
      { warehouse_code: "WH-GZ-02", warehouse_name: "广州备货仓" },
    ],
  }),
  query_category_tree: () => ({ categories: categoryTree() }),
  query_brand_list: () => ({
    brands: [
      { brand_code: "2fd4", brand_name: "MORNING HOME" },
      { brand_code: "2fd9", brand_name: "YUANFAN" },
    ],
  }),
  suggest_category({ payload }) {
    // Both spellings of the field are read, and the whole value becomes one lower-case text, so a
    // word counts wherever it is nested. A missing field turns into null and does no harm.
    const words = JSON.stringify([payload.productInfo, payload.product_info]).toLowerCase();
    const scored = Object.values(LEAF_CATEGORIES).map((leaf) => {
      const hits = leaf.words.filter((word) => words.includes(word.toLowerCase())).length;
      // No hit gives 0.2, one 0.5, two 0.8; three would give 1.1 and are capped at 0.98.
      return { category_id: leaf.id, product_type_id: leaf.productType, category_name_path: leaf.path, score: Math.min(0.98, 0.2 + 0.3 * hits) };
    });
    // The sort is stable, so equal scores keep the table's order. Without a hit the first three
    // categories come back, each at 0.2.
    return { items: scored.sort((left, right) => right.score - left.score).slice(0, 3) };
  },
  // Product types without a template are left out, so there may be fewer items than ids asked for.
  query_attribute_template: ({ payload }) => ({
    items: (payload.product_type_id_list as number[]).map(attributeTemplate).filter((template) => template !== undefined),
  }),
  // The rules are the same for each category; the one asked for is only repeated in the title
  // rule.
  query_publish_fill_in_standard: ({ payload }) => ({
    rules: [
      { module: "reference_info", field_key: "reference_product_link", required: false, show: true },
      { module: "picture", field_key: "main_image", required: true, show: true, minimum: 1, maximum: 1 },
      { module: "picture", field_key: "detail_image", required: true, show: true, minimum: 1, maximum: 10 },
      { module: "title", field_key: "product_title", required: true, show: true, maximum_length: 1000, category_id: payload.category_id },
    ],
  }),
  query_associated_attribute_rules: () => ({ rules: [] }),
  get_custom_attribute_permission_config: () => ({ permissions: [{ attribute_id: 27, has_permission: true }, { attribute_id: 87, has_permission: false }] }),
  query_cost_change_reasons({ payload }) {
    // A row may be a record with `skc_name` or the bare name itself; anything that yields no
    // string is skipped.
    const names = (payload.list as unknown[]).map((row) => (isRecord(row) ? row.skc_name : row)).filter((name) => typeof name === "string");
    const reasons = [["1", "原材料成本上涨"], ["2", "运输费用调整"], ["3", "工艺或包装升级"]];
    // Pairs each name with each reason: two names give six items.
    return { items: names.flatMap((skc_name) => reasons.map(([reason_code, reason_desc]) => ({ skc_name, reason_code, reason_desc }))) };
  },
} satisfies Partial<Operations>;
