/*
 * Draws the success history: filter bar, notices, table, pager and the detail dialog. Filters,
 * page, answer and sync state come from the history prop, and user actions go back through its
 * functions; only the opened record is held here. Changing a filter or page leads to a new answer,
 * from which rows, store choices and total are drawn again. The cells are built from the shared
 * record parts and the history texts.
 */
import { Alert, Button, Input, Select, type TableColumnType } from "antd";
import { useState } from "react";
import { STORE_SITES } from "../../../contracts/core/markets";
import type { HistoryFilters, HistoryRecord, ManualHistorySync } from "../../../contracts/core/publication-history";
import { DataTable } from "../../shared/page/data-table";
import { EmptyState } from "../../shared/page/state-view";
import { TablePageCard } from "../../shared/page/table-page";
import { useAdaptiveTableScroll } from "../../shared/table/adaptive-table-scroll";
import { RecordField, RecordTitle } from "../record-field";
import { historyMode, recordTime } from "../record-values";
import { HistoryDetailDialog } from "./history-detail-dialog";
import { HistoryPublishFields, HistorySourceFields } from "./history-fields";
import { HISTORY_STATUS_OPTIONS, historyLocation, historyStatus } from "./history-texts";
import { HistoryTransferTools } from "./history-transfer-tools";
import { HISTORY_PAGE_SIZE, type SuccessHistoryState } from "./use-success-history";

const SOURCE_OPTIONS: { value: HistoryFilters["source_filter"]; label: string }[] = [
  { value: "all", label: "全部成功记录" },
  { value: "local", label: "本机成功记录" },
  { value: "cloud", label: "仅云端成功记录" },
];
/**
 * The site codes come from the shared contract and serve as both value and label; the empty value
 * stands for no restriction.
 */
const MARKET_OPTIONS = [
  { value: "", label: "全部站点" },
  ...STORE_SITES.map((code) => ({ value: code, label: code })),
];

/** Every publication of the account that succeeded, whichever computer made it. */
export function SuccessHistory({ history }: { history: SuccessHistoryState }) {
  const { filters, changeFilters, page, showPage, reply, error, loading, refresh } = history;
  const { cardRef, scrollY } = useAdaptiveTableScroll();
  // Holds the record itself and not its id, so the dialog keeps its content when a reload drops
  // the row from the page.
  const [opened, setOpened] = useState<HistoryRecord>();
  // Without an answer the total is 0, which also disables the next button, since 20 >= 0. With a
  // total of 70 the pages run from 0 to 3: on page 3 the check is 80 >= 70.
  const total = reply?.total ?? 0;
  // The search asks with every letter; quick answers need no sign.
  const waiting = loading && { delay: 250 };
  // Shown only when the list itself could be read. After a failed reading the reply is still the
  // earlier one, so its cloud message could be out of date; the table shows the error instead.
  const cloudError = !error && reply?.cloudError;
  return (
    <TablePageCard cardRef={cardRef}>
      <p className="ph-note">
        成功历史包含人工确认记录。点击“同步历史”可核对平台编号并补传已有记录；图片及素材包仍保存在原电脑。
      </p>
      <div className="ph-toolbar">
        <Input
          className="ph-search"
          allowClear
          placeholder="搜索商品、原链接、原货号、发布货号或 SPU"
          value={filters.search}
          onChange={({ target }) => changeFilters({ search: target.value })}
        />
        <Select
          aria-label="记录来源"
          value={filters.source_filter}
          options={SOURCE_OPTIONS}
          onChange={(source_filter) => changeFilters({ source_filter })}
        />
        <Select aria-label="状态" value={filters.status} options={HISTORY_STATUS_OPTIONS} onChange={(status) => changeFilters({ status })} />
        <Select
          aria-label="店铺"
          value={filters.store}
          options={[{ value: "", label: "全部店铺" }, ...(reply?.stores ?? []).map(([id, name]) => ({ value: id, label: name || id }))]}
          popupMatchSelectWidth={false}
          onChange={(store) => changeFilters({ store })}
        />
        <Select aria-label="站点" value={filters.market} options={MARKET_OPTIONS} onChange={(market) => changeFilters({ market })} />
        <Button type="primary" loading={history.syncing} onClick={() => void history.sync()}>
          同步历史
        </Button>
        <Button loading={waiting} onClick={refresh}>
          刷新
        </Button>
        <HistoryTransferTools filters={filters} onChanged={refresh} />
      </div>
      {cloudError && <Alert className="ph-problem" type="warning" showIcon role="alert" title={cloudError} />}
      {history.synced && <SyncSummary summary={history.synced} />}
      <DataTable<HistoryRecord>
        className="ph-table ph-history-grouped"
        size="small"
        tableLayout="fixed"
        rowKey="recordId"
        columns={historyColumns(setOpened)}
        dataSource={reply?.items ?? []}
        loading={waiting}
        error={error}
        onRetry={refresh}
        empty={<EmptyState title="没有符合条件的成功历史。可点击“同步历史”获取云端记录。" />}
        scroll={{ x: 1370, y: scrollY }}
        pagination={false}
      />
      <div className="ph-toolbar ph-pager">
        <Button disabled={page === 0} onClick={() => showPage(page - 1)}>
          上一页
        </Button>
        <span>{`共 ${total} 条 · 第 ${page + 1} 页`}</span>
        <Button disabled={(page + 1) * HISTORY_PAGE_SIZE >= total} onClick={() => showPage(page + 1)}>
          下一页
        </Button>
      </div>
      <HistoryDetailDialog record={opened} onClose={() => setOpened(undefined)} />
    </TablePageCard>
  );
}

/**
 * Tells what the last sync did. A warning takes the place of the counts, while the issues and the
 * hint about remaining records are shown in either case. An issue without a supplier code is put
 * down to the original record in general terms.
 */
function SyncSummary({ summary }: { summary: ManualHistorySync }) {
  const { warning, recovered, pending, issues, has_more: hasMore } = summary;
  return (
    <div className="ph-note ph-sync" role="status">
      <p>{warning || `人工确认记录：本次补全 ${recovered} 条，仍有 ${pending} 条待核对。`}</p>
      {issues?.map(({ supplier_code: code, message }, index) => (
        <p key={index}>{`${code || "原发布记录"}：${message}`}</p>
      ))}
      {hasMore && <p>尚有记录未处理，可再次点击“同步历史”继续。</p>}
    </div>
  );
}

/**
 * The columns are built anew at each render; the callback is how the detail button hands its
 * record to the page.
 */
function historyColumns(open: (record: HistoryRecord) => void): TableColumnType<HistoryRecord>[] {
  // The table calls render with a cell value and the record. These columns name no data field, so
  // the helper drops the value and lets each cell work from the whole record.
  const column = (title: string, width: number, cell: (record: HistoryRecord) => React.ReactNode) => ({
    title,
    width,
    render: (_value: unknown, record: HistoryRecord) => cell(record),
  });
  // The widths add up to 300 + 200 + 210 + 280 + 280 + 100 = 1370, the horizontal scroll width
  // given to the table; change both together. The first and the last column are fixed, so product
  // and action stay in view while the others scroll.
  return [
    { ...column("商品", 300, (record) => (
      <>
        <RecordTitle value={record.productTitle} />
        <small className="prf-muted">
          {historyLocation(record)}
          {record.mergeConflict && " · 标识冲突待核对"}
        </small>
      </>
    )), fixed: "left" },
    column("状态", 200, (record) => (
      <div className="prf-stack">
        <strong className="prf-history-status">{historyStatus(record)}</strong>
        <RecordField label="记录时间" value={recordTime(record.occurredAt)} />
      </div>
    )),
    column("店铺", 210, ({ storeName, market, history }) => (
      <div className="prf-stack">
        <RecordField label="店铺" value={storeName} />
        <RecordField label="站点" value={market} />
        <RecordField label="发布模式" value={historyMode(history?.publishMode)} />
        <RecordField label="业务模式" value={historyMode(history?.businessMode)} />
      </div>
    )),
    column("来源信息", 280, (record) => <HistorySourceFields record={record} />),
    column("发布信息", 280, (record) => <HistoryPublishFields record={record} />),
    {
      ...column("操作", 100, (record) => (
        <Button size="small" onClick={() => open(record)}>
          详情
        </Button>
      )),
      fixed: "right",
      className: "prf-actions",
    },
  ];
}
