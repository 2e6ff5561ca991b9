/*
 * Lays out the library's search and filter fields together with the actions for ticked products.
 * Filter values live in the list object, which holds what is typed and offers load to fetch by it.
 * Choosing a status or platform loads at once, while search text waits for Enter or the search
 * button. Exporting, heat images, publishing and deleting are only reported to the parent, whose
 * flags come back as loading states.
 */
import { Button, Input, Select } from "antd";
import { PRODUCT_WORKFLOW_STATUSES } from "../../contracts/core/products";
import { BatchCopyButton } from "../ai/ai-copy-batch";
import { TitleToolsButton } from "../ai/title-workbench-ui";
import { CountedCaption } from "../shared/counted-caption";
import { TablePageToolbar } from "../shared/page/table-page";
import { CatalogBulkActions } from "./catalog/bulk-actions";
import { CatalogTagFilter } from "./catalog/tag-filter";
import { isPublishableProduct, isRemovableProduct } from "./product-records";
import { SOURCE_PLATFORM_OPTIONS } from "./source-platforms";
import type { LibraryList } from "./use-library-list";
import { BatchImagesButton } from "../workflow";

/**
 * "all" is put ahead of the workflow statuses as the choice that does not filter.
 */
const STATUS_OPTIONS = [
  { value: "all", label: "全部状态" },
  ...PRODUCT_WORKFLOW_STATUSES.map((status) => ({ value: status, label: status })),
];

interface Props {
  list: LibraryList;
  market: string;
  deleting: boolean;
  exporting: boolean;
  /** Heat images are being checked or generated. */
  heatBusy: boolean;
  /**
   * Blocks the export, whose package includes the generated heat images.
   */
  generatingHeat: boolean;
  submittingBatch: boolean;
  onExport: () => void;
  onHeat: () => void;
  onPublish: () => void;
  onDelete: () => void;
  /** A tool has changed texts of the products. */
  onTextsChanged: () => void;
}

export function LibraryToolbar({ list, market, ...tools }: Props) {
  const { typed, setTyped, load, loading, tickedIds, items } = list;
  // Loading and deleting both change which rows exist, so the export and the text and catalogue
  // tools are held back meanwhile.
  const busy = loading || tools.deleting;
  // Narrowed to the loaded rows, because whether a product may be published or removed is read
  // from its record.
  const ticked = items.filter(({ id }) => tickedIds.includes(id));
  // The captions count what the action applies to, not the ticks: with five ticked and three
  // publishable, publishing shows 3 and deleting may show another number. Zero disables the
  // button.
  const publishable = ticked.filter(isPublishableProduct).length;
  const removable = ticked.filter(isRemovableProduct).length;
  // A new search may have fewer pages than the current one, so it starts from the first.
  const search = () => void load({ page: 1 });

  const actions = (
    <>
      <Button
        loading={tools.exporting}
        disabled={busy || tools.generatingHeat}
        title={`导出${tickedIds.length ? "勾选商品" : "当前筛选的全部商品"}，包含已生成热图，使用采集原价`}
        onClick={tools.onExport}
      >
        导出妙手素材包
      </Button>
      <TitleToolsButton productIds={tickedIds} disabled={busy} onChanged={tools.onTextsChanged} />
      <BatchCopyButton productIds={tickedIds} targetMarket={market} disabled={busy} onChanged={tools.onTextsChanged} />
      <CatalogBulkActions productIds={tickedIds} rows={items} targetMarket={market} disabled={busy} onChanged={load} />
      <BatchImagesButton productIds={tickedIds} />
      <Button loading={tools.heatBusy} onClick={tools.onHeat}>
        <CountedCaption caption="生成热图" count={tickedIds.length} />
      </Button>
      <Button
        type="primary"
        loading={tools.submittingBatch}
        disabled={!publishable}
        onClick={tools.onPublish}
      >
        <CountedCaption caption="批量发布" count={publishable} />
      </Button>
      <Button danger loading={tools.deleting} disabled={!removable} onClick={tools.onDelete}>
        <CountedCaption caption="批量删除" count={removable} />
      </Button>
    </>
  );

  return (
    <TablePageToolbar actions={actions}>
      <Input
        allowClear
        className="library-search"
        placeholder="搜索商品标题、SKU"
        value={typed.search}
        onChange={(event) => setTyped({ ...typed, search: event.target.value })}
        onPressEnter={search}
      />
      <Select
        aria-label="商品状态"
        style={{ width: 140 }}
        options={STATUS_OPTIONS}
        value={typed.workflowStatus}
        onChange={(workflowStatus) => {
          // Keeps the field in step with the choice; any search text typed but not yet submitted
          // is carried along.
          setTyped({ ...typed, workflowStatus });
          // The state set above is not visible before the next render, so the new value is passed
          // to load directly.
          void load({ page: 1, workflowStatus });
        }}
      />
      <Select
        aria-label="采集来源"
        style={{ width: 130 }}
        options={SOURCE_PLATFORM_OPTIONS}
        value={typed.sourcePlatform}
        onChange={(sourcePlatform) => {
          setTyped({ ...typed, sourcePlatform });
          // Passed explicitly for the same reason as the status above.
          void load({ page: 1, sourcePlatform });
        }}
      />
      <CatalogTagFilter targetMarket={market} disabled={loading} onChange={() => load({ page: 1 })} />
      <Button type="primary" onClick={search}>
        搜索
      </Button>
    </TablePageToolbar>
  );
}
