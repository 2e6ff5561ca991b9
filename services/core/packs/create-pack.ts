import { randomUUID } from "node:crypto";
import type { Product, ProductVariant } from "../../../contracts/core/products";
import type { Core } from "../core";
import { recordsOf, type StoredPack } from "../records";
import { createModelSettings } from "../settings/model-settings";
import { writeCopy } from "../tasks/copywriter";
import { coloursOf, colourSlots, inOrder, type SlotContent } from "./colour-slots";
import { copyParts, takeSkus } from "./follow-product";
import { fillFromLibrary, isHeatSlot } from "./heat-images";
import { collectedAssets, hasPicture, NO_PICTURE } from "./slots";

const SLOTS = [
  ["main", "主图"], ["showcase", "款式展示"], ["scene", "场景展示"], ["detail", "材质细节"], ["marketing", "营销图"],
  ["ad", "广告图"], ["extra", "备用补充"], ["heat_1", "热图 1"], ["heat_2", "热图 2"], ["heat_3", "热图 3"], ["heat_4", "热图 4"],
] as const;

export interface PackOrder {
  id?: string;
  /** Only these SKUs of the product. */
  variants?: ProductVariant[];
  /** The pack that it is split from, with the pictures that go along: its words and pictures are the seller's. */
  from?: { pack: StoredPack; pictures: SlotContent[] };
}

/** Copies a collected product into a pack: one scope per colour, filled with the colour's collected pictures. */
export function createPack(core: Core, product: Product, { id = `pack-${randomUUID()}`, variants: chosen, from }: PackOrder = {}): StoredPack {
  const records = recordsOf(core.store);
  const now = core.now();
  const { variants, taken } = takeSkus(id, chosen ?? records.variants.all().filter((variant) => variant.product_id === product.id));
  const images = coloursOf(variants).flatMap((colour) => {
    if (from) return colourSlots(core, id, colour, from.pictures, "拆分素材包");
    const collected = collectedAssets(core, product.id, colour[1]);
    return colourSlots(core, id, colour, collectedPictures(collected.map((asset) => asset.id)), "采集图片");
  });

  const settings = createModelSettings(core).read();
  const isRewritten = settings.auto_rewrite_pack_copy_enabled && product.description.trim() !== "" &&
    settings.auto_rewrite_pack_copy_sources.includes(product.import_source_platform);
  const { title, description } = from?.pack ?? (isRewritten ? writeCopy(product) : product);
  records.products.patch(product.id, { pack_status: "已生成" });
  const pack = records.packs.put({
    id,
    product_id: product.id,
    title,
    description,
    status: "已生成",
    images: inOrder(images),
    variants,
    variant_summary: { snapshot_status: "snapshot" },
    taken: { copy: copyParts(product), skus: taken },
    localizations: from?.pack.localizations ?? [],
    updated_at: now,
    created_at: now,
    ...(from && { parent_pack_id: from.pack.id }),
  });
  return settings.heat_map_enabled && !from ? fillFromLibrary(core, pack, product.target_market) : pack;
}

function collectedPictures(assetIds: string[]): SlotContent[] {
  return SLOTS.map(([slot_key, title], index) => {
    const asset_id = slot_key.startsWith("heat_") ? null : assetIds[index] ?? null;
    return { ...NO_PICTURE, slot_key, title, status: "待生成", asset_id };
  });
}

/** The product's first SKUs, in a pack that was made without any: each colour begins with the pictures that the pack shows. */
export function addFirstSkus(core: Core, pack: StoredPack, product: Product, sources: ProductVariant[]): void {
  const { variants, taken } = takeSkus(pack.id, sources);
  const [first = ["", []], ...others] = coloursOf(variants);
  const [scope_key, members] = first;
  const own = pack.images.map((image) => ({
    ...image, scope_key, scope_label: members[0]?.color ?? "", source_variant_snapshot_ids: members.map((variant) => variant.id),
  }));
  const images = inOrder([...own, ...others.flatMap((colour) => colourSlots(core, pack.id, colour, own, "沿用图片"))]);
  const filled = recordsOf(core.store).packs.put({ ...pack, variants, images, taken: { ...pack.taken, skus: taken }, updated_at: core.now() });
  const isAssigned = own.filter(isHeatSlot).every((slot) => slot.version_count === Number(hasPicture(slot)));
  // The library's pictures go by colour, unless the seller has chosen some himself.
  if (isAssigned && createModelSettings(core).read().heat_map_enabled) fillFromLibrary(core, filled, product.target_market);
}
