import { randomUUID } from "node:crypto";
import type { PackImage } from "../../../contracts/core/packs";
import type { Product, ProductVariant } from "../../../contracts/core/products";
import type { Core } from "../core";
import { groupBy } from "../group-by";
import { recordsOf, type StoredPack } from "../records";
import { createModelSettings } from "../settings/model-settings";
import { writeCopy } from "../tasks/copywriter";
import { copyParts, takeSkus } from "./follow-product";
import { fillFromLibrary } from "./heat-images";
import { addVersion, NO_PICTURE } from "./slots";

const SLOTS = [
  ["main", "主图"], ["showcase", "款式展示"], ["scene", "场景展示"], ["detail", "材质细节"], ["marketing", "营销图"],
  ["ad", "广告图"], ["extra", "备用补充"], ["heat_1", "热图 1"], ["heat_2", "热图 2"], ["heat_3", "热图 3"], ["heat_4", "热图 4"],
] as const;

export interface PackOrder {
  id?: string;
  /** Only these SKUs of the product. */
  variants?: ProductVariant[];
  parentPackId?: string;
}

/** What a colour is known by, whatever the seller calls it later. */
export const colourKey = (variant: ProductVariant): string => variant.main_option?.source_value_id || variant.color;

/** Copies a collected product into a pack: one scope per colour, filled with the colour's collected pictures. */
export function createPack(core: Core, product: Product, order: PackOrder = {}): StoredPack {
  const records = recordsOf(core.store);
  const id = order.id ?? `pack-${randomUUID()}`;
  const now = core.now();
  const sources = order.variants ?? records.variants.all().filter((variant) => variant.product_id === product.id);
  const { variants, taken } = takeSkus(id, sources);

  const scopes = groupBy(variants, colourKey);
  if (!scopes.size) scopes.set("", []);

  const images: PackImage[] = [];
  for (const [scopeKey, members] of scopes) {
    const assetIds = members.length
      ? [...new Set(members.flatMap((variant) => variant.images.map((image) => image.asset_id)))]
      : records.assets.all().flatMap((asset) => (asset.product_id === product.id ? [asset.id] : []));
    for (const [index, [slot_key, title]] of SLOTS.entries()) {
      const slot: PackImage = {
        ...emptySlot(id, scopeKey, members[0]?.color ?? "", slot_key, title, now),
        source_variant_snapshot_ids: members.map((variant) => variant.id),
        sort_order: images.length,
      };
      const assetId = slot_key.startsWith("heat_") ? undefined : assetIds[index];
      images.push(assetId ? { ...slot, ...addVersion(core, slot, { ...NO_PICTURE, asset_id: assetId }, "采集图片") } : slot);
    }
  }

  const settings = createModelSettings(core).read();
  const isRewritten = settings.auto_rewrite_pack_copy_enabled && product.description.trim() !== "" &&
    settings.auto_rewrite_pack_copy_sources.includes(product.import_source_platform);
  const { title, description } = isRewritten ? writeCopy(product) : product;
  records.products.patch(product.id, { pack_status: "已生成" });
  const pack = records.packs.put({
    id,
    product_id: product.id,
    title,
    description,
    status: "已生成",
    images,
    variants,
    variant_summary: { snapshot_status: "snapshot" },
    taken: { copy: copyParts(product), skus: taken },
    localizations: [],
    updated_at: now,
    created_at: now,
    ...(order.parentPackId && { parent_pack_id: order.parentPackId }),
  });
  return settings.heat_map_enabled ? fillFromLibrary(core, pack, product.target_market) : pack;
}

export function emptySlot(
  packId: string, scopeKey: string, scopeLabel: string, slotKey: string, title: string, now: string,
): PackImage {
  return {
    id: `image-${randomUUID()}`,
    pack_id: packId,
    slot_key: slotKey,
    scope_key: scopeKey,
    scope_label: scopeLabel,
    title,
    status: "待生成",
    ...NO_PICTURE,
    updated_at: now,
    version_count: 0,
    initial_version_id: "",
    current_version_id: "",
    source_variant_snapshot_ids: [],
    sort_order: 0,
  };
}
