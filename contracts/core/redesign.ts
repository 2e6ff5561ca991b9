// AI image redesign: requests, runs and their review.

export type RedesignEntry = "global" | "pack" | "single";
export type RedesignMode = "background" | "model" | "custom";

/**
 * The state of one image. The run that holds it has its own union, RedesignRunStatus, and the two
 * share "queued", "paused" and "cancelled", so the compiler does not notice when one is tested in
 * place of the other for these words.
 */
export type RedesignItemState =
  | "queued" | "analyzing" | "generating" | "downloading" | "review" | "failed" | "held" | "paused" | "cancelled";

export type RedesignRunStatus =
  | "queued" | "running" | "waiting" | "paused" | "cancelled" | "service_error" | "completed" | "reviewed";

export interface RedesignInstruction {
  /** 0 when never written. */
  revision: number;
  mode: RedesignMode;
  instruction: string;
  negative_instruction: string;
  custom_instruction: string;
  custom_negative_instruction: string;
  history: { id: string; created_at: string; instruction: string; negative_instruction: string }[];
}

/**
 * The selection of images. RedesignStart extends it, so a field added here becomes part of every
 * start order as well.
 */
export interface RedesignScope {
  entry: RedesignEntry;
  pack_ids: string[];
  product_ids: string[];
  /** Empty: the whole pack. */
  image_ids: string[];
  include_heat: boolean;
  /**
   * A lookup with a key that is not in the record gives undefined at run time, although the value
   * type is string.
   */
  source_overrides: Record<string, string>;
}

export interface RedesignTarget {
  pack_id: string;
  pack_title: string;
  product_title: string;
  image_id: string;
  slot_key: string;
  scope_key: string;
  scope_label: string;
  title: string;
  source_url: string;
  source_available: boolean;
  error: string;
  sources: { asset_id: string; label: string }[];
  selected_source_asset_id: string;
}

/**
 * Targets and issues come side by side: a reply may hold usable targets and complaints at once, so
 * a filled issues list does not mean that targets is empty.
 */
export interface RedesignScopeReply {
  targets: RedesignTarget[];
  issues: string[];
}

export interface RedesignStart extends RedesignScope {
  instruction_revision: number;
  request_id: string;
  try_one: boolean;
  /**
   * Absent and empty are different here: `??` keeps an empty text, whereas `||` would replace it.
   */
  instruction?: string;
  negative_instruction?: string;
  mode?: RedesignMode;
}

export interface RedesignCandidate {
  id: string;
  url: string;
  verdict: string;
  can_adopt: boolean;
  /**
   * An entry is plain text or an object whose fields are all optional. Narrow with typeof first,
   * and expect an object that has neither reason nor message.
   */
  issues: (string | { region?: string; reason?: string; message?: string; code?: string })[];
  /**
   * Two of these are literal types, so code that builds a candidate with ai_review_performed set
   * to true does not compile. Data parsed from JSON gets no such check.
   */
  metadata: { provider: string; review_method: "manual"; ai_review_performed: false };
}

export type RedesignChoice = "candidate" | "original";

export interface RedesignItem {
  id: string;
  pack_id: string;
  image_id: string;
  scope_key: string;
  scope_label: string;
  title: string;
  product_title: string;
  pack_title: string;
  /** The source of this image's instruction; absent: that of its run. */
  entry?: RedesignEntry;
  revision: number;
  state: RedesignItemState;
  /**
   * Null as long as there is no choice. A value here is not enough to rely on, since
   * choice_current and stale are told separately.
   */
  choice: RedesignChoice | null;
  choice_current: boolean;
  stale: boolean;
  uncertain: boolean;
  source_available: boolean;
  source_url: string;
  selected_source_asset_id: string;
  source_asset_id: string;
  error: string;
  /** Oldest first. */
  candidates: RedesignCandidate[];
}

/** The image connection that a run works with. */
export interface RedesignModels {
  ai_redesign_provider: string;
  reference_understanding_enabled: boolean;
}

export interface RedesignRun {
  id: string;
  status: RedesignRunStatus;
  created_at: string;
  entry: RedesignEntry;
  mode: RedesignMode;
  instruction: string;
  negative_instruction: string;
  models: RedesignModels;
  try_one: boolean;
  message?: string;
  items: RedesignItem[];
  /** Absent values follow from the images. */
  chosen?: number;
  /**
   * Absent is not the same as false: false is an answer, absent leaves the value to be worked out
   * from the items. Use `??` for the fallback, as `||` would also override a stated false.
   */
  active?: boolean;
  can_review?: boolean;
  can_continue?: boolean;
}

/**
 * The status is any string here, so it must be narrowed before it can serve as a
 * RedesignRunStatus.
 */
export interface RedesignRunState {
  id: string;
  status: string;
}

export interface RedesignChoiceOrder {
  item_id: string;
  choice: RedesignChoice;
  expected_revision: number;
  /**
   * Optional because "original" names no candidate. The type does not tie it to choice, so an
   * order for "candidate" compiles without it too.
   */
  candidate_id?: string;
}

export interface RedesignChoicesReply {
  adopted: number;
  /** Had a choice already, which stays. */
  skipped: number;
  failed: number;
  items: { item_id: string; status: string; message: string }[];
}

/**
 * Another vocabulary than RedesignRunStatus; only "queued", "reviewed" and "cancelled" occur in
 * both.
 */
export type ImageRunStatus = "queued" | "active" | "review" | "attention" | "reviewed" | "cancelled";

export interface ImageRunSummary {
  id: string;
  created_at: string;
  titles: string[];
  pack_count: number;
  provider: string;
  model: string;
  access_mode: string;
  image_size: string;
  scope_count: number;
  status: ImageRunStatus;
  generated: number;
  chosen: number;
  total: number;
  queued: number;
  active: number;
  attention: number;
}

export interface ImageTaskCenterPage {
  items: ImageRunSummary[];
  total: number;
  /**
   * Covers four of the six values of ImageRunStatus; reviewed and cancelled runs have no figure
   * here.
   */
  counts: { queued: number; active: number; review: number; attention: number };
  queue: { limit: number };
}

/**
 * A flat record: the grsai fields are required whichever provider is chosen, so their presence
 * says nothing about the provider in use.
 */
export interface ImageConnection {
  revision: number;
  provider: "agnes" | "grsai" | "google";
  reference_understanding_enabled: boolean;
  agnes_image_model: string;
  agnes_vision_model: string;
  grsai_base_url: string;
  grsai_image_model: string;
  grsai_vision_model: string;
  grsai_image_size: string;
  grsai_quality: string;
  grsai_aspect_ratio: string;
  grsai_timeout_seconds: number;
  grsai_api_key_configured: boolean;
  grsai_key_unavailable: boolean;
  grsai_models: GrsaiModel[];
}

export interface GrsaiModel {
  id: string;
  label: string;
  image_sizes: string[];
  qualities: string[];
  aspect_ratios: string[];
  default_image_size: string;
  default_quality: string;
  default_aspect_ratio: string;
  note?: string;
}
