/*
 * Answers with a category path for a product, derived from the words in its collected title.
 */
import type { Core } from "../core";
import { recordsOf } from "../records";
import type { Routes } from "../router";

/**
 * The order decides, as the first match wins: 针织裙 contains both 裙 and 针织 and is filed under
 * dresses, not knitwear. A new entry has to stand above any broader one it overlaps.
 */
const SOURCE_CATEGORIES: [words: RegExp, path: string[]][] = [
  [/裙/, ["Women Clothing", "Dresses", "Women Dresses"]],
  [/T恤/, ["Women Clothing", "Tops", "T-Shirts"]],
  [/毛衣|针织/, ["Women Clothing", "Knitwear", "Sweaters"]],
  [/衬衫/, ["Women Clothing", "Tops", "Blouses & Shirts"]],
  [/裤/, ["Women Clothing", "Bottoms", "Pants"]],
  [/包/, ["Bags & Luggage", "Women Bags"]],
  [/鞋/, ["Shoes", "Women Shoes", "Sneakers"]],
  [/灯|花瓶|抱枕|杯/, ["Home & Living", "Home Decor"]],
];

/** The sample pages' own breadcrumbs. */
const sourceCategory = (title = ""): string[] => SOURCE_CATEGORIES.find(([words]) => words.test(title))?.[1] ?? [];

export const sourceCategoryRoutes = (core: Core): Routes => ({
  "GET /api/products/:product/source-category": (request) => {
    // Publications also stem from the seller's own products, which were never collected, and from deleted ones.
    const product_id = request.param("product");
    // A product that isn't found has no title, so it gets an empty path rather than a refusal.
    return { product_id, source_category_path: sourceCategory(recordsOf(core.store).products.get(product_id)?.title) };
  },
});
