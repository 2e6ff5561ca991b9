// Small packs for the tests of this folder.
import type { MaterialPack, PackImage, PackVariant } from "../../contracts/core/packs";

/**
 * The changes are spread last, so a given field wins over its default, even when it is given as
 * undefined. With no changes slot("a") has the path "a.png" and belongs to "pack-1", the id that
 * pack() gives.
 */
export const slot = (id: string, changes: Partial<PackImage> = {}): PackImage => ({
  id,
  pack_id: "pack-1",
  slot_key: "main",
  scope_key: "",
  scope_label: "",
  title: "",
  status: "已生成",
  file_path: `${id}.png`,
  asset_id: null,
  source_url: "",
  updated_at: "",
  version_count: 1,
  initial_version_id: "v1",
  current_version_id: "v1",
  source_variant_snapshot_ids: [],
  sort_order: 0,
  ...changes,
});

/**
 * Shares "product-1" with pack(), so the defaults fit together; sku("a") gets the code "code-a".
 */
export const sku = (id: string, changes: Partial<PackVariant> = {}): PackVariant => ({
  id,
  product_id: "product-1",
  sku_code: `code-${id}`,
  price: "9.9",
  price_currency: "USD",
  stock_quantity: 5,
  stock_text: "5",
  status: "快照",
  option_values: [],
  option_signature: "",
  attributes: {},
  color: "",
  size: "",
  image_asset_id: "",
  images: [],
  ...changes,
});

/**
 * Starts without images and variants; a test passes its own from slot() and sku(). The merge is
 * shallow: a given variant_summary replaces the whole object.
 */
export const pack = (changes: Partial<MaterialPack> = {}): MaterialPack => ({
  id: "pack-1",
  product_id: "product-1",
  title: "连衣裙",
  description: "说明",
  status: "已生成",
  images: [],
  variants: [],
  variant_summary: { snapshot_status: "snapshot" },
  localizations: [],
  updated_at: "",
  ...changes,
});
