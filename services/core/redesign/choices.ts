import type { PackImage } from "../../../contracts/core/packs";
import type { RedesignChoiceOrder, RedesignChoicesReply } from "../../../contracts/core/redesign";
import { ApiError, found, refuse } from "../api-error";
import type { Core } from "../core";
import { addVersion, changeableSlot, changeSlot, emptied, hasPicture, isLocked, NO_PICTURE, pictureOf, type SlotPicture } from "../packs/slots";
import { recordsOf } from "../records";
import { candidateFilesOf, isChosen, placedAssetOf, runItemsOf, showsAnyWork, showsWorkOf, type StoredItem } from "./runs";

/** The seller's word on what was generated: the only way from a run into a pack. */
export function createChoices(core: Core) {
  const items = runItemsOf(core);
  const item = (id: string) => found(items.get(id), "图片任务不存在或已删除");

  function choose({ item_id, choice, expected_revision, candidate_id }: RedesignChoiceOrder, amongMany = false): void {
    const current = item(item_id);
    if (current.stale) refuse(409, "这张图片已有更新的改图任务，请打开较新的任务，在“候选版本”中选择");
    if (current.revision !== expected_revision) refuse(409, "图片结果已变化，请核对后重新选择");
    let { replaced } = current;
    const pack = recordsOf(core.store).packs.get(current.pack_id);
    if (pack?.images.some((image) => image.id === current.image_id)) {
      const slot = changeableSlot(pack, current.image_id);
      const picture = choice === "candidate" ? candidatePicture(current, slot, candidate_id) : originalPicture(current, slot);
      // The choice for one image is the seller's word on it; among many, a locked one is easily overlooked.
      if (picture && amongMany && isLocked(slot)) refuse(409, "图片已锁定，请解除锁定或单独选择");
      if (choice === "candidate") replaced = replacedNow(current, slot);
      if (picture) {
        const operation = choice === "candidate" ? "采用 AI 新图" : "使用原图";
        changeSlot(core, pack, slot.id, hasPicture(picture) ? addVersion(core, slot, picture, operation) : emptied(core, slot));
      }
    } else if (choice === "candidate") {
      // The other choice changes nothing then, and the run can come to its end.
      refuse(409, "图片位置已删除，不能采用新图，请确认使用原图");
    }
    items.put({ ...current, replaced, choice, choice_current: true, revision: current.revision + 1 });
  }

  function candidatePicture(current: StoredItem, slot: PackImage, id: string | undefined): SlotPicture {
    const { candidates, replaced } = current;
    const candidate = candidates.find((entry) => entry.id === id && entry.can_adopt);
    const { file_path } = found(candidateFilesOf(core).get(candidate?.id ?? ""), "这张候选图不能采用");
    if (hasPicture(slot) && slot.asset_id !== replaced.asset_id && !showsWorkOf(core, current, slot)) {
      refuse(409, "提交改图后，这个位置的图片已移动或更换。请先拖回原位或从“图片版本”恢复，再采用新图，之后仍可移动；不需要新图时请确认使用原图");
    }
    return { ...NO_PICTURE, file_path, asset_id: placedAssetOf(current) };
  }

  /** What the original is from now on: the seller may have worked on his picture since the order. */
  const replacedNow = (current: StoredItem, slot: PackImage): SlotPicture =>
    hasPicture(slot) && !showsAnyWork(core, slot) ? pictureOf(slot) : current.replaced;

  /** What the place showed before; nothing where no candidate has replaced it. */
  const originalPicture = (current: StoredItem, slot: PackImage): SlotPicture | undefined =>
    showsWorkOf(core, current, slot) ? current.replaced : undefined;

  function chooseMany(orders: RedesignChoiceOrder[]): RedesignChoicesReply {
    const results = orders.map((order) => {
      const { item_id } = order;
      if (isChosen(item(item_id))) return { item_id, status: "skipped", message: "已有选择，保持不变" };
      try {
        core.store.transaction(() => choose(order, true));
        return { item_id, status: "adopted", message: "" };
      } catch (error) {
        if (!(error instanceof ApiError)) throw error;
        return { item_id, status: "failed", message: error.detail };
      }
    });
    const count = (status: string) => results.filter((result) => result.status === status).length;
    return { adopted: count("adopted"), skipped: count("skipped"), failed: count("failed"), items: results };
  }

  return { choose, chooseMany };
}
