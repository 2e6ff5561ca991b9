import type { HeatMapItem } from "../../../contracts/core/heat-maps";
import type { PackImage } from "../../../contracts/core/packs";
import type { Core } from "../core";
import { addVersion, changeSlots, isLocked, NO_PICTURE } from "./slots";
import { recordsOf, type StoredPack } from "../records";

export interface StoredHeatImage {
  id: string;
  file_path: string;
}

export const heatImagesOf = (core: Core) => core.store.collection<StoredHeatImage>("heat-map-images");

export const isHeatSlot = (image: PackImage) => image.slot_key.startsWith("heat_");

/** The enabled entries of a market, the least used first. */
export function enabledHeatMaps(core: Core, market: string): HeatMapItem[] {
  return recordsOf(core.store).heatMaps
    .all()
    .filter((item) => item.target_market === market && item.status === "启用" && item.images.length)
    .sort((a, b) => a.usage_count - b.usage_count);
}

/** Fills the heat slots of every colour from the entry's pictures in turn; earlier pictures stay as versions. */
export function fillHeatSlots(core: Core, pack: StoredPack, item: HeatMapItem): StoredPack {
  const { heatMaps } = recordsOf(core.store);
  const files = item.images.flatMap((image) => heatImagesOf(core).get(image.id)?.file_path ?? []);
  const changes = new Map<string, Partial<PackImage>>();
  for (const slot of pack.images.filter(isHeatSlot)) {
    const file_path = files[(Number(slot.slot_key.slice("heat_".length)) - 1) % files.length];
    if (file_path && !isLocked(slot) && slot.status !== "生成中") {
      changes.set(slot.id, addVersion(core, slot, { ...NO_PICTURE, file_path }, "热图素材"));
    }
  }
  const used = heatMaps.get(item.id) ?? item;
  heatMaps.put({ ...used, usage_count: used.usage_count + 1, last_used_at: core.now() });
  return changeSlots(core, pack, changes);
}
