/*
 * Shows one history record in a dialog as a list of labelled values, followed by its price rows.
 * The dialog is open as long as there is a `record`; the parent closes it through `onClose` by
 * taking the record away. `HistoryDetail` turns the record into label and value pairs first, so
 * that missing values and copy buttons are handled in one place.
 */
import { Button } from "antd";
import type { HistoryRecord } from "../../../contracts/core/publication-history";
import { LockedModal } from "../../shared/page/locked-modal";
import { useCopyText } from "../../shared/use-copy-text";
import { formatRecordRange, historyMode, recordTime } from "../record-values";
import { isConfirmedByHand } from "./history-texts";
import { PriceDetails } from "./price-details";

interface Props {
  record: HistoryRecord | undefined;
  onClose: () => void;
}

export function HistoryDetailDialog({ record, onClose }: Props) {
  // The record's ID is the key of the content, so another record starts with fresh state in
  // everything below.
  return (
    <LockedModal
      title="发布历史详情"
      width={800}
      mask={{ closable: true }}
      open={record !== undefined}
      onCancel={onClose}
      footer={<Button onClick={onClose}>关闭</Button>}
    >
      {record && <HistoryDetail key={record.recordId} record={record} />}
    </LockedModal>
  );
}

/**
 * Has to match the labels in `lines` letter for letter. A label renamed there alone would lose its
 * copy button.
 */
const COPIED = new Set(["原链接", "原货号", "发布货号", "远端 SPU"]);

function HistoryDetail({ record }: { record: HistoryRecord }) {
  const copyText = useCopyText();
  // A record without history still gets its full list, with the lines taken from it marked as not
  // recorded.
  const history = record.history ?? {};
  // The `&&` keeps a missing time or mode away from its formatter, so it reaches the list as
  // missing. The price stands at both ends of the range, as only one was saved.
  const lines: [label: string, value: string | undefined][] = [
    ["店铺", record.storeName],
    ["站点", record.market],
    ["原链接", history.sourceUrl],
    ["原货号", history.sourceSku],
    ["原始标题", history.sourceTitle],
    ["采集参考价", formatRecordRange(history.sourcePrice, history.sourcePrice, history.sourceCurrency)],
    ["采集时间", history.collectedAt && recordTime(history.collectedAt)],
    ["参考信息保存时间", history.capturedAt && recordTime(history.capturedAt)],
    ["发布货号", history.supplierCode],
    ["远端 SPU", record.publishedProductId],
    ["发布模式", history.publishMode && historyMode(history.publishMode)],
    ["业务模式", history.businessMode && historyMode(history.businessMode)],
    ["记录编号", record.recordId],
  ];
  // An empty value reads "未记录" and gets no copy button, even where its label is in `COPIED`.
  return (
    <div className="ph-detail">
      <h2>{record.productTitle}</h2>
      {isConfirmedByHand(record) && (
        <p className="ph-note">此记录由用户人工确认发布成功。原请求回执继续保留，平台审核、核价和上架状态请分别核对。</p>
      )}
      <dl>
        {lines.map(([label, value]) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd>
              {value || "未记录"}
              {value && COPIED.has(label) && (
                <Button
                  size="small"
                  type="link"
                  aria-label={`复制${label}`}
                  onClick={() => void copyText(value, "已复制", "复制失败，请在详情中选择文字复制")}
                >
                  复制
                </Button>
              )}
            </dd>
          </div>
        ))}
      </dl>
      <PriceDetails rows={history.skuDetails ?? []} truncated={history.detailsTruncated ?? false} />
      <p className="ph-note">
        采集参考价来自原电脑保存的采集记录，不是当前买家售价，也不冒充发布当时的历史售价。未保存的数据不会猜测补齐。
      </p>
    </div>
  );
}
