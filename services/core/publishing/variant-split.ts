/*
 * Cuts a draft's pack into one pack per SKU, shown first as a preview and then carried out. Both
 * routes work out the same plan from the draft and pack as they are stored at that moment, so the
 * split repeats the readiness check and doesn't depend on an earlier preview.
 */
import { found, refuse } from "../api-error";
import type { Core } from "../core";
import { findPack } from "../packs/slots";
import { splitPack } from "../packs/split-pack";
import { variantName } from "../records";
import type { CoreRequest, Routes } from "../router";
import { draftsOf, type StoredDraft } from "./publication-store";

const DRAFT = "/api/shein/publish/drafts/:id";

/** A product whose specifications do not fit together on SHEIN becomes one pack per SKU. */
export function variantSplitRoutes(core: Core): Routes {
  const draft = (request: CoreRequest) => found(draftsOf(core).get(request.param("id")), "发布记录不存在或已删除");

  function plan({ pack_id, form }: StoredDraft) {
    // In the form, source_variant_id holds the id of a pack variant. The preview items below use
    // the same field name for the variant's sku_code, so the two can't be compared.
    const asked = new Set((form.skc_list ?? []).flatMap((skc) => (skc.sku_list ?? []).map((sku) => sku.source_variant_id)));
    const pack = findPack(core, pack_id);
    const variants = pack.variants.filter((variant) => asked.has(variant.id));
    const items = variants.map((variant) => ({
      source_variant_snapshot_id: variant.id,
      label: variantName(variant),
      source_variant_id: variant.sku_code,
      currency: variant.price_currency,
      source_price: variant.price,
      stock: variant.stock_quantity,
      source_image_count: variant.images.length,
      ready: variant.images.length > 0 && variant.stock_quantity !== null,
    }));
    // `every` is true for an empty list, so the length check keeps a draft that matches no variant
    // from counting as ready.
    return { pack, variants, preview: { all_ready: items.length > 0 && items.every((item) => item.ready), items } };
  }

  return {
    [`GET ${DRAFT}/split-preview`]: (request) => plan(draft(request)).preview,
    [`POST ${DRAFT}/split-packs`]: (request) => {
      const entry = draft(request);
      const { pack, variants, preview } = plan(entry);
      if (!preview.all_ready) refuse(409, "部分规格缺少图片或库存，不能生成独立发布包");
      const parts = variants.map((variant, index) => ({ label: preview.items[index]?.label ?? variant.id, variants: [variant] }));
      return { items: splitPack(core, pack, parts, `draft-${entry.id}`) };
    },
  };
}
