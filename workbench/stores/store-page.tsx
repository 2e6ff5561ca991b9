/*
 * Builds the page on which a seller's stores are listed, filtered and acted on. The local stores
 * with their environment bindings come from one hook and the account snapshot from another; the
 * two are merged into rows, and the rows that pass the filters feed both the table and the quota
 * provider. Buttons in a row only record which dialog to open. The dialogs are rendered at page
 * level and pass their results back to the list, either as a direct replacement or by asking for a
 * reload.
 */
import { Button } from "antd";
import { useMemo, useState, type CSSProperties, type HTMLAttributes } from "react";
import { useActiveMarket } from "../market/active-market";
import { useAdaptiveTableScroll } from "../shared/table/adaptive-table-scroll";
import { DataTable } from "../shared/page/data-table";
import { PageHeader } from "../shared/page/page-header";
import { StaleListAlert } from "../shared/page/stale-list-alert";
import { EmptyState } from "../shared/page/state-view";
import { TablePageCard, TablePageToolbar } from "../shared/page/table-page";
import { tablePagination } from "../shared/table/table";
import { BitBrowserDialog, BitBrowserToolbar, useBitBrowserBindings } from "./bitbrowser-ui";
import { HubEnvironmentDialog } from "./hub-environment-dialog";
import { PendingStoreActions } from "./pending-store-actions";
import { storeColumns } from "./store-columns";
import { passesFilter, StoreFilters, type StoreFilter } from "./store-filters";
import {
  canManageCloudBinding,
  externalStoreId,
  isFullManagedRow,
  mergeStoreRows,
  type LocalStoreRow,
  type StoreRow,
  type StoreScope,
} from "./store-management-model";
import { RefreshStoreQuotasButton, StoreQuotaProvider } from "./store-quota-ui";
import { StoreRemarkDialog } from "./store-remark-dialog";
import { StoreRowActions, type StoreDialog } from "./store-row-actions";
import { StoreWorkspaceSummary, type StoreView } from "./store-workspace-summary";
import { useStoreList } from "./use-store-list";
import { useStoreWorkspace } from "./use-store-workspace";
import "./store-workspace.css";
import "./store-table-layout.css";

/** Every SHEIN store of the seller: those of this computer merged with those of the member account. */
export default function SheinStoresPage() {
  const { activeMarket } = useActiveMarket();
  // The measured height reaches the table through the CSS variable set in its style, and scroll.y
  // merely names that variable, so both places must keep the same name.
  const { cardRef, scrollY } = useAdaptiveTableScroll({ bottomGap: 12, minHeight: 260 });
  // Scope takes part in what is requested and merged, so changing it causes a new reading. View,
  // keyword and authorization only filter rows already in memory.
  const [scope, setScope] = useState<StoreScope>("current");
  const [view, setView] = useState<StoreView>("all");
  const [keyword, setKeyword] = useState("");
  const [authorization, setAuthorization] = useState<StoreFilter["authorization"]>("all");
  // Holds at most one open dialog together with the row as it was when clicked, so the dialog
  // keeps its store even if a reload drops that row.
  const [dialog, setDialog] = useState<{ what: StoreDialog; store: LocalStoreRow }>();
  const closeDialog = () => setDialog(undefined);

  const list = useStoreList(scope, activeMarket);
  const { stores, hubBindings, load } = list;
  const workspace = useStoreWorkspace(load);
  const bitBrowser = useBitBrowserBindings();

  // Before the stores of this computer are known, all of the account's would seem to be missing here.
  const rows = useMemo(
    () => (stores ? mergeStoreRows(stores, workspace.snapshot, activeMarket, scope) : []),
    [stores, workspace.snapshot, activeMarket, scope],
  );
  // Narrowing the rows also narrows the quota stores below: a keyword that leaves 3 of 20 rows
  // leaves at most 3 stores whose quotas are read.
  const visibleRows = useMemo(
    () => rows.filter((row) => passesFilter(row, { keyword, view, authorization })),
    [rows, keyword, view, authorization],
  );
  // Quotas are read only for visible stores that exist on this computer, belong to the active site
  // and are not fully managed. The type guard lets the rest of the code treat them as local rows.
  const quotaStores = useMemo(
    () => visibleRows.filter((row): row is LocalStoreRow => !row._cloudOnly && !row._crossSite && !isFullManagedRow(row)),
    [visibleRows],
  );
  // Keyed by credential so that a row finds its binding by its own id; if two bindings name the
  // same credential, the later one wins.
  const bitBrowserBindings = useMemo(
    () => new Map(bitBrowser.items.map((binding) => [binding.credential_id, binding])),
    [bitBrowser.items],
  );

  // The store binding add-on clicks "刷新" to bring the whole page up to date.
  const reloadAll = () => {
    // The three readings start together and none waits for another, so a failure of one does not
    // hold back the others.
    void load();
    void workspace.read();
    void bitBrowser.refresh();
  };

  // The _cloudOnly check also narrows the type: past it the row is a local one, which the dialogs
  // and the binding lookup need. A store without an environment gets undefined from the lookup.
  const renderActions = (row: StoreRow) =>
    row._cloudOnly ? (
      <PendingStoreActions store={row} workspace={workspace} activeMarket={activeMarket} />
    ) : (
      <StoreRowActions
        store={row}
        activeMarket={activeMarket}
        hubBinding={hubBindings.get(row.id)}
        onOpen={(what) => setDialog({ what, store: row })}
      />
    );
  // An empty binding map cannot tell "no binding" from "could not be read", so the failure is
  // passed along as a flag of its own.
  const columns = storeColumns({ renderActions, hubBindings, bitBrowserBindings, bitBrowserFailed: bitBrowser.error !== "" });

  // The summary gets undefined instead of an empty array until the stores are known, so it can
  // show a dash where 0 would be wrong. A list failure appears inside the table only if there are
  // no rows; otherwise the rows stay and an alert stands above them. The empty text looks at the
  // unfiltered rows: 5 rows with none visible blames the filters, 0 rows says there are no stores.
  // The remark dialog prefers the store from the latest list and falls back to the clicked row.
  return (
    <StoreQuotaProvider stores={quotaStores}>
      <PageHeader title="希音店铺后台管理" />
      <StoreWorkspaceSummary
        workspace={workspace}
        rows={stores && rows}
        scope={scope}
        onScope={setScope}
        activeMarket={activeMarket}
        view={view}
        onView={setView}
      />
      {bitBrowser.error && <p className="store-workspace-hint" role="status">比特绑定状态待刷新：{bitBrowser.error}</p>}
      <TablePageCard cardRef={cardRef} className="store-table-card">
        <TablePageToolbar
          actions={
            <>
              <BitBrowserToolbar onChanged={() => void load()} />
              <RefreshStoreQuotasButton />
              <Button onClick={reloadAll}>刷新</Button>
            </>
          }
        >
          <StoreFilters authorization={authorization} onAuthorization={setAuthorization} onSearch={setKeyword} />
        </TablePageToolbar>
        {list.error && rows.length > 0 && <StaleListAlert failure={list.error} onRetry={reloadAll} />}
        <DataTable<StoreRow>
          className="store-compact-table"
          style={{ "--store-table-body-height": `${scrollY}px` } as CSSProperties}
          size="small"
          tableLayout="fixed"
          rowKey="id"
          columns={columns}
          dataSource={visibleRows}
          loading={list.loading}
          scroll={{ x: columns.reduce((sum, { width }) => sum + width, 0), y: "var(--store-table-body-height)" }}
          pagination={tablePagination()}
          onRow={storeRowAttributes}
          error={rows.length ? "" : list.error}
          onRetry={reloadAll}
          empty={
            rows.length ? (
              <EmptyState title="没有符合条件的店铺" text="换一个关键词或筛选条件试试。" />
            ) : (
              <EmptyState title="暂无店铺" text="绑定 SHEIN 店铺后，授权、额度和本机环境会显示在这里。" />
            )
          }
        />
      </TablePageCard>
      {dialog?.what === "remark" && <StoreRemarkDialog store={stores?.find(({ id }) => id === dialog.store.id) ?? dialog.store} onSaved={list.replaceStore} onClose={closeDialog} />}
      {dialog?.what === "environment" && (
        <HubEnvironmentDialog
          store={dialog.store}
          onChanged={(binding) => list.replaceHubBinding(dialog.store.id, binding)}
          onClose={closeDialog}
        />
      )}
      {dialog?.what === "bitBrowser" && <BitBrowserDialog store={dialog.store} onChanged={() => void load()} onClose={closeDialog} />}
    </StoreQuotaProvider>
  );
}

/** By these the store binding add-on and the page-wide layers know a row's store. */
function storeRowAttributes(row: StoreRow): HTMLAttributes<HTMLElement> {
  // The flag is written out as the text "true" or "false". The cast below is there because
  // HTMLAttributes declares no data- keys.
  const attributes = { "data-store-external-id": externalStoreId(row), "data-store-can-unbind": String(canManageCloudBinding(row)) };
  return attributes as HTMLAttributes<HTMLElement>;
}
