/*
 * Connects the mask editor to the service that erases the marked areas of a picture. The slot
 * registered under "mask" in the actions decides whether the dialog is open and which picture it
 * shows. Erasing takes the mask from the editor through its ref, sends it, passes the returned
 * pack on and clears the marks. The dialog stays open afterwards, so several areas can be erased
 * one after another.
 */
import { App } from "antd";
import { useRef } from "react";
import type { MaterialPack, PackImage } from "../../../contracts/core/packs";
import { maskEditPackImage, packImageFileUrl } from "../../core-api/packs";
import { LockedModal } from "../../shared/page/locked-modal";
import { useReportFailure } from "../../shared/requests/use-report-failure";
import { withVersionParam } from "../slots";
import type { SlotActions } from "../use-slot-actions";
import { PackMaskEditor, type MaskEditorHandle } from "./pack-mask-editor";

interface Props {
  actions: SlotActions;
  applyPack: (pack: MaterialPack) => void;
}

/** Removes marks, letters or clutter from a slot's picture. */
export function MaskEditDialog({ actions, applyPack }: Props) {
  const { message } = App.useApp();
  const reportFailure = useReportFailure();
  // The marks live in the editor; this handle is the only way here to export or clear them.
  const editor = useRef<MaskEditorHandle>(null);
  const slot = actions.slotOf("mask");
  const applying = slot !== undefined && actions.isRunning(slot, "mask");

  // Takes the slot as an argument, so the request, the check of the answer and the running state
  // all concern the picture that was on screen at the click.
  const applyMaskErase = async (edited: PackImage) => {
    // Exported before the operation starts. Null covers both no marks and marks that were rubbed
    // out completely.
    const mask = editor.current?.exportMaskDataUrl();
    if (!mask) {
      message.warning("请先涂抹或选择需要擦除的区域");
      return;
    }
    await actions.runOnSlot(edited, "mask", async () => {
      try {
        const pack = await maskEditPackImage(edited.pack_id, edited.id, {
          prompt: "擦除选中区域并自然补全周围纹理，保持商品主体不变。",
          mask_data_url: mask,
          preferred_engine: "migan",
          output_format: "png",
        });
        // Thrown inside the try, so a pack without the edited slot is reported as a failure and
        // never reaches applyPack.
        if (!pack.images.some((image) => image.id === edited.id)) throw new Error("The answer lacks the edited slot");
        applyPack(pack);
        // Cleared only after success: a failed erase keeps the marks for another try. Without
        // marks, hasChanges is false and closing has nothing to ask about.
        editor.current?.reset();
        message.success("选中区域已完成本地擦除");
      } catch (error) {
        reportFailure("本地擦除失败", error);
      }
    });
  };

  return (
    <LockedModal
      open={slot !== undefined}
      width={980}
      className="pack-dialog"
      title={slot?.title ? `${slot.title} · 编辑` : "图片编辑"}
      busy={applying}
      hasChanges={() => Boolean(editor.current?.exportMaskDataUrl())}
      // The one button only closes: what "擦除选中" has done is stored, and marks left over are asked about.
      cancelText="保存"
      cancelButtonProps={{ type: "primary" }}
      footer={(_, { CancelBtn }) => <CancelBtn />}
      onCancel={actions.closeDialog}
    >
      <p className="muted-text">
        涂抹或选择需要移除的水印、Logo、文字或杂物。优先使用本地 MI-GAN，模型首次使用会下载到本机；不可用时自动切换快速修复。
      </p>
      {slot && (
        <PackMaskEditor
          key={`${slot.id}|${slot.updated_at}`}
          ref={editor}
          applying={applying}
          imageUrl={withVersionParam(packImageFileUrl(slot.pack_id, slot.id), slot.updated_at)}
          onEraseSelected={() => void applyMaskErase(slot)}
        />
      )}
    </LockedModal>
  );
}
