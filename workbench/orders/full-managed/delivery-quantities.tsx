/*
 * Draws the quantity table in two forms: with input fields while the batch is drafted, and with
 * fixed numbers in the preview. Both bring their data into the same row shape and share the
 * columns, so they differ only in the cell for this batch.
 */
import type { ColumnsType } from "antd/es/table";
import type { FullManagedDeliveryOptions, FullManagedDeliverySummary } from "../../../contracts/core/full-managed";
import { DecimalField } from "../../shared/fields/typed-fields";
import { DataTable } from "../../shared/page/data-table";
import { type BatchQuantities, deliveryLines, isUrgent, quantityOf, remainingOf } from "./delivery-form";

/**
 * Undefined in remaining or batch means that no valid number is known, which is different from 0.
 */
interface QuantityRow {
  skuCode: string;
  ordered: number | null | undefined;
  delivered: number | null | undefined;
  remaining: number | undefined;
  batch: number | undefined;
}

const UNKNOWN = "待核对";

/**
 * 6 remaining and a batch of 2 give 4. A batch of 7 would give -1, so the text for unknown is
 * shown instead.
 */
function afterBatch({ remaining, batch }: QuantityRow): number | string {
  return remaining !== undefined && batch !== undefined && batch <= remaining ? remaining - batch : UNKNOWN;
}

const columns = (batchCell: (row: QuantityRow) => React.ReactNode): ColumnsType<QuantityRow> => [
  { title: "平台SKU", dataIndex: "skuCode" },
  { title: "下单", dataIndex: "ordered" },
  { title: "此前已发", render: (_, row) => row.delivered ?? UNKNOWN },
  { title: "剩余待发", render: (_, row) => row.remaining ?? UNKNOWN },
  { title: "本批发货", width: 130, render: (_, row) => batchCell(row) },
  { title: "本批后剩余", render: (_, row) => afterBatch(row) },
];

/**
 * Rows are keyed by SKU code, so a code may occur only once in a table.
 */
const TABLE = { size: "small", pagination: false, rowKey: "skuCode", scroll: { x: "max-content" } } as const;

interface DraftProps {
  options: FullManagedDeliveryOptions;
  quantities: BatchQuantities;
  disabled: boolean;
  onEdit: (skuCode: string, text: string) => void;
}

export function DraftQuantities({ options, quantities, disabled, onEdit }: DraftProps) {
  const rows = deliveryLines(options).map((line) => ({
    skuCode: line.skuCode,
    ordered: line.orderQuantity,
    delivered: line.deliveryQuantity,
    remaining: remainingOf(line),
    batch: quantityOf(quantities[line.skuCode]),
  }));
  // An urgent order is accepted only with its full remainder, so its field is closed to typing. An
  // unknown remainder closes the field as well, because there is no upper limit to hold the number
  // against.
  const batchInput = ({ skuCode, remaining }: QuantityRow) => (
    <DecimalField
      aria-label={`本批数量 ${skuCode}`}
      limits={{ min: 0, max: remaining ?? 0, decimals: 0, missing: "请输入数量" }}
      value={quantities[skuCode] ?? ""}
      disabled={disabled || remaining === undefined || isUrgent(options)}
      onChange={(text) => onEdit(skuCode, text)}
    />
  );
  return <DataTable {...TABLE} columns={columns(batchInput)} dataSource={rows} />;
}

export function PreviewQuantities({ items }: { items: FullManagedDeliverySummary["items"] }) {
  // The figures before the batch are taken from the preview as they are; only the last column is
  // calculated here.
  const rows = items.map(({ skuCode, ordered, deliveredBefore, remainingBefore, quantity }) => ({
    skuCode, ordered, delivered: deliveredBefore, remaining: remainingBefore, batch: quantity,
  }));
  return <DataTable {...TABLE} columns={columns((row) => row.batch)} dataSource={rows} />;
}
