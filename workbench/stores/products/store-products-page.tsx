/*
 * Shows one store's products as a paged, tabbed table and opens the dialogs that edit a chosen
 * product. The store comes from the route and the language from the active market; both go into
 * the list hook, which owns filters, shelf, page and selection, so the page keeps just the open
 * editor as its own state. Controls call the hook to change the list. A row's edit action sets the
 * editor, and what an editor sends leads back to a reload of the list.
 */
import { Button, Tabs } from "antd";
import { useCallback, useState } from "react";
import { useParams } from "react-router-dom";
import type { StoreProductSummary } from "../../../contracts/core/store-products";
import { openHeatCleanup } from "../../analytics/skc-heat-cleanup";
import { request as heatCleanupRequest } from "../../core-api/client";
import { useActiveMarket } from "../../market/active-market";
import { useAdaptiveTableScroll } from "../../shared/table/adaptive-table-scroll";
import { CountedCaption } from "../../shared/counted-caption";
import { marketLanguage } from "../../../contracts/checks/market-language";
import { DataTable } from "../../shared/page/data-table";
import { PageHeader } from "../../shared/page/page-header";
import { EmptyState } from "../../shared/page/state-view";
import { TablePageCard } from "../../shared/page/table-page";
import { tablePagination } from "../../shared/table/table";
import { ImageGroupEditor } from "./image-group-editor";
import { PriceEditor } from "./price-editor";
import { storeProductColumns } from "./store-product-columns";
import { StoreProductFilterPanel } from "./store-product-filters";
import type { ShelfFilter } from "./store-product-query";
import { useStoreProducts } from "./use-store-products";
import "./store-products.css";

/**
 * Tabs reports string keys while the query needs a number or "all", so both are kept. Each key
 * must equal String(shelf), because the active tab is found that way: shelf 1 gives "1". The
 * change handler looks the key up here and relies on a match.
 */
const SHELVES: { key: string; label: string; shelf: ShelfFilter }[] = [
  { key: "all", label: "全部", shelf: "all" },
  { key: "1", label: "已上架", shelf: 1 },
  { key: "0", label: "已下架", shelf: 0 },
];

/** What one store sells at SHEIN, and the way to the live edits of a product. */
export default function SheinStoreProductsPage() {
  const { credentialId = "" } = useParams();
  const { activeMarket } = useActiveMarket();
  const language = marketLanguage(activeMarket);
  const { cardRef, scrollY } = useAdaptiveTableScroll();
  const list = useStoreProducts(credentialId, language);
  const { products, selected } = list;
  // Undefined means no editor is open. The product is the row as it was when clicked, so a reload
  // of the list behind the editor does not swap it.
  const [editing, setEditing] = useState<{ what: "images" | "prices"; product: StoreProductSummary }>();
  const closeEditor = useCallback(() => setEditing(undefined), []);

  const editor = editing && {
    storeId: credentialId,
    product: editing.product,
    language,
    onClose: closeEditor,
    // Reloads the same page with the filters as they stand, so the user keeps their place after an
    // edit.
    onSent: () => void list.reload(),
  };
  // Shared by the batch button, which passes the selected rows and reloads the list at the end,
  // and by the image editor, which passes its one product and its own finish callback. The batch
  // button turns selected names back into rows of the shown page and drops a name that has no row
  // there.
  const cleanUp = (chosen: readonly StoreProductSummary[], onFinish: () => void) =>
    openHeatCleanup({ request: heatCleanupRequest, storeId: credentialId, products: chosen, language, onFinish });

  return (
    <>
      <PageHeader title="SHEIN 商品管理" />
      <TablePageCard cardRef={cardRef}>
        <StoreProductFilterPanel
          filters={list.filters}
          onChange={list.changeFilters}
          onSearch={() => void list.load()}
          onReset={list.reset}
          onRefresh={() => void list.syncReviewsAndReload()}
        />
        <Tabs
          className="shein-store-product-status-tabs"
          activeKey={String(list.shelf)}
          items={SHELVES}
          onChange={(key) => list.showShelf(SHELVES.find((shelf) => shelf.key === key)!.shelf)}
          tabBarExtraContent={
            <Button
              danger
              disabled={!selected.length}
              onClick={() => cleanUp(selected.flatMap((spu) => products.items.find(({ spu_name }) => spu_name === spu) ?? []), list.reload)}
            >
              <CountedCaption caption="批量删除核价图" count={selected.length} />
            </Button>
          }
        />
        <DataTable<StoreProductSummary>
          className="shein-store-products"
          rowKey="spu_name"
          columns={storeProductColumns({
            onEditImages: (product) => setEditing({ what: "images", product }),
            onEditPrices: (product) => setEditing({ what: "prices", product }),
          })}
          dataSource={products.items}
          loading={list.loading}
          scroll={{ x: 1340, y: scrollY }}
          error={list.failure}
          onRetry={() => void list.reload()}
          empty={<EmptyState title="没有符合条件的商品" text="换一个编码或状态试试；刚发布的商品要等 SHEIN 审核后才会出现。" />}
          rowSelection={{
            selectedRowKeys: selected,
            // Table keys may be numbers by type, while the selection is a list of spu_name
            // strings.
            onChange: (keys) => list.setSelected(keys.map(String)),
            getCheckboxProps: () => ({ title: "按 SKC 检查可处理款色" }),
          }}
          pagination={tablePagination({
            current: products.page_num,
            pageSize: products.page_size,
            total: products.total,
            showTotal: (total) => `共 ${total} 个商品`,
            // A new page size goes back to page 1, since the old page number would point at other
            // rows: page 4 at size 20 becomes page 1 at size 50.
            onChange: (page, pageSize) => void list.load({ page: pageSize === products.page_size ? page : 1, pageSize }),
          })}
        />
      </TablePageCard>
      {editor && editing.what === "images" && (
        <ImageGroupEditor {...editor} onCleanUp={(onFinish) => cleanUp([editing.product], onFinish)} />
      )}
      {editor && editing.what === "prices" && <PriceEditor {...editor} activeMarket={activeMarket} />}
    </>
  );
}
