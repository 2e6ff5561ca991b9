/*
 * Uploads files one by one into the open draft's library and assigns picked pictures to a style.
 * An upload first saves pending edits, then sends the files, then reads the assets back, and only
 * then picks the new pictures. That pick is what a later assignment uses up.
 */
import { errorMessageOr } from "../../shared/requests/error-message";
import { uploadManualProductImage } from "./manual-products-api";
import { assignPicture, isSingleRole } from "./pictures";
import { useEditor } from "./use-draft-editor";

/** Pictures come into the draft's library first, and from there to its styles. */
export function useImages() {
  const { draft, newest, act, persistEdits, readAssets, show, setError, message, view, updateSkc } = useEditor();

  const uploadImages = async (files: readonly File[]) => {
    if (!files.length) return;
    await act(async () => {
      await persistEdits();
      // A set, so an asset id returned for two files is picked once.
      const uploaded = new Set<string>();
      let reusedCount = 0;
      let problem: Error | undefined;
      for (const [index, file] of files.entries()) {
        try {
          const { asset_id, reused } = await uploadManualProductImage(draft.id, file);
          uploaded.add(asset_id);
          if (reused) reusedCount += 1;
        } catch (failure) {
          // With five files and a failure at index 1, `left` is 5 - 1 - 1 = 3.
          const left = files.length - index - 1;
          const rest = left ? `。其后 ${left} 张尚未上传，请重新选择` : "";
          problem = new Error(`图片“${file.name}”未能添加：${errorMessageOr(failure, "上传失败")}${rest}`);
          break;
        }
      }
      // The pictures before a failure are stored.
      if (uploaded.size) {
        await readAssets();
        // Another draft may have been opened during the waits; its picks must not change.
        if (newest.current.draft?.id === draft.id) show({ pickedAssetIds: [...uploaded] });
      }
      // Thrown only now, so stored pictures are picked first; `act` turns it into the error text.
      if (problem) throw problem;
      message.success(`已添加 ${files.length} 张图片${reusedCount ? `，复用重复文件 ${reusedCount} 张` : ""}`);
    });
  };

  const addSelectedImages = (skcId: string) => {
    const { pickedAssetIds, pictureRole } = view;
    // Returning here keeps the picks, so the seller can reduce them.
    if (isSingleRole(pictureRole) && pickedAssetIds.length > 1) {
      setError("方形图和色块图各选一张，请减少当前选中的图片");
      return;
    }
    updateSkc(skcId, (skc) => pickedAssetIds.forEach((assetId) => assignPicture(skc, assetId, pictureRole)));
    show({ pickedAssetIds: [] });
  };

  return { uploadImages, addSelectedImages };
}
