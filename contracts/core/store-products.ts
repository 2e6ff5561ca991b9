// Products listed in a SHEIN store, as the Core reads and changes them.

export interface StoreProductQuery {
  /** From 1. */
  page_num: number;
  page_size: number;
  language_list: string[];
  shelf_status?: 0 | 1;
  spu_name_list?: string[];
  skc_name_list?: string[];
  sku_code_list?: string[];
  skc_supplier_code_list?: string[];
  supplier_sku_list?: string[];
  category_ids?: number[];
  /** "YYYY-MM-DD HH:mm:ss" */
  create_time_start?: string;
  create_time_end?: string;
  update_time_start?: string;
  update_time_end?: string;
}

export interface ProductReview {
  /** "审核通过", "审核失败", "已撤回"; any other text while the review runs. */
  status: string;
  failure_reasons: string[];
  skc_statuses: { skc_name: string; status: string; failure_reasons: string[] }[];
}

export interface StoreProductSummary {
  spu_name: string;
  title: string;
  image_url: string;
  category_id: string | number;
  shelf_status: number;
  latest_review: ProductReview | null;
  skc_count: number;
  sku_count: number;
  price_min: number | null;
  price_max: number | null;
  currency: string;
  inventory_total: number;
}

export interface StoreProductPage {
  items: StoreProductSummary[];
  total: number;
  page_num: number;
  page_size: number;
}

export interface StoreProductImage {
  /** Absent for an image that is not on SHEIN yet. */
  image_item_id?: string;
  /** 1 main, 2 detail, 5 square, 6 colour block. */
  image_type: number;
  image_url: string;
}

export interface StoreImageScope {
  scope_type: "spu" | "skc";
  scope_id: string;
  label: string;
  image_group_code: string;
  images: StoreProductImage[];
}

export interface StorePriceRow {
  /** "cost" is the supply price, "selling" the buyer's. */
  price_kind: "cost" | "selling";
  skc_name: string;
  skc_label?: string;
  sku_code: string;
  sku_label?: string;
  site?: string;
  currency: string;
  base_price: number;
  special_price?: number;
}

export interface StoreProductDetail {
  spu_name: string;
  title: string;
  category_id: string | number;
  latest_review: ProductReview | null;
  image_scopes: StoreImageScope[];
  price_rows: StorePriceRow[];
  /** The seller's own codes of its SKUs. */
  supplier_skus?: string[];
}

export interface ImageGroupEdit {
  scope_type: "spu" | "skc";
  image_group_code?: string;
  images?: StoreProductImage[];
  skc_updates: { skc_name: string; image_group_code: string; images: StoreProductImage[] }[];
  confirm_live_edit: true;
}

export interface PriceUpdateItem {
  price_kind: "cost" | "selling";
  skc_name: string;
  product_code: string;
  currency_code: string;
  site?: string;
  price: number;
  /** Only with "cost". */
  change_reason_code?: string;
}

export interface PriceChangeReason {
  skc_name: string;
  reason_code: string;
  reason_desc: string;
}

/** Products of the library that stand behind a listed one. */
export interface SourceReference {
  matches: {
    product_id: string;
    title: string;
    source_sku: string;
    price: number | null;
    currency: string;
    collected_at: string;
    source_url?: string;
  }[];
}
