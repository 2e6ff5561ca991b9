/*
 * Puts the consumer order page together: filters, board, detail and the dialogs for notes,
 * purchases, fulfilment and synchronisation. The list hook supplies orders, filters and selection,
 * while the page keeps which dialog is open and the messages shown on top. Saving in a dialog
 * comes back to a handler here, which reloads the list and the open detail so that both show the
 * same state. Loading stores, exporting and synchronising share one error text, which is shown
 * ahead of the list's own error.
 */
import { Button } from "antd";
import { useCallback, useEffect, useRef, useState } from "react";
import type { OrderFilters, OrderRecord } from "../../contracts/core/orders";
import type { StoreCredential } from "../../contracts/core/stores";
import { useCopyText } from "../shared/use-copy-text";
import { PageHeader } from "../shared/page/page-header";
import { listOrderStores, syncOrders } from "./shared/order-api";
import { OrderBoard } from "./board/order-board";
import type { FulfillmentFocus } from "./shared/order-actions";
import { OrderDetailDialog } from "./board/order-detail-dialog";
import { OrderFilterForm } from "./list/order-filters";
import { failure } from "./shared/order-format";
import { OrderFulfillmentButton, OrderReviewBatchButton } from "./fulfillment/order-fulfillment-ui";
import { OrderImagePreview } from "./board/order-image-preview";
import { PageMessages, type Notice } from "./shared/page-messages";
import { OrderNoteDialog, type NoteEditing } from "./list/order-note-dialog";
import { OrderNotificationSettings } from "./alerts/order-notification-settings";
import { OrderUpdateBanner } from "./list/order-update-banner";
import { OrderMetrics, OrderStatusTabs } from "./list/order-overview";
import { OrderPagination } from "./list/order-pagination";
import { PurchaseEditor } from "./purchases/order-purchases-ui";
import { keyOf } from "./shared/order-records";
import { OrderSyncDialog } from "./list/order-sync-dialog";
import { planSync, syncReport, type SyncChoice } from "./list/order-sync-rules";
import { useOrderDetail } from "./board/use-order-detail";
import { MOST_ADDRESSES, useOrderExports } from "./list/use-order-exports";
import { useOrderList } from "./list/use-order-list";

/** Where the seller works through the consumer orders of all stores. */
export function ConsumerOrderManagementPage() {
  const [error, setError] = useState("");
  const [notice, setNotice] = useState<Notice>("");
  const { stores, storesLoading, loadStores } = useOrderStores(setError);
  // Unauthorised stores remain in the filter form; this shorter list is what synchronisation may
  // use.
  const readyStores = stores.filter((store) => store.auth_status === "已授权");

  const detail = useOrderDetail();
  // For the three editors below the stored value is both the switch and the input: undefined means
  // closed, and setting an order opens the dialog for it.
  const [noteEditor, setNoteEditor] = useState<NoteEditing>();
  const [purchaseOrder, setPurchaseOrder] = useState<OrderRecord>();
  const [fulfillment, setFulfillment] = useState<{ order: OrderRecord; focus: FulfillmentFocus }>();
  const [preview, setPreview] = useState("");
  const [syncOpen, setSyncOpen] = useState(false);
  const [syncing, setSyncing] = useState(false);
  const exports = useOrderExports({ showError: setError, showNotice: setNotice });

  // Kept apart from the wider occupied flag because the update banner also needs it: its refresh
  // is disabled while an editor is open.
  const editing = Boolean(noteEditor || purchaseOrder || fulfillment);
  // The occupied flag tells the list that the seller is in the middle of something, be it an
  // export, a dialog, the open detail or an image. The onRead callback is memoised so that it
  // stays the same function between renders.
  const list = useOrderList({
    occupied: storesLoading || exports.exporting || exports.exportingAddresses || detail.isOpen || editing || syncOpen || preview !== "",
    onRead: useCallback(() => setError(""), []),
  });
  const { applied, edited, loading, selectedRows } = list;
  /** What was done before says nothing of the orders that come now. */
  const apply = (filters: OrderFilters) => {
    setNotice("");
    list.apply(filters);
  };

  // Notes opened from an order start in replace mode, whereas the batch button below opens the
  // same dialog in append mode.
  const editNotes = useCallback((orders: OrderRecord[]) => setNoteEditor({ orders, mode: "replace" }), []);
  const openFulfillment = useCallback(
    (order: OrderRecord, focus: FulfillmentFocus = "shipping") => setFulfillment({ order, focus }),
    [],
  );
  const copyText = useCopyText();
  const copy = useCallback(
    (value: string, label = "订单号") => void copyText(value, `已复制${label}`, "复制失败，请选择文本手动复制"),
    [copyText],
  );

  // Starts both reads without waiting for either. The detail part does nothing when no detail is
  // open, so this can be called after any change.
  const refreshAll = () => {
    void list.reload();
    void detail.refresh();
  };
  // The dialog closes before the reloads begin, but the returned promise settles after both, so a
  // caller that awaits it waits for fresh data.
  const finishNotes = async (updated: number) => {
    setNotice(`已保存 ${updated} 个订单的本地备注`);
    setNoteEditor(undefined);
    await list.reload();
    await detail.refresh();
  };
  const finishPurchases = () => {
    setPurchaseOrder(undefined);
    setNotice("采购记录已保存到本机");
    refreshAll();
  };

  const sync = async (choice: SyncChoice) => {
    const plan = planSync(choice, readyStores, applied.market);
    // A string is the reason why nothing can be synchronised. Returning here leaves the dialog
    // open with that reason, and no request has been sent.
    if (typeof plan === "string") return setError(plan);
    setSyncing(true);
    setError("");
    setNotice("");
    try {
      // The dialog closes only once the synchronisation has answered. If the call fails, the
      // dialog stays open and shows the error, so the seller can try again from there.
      setNotice(syncReport(await syncOrders(plan)));
      setSyncOpen(false);
      // New orders may change what every page holds, so the list starts again at the first. The
      // wait keeps the button in its busy state until that page has been handled.
      await list.loadPage(1);
    } catch (cause) {
      setError(failure(cause));
    } finally {
      setSyncing(false);
    }
  };

  const listTop = useRef<HTMLElement>(null);
  /** The seller turns the page at its end, and reads the new one from its beginning. */
  const turnPage = async (page: number) => {
    await list.loadPage(page);
    const top = listTop.current;
    // A negative top means the tabs have scrolled out above the window. At -800 the page jumps
    // back to them; at 120 they are still below the upper edge and nothing moves.
    if (top && top.getBoundingClientRect().top < 0) top.scrollIntoView();
  };

  // The board and the detail dialog get the same set, so an action behaves alike in both places.
  const boardActions = {
    onNote: editNotes,
    onPurchase: setPurchaseOrder,
    onFulfill: openFulfillment,
    onCopy: copy,
    onPreview: setPreview,
  };

  // Exports use the applied filters and not the ones still being typed, while choosing a status
  // tab applies the typed ones together with the new status. The note, purchase, fulfilment and
  // synchronisation dialogs are mounted only while open, so what they hold internally is gone
  // after closing. Purchase and fulfilment are also keyed by order, so one order's entries cannot
  // carry over to another.
  return (
    <div className="order-page">
      <PageHeader
        title="订单管理"
        description="核对商品 · 登记采购 · 处理发货"
        actions={
          <>
            <OrderNotificationSettings />
            <span className="order-ready-stores">{storesLoading ? "正在读取店铺" : `${readyStores.length} 个店铺可同步`}</span>
          </>
        }
      />
      {list.hasBackgroundUpdate && <OrderUpdateBanner canRefresh={!loading && !editing} onRefresh={() => void list.loadPage(1)} />}
      <PageMessages
        error={error || list.error}
        notice={notice}
        isQuiet={!error && list.isBackgroundError}
        onCloseError={error ? () => setError("") : list.closeError}
        onCloseNotice={() => setNotice("")}
      />
      <OrderMetrics summary={list.summary} />

      <section className="table-page-card order-card">
        <OrderFilterForm
          edited={edited}
          onEdit={list.setEdited}
          onApply={apply}
          stores={stores}
          loading={loading}
          actions={
            <>
              <Button disabled={syncing || storesLoading || readyStores.length === 0} onClick={() => {
                  // The dialog shows the page's error text, so an older error has to go before it
                  // opens.
                  setError("");
                  setSyncOpen(true);
                }}>
                {syncing ? "同步中…" : "同步订单"}
              </Button>
              <Button
                disabled={loading || exports.exporting || list.orders.total === 0}
                onClick={() => void exports.exportData(applied)}
              >
                {exports.exporting ? "导出中…" : "导出筛选结果"}
              </Button>
              <Button
                disabled={loading}
                onClick={() => {
                  // Stores are read again as well, since the authorisation that decides which of
                  // them can be synchronised may have changed.
                  void loadStores();
                  void list.reload();
                }}
              >
                刷新
              </Button>
            </>
          }
        />
        <OrderStatusTabs
          ref={listTop}
          summary={list.summary}
          active={applied.status}
          onChoose={(status) => apply({ ...edited, status })}
        />
        <div className="order-batch">
          <span>
            已选 <b>{selectedRows.length}</b> 个本页订单
          </span>
          <OrderReviewBatchButton rows={loading ? [] : selectedRows} onUpdated={list.reload} />
          <Button
            disabled={loading || selectedRows.length === 0}
            onClick={() => setNoteEditor({ orders: selectedRows, mode: "append" })}
          >
            批量追加备注
          </Button>
          <Button
            disabled={loading || exports.exporting || selectedRows.length === 0}
            onClick={() => void exports.exportData(applied, selectedRows)}
          >
            {exports.exporting ? "导出中…" : "导出所选订单"}
          </Button>
          <Button
            disabled={loading || exports.exportingAddresses || selectedRows.length === 0 || selectedRows.length > MOST_ADDRESSES}
            onClick={() => exports.exportSelectedAddresses(selectedRows)}
          >
            {exports.exportingAddresses ? "读取地址中…" : "批量 SHEIN 地址导出"}
          </Button>
          <span className="order-hint">地址导出只读查询，每次最多 20 单；文件含个人信息，请妥善保管。</span>
        </div>
        <OrderBoard
          orders={list.orders}
          selected={list.selected}
          setSelected={list.setSelected}
          loading={loading}
          onRetry={list.failed ? list.reload : undefined}
          onDetail={detail.open}
          {...boardActions}
        />
        <OrderPagination
          orders={list.orders}
          pageSize={list.pageSize}
          loading={loading}
          onSize={list.changePageSize}
          onPage={turnPage}
        />
      </section>

      <OrderDetailDialog detail={detail} {...boardActions} />
      {noteEditor && <OrderNoteDialog {...noteEditor} onClose={() => setNoteEditor(undefined)} onSaved={finishNotes} />}
      {syncOpen && (
        <OrderSyncDialog
          stores={readyStores}
          initialStore={applied.credential_id}
          syncing={syncing}
          error={error}
          onClose={() => {
            // Without clearing the error, the message would move from the closed dialog to the top
            // of the page.
            setSyncOpen(false);
            setError("");
          }}
          onSync={sync}
        />
      )}
      {purchaseOrder && (
        <PurchaseEditor
          key={keyOf(purchaseOrder)}
          order={purchaseOrder}
          onClose={() => setPurchaseOrder(undefined)}
          onSaved={finishPurchases}
        />
      )}
      {fulfillment && (
        <OrderFulfillmentButton
          key={keyOf(fulfillment.order)}
          order={fulfillment.order}
          focus={fulfillment.focus}
          onUpdated={refreshAll}
          onClosed={() => setFulfillment(undefined)}
        />
      )}
      <OrderImagePreview url={preview} onClose={() => setPreview("")} />
    </div>
  );
}

/**
 * Reads the stores on mount and again whenever loadStores is called. The callback given must stay
 * the same between renders, as the page's state setter does; a new function each time would
 * rebuild loadStores and run the effect again after every render.
 */
function useOrderStores(showError: (text: string) => void) {
  const [stores, setStores] = useState<StoreCredential[]>([]);
  // Starts as true so that the first render already says the stores are being read. A later reload
  // does not set it again, so the known stores stay usable meanwhile.
  const [storesLoading, setStoresLoading] = useState(true);
  // A failed read reports its error and keeps the stores already known. The loading flag is
  // cleared either way.
  const loadStores = useCallback(
    () =>
      listOrderStores()
        .then(setStores, (error: unknown) => showError(failure(error)))
        .finally(() => setStoresLoading(false)),
    [showError],
  );
  useEffect(() => void loadStores(), [loadStores]);
  return { stores, storesLoading, loadStores };
}
