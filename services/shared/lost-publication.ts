import { SAMPLE_PRODUCTS, SIZES } from "./product-table";
import { LEAF_CATEGORIES } from "./category-table";

const sample = SAMPLE_PRODUCTS[3]!;
const category = LEAF_CATEGORIES[sample.shape];
const code = "KNIT-1008";

/**
 * A publication that SHEIN carried out, but whose answer was lost. The Core's records hold the request and the member
 * service holds its trace, so that a seller can find out what became of it.
 */
export const LOST_PUBLICATION = {
  requestId: "5b0c7a1e-94d2-4f36-8a17-c2e60d9b3f48",
  storeId: "7100007",
  title: sample.title,
  code,
  payload: {
    category_id: category.id,
    product_type_id: category.productType,
    source_system: "OpenAPI",
    supplier_code: code,
    suit_flag: 0,
    is_spu_pic: false,
    multi_language_name_list: [{ language: "en", name: sample.title }],
    multi_language_desc_list: [{ language: "en", name: sample.title }],
    skc_list: [{ supplier_code: `${code}-C1`, sku_list: SIZES[sample.shape].slice(0, 2).map((size) => ({ supplier_sku: `${code}-C1-${size}` })) }],
  },
};
