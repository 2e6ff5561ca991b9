// Counts the images of a publish form by what SHEIN has answered for each; an address of its own means that it has the image.
import { isRecord, recordsIn } from "../../../contracts/checks/contract-values";

export type PublishImageState = "ready" | "failed" | "pending";

export interface PublishImageSummary {
  total: number;
  ready: number;
  failed: number;
  pending: number;
  remaining: number;
  /** Absent while there is no image. */
  percent?: number;
  items: { ordinal: number; label: string; state: PublishImageState }[];
}

type Fields = Record<string, unknown>;

const MAX_LABEL = 120;

/**
 * A form that is no record gives undefined, while a form without images gives a summary of zeros,
 * so callers can tell "unknown" from "none yet". In the second case percent is left out, which
 * avoids dividing by zero.
 */
export function summarizePublishImages(form: unknown): PublishImageSummary | undefined {
  if (!isRecord(form)) return undefined;
  const skcImages = recordsIn(form.skc_list).flatMap((skc) => recordsIn(skc.image_info));
  // The flat list counts only when no colour holds an image. The two are never added together, so
  // an image named in both is not counted twice.
  const images = skcImages.length ? skcImages : recordsIn(form.images);
  const items = images.map((image, index) => ({ ordinal: index + 1, label: labelOf(image), state: stateOf(image) }));
  const total = items.length;
  const ready = items.filter(({ state }) => state === "ready").length;
  const failed = items.filter(({ state }) => state === "failed").length;
  // Rounding down keeps 100 percent for the finished case: 199 ready of 200 gives 99. The three
  // states exclude each other, so pending is simply what is left, and remaining covers failed and
  // pending together.
  return {
    total,
    ready,
    failed,
    pending: total - ready - failed,
    remaining: total - ready,
    ...(total > 0 && { percent: Math.floor((ready * 100) / total) }),
    items,
  };
}

/**
 * The address is looked at first, so an image that SHEIN already has stays ready even if an
 * earlier error is still noted on it.
 */
function stateOf(image: Fields): PublishImageState {
  if (hasText(image.shein_image_url)) return "ready";
  return image.upload_status === "failed" || hasText(image.upload_error) ? "failed" : "pending";
}

/**
 * Blank or missing parts are dropped before joining, so no separator is left dangling. With
 * neither part the label is "".
 */
const labelOf = ({ scope_label, title }: Fields) => [scope_label, title].filter(hasText).join(" · ").slice(0, MAX_LABEL);

const hasText = (value: unknown): value is string => typeof value === "string" && value.trim() !== "";
