// What a publication submits for a pack's sizes, and packs of one colour each.
import { ask, request } from "../../core-api/client";

/**
 * One collected measurement beside the value that a publication would submit for it.
 */
export interface SizeField {
  part: string;
  name: string;
  original: string | number | null;
  unit: string;
  /** In cm. */
  submitted: string | number | null;
  /** Why the collected value cannot be read. */
  error?: string;
  /**
   * Marks the row as converted, unless the field has an error.
   */
  conversion_required?: boolean;
  conversion?: string;
}

export interface MultipartSizePreview {
  preview_hash: string;
  automatic: boolean;
  color_count: number;
  sku_count: number;
  has_color_differences: boolean;
  rows: { color: string; size: string; fields?: SizeField[] }[];
  parts: unknown[];
}

export interface ColorSplitPlan {
  preview_hash: string;
  /**
   * Must be true before the dialog enables the split.
   */
  all_ready: boolean;
  /**
   * issues are shown as errors and warnings as plain notes, both under their colour.
   */
  items: { label: string; sku_count: number; sizes: string[]; issues: string[]; warnings: string[] }[];
}

export interface ColorSplitResult {
  items: { label: string; sku_count: number }[];
}

const BASE = "/api/pack-size-publish";

/** An answer that lacks what the next step needs is a failure. */
async function complete<T>(answer: Promise<T>, isComplete: (answer: T) => boolean, failure: string): Promise<T> {
  // A rejected request passes through with its own error; the failure text is used only for an
  // answer that did arrive.
  const received = await answer;
  // The null check comes first because the callers' predicates destructure the answer and would
  // throw a TypeError on null.
  if (!received || !isComplete(received)) throw new Error(failure);
  return received;
}

/**
 * An empty rows list counts as complete, and the dialog then shows its message for a pack without
 * sizes.
 */
export const previewPublishSizes = (packId: string) =>
  complete(
    ask<MultipartSizePreview>(`${BASE}/preview`, { pack_id: packId }, { rows: [], parts: [] }),
    ({ preview_hash, rows, parts }) => Boolean(preview_hash) && Array.isArray(rows) && Array.isArray(parts),
    "尺寸预览读取不完整，请重新预览。",
  );

export const previewColorSplit = (packId: string) =>
  complete(
    ask<ColorSplitPlan>(`${BASE}/split-preview`, { pack_id: packId }, { items: [] }),
    ({ preview_hash, items }) => Boolean(preview_hash) && Array.isArray(items),
    "颜色预览读取不完整，请重试。",
  );

/**
 * Unlike in the previews, an empty list is a failure here: { items: [] } throws, since no pack was
 * created.
 */
export const splitByColor = (packId: string, previewHash: string) =>
  complete(
    request<ColorSplitResult>(`${BASE}/split`, "POST", { pack_id: packId, preview_hash: previewHash }, { shape: { items: [] } }),
    ({ items }) => Array.isArray(items) && items.length > 0,
    "尚未生成颜色发布包，请重新预览后核对。",
  );
