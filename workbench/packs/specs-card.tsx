/*
 * Shows the SKC groups of a pack, with a picker and a summary of the chosen group, plus the button
 * that opens the SKU editor. The choice is not kept here: picking an option reports its key
 * through onSelectSkc, and the card redraws when a new selection arrives as props. Without a pack
 * only the heading and an empty state remain.
 */
import { Button, Select, Tag } from "antd";
import type { MaterialPack } from "../../contracts/core/packs";
import { FIND_BY_LABEL } from "../shared/fields/find-by-label";
import { EmptyState } from "../shared/page/state-view";
import type { useSkuEditor } from "./editors/use-sku-editor";
import { ImageDragSources } from "./layout/image-drag-sources";
import type { ImageDrag } from "./layout/use-image-drag";
import type { scopeSelection } from "./scope-selection";
import type { PackSkcGroup } from "./skc-groups";
import { SkcThumbnail } from "./skc-thumbnail";

interface Props {
  pack: MaterialPack | null;
  /**
   * Only picks the wording of the empty state: a product without a pack, or no product at all.
   */
  hasProduct: boolean;
  /**
   * Its group can be absent even when there is a pack; the picker and summary are then left out.
   */
  selection: ReturnType<typeof scopeSelection>;
  onSelectSkc: (key: string) => void;
  skuEditor: ReturnType<typeof useSkuEditor>;
  drag: ImageDrag;
}

/**
 * Missing summaries are dropped together with their separator: a label "红" with 3 SKUs, no price
 * and the stock text "库存 5" reads "红 / 3 SKU / 库存 5".
 */
const optionLabel = (group: PackSkcGroup) =>
  [group.label, `${group.skuCount} SKU`, group.priceSummary, group.stockSummary].filter(Boolean).join(" / ");

/** The pack's colours, and the collected pictures of the chosen one. */
export function SpecsCard({ pack, hasProduct, selection: { groups, group }, onSelectSkc, skuEditor, drag }: Props) {
  // The heading counts every variant of the pack, while the summary below counts only the chosen
  // group's SKUs. The group itself is handed over as the thumbnail's image, with its first asset
  // as the fallback; an empty assetIds gives undefined, which leads to the letter tile. The drag
  // sources depend on the pack alone, so they appear even when no group is chosen.
  return (
    <section className="generator-card generator-reference-card">
      <header className="generator-card-header">
        <h3>商品规格</h3>
        {pack && (
          <Button size="small" disabled={!skuEditor.available} loading={skuEditor.busy} onClick={() => void skuEditor.open()}>
            编辑 SKC/SKU
          </Button>
        )}
      </header>
      {!pack && <EmptyState title={hasProduct ? "当前商品暂无采集素材包" : "暂无商品"} />}
      {pack && group && (
        <>
          <strong className="generator-specs-count">
            商品规格与图片（{groups.length} 个 SKC / {pack.variants.length} 个 SKU）
          </strong>
          <Select
            className="sku-select"
            aria-label="选择商品规格"
            placeholder="选择商品规格"
            popupMatchSelectWidth={false}
            showSearch={FIND_BY_LABEL}
            value={group.key}
            options={groups.map((entry) => ({ value: entry.key, label: optionLabel(entry) }))}
            onChange={onSelectSkc}
          />
          <div className="selected-skc-summary">
            <SkcThumbnail pack={pack} label={group.label} image={group} assetId={group.assetIds[0]} />
            <div>
              <strong>{group.label}</strong>
              <span className="muted-text">{group.skuCount} 个 SKU</span>
              <div>
                <Tag>{group.skuCount} SKU</Tag>
                {group.priceSummary && <Tag color="blue">{group.priceSummary}</Tag>}
                {group.stockSummary && <Tag color="green">{group.stockSummary}</Tag>}
              </div>
            </div>
          </div>
        </>
      )}
      {pack && <ImageDragSources drag={drag} />}
    </section>
  );
}
