import type { MaterialPack } from "../../contracts/core/packs";
import { buildImageScopes, buildPackSkcGroups } from "./skc-groups";
import { scopeKeyOf } from "./slots";

/** What the page shows of a pack when this SKU is chosen; without a valid choice, that of its first SKU. */
export function scopeSelection(pack: MaterialPack | null, selectedSkuId: string) {
  const images = pack?.images ?? [];
  const variants = pack?.variants ?? [];
  const scopes = buildImageScopes(images);
  const groups = buildPackSkcGroups(scopes, variants);
  const sku = variants.find((variant) => variant.id === selectedSkuId) ?? variants[0];
  const scope = scopes.find(({ variantIds }) => sku && variantIds.includes(sku.id)) ?? scopes[0];
  return {
    groups,
    scope,
    group: groups.find(({ key }) => key === scope?.key) ?? groups[0],
    slots: scope ? images.filter((image) => scopeKeyOf(image) === scope.key) : images,
  };
}
