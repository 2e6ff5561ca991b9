// Material packs: the Core's editable copy of a collected product, prepared for publishing.
import type { ProductVariant, SkuValues } from "./products";

export type PackImageStatus = "待生成" | "生成中" | "已生成" | "已锁定" | "跳过" | "失败";

export interface PackImage {
  id: string;
  pack_id: string;
  /** main, showcase, scene, detail, marketing, ad, extra, heat_1 to heat_4, custom_…, source_… */
  slot_key: string;
  /** SKC scope; "" is the default scope. */
  scope_key: string;
  scope_label: string;
  title: string;
  status: PackImageStatus;
  file_path: string;
  /** The collected picture by which this place is known, also when its file was made from it, by AI or an eraser. */
  asset_id: string | null;
  source_url: string;
  updated_at: string;
  version_count: number;
  initial_version_id: string;
  current_version_id: string;
  source_variant_snapshot_ids: string[];
  sort_order: number;
}

export interface PackImageVersion {
  id: string;
  image_id: string;
  version_no: number;
  is_current: boolean;
  operation_type: string;
  created_at: string;
}

/** One SKU of the pack's own snapshot. */
export type PackVariant = ProductVariant;

export interface PackVariantUpdate extends SkuValues {
  id: string;
  main_option_value: string;
}

export interface PackLocalization {
  market_code: string;
  language: string;
  title: string;
  description: string;
  source: string;
}

export interface MaterialPack {
  id: string;
  product_id: string;
  title: string;
  description: string;
  status: string;
  images: PackImage[];
  variants: PackVariant[];
  /** "live": the pack still follows the product's variants and has no snapshot of its own. */
  variant_summary: { snapshot_status: string };
  localizations: PackLocalization[];
  updated_at: string;
}

export interface PackCreation {
  product_id: string;
  custom_prompt: string;
  negative_prompt: string;
  auto_generate_copy: boolean;
}

export interface MaskEdit {
  prompt: string;
  mask_data_url: string;
  preferred_engine: string;
  output_format: string;
}

export interface PackHeatRequest {
  target_market: string;
  /** Empty: all products of the market. */
  product_ids: string[];
  mode: "missing" | "all";
}

export interface PackHeatResult {
  target_count: number;
  generated_count: number;
  skipped_count: number;
  failure_count: number;
  failures: { product_id: string; product_title: string; error_message: string }[];
}

export interface ImageLayoutSlot {
  image_id: string;
  can_drag: boolean;
  can_swap: boolean;
  can_drop: boolean;
  reason: string;
}

export interface ImageLayoutSource {
  key: string;
  title: string;
  preview_url: string;
  can_drag: boolean;
  allowed_target_ids: string[];
  reason: string;
}

export interface ImageLayoutPlan {
  pack_id: string;
  scope_key: string;
  fingerprint: string;
  can_edit: boolean;
  issues: string[];
  slots: ImageLayoutSlot[];
  sources: ImageLayoutSource[];
  pack?: MaterialPack;
}

export interface ImageLayoutOperation {
  request_id: string;
  scope_key: string;
  fingerprint: string;
  action: "swap" | "replace";
  target_image_id: string;
  source_image_id?: string;
  source_key?: string;
}

export interface ImageLayoutResult {
  pack: MaterialPack;
  operation: { request_id: string; action: "swap" | "replace" };
}
