import { randomUUID } from "node:crypto";
import type { PackImage, PackVariant } from "../../../contracts/core/packs";
import type { ProductVariant } from "../../../contracts/core/products";
import type { Core } from "../core";
import { groupBy } from "../group-by";
import { addVersion, hasPicture, isLocked, NO_PICTURE, type SlotPicture } from "./slots";

/** What a picture place of a new colour begins with. */
export type SlotContent = SlotPicture & Pick<PackImage, "slot_key" | "title" | "status">;

/** What a colour is known by, whatever the seller calls it later. */
export const colourKey = (variant: ProductVariant): string => variant.main_option?.source_value_id || variant.color;

/** A pack without SKUs has one colour without a name. */
export function coloursOf(variants: PackVariant[]): [key: string, members: PackVariant[]][] {
  return variants.length ? [...groupBy(variants, colourKey)] : [["", []]];
}

/** The picture places of one colour, each with a history of its own. */
export function colourSlots(
  core: Core, packId: string, [scopeKey, members]: [string, PackVariant[]], contents: readonly SlotContent[], operation: string,
): PackImage[] {
  return contents.map((content) => {
    const slot: PackImage = {
      ...emptySlot(packId, scopeKey, members[0]?.color ?? "", content.slot_key, content.title, core.now()),
      source_variant_snapshot_ids: members.map((variant) => variant.id),
      ...(isLocked(content) && { status: content.status }),
    };
    return hasPicture(content) ? { ...slot, ...addVersion(core, slot, content, operation) } : slot;
  });
}

export const inOrder = (images: PackImage[]): PackImage[] => images.map((image, sort_order) => ({ ...image, sort_order }));

export function emptySlot(
  packId: string, scopeKey: string, scopeLabel: string, slotKey: string, title: string, now: string,
): PackImage {
  return {
    id: `image-${randomUUID()}`,
    pack_id: packId,
    slot_key: slotKey,
    scope_key: scopeKey,
    scope_label: scopeLabel,
    title,
    status: "待生成",
    ...NO_PICTURE,
    updated_at: now,
    version_count: 0,
    initial_version_id: "",
    current_version_id: "",
    source_variant_snapshot_ids: [],
    sort_order: 0,
  };
}
