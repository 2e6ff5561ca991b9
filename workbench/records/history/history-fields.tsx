/*
 * Renders two cells of a history row: where the product came from, and what was sent out for it.
 * Both read the optional history part of the record, so a record without it still gives a full
 * cell with fallback values. Prices and absent values go through the shared record helpers.
 */
import type { HistoryRecord } from "../../../contracts/core/publication-history";
import { RecordCopy, RecordField, RecordLink } from "../record-field";
import { formatRecordRange, isAbsent } from "../record-values";

export function HistorySourceFields({ record }: { record: HistoryRecord }) {
  const { sourceSku, sourcePrice, sourceCurrency, sourceUrl } = record.history ?? {};
  // The single price is passed as both ends of the range, so the shared range format also serves
  // one amount.
  const price = formatRecordRange(sourcePrice, sourcePrice, sourceCurrency);
  if (record.sourcePlatform === "MANUAL") {
    return (
      <div className="prf-stack">
        <RecordField label="商品来源" value="自主商品" />
        <RecordCopy label="自主编号" value={sourceSku || record.sourceProductId} />
        <RecordField label="手工成本参考价" value={price} />
      </div>
    );
  }
  return (
    <div className="prf-stack">
      <RecordField label="采集来源" value={record.sourcePlatform} />
      {isAbsent(sourceSku) ? (
        <RecordCopy label="来源商品 ID" value={record.sourceProductId} />
      ) : (
        <RecordCopy label="原货号" value={sourceSku} />
      )}
      <RecordField label="采集参考价" value={price} />
      <RecordLink value={sourceUrl} />
    </div>
  );
}

export function HistoryPublishFields({ record }: { record: HistoryRecord }) {
  // Undefined without details and 0 for an empty list; both are falsy and read as not recorded,
  // while 3 prices read "3 条".
  const prices = record.history?.skuDetails?.length;
  return (
    <div className="prf-stack">
      <RecordCopy label="发布货号" value={record.history?.supplierCode} />
      <RecordCopy label="远端 SPU" value={record.publishedProductId} />
      <RecordField label="提交价格明细" value={prices ? `${prices} 条 · 在详情中查看` : "历史未记录"} />
    </div>
  );
}
