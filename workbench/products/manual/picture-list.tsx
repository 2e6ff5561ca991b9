/*
 * Shows the pictures of one style in their stored order and lets the seller move or remove them.
 * Each button changes the style's `pictures` array through `updateSkc`, and the captions follow
 * from the new order.
 */
import type { ManualSkc } from "../../../contracts/core/manual-products";
import { productAssetThumbnailUrl } from "../../core-api/products";
import { RowButton } from "../../shared/table/row-button";
import { pictureCaption } from "./pictures";
import { useEditor } from "./use-draft-editor";

export function PictureList({ skc }: { skc: ManualSkc }) {
  const { draft, updateSkc } = useEditor();
  // Is -1 for a style without pictures, but then no buttons are drawn.
  const last = skc.pictures.length - 1;
  // Exchanges two neighbours in place. The disabled arrows at both ends keep `to` inside the
  // array. With two gallery pictures a and b, moving b forward makes it the 主图, as the caption
  // goes to the first gallery picture.
  const swap = (from: number, to: number) =>
    updateSkc(skc.id, ({ pictures }) => {
      [pictures[from], pictures[to]] = [pictures[to]!, pictures[from]!];
    });

  return (
    <section>
      <header className="mp-subtitle">
        <h4>当前款式图片</h4>
        <small>方形图、色块图各保留一张；可用箭头调整商品图顺序。</small>
      </header>
      {skc.pictures.length ? (
        <div className="mp-pictures">
          {skc.pictures.map(({ asset_id, role }, index) => (
            <figure key={`${asset_id} ${role}`}>
              <figcaption>{pictureCaption(skc, index)}</figcaption>
              <img src={productAssetThumbnailUrl(draft.product_id, asset_id)} alt="当前款式图片" loading="lazy" />
              <div>
                <RowButton aria-label="图片前移" disabled={index === 0} onClick={() => swap(index, index - 1)}>
                  ←
                </RowButton>
                <RowButton aria-label="图片后移" disabled={index === last} onClick={() => swap(index, index + 1)}>
                  →
                </RowButton>
                <RowButton
                  look="danger"
                  aria-label="移除图片"
                  onClick={() => updateSkc(skc.id, ({ pictures }) => void pictures.splice(index, 1))}
                >
                  移除
                </RowButton>
              </div>
            </figure>
          ))}
        </div>
      ) : (
        <p className="mp-blank">勾选上方素材，再添加到当前款式。</p>
      )}
    </section>
  );
}
