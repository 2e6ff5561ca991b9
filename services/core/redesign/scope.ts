/*
 * Turns the packs and products of a request into one flat list of targets, one for each pack image
 * covered, with a source picture already picked. A product stands for its most recently updated
 * pack, and one without a pack adds an issue instead. An image that is locked or has no source is
 * still listed, with an error text and `source_available` false.
 */
import type { RedesignScope, RedesignTarget } from "../../../contracts/core/redesign";
import type { Core } from "../core";
import { groupBy } from "../group-by";
import { isHeatSlot } from "../packs/heat-images";
import { newestFirst } from "../paging";
import { collectedAssets, hasPicture, isLocked, pictureOf, type SlotPicture } from "../packs/slots";
import { recordsOf, type StoredPack, type StoredPackImageVersion } from "../records";

export interface PlacedTarget extends RedesignTarget {
  /** What its place shows. */
  picture: SlotPicture;
}

/**
 * Keyed by image id.
 */
type Versions = Map<string, StoredPackImageVersion[]>;

/** The pack images that a request covers, each with the collected pictures it may start from. */
export function findTargets(core: Core, scope: Partial<RedesignScope>): { targets: PlacedTarget[]; issues: string[] } {
  const { packs, packVersions, products } = recordsOf(core.store);
  const issues: string[] = [];
  // An unknown pack id is dropped without an issue, unlike a product that has no pack.
  const chosen = (scope.pack_ids ?? []).flatMap((id) => packs.get(id) ?? []);
  // The order matters: `find` below takes the first match, which is thereby the latest pack.
  const recent = newestFirst(packs.all(), (pack) => pack.updated_at);
  for (const productId of scope.product_ids ?? []) {
    const pack = recent.find((entry) => entry.product_id === productId);
    if (pack) chosen.push(pack);
    else issues.push(`${products.get(productId)?.title || "商品"}：还没有素材包，请先生成素材包`);
  }
  const versions = groupBy(packVersions.all(), (version) => version.image_id);
  return { targets: chosen.flatMap((pack) => targetsOf(core, pack, versions, scope)), issues };
}

function targetsOf(core: Core, pack: StoredPack, versions: Versions, scope: Partial<RedesignScope>): PlacedTarget[] {
  const { products } = recordsOf(core.store);
  // No ids leave the set empty, which means every place that has a picture.
  const wanted = new Set(scope.image_ids);
  return pack.images
    // An empty place is filled only by its own name.
    .filter((image) => (wanted.size ? wanted.has(image.id) : hasPicture(image)) && (scope.include_heat || !isHeatSlot(image)))
    .map((image): PlacedTarget => {
      const skus = pack.variants.filter((variant) => image.source_variant_snapshot_ids.includes(variant.id));
      const sources = collectedAssets(core, pack.product_id, skus).map(({ id, original_name }) => ({ asset_id: id, label: original_name }));
      // An uploaded picture stands for the last collected one that its place showed.
      const shown = (versions.get(image.id) ?? []).map((version) => version.asset_id).reverse();
      // In order of preference: the caller's override, the asset now in the place, then those of
      // its versions from the end of the list backwards.
      const wishes = [scope.source_overrides?.[image.id], image.asset_id, ...shown];
      // An id that is not among `sources` finds nothing and passes the choice on. If no wish fits,
      // the sort order decides: 5 with three sources gives 5 % 3 = 2, the third one. Without
      // sources the remainder is NaN, so the result is undefined and the target carries an error.
      const source = wishes.map((id) => sources.find((entry) => entry.asset_id === id)).find(Boolean)
        // In turn: places that never showed one would otherwise all become the same picture, each paid for.
        ?? sources[image.sort_order % sources.length];
      // A lock is reported ahead of a missing source, so a place with both shows only the lock.
      return {
        pack_id: pack.id,
        pack_title: pack.title,
        product_title: products.get(pack.product_id)?.title ?? "",
        image_id: image.id,
        slot_key: image.slot_key,
        scope_key: image.scope_key,
        scope_label: image.scope_label,
        title: image.title,
        source_url: source ? `/api/products/${pack.product_id}/assets/${source.asset_id}/file` : "",
        source_available: Boolean(source) && !isLocked(image),
        error: isLocked(image) ? "图片已锁定，请先解除锁定" : source ? "" : "这个款色没有可用的采集原图",
        sources,
        selected_source_asset_id: source?.asset_id ?? "",
        picture: pictureOf(image),
      };
    });
}
