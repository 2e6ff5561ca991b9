// Publications: background batches, normal-publish drafts, opportunity tasks and their records.

import type { BusinessMode } from "../bridge";
import type { MaterialFallbackAudit, MaterialMapping, SizeSubstitutionAudit } from "./publish-substitutions";

/**
 * Has the same two members as PublishMode in products.ts. TypeScript compares them by structure,
 * so values pass between the two until one of them changes.
 */
export type PublishMode = "normal" | "opportunity";

// Background batches

export interface PublicationBatchOptions {
  product_ids: string[];
  store_credential_ids: string[];
  mode: PublishMode;
  publish_inventory_rule: "custom" | "source";
  minimum_source_stock: number;
  /**
   * null means that no number is given, which differs from an inventory of 0; a truthiness test
   * would confuse the two.
   */
  publish_inventory: number | null;
  publish_price_multiplier: number | null;
}

/**
 * Adds to the options what is needed only on sending. Options can be held and edited as
 * PublicationBatchOptions without any confirmation in them.
 */
export interface PublicationBatchRequest extends PublicationBatchOptions {
  request_id: string;
  /**
   * The literal type true means that a request with false, or without the field, does not compile;
   * the confirmation has to be written out.
   */
  confirm_live_submit: true;
}

export interface PublicationBatchAccepted {
  accepted: true;
  id: string;
  total: number;
  created_at: string;
  mode: PublishMode;
}

export type BatchItemState =
  | "queued" | "running" | "queueing" | "dispatched" | "skipped" | "failed"
  | "interrupted" | "cancelled" | "review_required" | "attention" | "done";

/**
 * Seven display values stand against eleven states, and no member of this union says which states
 * it covers. display_status is optional on an item, so a reader must be able to fall back on
 * state.
 */
export type BatchItemDisplay = "success" | "failed" | "review" | "stopped" | "skipped" | "waiting" | "running";

export interface PublicationBatchItem {
  id: string;
  title: string;
  store_name: string;
  state: BatchItemState;
  display_status?: BatchItemDisplay;
  status_label?: string;
  status_reason?: string;
  error?: string;
  phase?: string;
}

export interface PublicationBatchSummary {
  active: number;
  success: number;
  failed: number;
  running: number;
  waiting: number;
  review: number;
  stopped: number;
  skipped: number;
}

/**
 * Leaves out the items, so a page of batches stays small. PublicationBatch extends it with the
 * items and the progress.
 */
export interface PublicationBatchEntry {
  id: string;
  created_at: string;
  mode: PublishMode;
  total: number;
}

export interface PublicationBatch extends PublicationBatchEntry {
  state: string;
  summary?: PublicationBatchSummary;
  /**
   * Partial, so a state without items may have no key; read it as counts[state] ?? 0.
   */
  counts?: Partial<Record<BatchItemState, number>>;
  execution?: { queued?: number; running?: number; unknown?: number };
  items: PublicationBatchItem[];
}

/**
 * Gives no total, so a reader can offer a next page but cannot work out the number of pages.
 */
export interface PublicationBatchPage {
  items: PublicationBatchEntry[];
  has_more: boolean;
}

// Drafts

export type PublishStepKey =
  | "select_context" | "sync_store" | "sync_catalog" | "upload_images"
  | "auto_fill" | "build_payload" | "validate" | "submit";

/** The steps of a publication in their order. */
export const publishStepLabels: Readonly<Record<PublishStepKey, string>> = {
  select_context: "选择资料包与授权店铺",
  sync_store: "同步店铺信息",
  sync_catalog: "同步发布规则",
  upload_images: "上传图片",
  auto_fill: "自动补齐发布字段",
  build_payload: "生成发布参数",
  validate: "本地必填校验",
  submit: "提交 SHEIN",
};

/**
 * Every field is optional and several overlap: level and severity, then field, path and location,
 * then message, reason and error_message. A reader has to try each name in turn and cope with an
 * issue that has none of them.
 */
export interface ValidationIssue {
  level?: string;
  severity?: string;
  field?: string;
  path?: string;
  location?: string;
  message?: string;
  reason?: string;
  error_message?: string;
  source?: string;
  action?: string;
}

export interface DraftValidation {
  /**
   * undefined is not the same as false: the first carries no verdict, the second says not ready.
   */
  ready?: boolean;
  error_count?: number;
  sku_count?: number;
  issues?: ValidationIssue[];
}

export interface PipelineTask {
  /**
   * Both 完成 and 已完成 are members, so a test for completion has to accept the two. Cancelled is 取消
   * here but 已取消 in an opportunity task, so the two status types cannot share one comparison.
   */
  status: "待处理" | "排队中" | "运行中" | "完成" | "已完成" | "失败" | "取消";
  current_step?: string;
  error_message?: string;
  submit?: boolean;
}

export interface PublicationOutcome {
  state: string;
  can_retry?: boolean;
  message?: string;
  confirmed_at?: string;
  child_draft_ids?: string[];
}

export interface DraftSkuSummary {
  key?: string;
  name: string;
  source_platform?: string;
  source_url?: string;
  original_supplier_code?: string;
  publish_supplier_code?: string;
  /**
   * Can be absent, null, a number or text. Test for null and undefined with == null, which lets a
   * real 0 through.
   */
  source_price?: number | string | null;
  source_price_currency?: string;
  publish_price?: number | string | null;
  publish_price_currency?: string;
  publish_inventory?: number | null;
  publish_site?: string;
}

/**
 * Numbers may be held as text, as an input field gives them. Convert before calculating: "10" + 5
 * is "105".
 */
export interface DraftFormSku {
  supplier_sku?: string;
  source_variant_id?: string;
  source_options?: unknown;
  price?: number | string;
  stock?: number | string;
  length?: number | string;
  width?: number | string;
  height?: number | string;
  weight?: number | string;
  sale_attribute_list?: unknown[];
  _manual_cost?: { price: number | string; currency: string };
  /**
   * Lets unnamed fields through, at the cost that a misspelled name also compiles and reads as
   * unknown. The same holds for DraftFormSkc and DraftForm.
   */
  [field: string]: unknown;
}

export interface DraftFormSkc {
  supplier_code?: string;
  source_main_option?: { value?: string; [field: string]: unknown };
  sku_list?: DraftFormSku[];
  image_info?: unknown;
  [field: string]: unknown;
}

/** The editable SHEIN form; the Core keeps further fields of its own in it. */
export interface DraftForm {
  title?: string;
  description?: string;
  brand_code?: string;
  category_id?: string | number;
  product_type_id?: string | number;
  product_id?: string;
  site_list?: unknown[];
  product_attribute_list?: unknown[];
  size_attribute_list?: unknown[];
  suggested_retail_price?: unknown;
  skc_list?: DraftFormSkc[];
  images?: unknown[];
  variant_support_issues?: unknown[];
  pipeline_task?: PipelineTask;
  _publication_outcome?: PublicationOutcome;
  _manual_product?: unknown;
  /** The longest title that the store takes in the category. */
  _title_limit?: number | undefined;
  /** While it goes out: the colours as the seller has edited them, with what is off sale. */
  _edited_skcs?: DraftFormSkc[] | undefined;
  _publish_material_fallback?: MaterialFallbackAudit;
  _publish_material_mapping?: MaterialMapping;
  /**
   * The explicit undefined allows clearing the field by assignment even under
   * exactOptionalPropertyTypes. JSON.stringify leaves such a field out, so a receiver cannot tell
   * clearing from absence.
   */
  _publish_size_substitutions?: SizeSubstitutionAudit | undefined;
  [field: string]: unknown;
}

export interface PublishDraft {
  id: string;
  pack_id: string;
  product_id: string;
  store_credential_id: string;
  business_mode: BusinessMode | "";
  target_market: string;
  publish_site: string;
  /**
   * The form has its own category_id and product_type_id, and the types do not keep the pairs
   * equal; a change to one does not reach the other. Values may be text or number, so "12" === 12
   * is false; convert both before comparing.
   */
  category_id?: string | number;
  product_type_id?: string | number;
  status: string;
  error_message: string;
  remote_spu_name?: string;
  submitted_at?: string;
  created_at: string;
  updated_at: string;
  source_platform?: string;
  source_url?: string;
  /**
   * Minimum and maximum can each be null or absent, so check both before showing a range.
   */
  source_price_min?: number | null;
  source_price_max?: number | null;
  source_price_currency?: string;
  publish_price_min?: number | null;
  publish_price_max?: number | null;
  publish_price_currency?: string;
  publish_inventory_min?: number | null;
  publish_inventory_max?: number | null;
  original_supplier_code?: string;
  publish_supplier_code?: string;
  sku_summaries?: DraftSkuSummary[];
  validation?: DraftValidation;
  payload?: Record<string, unknown>;
  remote_status?: Record<string, unknown>;
  remote_product?: Record<string, unknown>;
  remote_result?: Record<string, unknown>;
  category_match?: Record<string, unknown>;
  /**
   * The one nested object that a draft must have; validation, payload and the remote results are
   * optional.
   */
  form: DraftForm;
}

export interface PipelineStep {
  /**
   * Plain text and not PublishStepKey, so check that publishStepLabels has the key before using
   * its label, or show title.
   */
  key: string;
  title: string;
  /** 完成, 运行中, 失败, 需补齐, 已跳过, 待核对; any other value means waiting. */
  status: string;
  description: string;
  issues: ValidationIssue[];
}

/**
 * Pairs the draft with its steps, so both can be replaced from one reply. current_step is plain
 * text, and the type does not guarantee that it matches a key in steps.
 */
export interface PipelineReport {
  draft: PublishDraft;
  steps: PipelineStep[];
  current_step: string;
}

export interface PipelineQueued {
  pipeline: PipelineReport;
  message?: string;
}

// Opportunity tasks

export type OpportunityTaskStatus = "待准备" | "准备中" | "待确认" | "发布中" | "成功" | "失败" | "已取消";

/**
 * Holds its prices, inventory and validation directly and has no form, so code written for
 * PublishDraft cannot read it without a check.
 */
export interface OpportunityPublishTask {
  id: string;
  status: OpportunityTaskStatus;
  product_id: string;
  product_title: string;
  pack_id: string;
  store_credential_id: string;
  store_name: string;
  publish_supplier_code?: string;
  publish_price_min?: number | null;
  publish_price_max?: number | null;
  publish_price_currency?: string;
  publish_inventory_min?: number | null;
  publish_inventory_max?: number | null;
  remote_spu_name?: string;
  submitted_at?: string;
  created_at?: string;
  error_message: string;
  result_requires_manual_confirmation?: boolean;
  business_mode?: BusinessMode | "";
  target_market?: string;
  publish_site?: string;
  category_match?: Record<string, unknown>;
  opportunity?: Record<string, unknown>;
  validation?: DraftValidation;
  remote_result?: Record<string, unknown>;
}

// Records

export type RecordDisplayStatus = "处理中" | "成功" | "失败" | "待核对" | "已取消";

/** One publication attempt made from this computer. */
export interface PublicationRecord {
  id: string;
  /**
   * Does not narrow the type: draft and opportunity_task are both optional whichever mode is set.
   * Check the object itself before reading from it.
   */
  publish_mode: PublishMode;
  display_status: RecordDisplayStatus;
  source_id: string;
  product_title: string;
  store_name: string;
  business_mode: BusinessMode | "";
  target_market: string;
  target_site_abbr: string;
  source_platform: string;
  source_url: string;
  source_price?: number | null;
  source_price_currency?: string;
  product_sku?: string;
  remote_spu_name?: string;
  submitted_at?: string;
  created_at: string;
  updated_at: string;
  error_message: string;
  draft?: PublishDraft;
  opportunity_task?: OpportunityPublishTask;
}

export interface PublicationRecordPage {
  items: PublicationRecord[];
  total: number;
  page: number;
  page_size: number;
}

/**
 * store_credential_id can be filtered on although a record does not carry it at its top level; it
 * is found only in the nested draft or opportunity_task.
 */
export interface PublicationRecordQuery {
  target_market?: string;
  publish_mode?: PublishMode;
  display_status?: RecordDisplayStatus;
  store_credential_id?: string;
  target_site?: string;
  keyword?: string;
  page?: number;
  page_size?: number;
}
