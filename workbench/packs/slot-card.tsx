/*
 * Lays out one image slot as a card made of a header, the picture or a placeholder, and a row of
 * actions. Two cards share the header, media and tools: one can be dragged and sent to AI editing,
 * the other is fixed in place. Neither holds state; both draw the slot they are given and pass
 * actions on to the tools.
 */
import { PictureOutlined } from "@ant-design/icons";
import { Button, Image, Tag } from "antd";
import type { ReactNode } from "react";
import type { PackImage } from "../../contracts/core/packs";
import { BatchImagesButton } from "../ai/ai-redesign-ui";
import { ImageDragHandle } from "./layout/image-drag-handle";
import type { ImageDrag } from "./layout/use-image-drag";
import { hasImageContent, isGenerating, slotDescription, slotImageUrl, slotLabel, SLOT_STATUS_COLORS } from "./slots";
import { SlotTools } from "./slot-tools";
import type { SlotActions } from "./use-slot-actions";

interface Props {
  slot: PackImage;
  actions: SlotActions;
}

/**
 * The props from drag are spread first, so the aria-label written here wins over one they might
 * carry. AI editing is sent as a batch of one id, and is off while the slot is generating or
 * locked.
 */
export function ImageSlotCard({ slot, actions, drag, onChanged }: Props & { drag: ImageDrag; onChanged: () => void }) {
  return (
    <article {...drag.cardProps(slot)} aria-label={slotLabel(slot)}>
      <SlotHeader slot={slot}>
        <ImageDragHandle drag={drag} image={slot} />
      </SlotHeader>
      <SlotMedia slot={slot} />
      <div className="image-slot-card-actions">
        <BatchImagesButton
          packId={slot.pack_id}
          imageIds={[slot.id]}
          label="AI 改图"
          disabled={isGenerating(slot) || slot.status === "已锁定"}
          onChanged={onChanged}
        />
        <SlotTools slot={slot} actions={actions} />
      </div>
    </article>
  );
}

/** Heat pictures come from their library: nothing is generated into them, and they keep their places. */
export function HeatSlotCard({ slot, actions }: Props) {
  // No drag props or handle are used here, and the AI button is disabled whatever the slot's
  // status, which keeps the action row in the same shape as on the other card.
  return (
    <article className="image-slot-card" aria-label={slotLabel(slot)}>
      <SlotHeader slot={slot} />
      <SlotMedia slot={slot} />
      <div className="image-slot-card-actions">
        <Button size="small" type="text" className="image-slot-primary-action" disabled>
          AI 改图
        </Button>
        <SlotTools slot={slot} actions={actions} />
      </div>
    </article>
  );
}

/**
 * The status serves both as the tag's text and as the key of its colour. Children come before the
 * title, which is where the drag handle goes.
 */
function SlotHeader({ slot, children }: { slot: PackImage; children?: ReactNode }) {
  return (
    <header className="image-slot-card-header">
      {children}
      <div className="image-slot-title-block">
        <strong title={slotLabel(slot)}>{slotLabel(slot)}</strong>
        <span>{slotDescription(slot)}</span>
      </div>
      <Tag className="image-slot-status" color={SLOT_STATUS_COLORS[slot.status]}>
        {slot.status}
      </Tag>
    </header>
  );
}

/**
 * The image is rendered only when one of the fields that slotImageUrl draws on is filled. Native
 * dragging of the picture is switched off so that it does not compete with dragging the card.
 */
function SlotMedia({ slot }: { slot: PackImage }) {
  return (
    <div className="image-slot-media">
      {hasImageContent(slot) ? (
        <Image
          className="pack-image-preview"
          src={slotImageUrl(slot)}
          alt={slotLabel(slot)}
          draggable={false}
          loading="lazy"
          preview={{ cover: "放大预览" }}
        />
      ) : (
        <div className="image-placeholder">
          <PictureOutlined />
          <span>{slotLabel(slot)}待处理</span>
        </div>
      )}
    </div>
  );
}
