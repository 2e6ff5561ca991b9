import type { RedesignScope, RedesignScopeReply, RedesignTarget } from "../../../contracts/core/redesign";
import type { Core } from "../core";
import { isHeatSlot } from "../packs/heat-images";
import { newestFirst } from "../paging";
import { isLocked } from "../packs/slots";
import { recordsOf, type StoredPack } from "../records";

/** The pack images that a request covers, each with the collected pictures it may start from. */
export function findTargets(core: Core, scope: Partial<RedesignScope>): RedesignScopeReply {
  const { packs, products } = recordsOf(core.store);
  const issues: string[] = [];
  const chosen = (scope.pack_ids ?? []).flatMap((id) => packs.get(id) ?? []);
  const recent = newestFirst(packs.all(), (pack) => pack.updated_at);
  for (const productId of scope.product_ids ?? []) {
    const pack = recent.find((entry) => entry.product_id === productId);
    if (pack) chosen.push(pack);
    else issues.push(`${products.get(productId)?.title || "商品"}：还没有素材包，请先生成素材包`);
  }
  return { targets: chosen.flatMap((pack) => targetsOf(core, pack, scope)), issues };
}

function targetsOf(core: Core, pack: StoredPack, scope: Partial<RedesignScope>): RedesignTarget[] {
  const { assets, products } = recordsOf(core.store);
  const wanted = new Set(scope.image_ids);
  return pack.images
    .filter((image) => (wanted.size ? wanted.has(image.id) : true) && (scope.include_heat || !isHeatSlot(image)))
    .map((image): RedesignTarget => {
      const skus = pack.variants.filter((variant) => image.source_variant_snapshot_ids.includes(variant.id));
      const sources = [...new Set(skus.flatMap((variant) => variant.images.map((entry) => entry.asset_id)))].flatMap((id) => {
        const asset = assets.get(id);
        return asset ? [{ asset_id: id, label: asset.original_name }] : [];
      });
      const wish = scope.source_overrides?.[image.id] || image.asset_id;
      const source = sources.find((entry) => entry.asset_id === wish) ?? sources[0];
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
      };
    });
}
