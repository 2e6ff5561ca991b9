/*
 * Draws the picture sections as a grid of thumbnails next to a large preview of the selected one.
 * It holds no selection itself: a click passes the asset id to onSelect, and the parent's new
 * selectedId then marks the thumbnail and fills the preview.
 */
import { Image, Tag } from "antd";
import type { ProductAsset } from "../../contracts/core/products";
import { productAssetFileUrl } from "../core-api/products";
import { EmptyState } from "../shared/page/state-view";
import { assetPreviewUrl } from "../shared/product-thumbnail";
import type { ReferenceSection } from "./reference-sections";

interface Props {
  sections: readonly ReferenceSection[];
  /**
   * Stands in the picker when there are no sections at all.
   */
  emptyText: string;
  /**
   * An id that is in none of the sections, such as an empty one, marks nothing and leaves the
   * prompt in the preview.
   */
  selectedId: string;
  onSelect: (assetId: string) => void;
}

export function ReferenceAssetBrowser({ sections, emptyText, selectedId, onSelect }: Props) {
  // Looked up in the sections rather than in a separate list, so the preview can only show a
  // picture that the picker offers too.
  const selected = sections.flatMap((section) => section.assets).find((asset) => asset.id === selectedId);
  return (
    <div className="replace-asset-browser">
      <div className="replace-asset-picker">
        {!sections.length && <EmptyState title={emptyText} />}
        {sections.map((section) => (
          <section key={section.key} className="replace-asset-section">
            <header>
              <strong>{section.label}</strong>
              {section.current && <Tag color="blue">当前</Tag>}
              <span className="muted-text">
                <b>{section.assets.length}</b> 张
              </span>
            </header>
            <p className="muted-text">{section.description}</p>
            <div className="replace-asset-grid">
              {section.assets.map((asset) => (
                <Thumb key={asset.id} asset={asset} selected={asset.id === selectedId} onSelect={() => onSelect(asset.id)} />
              ))}
            </div>
          </section>
        ))}
      </div>
      <div className="replace-asset-preview">
        {selected ? (
          <>
            <Image
              src={productAssetFileUrl(selected.product_id, selected.id)}
              alt={selected.original_name}
              preview={{ cover: "放大预览" }}
            />
            <p className="muted-text">已选参考图 · {selected.original_name}</p>
          </>
        ) : (
          <EmptyState title="请选择参考图" />
        )}
      </div>
    </div>
  );
}

/**
 * A real button, so the keyboard can reach it, and aria-pressed tells assistive technology what
 * the is-selected class shows. The image has an empty alt because the name already follows as
 * text; reading both would repeat it. Images load lazily, since a product may have many.
 */
function Thumb({ asset, selected, onSelect }: { asset: ProductAsset; selected: boolean; onSelect: () => void }) {
  return (
    <button
      type="button"
      className={`replace-asset-thumb${selected ? " is-selected" : ""}`}
      aria-pressed={selected}
      title={asset.original_name}
      onClick={onSelect}
    >
      <img src={assetPreviewUrl(asset)} alt="" loading="lazy" />
      <span>{asset.original_name}</span>
    </button>
  );
}
