// Measurements of a pack: filled from another colour of the product, or from the product's template.
import { ask, get, request } from "../../core-api/client";

/**
 * Extended by the types below, so that sizeText can label any of their entries.
 */
interface SizeKey {
  color: string;
  size: string;
}

/**
 * part_name tells apart equal measurements of an outfit's pieces, such as 胸围 of 上衣. The display
 * falls back to attribute_id when name is empty.
 */
export interface Measurement {
  part_name?: string;
  name: string;
  attribute_id: string;
  value: string;
  unit?: string;
}

/**
 * The measurements to be written into one variant. The reuse dialog uses variant_id as row key, so
 * a variant should occur once in a list of changes.
 */
interface SizeFill extends SizeKey {
  variant_id: string;
  measurements: Measurement[];
}

/**
 * measured and fill are counts of fields, not values. With measured at 0 and no provenance the
 * size is labelled 缺少测量.
 */
export interface SizeCoverage extends SizeKey {
  measured: number;
  fill: number;
  /** How earlier values were filled. */
  provenance?: { policy: string; donor_color?: string; inherited_fields?: { donor_color?: string }[] };
}

export interface SizeReusePreview {
  pack_id: string;
  /**
   * The reference colour this preview was computed with; the dialog shows it as selected and
   * passes it along when refreshing.
   */
  donor_key: string;
  /**
   * Goes back unchanged when applying, which ties the request to the plan the user has seen.
   */
  preview_hash: string;
  /**
   * The dialog offers its confirmation checkbox only when this is true.
   */
  can_apply: boolean;
  skc_count: number;
  sku_count: number;
  /** Colours with a complete collected record. */
  donors: { key: string; color: string; sizes: string[]; fields: unknown[] }[];
  coverage: SizeCoverage[];
  /** Measured values that differ from the reference. */
  conflicts: (SizeKey & { field: string; current: string; reference: string })[];
  /**
   * Sizes for which the reference has no counterpart; a neighbouring size is not used instead.
   */
  uncovered: SizeKey[];
  changes: (SizeFill & { donor_color: string })[];
}

export interface SizeTemplateRow {
  size: string;
  attribute_id: string;
  name: string;
  value: string;
  unit: string;
  part_name?: string;
}

export interface SizeTemplateState {
  template: { rows: SizeTemplateRow[]; source: string; updated_at: string } | null;
  available_sizes: string[];
  /** How the Core's own filling of a new pack went. */
  auto_status: {
    status: string;
    summary: {
      message?: string;
      updated_skus?: number;
      fields_copied?: number;
      conflicts?: (SizeKey & { field: string })[];
      uncovered?: SizeKey[];
    };
  } | null;
}

export interface SizeTemplatePreview {
  pack_id: string;
  template_id: string;
  preview_hash: string;
  can_apply: boolean;
  changes: SizeFill[];
  conflicts: (SizeKey & { field: string; current: string; template: string })[];
  uncovered: SizeKey[];
}

/**
 * The counts common to both apply calls; each call adds one field of its own to them.
 */
interface FillResult {
  updated_skcs: number;
  updated_skus: number;
}

const BASE = "/api/pack-size-reuse";

/** Without a pack the Core takes the product's first one and names it in its answer. */
export interface SizeTarget {
  productId: string;
  packId?: string | undefined;
}

/**
 * An absent or empty packId spreads to nothing, so the key is missing from the body instead of
 * being sent empty: p1 with "" gives only product_id p1.
 */
const targetOf = ({ productId, packId }: SizeTarget) => ({ product_id: productId, ...(packId && { pack_id: packId }) });

/**
 * Without a donorKey the body names no reference, and the donor_key of the answer tells which one
 * was taken.
 */
export const previewSizeReuse = (target: SizeTarget, donorKey?: string) =>
  ask<SizeReusePreview>(`${BASE}/preview`, { ...targetOf(target), ...(donorKey && { donor_key: donorKey }) }, { donors: [{ sizes: [], fields: [] }], coverage: [], conflicts: [], uncovered: [], changes: [{ measurements: [] }] });

/**
 * The pack comes from the plan and not from the target, because the target may have named none.
 * confirm_same_style is always sent as true, so the caller must have the user's confirmation
 * before calling this.
 */
export const applySizeReuse = (productId: string, plan: SizeReusePreview, requestId: string) =>
  request<FillResult & { donor_color: string }>(`${BASE}/apply`, "POST", {
    product_id: productId,
    pack_id: plan.pack_id,
    donor_key: plan.donor_key,
    preview_hash: plan.preview_hash,
    request_id: requestId,
    confirm_same_style: true,
  }, { shape: { updated_skcs: 0, updated_skus: 0, donor_color: "" } });

/**
 * Encoding keeps the id a single path segment: "a/b" becomes "a%2Fb".
 */
const templatePath = (productId: string) => `${BASE}/templates/${encodeURIComponent(productId)}`;

export const getSizeTemplate = ({ productId, packId }: SizeTarget) =>
  get<SizeTemplateState>(`${templatePath(productId)}${packId ? `?pack_id=${encodeURIComponent(packId)}` : ""}`, { available_sizes: [] });

/**
 * Sends the rows as one complete list and answers with the same type as getSizeTemplate, so a
 * caller can take over the new state without another read.
 */
export const saveSizeTemplate = ({ productId, packId }: SizeTarget, source: string, rows: readonly SizeTemplateRow[]) =>
  request<SizeTemplateState>(templatePath(productId), "PUT", { ...(packId && { pack_id: packId }), source, rows }, { shape: { available_sizes: [] } });

export const previewSizeTemplate = (target: SizeTarget) =>
  ask<SizeTemplatePreview>(`${BASE}/template-preview`, targetOf(target), { changes: [{ measurements: [] }], conflicts: [], uncovered: [] });

/**
 * Works like applySizeReuse, with template_id in the place of the donor key, and has the same
 * precondition on confirmation.
 */
export const applySizeTemplate = (productId: string, plan: SizeTemplatePreview, requestId: string) =>
  request<FillResult & { fields_copied: number }>(`${BASE}/template-apply`, "POST", {
    product_id: productId,
    pack_id: plan.pack_id,
    template_id: plan.template_id,
    preview_hash: plan.preview_hash,
    request_id: requestId,
    confirm_same_style: true,
  }, { shape: { updated_skcs: 0, updated_skus: 0, fields_copied: 0 } });
