import { Button } from "antd";
import { useCallback, useMemo, useState } from "react";
import type { OpportunityPublishTask } from "../../contracts/core/publication";
import { listPublishRecords } from "../core-api/publication";
import { useActiveMarket } from "../market/active-market";
import { PublishFailuresProvider } from "../workflow";
import { OriginalPublishReviewButton } from "../publishing/outcome/original-publish-review-ui";
import { PublicationBatchesButton } from "../publishing/background/publication-background-ui";
import { useAdaptiveTableScroll } from "../shared/table/adaptive-table-scroll";
import { DataTable } from "../shared/page/data-table";
import { PageHeader } from "../shared/page/page-header";
import { EmptyState } from "../shared/page/state-view";
import { TablePageCard, TablePageToolbar } from "../shared/page/table-page";
import { tablePagination } from "../shared/table/table";
import { DraftDrawer } from "./draft-drawer";
import { groupedPublicationColumns } from "./grouped-publication-columns";
import { OpportunityDrawer } from "./opportunity-drawer";
import type { PublicationRecordRow } from "./publication-record-model";
import { PublishRecordExportButton } from "./publish-record-export-ui";
import { DraftActions, OpportunityActions } from "./record-actions";
import { recordColumns } from "./record-columns";
import { RecordFilters } from "./record-filters";
import { useDraftDrawer } from "./use-draft-drawer";
import { useMarketStores } from "./use-market-stores";
import { useRecordActions } from "./use-record-actions";
import { useRecordList, type RecordListView } from "./use-record-list";
import "./local-operations.css";

/** Every publication attempt made from this computer for the active market, and what can be done with it. */
export function LocalOperations() {
  const { activeMarket } = useActiveMarket();
  const { cardRef, scrollY } = useAdaptiveTableScroll();
  const { stores, storeOf } = useMarketStores(activeMarket);
  const list = useRecordList(activeMarket);
  const { rows, records, loading, loadRecords } = list;

  const drafts = useMemo(() => rows.flatMap((row) => (row.kind === "draft" ? [row.draft] : [])), [rows]);
  const drawer = useDraftDrawer(drafts, list.replaceDraft);
  const [openTask, setOpenTask] = useState<OpportunityPublishTask>();
  const listedTask = openTask && rows.find((row) => row.kind === "opportunity" && row.task.id === openTask.id);
  // The open drawer follows the list, and keeps the last that it knew once the list shows the task no more.
  if (listedTask?.kind === "opportunity" && listedTask.task !== openTask) setOpenTask(listedTask.task);

  const actions = useRecordActions({
    list,
    drawer,
    onTaskDeleted: (taskId) => setOpenTask((task) => (task?.id === taskId ? undefined : task)),
  });

  const changeView = (changes: Partial<RecordListView>) => {
    drawer.reset();
    setOpenTask(undefined);
    list.changeView(changes);
  };
  const productTitleOf = useCallback(
    (recordId: string) => records.find(({ id }) => id === recordId)?.product_title,
    [records],
  );

  const renderActions = (row: PublicationRecordRow) => {
    if (row.kind === "sku") return null;
    if (row.kind === "opportunity") return <OpportunityActions row={row} actions={actions} onOpen={() => setOpenTask(row.task)} />;
    return <DraftActions row={row} actions={actions} isSelected={row.draft.id === drawer.draft?.id} onOpen={() => drawer.open(row.draft)} />;
  };
  const select = (row: PublicationRecordRow) => (row.kind === "opportunity" ? setOpenTask(row.task) : drawer.select(row.draft.id));

  const busy = loading || actions.deletingTicked;
  const ticked = list.tickedKeys.length;
  return (
    <PublishFailuresProvider records={records}>
      <PageHeader title="发布商品记录" />
      <TablePageCard cardRef={cardRef}>
        <TablePageToolbar
          actions={
            <>
              <PublishRecordExportButton
                disabled={busy}
                filters={list.filters}
                selectedKeys={list.tickedKeys}
                fetchPage={listPublishRecords}
              />
              <PublicationBatchesButton />
              <OriginalPublishReviewButton disabled={busy} />
              <Button danger disabled={!ticked} loading={actions.deletingTicked} onClick={actions.deleteSelectedRecords}>
                批量删除{ticked > 0 && <span> ({ticked})</span>}
              </Button>
              <Button loading={loading} onClick={() => void loadRecords()}>
                刷新
              </Button>
            </>
          }
        >
          <RecordFilters view={list.view} onChange={changeView} records={records} stores={stores} />
        </TablePageToolbar>
        <DataTable<PublicationRecordRow>
          className="publish-record-table publish-record-grouped"
          size="small"
          tableLayout="fixed"
          scroll={{ x: 1574, y: scrollY }}
          rowKey="key"
          columns={groupedPublicationColumns(recordColumns({ storeOf, renderActions }))}
          dataSource={rows}
          loading={loading}
          error={list.failure}
          onRetry={() => void loadRecords()}
          empty={<EmptyState title="没有符合条件的发布记录" text="在商品库中选择商品并发布至店铺后，进度和结果会显示在这里。" />}
          expandable={{ indentSize: 18 }}
          rowSelection={{
            columnWidth: 44,
            selectedRowKeys: list.tickedKeys,
            onChange: (keys) => list.setTickedKeys(keys.map(String)),
            getCheckboxProps: ({ kind }) => ({ disabled: kind === "sku" }),
            renderCell: (_checked, { kind }, _index, checkbox) => (kind === "sku" ? null : checkbox),
          }}
          rowClassName={(row) => rowClass(row, drawer.draft?.id)}
          onRow={(row) => ({ onClick: () => select(row) })}
          pagination={tablePagination({
            current: list.view.page,
            pageSize: list.view.pageSize,
            total: list.total,
            showTotal: (total) => `共 ${total} 条`,
            onChange: (page, pageSize) => changeView({ page: pageSize === list.view.pageSize ? page : 1, pageSize }),
          })}
        />
      </TablePageCard>
      <DraftDrawer drawer={drawer} actions={actions} storeOf={storeOf} productTitleOf={productTitleOf} loadRecords={loadRecords} />
      <OpportunityDrawer
        task={openTask}
        loading={loading}
        storeOf={storeOf}
        productTitleOf={productTitleOf}
        onRefresh={() => void loadRecords()}
        onClose={() => setOpenTask(undefined)}
      />
    </PublishFailuresProvider>
  );
}

function rowClass(row: PublicationRecordRow, selectedDraftId: string | undefined): string {
  const isSelected = row.kind !== "opportunity" && row.draft.id === selectedDraftId;
  return [isSelected && "table-row-selected", row.kind === "sku" && "publish-record-sku-row"].filter(Boolean).join(" ");
}
