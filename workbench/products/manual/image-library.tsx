/*
 * Shows the draft's images as thumbnails to tick and adds the ticked ones to a style. The ticks
 * and the role are kept in `view`, apart from the draft's data, and `addSelectedImages` is told
 * only the id of the style.
 */
import { Button } from "antd";
import type { ManualSkc } from "../../../contracts/core/manual-products";
import { productAssetThumbnailUrl } from "../../core-api/products";
import { Picker } from "./controls";
import { assignableRoles } from "./pictures";
import { useEditor } from "./use-draft-editor";
import { useImages } from "./use-images";

export function ImageLibrary({ skc }: { skc: ManualSkc }) {
  const { draft, busy, view, show } = useEditor();
  const { addSelectedImages } = useImages();
  const picked = view.pickedAssetIds;
  // Has to stay below the hooks, which React needs in the same order on every render.
  if (!draft.assets.length) return null;

  // Keeps the order of ticking: C and then A gives [C, A]. Both branches build a new array and
  // leave the one in `view` unchanged.
  const pick = (assetId: string, isPicked: boolean) =>
    show({ pickedAssetIds: isPicked ? [...picked, assetId] : picked.filter((id) => id !== assetId) });

  // Clearing the role picker yields "", which is turned back into "gallery" so that a role is
  // always set.
  return (
    <section>
      <div className="mp-library-tools">
        <b>{`素材库 ${draft.assets.length} 张`}</b>
        <span>{`已选 ${picked.length} 张`}</span>
        <Picker
          aria-label="分配图片用途"
          options={assignableRoles}
          value={view.pictureRole}
          onChange={(pictureRole) => show({ pictureRole: pictureRole || "gallery" })}
        />
        <Button type="primary" disabled={busy || !picked.length} onClick={() => addSelectedImages(skc.id)}>
          {`添加到 ${skc.name || "当前款式"}`}
        </Button>
      </div>
      <div className="mp-assets">
        {draft.assets.map(({ id, original_name }, index) => {
          // Ticking is separate from use: an image that this style already has is labelled but can
          // still be ticked.
          const isPicked = picked.includes(id);
          return (
            <label key={id} className={`mp-asset${isPicked ? " selected" : ""}`}>
              <input type="checkbox" className="row-tick" checked={isPicked} onChange={({ target }) => pick(id, target.checked)} />
              <img src={productAssetThumbnailUrl(draft.product_id, id)} alt={`素材 ${index + 1}`} loading="lazy" />
              <span title={original_name}>{original_name}</span>
              {skc.pictures.some(({ asset_id }) => asset_id === id) && <em>此款已使用</em>}
            </label>
          );
        })}
      </div>
    </section>
  );
}
