// What a full-managed store wants to know about a draft beside the common publish form.

export interface SkuAttributeValue {
  attribute_value_id: number | string;
  attribute_value?: string;
  attribute_value_en?: string;
  /** 0 hides the value. */
  is_show?: number;
  is_black?: boolean;
}

export interface SkuAttributeRule {
  attribute_id: number | string;
  attribute_name?: string;
  attribute_name_en?: string;
  /** 0 typed value, 1 several values, 3 one value, 4 several values with a typed one each. */
  attribute_mode: number;
  /** The most values that may be chosen. */
  attribute_input_num?: number;
  required?: boolean;
  attribute_value_info_list?: SkuAttributeValue[] | null;
}

export interface SkuAttributeSelection {
  attribute_id: number | string;
  attribute_value_id?: number | string;
  attribute_extra_value?: string;
}

export interface FullManagedSkc {
  supplier_code: string;
  shelf_require?: "1" | "0" | "" | null;
  shelf_way?: "1" | "2" | "" | null;
  /** Beijing time, "YYYY-MM-DD HH:MM:SS". */
  hope_on_sale_date?: string | null;
  [further: string]: unknown;
}

export interface FullManagedPublishView {
  /** Empty until the store's latest rules have been read. */
  rules_digest: string;
  form_fingerprint: string;
  currency?: string;
  language?: string;
  shelf_require_allowed?: boolean;
  skcs: FullManagedSkc[];
  sample_allowed?: boolean;
  sample_required?: boolean;
  sample_options?: { code: string; label: string }[];
  sample_sku?: string;
  spot_flag?: 1 | 2 | null;
  sku_attribute_rules?: SkuAttributeRule[];
  /** Replaces the common rules for the SKUs that it names. */
  sku_attribute_rules_by_sku?: Record<string, SkuAttributeRule[]>;
  sku_attributes?: Record<string, SkuAttributeSelection[]>;
  issues?: { message: string }[];
}
