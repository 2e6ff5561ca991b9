/*
 * Fills the heat slots of packs with pictures from the enabled heat maps, in bulk for the products
 * of one market or with a single entry picked for one pack. Picking takes two calls: the list
 * comes with a fingerprint, and the choice must send it back, so a choice made from an outdated
 * list is refused. Both writing routes run in a store transaction, while seeding calls the bulk
 * fill directly.
 */
import type { PackHeatRequest, PackHeatResult } from "../../../../contracts/core/packs";
import { found, refuse } from "../../api-error";
import type { Core, Family } from "../../core";
import { fingerprintOf } from "../../fingerprint";
import { enabledHeatMaps, fillFromLibrary, fillHeatSlots, isHeatSlot } from "../../packs/heat-images";
import { findPack, hasPicture } from "../../packs/slots";
import { newestFirst } from "../../paging";
import { recordsOf, type StoredPack } from "../../records";

/** Heat images in packs: chosen for one pack, or filled into many. */
export function packHeatFamily(core: Core): Family {
  const records = recordsOf(core.store);

  function selection(pack: StoredPack) {
    const market = records.products.get(pack.product_id)?.target_market ?? "US";
    const items = enabledHeatMaps(core, market).map(({ id, tag, images, usage_count }) => ({
      id,
      tag,
      images: images.map((image, index) => ({ id: image.id, url: `/api/heat-maps/${id}/images/${image.id}/file`, name: `${tag} ${index + 1}` })),
      usage_count,
      ready: true,
    }));
    const heatSlots = pack.images.filter(isHeatSlot);
    // The fingerprint covers the listed entries with their usage counts as well as the pack's heat
    // slots, so a change on either side makes an earlier list stale.
    return {
      scope_count: new Set(heatSlots.map((slot) => slot.scope_key)).size,
      fingerprint: fingerprintOf([items, heatSlots]),
      items,
    };
  }

  function generate({ target_market = "", product_ids = [], mode = "missing" }: Partial<PackHeatRequest>): PackHeatResult {
    // An empty id list leaves the filter off and takes in the whole market, not nothing.
    const chosen = new Set(product_ids);
    const products = records.products.all().filter((product) =>
      product.target_market === target_market && !product.is_import_placeholder && (!chosen.size || chosen.has(product.id)));
    // Sorted once here, so that the find in the loop yields each product's newest pack.
    const packs = newestFirst(records.packs.all(), (pack) => pack.created_at);
    const result: PackHeatResult = { target_count: products.length, generated_count: 0, skipped_count: 0, failure_count: 0, failures: [] };
    for (const product of products) {
      const pack = packs.find((entry) => entry.product_id === product.id);
      const error = !pack ? "商品还没有素材包" : enabledHeatMaps(core, target_market).length ? "" : "当前站点没有启用的热图素材";
      if (error || !pack) {
        result.failures.push({ product_id: product.id, product_title: product.title, error_message: error });
      } else if (mode === "missing" && pack.images.filter(isHeatSlot).every(hasPicture)) {
        // With no heat slots at all, every() is true as well, so such a pack counts as skipped in
        // "missing" mode.
        result.skipped_count += 1;
      } else {
        // The last argument limits the fill to slots without a picture; in other modes existing
        // heat pictures are replaced too.
        fillFromLibrary(core, pack, target_market, mode === "missing");
        result.generated_count += 1;
      }
    }
    // The count is taken from the list only here. Each product ends in one branch, so generated,
    // skipped and failed add up to target_count.
    return { ...result, failure_count: result.failures.length };
  }

  return {
    seed() {
      // Takes the packs at index 0, 2, 4 and so on, so the seed run names only half of them.
      const packs = records.packs.all().filter((_, index) => index % 2 === 0);
      for (const market of ["US", "GB"]) {
        const product_ids = packs.map((pack) => pack.product_id).filter((id) => records.products.get(id)?.target_market === market);
        generate({ target_market: market, product_ids, mode: "missing" });
      }
    },
    routes: {
      "POST /api/packs/heat-maps/generate": (request) => core.store.transaction(() => generate(request.json<PackHeatRequest>())),
      "GET /api/packs/:pack/heat-selection": (request) => selection(findPack(core, request.param("pack"))),
      "POST /api/packs/:pack/heat-selection": (request) => {
        const pack = findPack(core, request.param("pack"));
        const { heat_map_id, fingerprint, confirm } = request.json<{ heat_map_id: string; fingerprint: string; confirm: boolean }>();
        if (confirm !== true) refuse(422, "请先确认替换热图");
        if (fingerprint !== selection(pack).fingerprint) refuse(409, "热图素材已变化，请重新选择");
        const item = found(records.heatMaps.get(heat_map_id ?? ""), "素材不存在或已删除");
        return core.store.transaction(() => fillHeatSlots(core, pack, [item]));
      },
    },
  };
}
