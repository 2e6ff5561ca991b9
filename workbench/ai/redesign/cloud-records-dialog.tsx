/*
 * Lists the cloud publish records page by page in a table without actions on the rows. The offset
 * is the whole paging state: the footer buttons move it by PAGE_SIZE, and it enters both the
 * request and the key given to useData. COLUMNS turns a record into cells and supplies a
 * substitute text for most missing values.
 */
import { Button, Modal, Tag, type TableColumnsType } from "antd";
import { useState } from "react";
import type { CloudPublishRecord } from "../../../contracts/core/account-cloud";
import { listCloudPublishRecords } from "../../core-api/account-cloud";
import { DataTable } from "../../shared/page/data-table";
import { ErrorBox } from "../../shared/page/error-box";
import { LoadingState } from "../../shared/page/state-view";
import { timeText } from "./cloud-state";
import { useData } from "./use-data";
import "./cloud-sync.css";

/**
 * Serves as request limit, step of the paging buttons and divisor for the page number, which must
 * all agree.
 */
const PAGE_SIZE = 50;

const STATUSES: Readonly<Record<string, [text: string, color: string]>> = {
  pending: ["待发布", "default"],
  publishing: ["发布中", "processing"],
  success: ["发布成功", "green"],
  failed: ["发布失败", "red"],
  partial: ["部分成功", "orange"],
  cancelled: ["已取消", "default"],
};

const COLUMNS: TableColumnsType<CloudPublishRecord> = [
  {
    title: "商品",
    key: "product",
    // Empty parts are dropped before joining, so a record with only a platform shows no stray
    // separator, and one with neither part has no second line.
    render: (_, { productTitle, sourcePlatform, sourceProductId }) => (
      <Lines first={productTitle || "未命名商品"} second={[sourcePlatform, sourceProductId].filter(Boolean).join(" · ")} />
    ),
  },
  {
    title: "店铺 / 站点",
    key: "store",
    width: 150,
    // Falls back from the store's name to its id and then to a dash.
    render: (_, { storeName, storeId, market }) => <Lines first={storeName || storeId || "—"} second={market || "—"} />,
  },
  {
    title: "状态",
    key: "status",
    width: 110,
    render: (_, { status, errorCode }) => {
      // A status missing from the table is shown as its raw word in the default color, and an
      // empty one as a dash.
      const [text, color] = STATUSES[status] ?? [status || "—", "default"];
      return (
        <div className="table-text-stack">
          <span><Tag color={color}>{text}</Tag></span>
          {errorCode && <span className="table-secondary-line" title={errorCode}>{errorCode}</span>}
        </div>
      );
    },
  },
  { title: "远端商品编号", dataIndex: "publishedProductId", width: 140, render: (id: string) => id || "—" },
  { title: "发生时间", dataIndex: "occurredAt", width: 190, render: timeText },
  { title: "素材", key: "material", width: 80, render: () => <Tag>仅记录</Tag> },
];

/**
 * The title attribute holds the full first text for when the line is cut short. An empty second
 * text adds no line at all.
 */
function Lines({ first, second }: { first: string; second: string }) {
  return (
    <div className="table-text-stack">
      <span className="table-ellipsis-line" title={first}>{first}</span>
      {second && <span className="table-secondary-line">{second}</span>}
    </div>
  );
}

export function CloudPublishRecordsDialog({ onClose }: { onClose: () => void }) {
  // Starts at 0 and moves in steps of PAGE_SIZE, so it is always the start of a page.
  const [offset, setOffset] = useState(0);
  // The key differs for each page, such as "cloud-publish-records:50" for the second, while the
  // function is a new one on every render. The signal is passed on so that the request can be
  // aborted.
  const { data, error, loading, refresh } = useData(
    (signal) => listCloudPublishRecords(PAGE_SIZE, offset, signal),
    `cloud-publish-records:${offset}`,
  );
  // Without data the total counts as 0, which keeps the button for the next page disabled; the
  // footer then shows a dash rather than 0.
  const { items = [], total = 0 } = data ?? {};

  // With 120 records the offsets are 0, 50 and 100. At 100 the page number is 3, and the next
  // button is disabled because 150 is not below 120. After a failure without items only the error
  // box appears, not the text for an empty list.
  return (
    <Modal
      open
      title="云端发布记录"
      width={960}
      onCancel={onClose}
      footer={
        <div className="air-dialog-footer">
          <span className="muted-text">共 {data ? total : "—"} 条 · 第 {Math.floor(offset / PAGE_SIZE) + 1} 页</span>
          <Button disabled={loading} onClick={refresh}>刷新记录</Button>
          <Button disabled={loading || offset === 0} onClick={() => setOffset(Math.max(0, offset - PAGE_SIZE))}>上一页</Button>
          <Button disabled={loading || offset + PAGE_SIZE >= total} onClick={() => setOffset(offset + PAGE_SIZE)}>下一页</Button>
          <Button onClick={onClose}>关闭</Button>
        </div>
      }
    >
      <p className="air-dialog-note">
        这里显示已同步到本机的发布记录。图片和采集素材包仍在原电脑，这些记录不能直接重新发布；需要新的记录时请先执行云同步。
      </p>
      <ErrorBox message={error} onRetry={refresh} />
      {loading ? (
        <LoadingState text="正在读取发布记录…" />
      ) : items.length === 0 ? (
        !error && <p className="air-dialog-empty">暂无云端发布记录。</p>
      ) : (
        <DataTable rowKey="eventId" columns={COLUMNS} dataSource={items} pagination={false} scroll={{ x: 860, y: "52vh" }} />
      )}
    </Modal>
  );
}
