import type { HeatMapItem } from "../../../contracts/core/heat-maps";
import type { PackImage } from "../../../contracts/core/packs";
import type { Core } from "../core";
import { addVersion, changeSlots, isLocked, NO_PICTURE } from "./slots";
import { recordsOf, type StoredPack } from "../records";
import { createModelSettings } from "../settings/model-settings";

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

/** What a pack gets without the seller's choice: one entry for all colours, or one for each, as the settings say. */
export function fillFromLibrary(core: Core, pack: StoredPack, market: string): StoredPack {
  const shared = createModelSettings(core).read().heat_map_assignment_rule === "same";
  const enabled = enabledHeatMaps(core, market);
  return fillHeatSlots(core, pack, shared ? enabled.slice(0, 1) : enabled);
}

/** Fills every colour's heat slots with the pictures of one entry; earlier pictures stay as versions. */
export function fillHeatSlots(core: Core, pack: StoredPack, items: HeatMapItem[]): StoredPack {
  const { heatMaps } = recordsOf(core.store);
  const colours = [...new Set(pack.images.map((image) => image.scope_key))];
  const used = items.slice(0, colours.length);
  if (!used.length) return pack;
  const files = used.map((item) => item.images.flatMap((image) => heatImagesOf(core).get(image.id)?.file_path ?? []));
  const changes = new Map<string, Partial<PackImage>>();
  for (const slot of pack.images.filter(isHeatSlot)) {
    const own = files[colours.indexOf(slot.scope_key) % files.length] ?? [];
    const file_path = own[(Number(slot.slot_key.slice("heat_".length)) - 1) % own.length];
    if (file_path && !isLocked(slot) && slot.status !== "生成中") {
      changes.set(slot.id, addVersion(core, slot, { ...NO_PICTURE, file_path }, "热图素材"));
    }
  }
  for (const item of used) heatMaps.patch(item.id, { usage_count: item.usage_count + 1, last_used_at: core.now() });
  return changeSlots(core, pack, changes);
}
