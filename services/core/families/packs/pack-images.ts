/*
 * Changes and serves the pictures in a pack's slots. Routes that alter an existing slot find it
 * through one shared helper, while reads use the plain lookup. Replacing, erasing and rolling back
 * each build a version with addVersion and hand it to changeSlot, so going back adds to the
 * history instead of cutting it.
 */
import { randomUUID } from "node:crypto";
import type { MaskEdit, PackImageVersion } from "../../../../contracts/core/packs";
import { found, refuse } from "../../api-error";
import { storeImage } from "../../assets";
import type { Core, Family } from "../../core";
import { emptySlot, inOrder } from "../../packs/colour-slots";
import { eraseMasked } from "../../packs/erase";
import { isHeatSlot } from "../../packs/heat-images";
import {
  addVersion, changeableSlot, changeSlot, emptied, ERASED, findPack, findSlot, hasPicture, NO_PICTURE, pictureAnswer, picturePath,
} from "../../packs/slots";
import { recordsOf, type StoredPack, type StoredPackImageVersion } from "../../records";
import type { CoreRequest } from "../../router";

const SLOT = "/api/packs/:pack/images/:image";

export function packImagesFamily(core: Core): Family {
  const records = recordsOf(core.store);
  const pack = (request: CoreRequest) => findPack(core, request.param("pack"));
  const at = (request: CoreRequest) => {
    const owner = pack(request);
    return { owner, slot: changeableSlot(owner, request.param("image")) };
  };
  // Versions are looked up by id across all slots, so the image id is compared too; a version of
  // another slot gets the same 404 as an unknown one.
  const versionOf = (request: CoreRequest): StoredPackImageVersion => {
    const version = found(records.packVersions.get(request.param("version")), "图片版本不存在");
    return version.image_id === request.param("image") ? version : refuse(404, "图片版本不存在");
  };

  function addSlot(request: CoreRequest): StoredPack {
    const owner = pack(request);
    const { scope_key = "" } = request.json<{ scope_key: string }>();
    const neighbours = owner.images.filter((image) => image.scope_key === scope_key);
    // The last ordinary slot of the colour lends its label and SKUs to the new one and marks where
    // it goes in. An unknown scope_key finds none and is refused.
    const last = found(neighbours.findLast((image) => !isHeatSlot(image)), "款色不存在，请刷新后重试");
    // Other titles count as 0, so the first added slot gets number 1. The highest number decides,
    // not the count: with 1 and 3 left after a deletion, the next is 4.
    const numbers = neighbours.map(({ title }) => Number(/^补充图 (\d+)$/.exec(title)?.[1] ?? 0));
    const slot = {
      ...emptySlot(owner.id, scope_key, last.scope_label, `custom_${randomUUID().slice(0, 8)}`, `补充图 ${Math.max(...numbers) + 1}`, core.now()),
      source_variant_snapshot_ids: last.source_variant_snapshot_ids,
    };
    // Pictures go out in this order, and those from the heat library come last.
    return records.packs.put({ ...owner, updated_at: core.now(), images: inOrder(owner.images.toSpliced(owner.images.indexOf(last) + 1, 0, slot)) });
  }

  // Called once for each route to build its handler. Locking and unlocking both need a picture, as
  // neither status fits an empty slot.
  const setStatus = (status: "已锁定" | "已生成") => (request: CoreRequest) => {
    const { owner, slot } = at(request);
    if (!hasPicture(slot)) refuse(409, "这个位置还没有图片");
    return changeSlot(core, owner, slot.id, { status });
  };

  return {
    routes: {
      "POST /api/packs/:pack/images": addSlot,
      [`DELETE ${SLOT}`]: (request) => {
        const { owner, slot } = at(request);
        // Only the slot leaves the pack; its version records are not touched here.
        return records.packs.put({ ...owner, updated_at: core.now(), images: owner.images.filter((image) => image.id !== slot.id) });
      },
      [`POST ${SLOT}/lock`]: setStatus("已锁定"),
      [`POST ${SLOT}/unlock`]: setStatus("已生成"),
      [`POST ${SLOT}/clear`]: (request) => {
        const { owner, slot } = at(request);
        return changeSlot(core, owner, slot.id, emptied(core, slot));
      },
      [`POST ${SLOT}/replace`]: (request) => {
        const { owner, slot } = at(request);
        const asset = found(records.assets.get(request.json<{ asset_id: string }>().asset_id ?? ""), "图片不存在或已删除");
        if (asset.product_id !== owner.product_id) refuse(409, "只能使用本商品的图片");
        // Starting from NO_PICTURE keeps anything of the slot's former picture from staying beside
        // the new asset.
        return changeSlot(core, owner, slot.id, addVersion(core, slot, { ...NO_PICTURE, asset_id: asset.id }, "替换图片"));
      },
      [`POST ${SLOT}/mask-edit`]: async (request) => {
        const edited = await eraseMasked(core.files.read(picturePath(core, at(request).slot)), request.json<MaskEdit>().mask_data_url ?? "");
        const { owner, slot } = at(request); // the pack may have changed meanwhile
        // Stored only after the second lookup, so a refusal there leaves no file behind.
        const file_path = storeImage(core, `packs/${owner.id}`, edited);
        // The edited file becomes the picture, while the slot's asset_id is carried over and still
        // names the asset it had.
        return changeSlot(core, owner, slot.id, addVersion(core, slot, { ...NO_PICTURE, file_path, asset_id: slot.asset_id }, ERASED));
      },
      [`GET ${SLOT}/file`]: (request) => pictureAnswer(core, findSlot(pack(request), request.param("image"))),
      [`GET ${SLOT}/versions`]: (request): PackImageVersion[] => {
        const slot = findSlot(pack(request), request.param("image"));
        return records.packVersions
          .all()
          .filter((version) => version.image_id === slot.id)
          .sort((a, b) => b.version_no - a.version_no);
      },
      [`GET ${SLOT}/versions/:version/file`]: (request) => pictureAnswer(core, versionOf(request)),
      [`POST ${SLOT}/versions/:version/rollback`]: (request) => {
        const { owner, slot } = at(request);
        const version = versionOf(request);
        // Restoring version 1 of a slot with two versions makes a third, labelled "恢复版本 1".
        return changeSlot(core, owner, slot.id, addVersion(core, slot, version, `恢复版本 ${version.version_no}`));
      },
    },
  };
}
