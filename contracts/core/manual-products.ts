// Own products: drafts that a seller builds from their own pictures and data.

export interface AttributeValueRow {
  attribute_id: string | number;
  /**
   * Both value fields are optional: a row can name a listed value, carry typed text, or hold both
   * where the rule asks an extra value for each.
   */
  attribute_value_id?: string | number;
  attribute_extra_value?: string;
}

export interface SkuMeasurement {
  attribute_id: string | number;
  value: string;
  name: string;
  unit: string;
}

export interface ManualSku {
  id: string;
  name: string;
  /**
   * Text, as are cost, weight and the dimensions, so the type also admits empty or unfinished
   * input. Parse before calculating.
   */
  price: string;
  /**
   * Null means not filled in, while 0 is a stock of none.
   */
  stock: number | null;
  cost: string;
  cost_currency: string;
  weight: string;
  length: string;
  width: string;
  height: string;
  attributes: AttributeValueRow[];
  measurements: SkuMeasurement[];
}

export type ManualPictureRole = "gallery" | "square" | "swatch" | "detail";

/**
 * Refers to a picture by its identifier and gives it a role; the file name is kept in the draft's
 * `assets`.
 */
export interface ManualPicture {
  asset_id: string;
  role: ManualPictureRole;
}

export interface ManualSkc {
  id: string;
  name: string;
  /**
   * Partial makes even `attribute_id` optional, so an empty object is valid until a sale attribute
   * is chosen.
   */
  sale_attribute: Partial<AttributeValueRow>;
  pictures: ManualPicture[];
  skus: ManualSku[];
}

export interface ManualProductData {
  title: string;
  language: string;
  merchant_code: string;
  description: string;
  store_id: string;
  warehouse_id: string;
  category_id: string;
  product_type_id: string;
  brand_code: string;
  attributes: AttributeValueRow[];
  /**
   * The elements have no declared shape and need narrowing before use.
   */
  size_attributes: unknown[];
  skcs: ManualSkc[];
}

export interface ManualProductDraft {
  id: string;
  product_id: string;
  /** Changes only when `data` is saved. */
  revision: number;
  data: ManualProductData;
  /**
   * Lies outside `data`, as do the publications, so a change here does not by itself raise
   * `revision`.
   */
  assets: { id: string; original_name: string }[];
  publications: { status: string; error_message: string }[];
  updated_at: string;
}

export interface ManualProductPage {
  items: ManualProductDraft[];
  total: number;
  page: number;
}

export interface CategoryAttributeValue {
  /**
   * Number or text: convert both sides before matching it with a chosen value.
   */
  attribute_value_id: string | number;
  attribute_value: string;
  attribute_value_en?: string;
  /** 0 or null: not offered. */
  is_show?: number | string | null;
  /** 1: not offered. */
  is_black?: number;
}

export interface CategoryAttributeRule {
  attribute_id: string | number;
  attribute_name: string;
  attribute_name_en?: string;
  /** 1 sale attribute, 2 measured size, 3 and 4 product attributes. */
  attribute_type: number;
  /** 1 marks the main sale attribute. */
  attribute_label?: number;
  /** 3: required. */
  attribute_status?: number;
  /** 1 and 4 allow several values; 4 asks an extra value for each. */
  attribute_mode?: number;
  /**
   * May be null or absent, so default to an empty list before searching it.
   */
  attribute_value_info_list?: CategoryAttributeValue[] | null;
}

export interface ManualCategoryRules {
  category: { category_id: string; product_type_id: string };
  attributes: CategoryAttributeRule[];
}

export interface ManualStoreCatalog {
  categories: { category_id: string; path_names: string[] }[];
  /** Data of any nesting. */
  warehouses: unknown;
  brands: unknown;
  market: string;
  currency: string;
}

export interface ManualPreview {
  draft: {
    id: string;
    form: {
      supplier_code: string;
      /**
       * Prices and stock are flattened per SKU, with colour and size as plain text. Stock is a
       * number here, whereas ManualSku also allows null.
       */
      skc_list: { sku_list: { supplier_sku: string; color: string; size: string; currency: string; price: string; stock: number }[] }[];
    };
    validation: { issues: { field: string; level: string; location: string; message: string }[] };
  };
  fingerprint: string;
  /**
   * A count, unlike the list of the same name in ManualProductData.
   */
  skcs: number;
  skus: number;
  image_count: number;
}
