/*
 * Shows which slots of one colour can give or take a picture, and carries out one move at a time.
 * The page first gets a plan with a fingerprint and must send that back; apply builds the plan
 * anew and refuses the move if the slots have changed since. A finished request id is remembered,
 * so a repeated request moves nothing a second time.
 */
import type { ImageLayoutOperation, ImageLayoutPlan, ImageLayoutResult, PackImage } from "../../../../contracts/core/packs";
import { found, refuse } from "../../api-error";
import type { Core, Family } from "../../core";
import { fingerprintOf } from "../../fingerprint";
import { addVersion, changeSlots, collectedAssets, emptied, findPack, hasPicture, isLocked, NO_PICTURE } from "../../packs/slots";
import type { StoredPack } from "../../records";
import type { CoreRequest } from "../../router";

interface FinishedOperation {
  /** The page's request id. */
  id: string;
  pack_id: string;
  action: ImageLayoutOperation["action"];
}

/** Moving pictures between the slots of one colour by drag and drop. */
export function imageLayoutFamily(core: Core): Family {
  const finished = core.store.collection<FinishedOperation>("image-layout-operations");

  function plan(pack: StoredPack, scopeKey: string): ImageLayoutPlan {
    // Heat slots are left out here, so they can be neither source nor target in apply, which
    // accepts only slots of the plan.
    const slots = pack.images.filter((image) => image.scope_key === scopeKey && !image.slot_key.startsWith("heat_"));
    const open = slots.filter((slot) => refusalFor(slot) === "");
    const skus = new Set(slots.flatMap((slot) => slot.source_variant_snapshot_ids));
    // Only variants that these slots refer to are passed on, which narrows the collected pictures
    // to the colour at hand.
    const collected = collectedAssets(core, pack.product_id, pack.variants.filter((variant) => skus.has(variant.id)));
    return {
      pack_id: pack.id,
      scope_key: scopeKey,
      fingerprint: fingerprintOf(slots),
      can_edit: slots.length > 0,
      issues: slots.length ? [] : ["这个款色没有可调整的图片"],
      slots: slots.map((slot) => ({
        image_id: slot.id,
        can_drag: open.includes(slot) && hasPicture(slot),
        can_swap: open.includes(slot),
        can_drop: open.includes(slot),
        reason: refusalFor(slot),
      })),
      sources: collected.map((asset) => ({
        key: asset.id,
        title: asset.original_name,
        preview_url: `/api/products/${asset.product_id}/assets/${asset.id}/file`,
        can_drag: open.length > 0,
        allowed_target_ids: open.map((slot) => slot.id),
        reason: "",
      })),
    };
  }

  function apply(request: CoreRequest): ImageLayoutResult {
    const pack = findPack(core, request.param("pack"));
    const order = request.json<ImageLayoutOperation>();
    const { request_id = "", action = "swap" } = order;
    if (!request_id) refuse(422, "缺少请求编号");
    // Before the fingerprint: the repeated request itself has changed it.
    const earlier = finished.get(request_id);
    // The answer holds the pack as it is now, which later moves may have changed.
    if (earlier) {
      return earlier.pack_id === pack.id
        ? { pack, operation: { request_id, action: earlier.action } }
        : refuse(409, "请求编号已用于其他素材包");
    }
    const current = plan(pack, order.scope_key ?? "");
    if (order.fingerprint !== current.fingerprint) refuse(409, "图片已变化，请按最新内容重新操作");
    const rights = new Map(current.slots.map((slot) => [slot.image_id, slot]));
    // rights holds the slots of the asked colour alone, so an id from another colour of the pack
    // is not found.
    const slotOf = (id = "") => found(pack.images.find((image) => image.id === id && rights.has(id)), "图片位置不存在，请刷新后重试");
    const target = slotOf(order.target_image_id);
    if (!rights.get(target.id)?.can_drop) refuse(409, refusalFor(target));

    const changes = new Map<string, Partial<PackImage>>();
    if (action === "swap") {
      const source = slotOf(order.source_image_id);
      // An empty source slot cannot be dragged yet has no refusal text; the fallback message
      // covers it, and also a slot dropped on itself.
      if (!rights.get(source.id)?.can_drag || source.id === target.id) refuse(409, refusalFor(source) || "请选择另一个图片位置");
      changes.set(target.id, addVersion(core, target, source, "交换图片"));
      // Both changes are worked out from the slots as they were before the swap. With an empty
      // target the swap is a plain move: the source is emptied and takes over the target's status.
      changes.set(source.id, hasPicture(target) ? addVersion(core, source, target, "交换图片") : { ...emptied(core, source), status: target.status });
    } else {
      const source = found(current.sources.find((entry) => entry.key === order.source_key), "采集图片不存在，请刷新后重试");
      changes.set(target.id, addVersion(core, target, { ...NO_PICTURE, asset_id: source.key }, "替换图片"));
    }
    // The route runs apply in a transaction, so the id and the moved pictures are stored together
    // or not at all.
    finished.put({ id: request_id, pack_id: pack.id, action });
    return { pack: changeSlots(core, pack, changes), operation: { request_id, action } };
  }

  return {
    routes: {
      "GET /api/packs/:pack/image-layout": (request) => plan(findPack(core, request.param("pack")), request.query.get("scope_key") ?? ""),
      "POST /api/packs/:pack/image-layout": (request) => core.store.transaction(() => apply(request)),
    },
  };
}

function refusalFor(slot: PackImage): string {
  // The lock comes first, so a locked slot that is also generating reports the lock.
  if (isLocked(slot)) return "图片已锁定，请先解锁";
  return slot.status === "生成中" ? "图片正在生成" : "";
}
