/*
 * Turns parts of a pack into independent library products, with records and files of their own.
 * splitPack looks up what the same key made before and calls splitOff for what is lacking;
 * splitOff copies assets first, then variants, product, import source and slots, because the later
 * records refer to the new asset ids. The pack comes last, built from all of these.
 */
import { randomUUID } from "node:crypto";
import { extname } from "node:path";
import type { PackVariant } from "../../../contracts/core/packs";
import { found } from "../api-error";
import type { Core } from "../core";
import { recordsOf, type StoredPack } from "../records";
import { createPack } from "./create-pack";
import { partOf } from "./source-parts";

export interface SplitPart {
  label: string;
  variants: PackVariant[];
}

interface FinishedSplit {
  id: string;
  items: { label: string; sku_count: number; pack_id: string; product_id: string }[];
}

/**
 * Makes a library product with one pack of its own from each part, so that it can be published alone.
 * The same key answers what was made the first time, as far as it still exists: the page cannot tell a lost answer
 * from a refusal.
 */
export function splitPack(core: Core, pack: StoredPack, parts: SplitPart[], key: string): FinishedSplit["items"] {
  const splits = core.store.collection<FinishedSplit>("pack-splits");
  const id = `${pack.id}:${key}`;
  // Items whose product has been deleted since are left out, so their parts are made anew under
  // the same key.
  const made = (splits.get(id)?.items ?? []).filter((item) => recordsOf(core.store).products.get(item.product_id));
  // Within this function the name hides the imported partOf, which splitOff uses. Earlier items
  // are matched by label, so labels must differ within one split.
  const partOf = (part: SplitPart) => made.find((item) => item.label === part.label) ?? splitOff(core, pack, part);
  // The parts are made inside the transaction, so their records are stored together with the list
  // that a repeated call looks up.
  return core.store.transaction(() => splits.put({ id, items: parts.map(partOf) }).items);
}

function splitOff(core: Core, pack: StoredPack, { label, variants }: SplitPart): FinishedSplit["items"][number] {
  const records = recordsOf(core.store);
  const source = found(records.products.get(pack.product_id), "商品不存在或已删除");
  const productId = `product-${randomUUID()}`;
  const packId = `pack-${randomUUID()}`;
  const ids = new Set(variants.map((variant) => variant.id));
  // One shared variant is enough: a slot made from both red and blue goes to both parts, and a
  // slot that names no variant goes to neither.
  const slots = pack.images.filter((slot) => slot.source_variant_snapshot_ids.some((id) => ids.has(id)));

  // Files of its own: the new product outlives the old one.
  const copyFile = (path: string, folder: string) => {
    const copy = `${folder}/${randomUUID()}${extname(path)}`;
    core.files.write(copy, core.files.read(path));
    return copy;
  };
  const assetIds = new Map<string | null, string>();
  const collected = variants.flatMap((variant) => variant.images.map((image) => image.asset_id));
  // The set holds an asset once even if several variants and a slot use it, so it is copied once
  // and they share the new id.
  for (const old of new Set([...collected, ...slots.map((slot) => slot.asset_id ?? "")])) {
    const asset = records.assets.get(old);
    if (!asset) continue;
    const file_path = copyFile(asset.file_path, `products/${productId}`);
    assetIds.set(old, records.assets.put({ ...asset, id: randomUUID(), product_id: productId, thumbnail_path: "", file_path }).id);
  }
  const own = variants.map((variant) =>
    records.variants.put({
      ...variant,
      id: randomUUID(),
      product_id: productId,
      image_asset_id: assetIds.get(variant.image_asset_id) ?? "",
      images: variant.images.map((image) => ({ ...image, asset_id: assetIds.get(image.asset_id) ?? "" })),
    }));
  const product = records.products.put({
    ...source,
    id: productId,
    title: `${source.title} ${label}`,
    sku: `${source.sku}-${label}`,
    image_count: assetIds.size,
    workflow_status: "采集成功",
    latest_publish_store: "",
    latest_publish_at: "",
    updated_at: core.now(),
  });
  const origin = records.importSources.get(`${source.id}-source`);
  if (origin) {
    // Several red SKUs become the part [red], a single one becomes [red, M]. The group is taken
    // over from the origin, so parts of a part can still be compared with the whole.
    records.importSources.put({ ...origin, id: `${productId}-source`, product_id: productId, part: partOf(core, origin, variants) });
  }
  const pictures = slots.map((slot) => ({
    ...slot,
    asset_id: assetIds.get(slot.asset_id) ?? null,
    file_path: slot.file_path.startsWith("packs/") ? copyFile(slot.file_path, `packs/${packId}`) : slot.file_path,
  }));
  const { taken } = createPack(core, product, { id: packId, variants: own, from: { pack, pictures } });
  // The title counts as the product's if it equals the product's own or one already shared from a
  // whole. Keeping it as shared_title preserves that link although the new product's title has the
  // label added.
  const isProducts = pack.title === source.title || pack.title === pack.taken.shared_title;
  if (isProducts) records.packs.patch(packId, { taken: { ...taken, shared_title: pack.title } });
  return { label, sku_count: own.length, pack_id: packId, product_id: productId };
}
