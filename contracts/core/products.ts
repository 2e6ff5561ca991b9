// Products of the local library, as the Core sends them.

export const PRODUCT_WORKFLOW_STATUSES = ["采集中", "采集成功", "采集失败", "发布中", "发布成功", "发布失败"] as const;
/**
 * Derived from the array, so a status added there joins this union by itself. The array's "as
 * const" is what keeps the six literals; without it this type would widen to string.
 */
export type ProductWorkflowStatus = (typeof PRODUCT_WORKFLOW_STATUSES)[number];

export type ProductPackStatus = "待生成" | "已生成";

/**
 * No field is optional. Text that is not known comes as "", so test for empty text and not for
 * undefined.
 */
export interface Product {
  /** "product-" followed by letters, digits and hyphens. */
  id: string;
  title: string;
  sku: string;
  /** Decimal text; empty when the price is missing. */
  price: string;
  price_currency: string;
  description: string;
  image_count: number;
  workflow_status: ProductWorkflowStatus;
  pack_status: ProductPackStatus;
  latest_publish_store: string;
  /** Empty when never published. */
  latest_publish_at: string;
  updated_at: string;
  tags: string[];
  trend_keyword_id: string;
  target_market: string;
  /**
   * Present on ordinary products too, as are the import fields below it; test this flag and not
   * whether those fields exist.
   */
  is_import_placeholder: boolean;
  import_source_url: string;
  import_source_platform: string;
  import_task_status: string;
  import_task_id: string;
}

export interface ProductListReply {
  items: Product[];
  total: number;
  page: number;
  page_size: number;
}

/**
 * An empty object is a valid query. status and workflow_status are plain strings here, so the
 * compiler does not catch a value outside ProductWorkflowStatus.
 */
export interface ProductListQuery {
  search?: string;
  status?: string;
  workflow_status?: string;
  source_platform?: string;
  source_market?: string;
  target_market?: string;
  category?: string;
  tag?: string;
  page?: number;
  page_size?: number;
}

/**
 * All five fields are required. To change just the title, a caller still has to send the current
 * sku, price, currency and description. The product's id is not among them and has to travel
 * separately.
 */
export interface ProductUpdate {
  title: string;
  sku: string;
  price: string;
  price_currency: string;
  description: string;
}

export interface ProductOptionValue {
  group: string;
  value: string;
  display_value?: string;
  source_group_id?: string;
  source_value_id?: string;
  sort_order?: number;
  /**
   * Optional, so an option without a role is neither main nor secondary; do not treat "not main"
   * as secondary.
   */
  sale_role?: "main" | "secondary";
}

export interface VariantImage {
  /** An id beginning with "fallback-" marks a substitute image. */
  id: string;
  asset_id: string;
}

/** What a seller sets for each SKU. */
export interface SkuValues {
  sku_code: string;
  price: string;
  price_currency: string;
  /**
   * null and 0 are different values. Compare with null, because !stock_quantity is true for both.
   */
  stock_quantity: number | null;
  stock_text: string;
  status: string;
}

/**
 * Adds identity, options and images to the values a seller can set. option_values is required,
 * while main_option and secondary_options may be absent even when options exist.
 */
export interface ProductVariant extends SkuValues {
  id: string;
  product_id: string;
  option_values: ProductOptionValue[];
  /** "颜色=黑色|尺码=S" */
  option_signature: string;
  main_option?: ProductOptionValue;
  secondary_options?: ProductOptionValue[];
  attributes: Record<string, unknown>;
  color: string;
  size: string;
  image_asset_id: string;
  images: VariantImage[];
}

/**
 * The id goes with the full set of SkuValues, so a change of price alone still carries the stock
 * and status. ManualVariant has no id and brings its options instead.
 */
export interface VariantUpdate extends SkuValues {
  id: string;
}

export interface ManualVariant extends SkuValues {
  options: ProductOptionValue[];
}

export interface ProductAsset {
  id: string;
  product_id: string;
  original_name: string;
  content_type: string;
  /** "reference" for the seller's own uploads. */
  usage: string;
  /** Non-empty when the Core keeps a thumbnail. */
  thumbnail_path: string;
}

/** Product id to the asset shown in its row; a product without image has no entry. */
export type ProductThumbnailMap = Record<string, ProductAsset>;

export interface ImportSource {
  id: string;
  source_platform: string;
  source_market: string;
  /** "完成" when the import completed; any other text is a failure. */
  import_status: string;
  source_url: string;
  source_product_id: string;
  normalized_url: string;
  imported_at: string;
}

export interface CaptureInspectionRow {
  label: string;
  currency: string;
  /**
   * Check for null before comparing with actual_skus. JavaScript turns null into 0 in a
   * comparison, so 3 > null is true and three SKUs would look like too many.
   */
  expected_skus: number | null;
  expected_images: number | null;
  actual_skus: number;
  image_count: number;
  issues: string[];
  warnings: string[];
  ready: boolean;
}

export interface CaptureInspectionReport {
  title: string;
  sku: string;
  label: string;
  /**
   * A verdict of its own beside the ready flag of each row; the type does not say that one follows
   * from the other.
   */
  can_save: boolean;
  actual_colors: number;
  actual_skus: number;
  source_image_count: number;
  expected_colors: number | null;
  expected_skus: number | null;
  issues: string[];
  warnings: string[];
  rows: CaptureInspectionRow[];
}

export type PublishMode = "normal" | "opportunity";

export interface PublishFailure {
  record_id: string;
  store_name: string;
  step: string;
  messages: string[];
  publish_mode: PublishMode;
  updated_at: string;
}

export interface WorkflowDetail {
  failures: PublishFailure[];
  publication_pending: boolean;
  publication_manual_confirmed: boolean;
  /**
   * A list and not a single value, because a product can have succeeded in both modes.
   */
  successful_publish_modes: PublishMode[];
}

export interface CopyBatchStatus {
  state: string;
  label: string;
  reason: string;
  title_brand_label?: string;
  sensitive_hits?: string[];
}

export interface CopyBatchQueued {
  /** One Core task per product. */
  task_ids: string[];
  /**
   * Only product_id is certain. The explanation may be in message, error or reason, or in none of
   * them, so a reader needs a fallback text.
   */
  queue_errors: { product_id: string; message?: string; error?: string; reason?: string }[];
  total: number;
  eligible: number;
}

export interface CatalogTag {
  tag: string;
  count: number;
}

/**
 * Show the lengths given here and do not recompute them: String.length counts UTF-16 units, so one
 * emoji can count as 2 and the result may differ from these numbers.
 */
export interface HotKeywordTitle {
  scope: string;
  current: string;
  proposed: string;
  current_length: number;
  proposed_length: number;
  max_length: number;
  errors: string[];
}

export interface HotKeywordPreview {
  ready: number;
  skipped: number;
  items: { product_id: string; source_title: string; status: string; titles: HotKeywordTitle[] }[];
}

export interface HotKeywordResult {
  changed_products: number;
  skipped_already_prefixed: number;
  /**
   * Optional, unlike the other two counts; default it to 0 before adding.
   */
  skipped_over_limit?: number;
  skipped_items: { product_id: string; title: string; reason: string }[];
}
