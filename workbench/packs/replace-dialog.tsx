/*
 * Lets the user fill a pack slot with an existing picture or a fresh upload. The slot comes from
 * the shared slot actions, which also run the work and report whether it is busy. Both ways end in
 * showAs, which stores the replacement, hands the new pack to the parent and closes the dialog. An
 * upload also changes the parent's picture list, from which the sections are built again.
 */
import { App, Upload } from "antd";
import { useState, type Dispatch, type SetStateAction } from "react";
import type { MaterialPack, PackImage } from "../../contracts/core/packs";
import type { ProductAsset } from "../../contracts/core/products";
import { replacePackImage } from "../core-api/packs";
import { listProductAssets, uploadProductAsset } from "../core-api/products";
import { LockedModal } from "../shared/page/locked-modal";
import { errorMessageOr } from "../shared/requests/error-message";
import { useReportFailure } from "../shared/requests/use-report-failure";
import { ReferenceAssetBrowser } from "./reference-asset-browser";
import { buildReferenceSections, defaultReferenceAssetId } from "./reference-sections";
import type { PackSkcGroup } from "./skc-groups";
import { slotLabel } from "./slots";
import type { SlotActions } from "./use-slot-actions";

interface Props {
  actions: SlotActions;
  pack: MaterialPack;
  groups: readonly PackSkcGroup[];
  currentGroup: PackSkcGroup | undefined;
  assets: readonly ProductAsset[];
  setAssets: Dispatch<SetStateAction<ProductAsset[]>>;
  applyPack: (pack: MaterialPack) => void;
}

/** Puts one of the product's pictures, or a new one, into a slot. */
export function ReplaceDialog({ actions, ...props }: Props) {
  const slot = actions.slotOf("replace");
  // The key gives another slot a new OpenDialog, so its preselected picture is worked out afresh
  // instead of being carried over.
  return slot ? <OpenDialog key={slot.id} slot={slot} actions={actions} {...props} /> : null;
}

function OpenDialog({ slot, actions, pack, groups, currentGroup, assets, setAssets, applyPack }: Props & { slot: PackImage }) {
  const { message } = App.useApp();
  const reportFailure = useReportFailure();
  // Pictures without a content type are left out as well, from both the preselection and the
  // sections.
  const images = assets.filter((asset) => asset.content_type?.startsWith("image/"));
  // Worked out once on mount; a later change to the picture list does not move the user's choice.
  const [selectedId, setSelectedId] = useState(() => defaultReferenceAssetId(slot, groups, images));
  // Affects only the text in the drop area. Locking depends on busy, which covers both ways of
  // replacing.
  const [uploading, setUploading] = useState(false);
  const busy = actions.isRunning(slot, "replace");

  // Closing and the success message wait for the replacement. If it is rejected, the dialog stays
  // open and the caller reports the error in its own words.
  const showAs = async (assetId: string, success: string) => {
    applyPack(await replacePackImage(pack.id, slot.id, { asset_id: assetId }));
    actions.closeDialog();
    message.success(success);
  };

  const replaceWithAsset = async () => {
    if (!selectedId) {
      message.warning("请选择要替换的参考图");
      return;
    }
    await actions.runOnSlot(slot, "replace", async () => {
      try {
        await showAs(selectedId, "已用参考图替换当前槽位");
      } catch (error) {
        reportFailure("图片替换失败", error);
      }
    });
  };

  const uploadAndReplace = (file: File) =>
    actions.runOnSlot(slot, "replace", async () => {
      setUploading(true);
      try {
        const asset = await uploadProductAsset(pack.product_id, file);
        // The new picture goes to the front, and an entry with the same id is removed first, so it
        // cannot be listed twice.
        setAssets((known) => [asset, ...known.filter((entry) => entry.id !== asset.id)]);
        // Selected before the replacement: if that step fails, the uploaded picture stays chosen
        // and can be applied with the OK button, without a second upload.
        setSelectedId(asset.id);
        await showAs(asset.id, "已上传为补充参考图，并替换当前槽位");
        // Not awaited, because the slot has already been changed. The answer replaces the local
        // list; a failure is only logged and the list from above remains.
        listProductAssets(pack.product_id).then(setAssets, (error: unknown) =>
          console.error("The product's pictures could not be read again", error),
        );
      } catch (error) {
        // Catches a failed upload and a failed replacement alike; the fallback text is used for
        // both.
        message.error(errorMessageOr(error, "参考图上传失败"));
      } finally {
        setUploading(false);
      }
    });

  return (
    <LockedModal
      open
      width={920}
      className="pack-dialog"
      title={`${slotLabel(slot)} 替换参考图`}
      okText="替换"
      busy={busy}
      onOk={() => void replaceWithAsset()}
      onCancel={actions.closeDialog}
    >
      <p className="muted-text">
        候选图会按当前 SKC、商品级参考图和其它 SKC 分组。本地上传会保存为商品级参考图，不关联 SKC，并直接替换当前槽位。
      </p>
      <Upload.Dragger
        className="replace-upload"
        accept="image/*"
        showUploadList={false}
        disabled={busy}
        beforeUpload={(file) => {
          void uploadAndReplace(file);
          // Returning false keeps the Upload component from sending the file itself;
          // uploadAndReplace does that.
          return false;
        }}
      >
        <strong>{uploading ? "上传中..." : "本地上传参考图"}</strong>
        <span className="muted-text">上传后加入商品参考图库，不关联 SKC，并立即替换当前槽位</span>
      </Upload.Dragger>
      <ReferenceAssetBrowser
        sections={buildReferenceSections(slot, groups, currentGroup, images)}
        emptyText="暂无参考图"
        selectedId={selectedId}
        onSelect={setSelectedId}
      />
    </LockedModal>
  );
}
