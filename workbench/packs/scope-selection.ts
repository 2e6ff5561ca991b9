import type { MaterialPack } from "../../contracts/core/packs";
import { buildImageScopes, buildPackSkcGroups } from "./skc-groups";
import { scopeKeyOf } from "./slots";

/** What the page shows of a pack when this SKC is chosen; without a valid choice, the SKC of its first SKU. */
export function scopeSelection(pack: MaterialPack | null, chosenKey: string) {
  const images = pack?.images ?? [];
  const variants = pack?.variants ?? [];
  const scopes = buildImageScopes(images);
  const groups = buildPackSkcGroups(scopes, variants);
  const [firstSku] = variants;
  const scope =
    scopes.find(({ key }) => key === chosenKey) ??
    scopes.find(({ variantIds }) => firstSku && variantIds.includes(firstSku.id)) ??
    scopes[0];
  return {
    groups,
    scope,
    group: groups.find(({ key }) => key === scope?.key) ?? groups[0],
    slots: scope ? images.filter((image) => scopeKeyOf(image) === scope.key) : images,
  };
}
