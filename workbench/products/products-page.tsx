/*
 * Puts the library page together around one list state, which holds the loaded items, the ticks
 * and the opened product. The batch tools, the deletion flows, the toolbar and the drawer work on
 * that state, while publishing goes through one dialog shared by single rows and ticked batches.
 * Callbacks handed to the table are kept stable so that its memoised cells are not redrawn without
 * need.
 */
import { App } from "antd";
import { useCallback, useEffect, useMemo, useRef } from "react";
import { useLocation, useNavigate } from "react-router-dom";
import type { Product } from "../../contracts/core/products";
import { useActiveMarket } from "../market/active-market";
import { CollectionPublishRules } from "../publishing/rules/collection-publish-rules";
import { PublicationBatchesButton } from "../publishing/background/publication-background-ui";
import { usePublishDialog } from "../publishing/dialog/use-publish-dialog";
import { useAdaptiveTableScroll } from "../shared/table/adaptive-table-scroll";
import { PageHeader } from "../shared/page/page-header";
import { TablePageCard } from "../shared/page/table-page";
import { CopyStatusContext, useCopyStatuses } from "./batch/copy-status";
import { useHeatGeneration } from "./batch/use-heat-generation";
import { useMiaoshouExport } from "./batch/use-miaoshou-export";
import { useDeleteFlows } from "./deletion/use-delete-flows";
import { ProductDrawer } from "./detail/product-drawer";
import { LibraryTable } from "./library-table";
import { LibraryToolbar } from "./library-toolbar";
import { LibraryTabs } from "./manual/library-tabs";
import type { RowActions } from "./product-cell";
import { isPublishableProduct } from "./product-records";
import { useLibraryList } from "./use-library-list";
import { WorkflowProvider, type LibraryNavigation } from "../workflow";
import "./library.css";

/** The collected products of the active market. */
export default function ProductsPage() {
  const { message } = App.useApp();
  const { activeMarket: market } = useActiveMarket();
  const { cardRef, scrollY } = useAdaptiveTableScroll({ minHeight: 320 });
  const list = useLibraryList(market);
  const { items, tickedIds, setTickedIds, setOpenProduct, load } = list;

  // When texts change, the toolbar's callback reloads the list first and refreshes these statuses
  // afterwards.
  const copy = useCopyStatuses(items, market);
  const heat = useHeatGeneration(market, tickedIds);
  const miaoshou = useMiaoshouExport(market, tickedIds, list.appliedFilters);
  const deletion = useDeleteFlows(list);
  // The ticks are cleared once a batch is accepted, not when the dialog opens.
  const publishing = usePublishDialog({ onBatchAccepted: () => setTickedIds([]) });
  const openPack = useOpenPack(list.saveView);

  // Lets the memoised `actions` below reach the newest dialog function without depending on it.
  // The effect has no dependency list, so it updates the ref after every render.
  const openPublishDialog = useRef(publishing.openPublishDialog);
  useEffect(() => {
    openPublishDialog.current = publishing.openPublishDialog;
  });
  const publishTicked = () => {
    // Only ticked products among the loaded items are considered. With five ticked and two not
    // publishable, the message says 2 and the dialog receives three.
    const ticked = items.filter(({ id }) => tickedIds.includes(id));
    const publishable = ticked.filter(isPublishableProduct);
    const skipped = ticked.length - publishable.length;
    if (skipped) message.info(`已跳过 ${skipped} 个当前状态不可发布的商品`);
    publishing.openPublishDialog(publishable, true);
  };

  // Taken out so that the memo depends on this function alone and not on the whole `deletion`
  // object.
  const { deleteOne } = deletion;
  // Each row receives this same object. A dependency that changed on every render would undo the
  // memoisation of `ProductCell`.
  const actions = useMemo<RowActions>(
    () => ({
      openPack,
      openDetails: setOpenProduct,
      remove: deleteOne,
      // Reads the ref at the click, so it calls the current function even though `actions` was
      // built earlier.
      publish: (product) => openPublishDialog.current([product]),
      reload: () => void load(),
    }),
    [deleteOne, load, openPack, setOpenProduct],
  );
  // Only the page and its size are passed on to `load`.
  const turnPage = useCallback((page: number, pageSize: number) => void load({ page, pageSize }), [load]);

  return (
    <WorkflowProvider products={items}>
      <PageHeader title="商品库" />
      <LibraryTabs />
      <TablePageCard cardRef={cardRef}>
        <div className="library-head">
          <div className="library-publishing-bar">
            <PublicationBatchesButton />
            <CollectionPublishRules />
          </div>
          <LibraryToolbar
            list={list}
            market={market}
            deleting={deletion.deleting}
            exporting={miaoshou.exporting}
            heatBusy={heat.heatBusy}
            generatingHeat={heat.generating}
            submittingBatch={publishing.submittingBatch}
            onExport={miaoshou.startExport}
            onHeat={heat.startHeat}
            onPublish={publishTicked}
            onDelete={deletion.deleteTicked}
            onTextsChanged={() => void load().then(copy.refresh)}
          />
        </div>
        <CopyStatusContext value={copy.statuses}>
          <LibraryTable
            items={items}
            page={list.page}
            pageSize={list.pageSize}
            total={list.total}
            loading={list.loading}
            failure={list.failure}
            thumbnails={list.thumbnails}
            tickedIds={tickedIds}
            onTick={setTickedIds}
            onPage={turnPage}
            actions={actions}
            scrollY={scrollY}
          />
        </CopyStatusContext>
      </TablePageCard>
      <ProductDrawer list={list} onDelete={deleteOne} onOpenPack={openPack} />
      {publishing.dialog}
      {heat.heatDialog}
      {miaoshou.exportDialog}
    </WorkflowProvider>
  );
}

/** To the product's pack, with what the library needs to come back as it was. */
function useOpenPack(saveView: ReturnType<typeof useLibraryList>["saveView"]) {
  const navigate = useNavigate();
  // The query string is kept so that the way back leads to the same address.
  const { search } = useLocation();
  return useCallback(
    (product: Product) => {
      // `saveView` runs at the click, so it captures the list as it is on leaving and not as it
      // was at the last render.
      const state: LibraryNavigation = { returnTo: { pathname: "/products", search, library: saveView() } };
      // The return data travels as router state, outside the URL; the id is encoded because it
      // becomes part of a query string.
      void navigate(`/generator?product_id=${encodeURIComponent(product.id)}`, { state });
    },
    [navigate, saveView, search],
  );
}
