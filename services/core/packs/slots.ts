import { randomUUID } from "node:crypto";
import type { PackImage } from "../../../contracts/core/packs";
import type { ProductVariant } from "../../../contracts/core/products";
import { found, refuse } from "../api-error";
import { imageAnswer } from "../assets";
import type { Core } from "../core";
import { recordsOf, type StoredAsset, type StoredPack, type StoredPackImageVersion } from "../records";
import type { FileAnswer } from "../router";

/** Where a slot's picture lies: a file of the pack, made from the asset beside it, an asset of the product, or a remote address. */
export type SlotPicture = Pick<PackImage, "file_path" | "asset_id" | "source_url">;

/** The version that the seller makes by erasing something in the one before. */
export const ERASED = "局部擦除";

export const NO_PICTURE: SlotPicture = { file_path: "", asset_id: null, source_url: "" };

export const pictureOf = ({ file_path, asset_id, source_url }: SlotPicture): SlotPicture => ({ file_path, asset_id, source_url });

export const hasPicture = (slot: SlotPicture) => Boolean(slot.file_path || slot.asset_id || slot.source_url);

export const isLocked = (slot: Pick<PackImage, "status">) => slot.status === "已锁定";

/** What was collected for these SKUs; without SKUs, all pictures of the product. */
export function collectedAssets(core: Core, productId: string, skus: ProductVariant[]): StoredAsset[] {
  const { assets } = recordsOf(core.store);
  if (!skus.length) return assets.all().filter((asset) => asset.product_id === productId);
  return [...new Set(skus.flatMap((sku) => sku.images.map((image) => image.asset_id)))].flatMap((id) => assets.get(id) ?? []);
}

/** What an emptied slot keeps is its versions alone: none of them is in use, so each can be taken back. */
export function emptied(core: Core, slot: PackImage): Partial<PackImage> {
  recordsOf(core.store).packVersions.patch(slot.current_version_id, { is_current: false });
  return { ...NO_PICTURE, status: "待生成", current_version_id: "" };
}

export function findPack(core: Core, id: string): StoredPack {
  return found(recordsOf(core.store).packs.get(id), "素材包不存在或已删除");
}

export function findSlot(pack: StoredPack, imageId: string): PackImage {
  return found(pack.images.find((image) => image.id === imageId), "图片位置不存在或已删除");
}

/** A slot that may be changed now. */
export function changeableSlot(pack: StoredPack, imageId: string): PackImage {
  const slot = findSlot(pack, imageId);
  return slot.status === "生成中" ? refuse(409, "图片正在生成，请稍后再操作") : slot;
}

export function changeSlots(core: Core, pack: StoredPack, changes: Map<string, Partial<PackImage>>): StoredPack {
  const updated_at = core.now();
  return recordsOf(core.store).packs.put({
    ...pack,
    updated_at,
    images: pack.images.map((image) => {
      const change = changes.get(image.id);
      return change ? { ...image, ...change, updated_at } : image;
    }),
  });
}

export const changeSlot = (core: Core, pack: StoredPack, imageId: string, change: Partial<PackImage>) =>
  changeSlots(core, pack, new Map([[imageId, change]]));

/** Keeps the picture as a new current version and tells what changes in the slot. */
export function addVersion(core: Core, slot: PackImage, picture: SlotPicture, operation: string): Partial<PackImage> {
  const { packVersions } = recordsOf(core.store);
  packVersions.patch(slot.current_version_id, { is_current: false });
  const version: StoredPackImageVersion = {
    id: randomUUID(),
    image_id: slot.id,
    version_no: slot.version_count + 1,
    is_current: true,
    operation_type: operation,
    created_at: core.now(),
    pack_id: slot.pack_id,
    ...pictureOf(picture),
  };
  packVersions.put(version);
  return {
    ...pictureOf(picture),
    status: isLocked(slot) ? "已锁定" : "已生成",
    version_count: version.version_no,
    initial_version_id: slot.initial_version_id || version.id,
    current_version_id: version.id,
  };
}

export function pictureAnswer(core: Core, picture: SlotPicture): FileAnswer {
  return imageAnswer(core, picturePath(core, picture));
}

/** The file in the asset folder behind a slot's picture. */
export function picturePath(core: Core, { file_path, asset_id, source_url }: SlotPicture): string {
  if (file_path) return file_path;
  // The Core knows a collected picture by its own address; it never loads from outside.
  const id = asset_id || /\/api\/products\/[^/]+\/assets\/([\w-]+)\/file$/.exec(source_url)?.[1] || "";
  return found(recordsOf(core.store).assets.get(id), "图片文件不存在").file_path;
}
