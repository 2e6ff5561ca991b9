/*
 * Renders the button by which a card's picture is dragged or selected; its behaviour comes from
 * handleProps, and its label falls back from title to slot_key to a fixed word.
 */
import type { PackImage } from "../../../contracts/core/packs";
import type { ImageDrag } from "./use-image-drag";

export function ImageDragHandle({ drag, image }: { drag: ImageDrag; image: PackImage }) {
  return (
    <button
      type="button"
      className="image-drag-handle"
      data-image-drag-handle="true"
      aria-label={`拖动换位 ${image.title || image.slot_key || "图片"}`}
      {...drag.handleProps(image)}
    >
      <span aria-hidden="true">⠿</span>
      <span>拖动换位</span>
    </button>
  );
}
