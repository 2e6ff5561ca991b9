import type { MaterialPack } from "../../contracts/core/packs";

/** Every image scope of a pack becomes one SKC; a pack without scopes is one. */
export function imageScopeCount(pack: Pick<MaterialPack, "images">): number {
  return Math.max(1, new Set(pack.images.map((image) => image.scope_key.trim()).filter(Boolean)).size);
}
