/*
 * Draws a checked procurement answer as a table, choosing columns by the kind of the result.
 * Column sets are built once from caption and value pairs, and every value passes through
 * cellText, so unknown ones look alike everywhere. Purchase orders and stock rows get a button
 * that stores the clicked row in state, and RowDetail then lists its lines or warehouses below the
 * table. Paging and loading belong to the parent, which passes in result and busy.
 */
import { Button } from "antd";
import type { ColumnsType } from "antd/es/table";
import { useEffect, useRef, useState } from "react";
import type {
  FullManagedDeliveryOrder,
  FullManagedPurchaseLine,
  FullManagedPurchaseOrder,
  FullManagedWarehouseStock,
  ProcurementResult,
} from "../../../contracts/core/full-managed";
import { DataTable } from "../../shared/page/data-table";
import { EmptyState } from "../../shared/page/state-view";
import { cellText, numberTotal, purchaseState, purchaseTypeName, type StockRow, stockRows } from "./procurement-query";

/** Captions with the field or the rule behind them. */
type Cells<Row> = [caption: string, value: keyof Row | ((row: Row) => unknown)][];

/**
 * The caption doubles as the column key, so no two captions in one table may be equal.
 */
const columnsOf = <Row extends object>(cells: Cells<Row>): ColumnsType<Row> =>
  cells.map(([title, value]) => ({
    title,
    key: title,
    // The cell is worked out from the whole row, since these columns name no dataIndex. A function
    // handles derived values such as totals; a plain key reads the field.
    render: (_: unknown, row: Row) => cellText(typeof value === "function" ? value(row) : row[value]),
  }));

const PURCHASES = columnsOf<FullManagedPurchaseOrder>([
  ["采购单号", "orderNo"],
  ["采购类型", (order) => purchaseTypeName(order.type)],
  ["状态", (order) => purchaseState(order.status)],
  ["要求收货时间", "requestReceiptTime"],
  ["收货仓", "warehouseName"],
  ["下单数量", (order) => numberTotal(order, "orderQuantity")],
  ["已入仓", (order) => numberTotal(order, "storageQuantity")],
]);

const DELIVERIES = columnsOf<FullManagedDeliveryOrder>([
  ["发货单号", "deliveryCode"],
  ["发货方式", "deliveryTypeName"],
  ["物流商", "expressCompanyName"],
  ["运单号", "expressCode"],
  ["包裹数", "sendPackage"],
  ["预约取件时间", "reserveParcelTime"],
]);

const STOCK = columnsOf<StockRow>([
  ["平台SKU", "skuCode"],
  ["SKC", "skcName"],
  ["总库存", "totalInventoryQuantity"],
  ["可用库存", "totalUsableInventory"],
  ["占用库存", "totalLockedQuantity"],
  ["在途", "totalTransitQuantity"],
  ["待急采缺货", "totalOutOfStockQty"],
]);

const PURCHASE_LINES = columnsOf<FullManagedPurchaseLine>([
  ["平台SKU", "skuCode"],
  ["规格", "suffixZh"],
  ["下单数量", "orderQuantity"],
  ["送货数量", "deliveryQuantity"],
  ["收货数量", "receiptQuantity"],
  ["入仓数量", "storageQuantity"],
]);

const WAREHOUSES = columnsOf<FullManagedWarehouseStock>([
  ["仓库编码", "warehouseCode"],
  ["库存", "inventoryQuantity"],
  ["可用", "usableInventory"],
  ["占用", "lockedQuantity"],
  ["在途", "transitQuantity"],
]);

/**
 * Returns a new array and leaves the shared column constant as it is. It takes the opener as an
 * argument because the constants are built outside the component, where its state setters do not
 * exist.
 */
const withAction = <Row extends object>(columns: ColumnsType<Row>, caption: string, open: (row: Row) => void): ColumnsType<Row> => [
  ...columns,
  {
    title: "操作",
    key: "action",
    render: (_: unknown, row: Row) => (
      <Button size="small" onClick={() => open(row)}>
        {caption}
      </Button>
    ),
  },
];

/**
 * Spread before the other properties, so a table can override any of these. With pagination off,
 * all rows of the answer are handed over together; moving through purchase order pages means
 * loading another answer.
 */
const TABLE = {
  size: "small",
  pagination: false,
  scroll: { x: "max-content" },
  empty: <EmptyState title="未查到记录" text="本次查询未返回记录；请检查单号、下发时间和店铺范围。" />,
} as const;

export function ProcurementTable({ result, busy }: { result: ProcurementResult; busy: boolean }) {
  // Both states stand above the early returns because React needs the same hooks in the same order
  // on each render. They hold the clicked row object itself, not its id, so they would keep
  // showing old data if the result changed; the parent prevents that by keying this component with
  // queried_at.
  const [order, setOrder] = useState<FullManagedPurchaseOrder>();
  const [stock, setStock] = useState<StockRow>();

  if (result.kind === "deliveries") {
    return <DataTable {...TABLE} loading={busy} rowKey="deliveryCode" columns={DELIVERIES} dataSource={result.data.list} />;
  }
  if (result.kind === "purchase_orders") {
    return (
      <>
        <DataTable {...TABLE} loading={busy} rowKey="orderNo" columns={withAction(PURCHASES, "查看规格", setOrder)} dataSource={result.data.list} />
        {order && (
          <RowDetail
            key={order.orderNo}
            title="采购规格明细"
            subject={order.orderNo}
            columns={PURCHASE_LINES}
            rows={order.orderExtends}
            onClose={() => setOrder(undefined)}
          />
        )}
      </>
    );
  }
  const { goodsInventory } = result.data;
  // Codes that were asked for but not answered have no row in the table. They are listed
  // separately, because their absence says nothing about the stock being 0.
  const missingSkuCodes = result.data.missingSkuCodes ?? [];
  return (
    <>
      <DataTable {...TABLE} loading={busy} rowKey="skuCode" columns={withAction(STOCK, "仓库明细", setStock)} dataSource={stockRows(goodsInventory)} />
      {missingSkuCodes.length > 0 && (
        <p className="order-warning">以下平台SKU未返回库存，不能视为库存为0：{missingSkuCodes.join("、")}</p>
      )}
      {stock && (
        <RowDetail
          key={stock.skuCode}
          title="仓库库存明细"
          subject={stock.skuCode}
          columns={WAREHOUSES}
          rows={stock.warehouseInventoryList}
          onClose={() => setStock(undefined)}
        />
      )}
    </>
  );
}

interface RowDetailProps<Row> {
  title: string;
  subject: string;
  columns: ColumnsType<Row>;
  rows: Row[];
  onClose: () => void;
}

/**
 * Callers key this by order number or SKU code, so opening another row mounts it anew and the
 * scroll effect, which runs once per mount, happens again. Rows are keyed by their full content,
 * since Row promises no id field.
 */
function RowDetail<Row extends object>({ title, subject, columns, rows, onClose }: RowDetailProps<Row>) {
  // The ref is filled by the time the effect runs. The optional call on scrollIntoView covers
  // environments such as jsdom, where elements do not have that method.
  const section = useRef<HTMLElement>(null);
  // The button may stand a whole screen above.
  useEffect(() => void section.current?.scrollIntoView?.({ block: "nearest" }), []);
  return (
    <section ref={section} className="procurement-detail" aria-label="单据明细">
      <header>
        <h3>
          {title} <span className="muted-text">{subject}</span>
        </h3>
        <Button size="small" onClick={onClose}>
          收起
        </Button>
      </header>
      <DataTable {...TABLE} rowKey={(row) => JSON.stringify(row)} columns={columns} dataSource={rows} />
    </section>
  );
}
