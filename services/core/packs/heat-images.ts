import type { HeatMapItem } from "../../../contracts/core/heat-maps";
import type { PackImage } from "../../../contracts/core/packs";
import type { Core } from "../core";
import { addVersion, changeSlots, hasPicture, isLocked, NO_PICTURE } from "./slots";
import { recordsOf, type StoredPack } from "../records";
import { createModelSettings } from "../settings/model-settings";

export interface StoredHeatImage {
  id: string;
  file_path: string;
}

export const heatImagesOf = (core: Core) => core.store.collection<StoredHeatImage>("heat-map-images");

const SLOTS_PER_COLOUR = 4;

export const isHeatSlot = (image: PackImage) => image.slot_key.startsWith("heat_");

/** The enabled entries of a market, the least used first. */
export function enabledHeatMaps(core: Core, market: string): HeatMapItem[] {
  return recordsOf(core.store).heatMaps
    .all()
    .filter((item) => item.target_market === market && item.status === "启用" && item.images.length)
    .sort((a, b) => a.usage_count - b.usage_count);
}

/** What a pack gets without the seller's choice: the same pictures for all colours, or others for each, as the settings say. */
export function fillFromLibrary(core: Core, pack: StoredPack, market: string, onlyEmpty = false): StoredPack {
  const isShared = createModelSettings(core).read().heat_map_assignment_rule === "same";
  return fillHeatSlots(core, pack, enabledHeatMaps(core, market), { isShared, onlyEmpty });
}

/** Fills every colour's heat slots with the entries' pictures in turn; earlier pictures stay as versions. */
export function fillHeatSlots(core: Core, pack: StoredPack, items: HeatMapItem[], { isShared = true, onlyEmpty = false } = {}): StoredPack {
  const { heatMaps } = recordsOf(core.store);
  const pictures = items.flatMap((item) => item.images.flatMap(({ id }) => heatImagesOf(core).get(id) ?? []).map(({ file_path }) => ({ item, file_path })));
  const slots = pack.images.filter(isHeatSlot);
  const colours = [...new Set(slots.map((slot) => slot.scope_key))];
  const isKept = (slot: PackImage) => isLocked(slot) || slot.status === "生成中" || (onlyEmpty && hasPicture(slot));
  const keyOf = (slot: PackImage, file_path: string) => `${slot.scope_key}|${file_path}`;
  const shown = new Set(slots.filter(isKept).map((slot) => keyOf(slot, slot.file_path)));
  const changes = new Map<string, Partial<PackImage>>();
  const used = new Set<HeatMapItem>();
  for (const slot of slots.filter((entry) => !isKept(entry))) {
    const place = Number(slot.slot_key.slice("heat_".length)) - 1 + (isShared ? 0 : colours.indexOf(slot.scope_key) * SLOTS_PER_COLOUR);
    const next = place % pictures.length;
    const inTurn = [...pictures.slice(next), ...pictures.slice(0, next)];
    // A colour shows one twice only when the entries have no other.
    const picture = inTurn.find(({ file_path }) => !shown.has(keyOf(slot, file_path))) ?? inTurn[0];
    if (!picture) continue;
    shown.add(keyOf(slot, picture.file_path));
    changes.set(slot.id, addVersion(core, slot, { ...NO_PICTURE, file_path: picture.file_path }, "热图素材"));
    used.add(picture.item);
  }
  for (const item of used) heatMaps.patch(item.id, { usage_count: item.usage_count + 1, last_used_at: core.now() });
  return changeSlots(core, pack, changes);
}
