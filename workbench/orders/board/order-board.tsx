/*
 * Draws a page of orders as a table, with a header box that ticks the whole page and a tbody per
 * order line. The selection lives with the parent as a list of order keys; the board and its rows
 * change it through setSelected, so the lines of one order tick together. A clock kept here feeds
 * the same current time to the rows. When the page is empty, NoOrders picks between loading,
 * failed and no results.
 */
import { Checkbox } from "antd";
import { memo, useEffect, useState, type Dispatch, type SetStateAction } from "react";
import type { OrderListPage, OrderRecord } from "../../../contracts/core/orders";
import { RenderGuard } from "../../shared/page/render-guard";
import { EmptyState, ErrorState, LoadingState } from "../../shared/page/state-view";
import type { OrderActions } from "../shared/order-actions";
import { OrderRow } from "./order-row";
import { keyOf } from "../shared/order-records";
import "./order-board.css";

interface Props extends OrderActions {
  orders: OrderListPage;
  selected: readonly string[];
  setSelected: Dispatch<SetStateAction<string[]>>;
  loading: boolean;
  /** Given when the orders could not be read, so that an empty page says nothing about them. */
  onRetry?: (() => void) | undefined;
}

const HEADS = ["商品信息", "订单信息", "采购信息", "物流信息", "仓库信息", "操作"];
const CLOCK_MS = 60_000;

/** One page of orders, with one row per order line. */
export const OrderBoard = memo(function OrderBoard({ orders, selected, setSelected, loading, onRetry, ...actions }: Props) {
  // Kept once for the board, so the countdowns of its rows change together and one timer serves
  // them.
  const now = useMinuteClock();
  const { items, page, page_size } = orders;
  const keys = items.map(keyOf);
  // Without the length test an empty page would count as fully selected, because every returns
  // true for an empty array.
  const allSelected = keys.length > 0 && keys.every((key) => selected.includes(key));

  return (
    <div className="order-board" aria-busy={loading}>
      <table aria-label="订单处理列表">
        <colgroup>
          <col />
          {HEADS.map((head) => (
            <col key={head} />
          ))}
        </colgroup>
        <thead>
          <tr>
            <th>
              <Checkbox
                aria-label="选择本页全部订单"
                checked={allSelected}
                indeterminate={!allSelected && selected.length > 0}
                disabled={loading || keys.length === 0}
                onChange={(event) => setSelected(event.target.checked ? keys : [])}
              />
            </th>
            {HEADS.map((head) => (
              <th key={head} scope="col">
                {head}
              </th>
            ))}
          </tr>
        </thead>
        {items.map((order, position) => {
          const key = keyOf(order);
          // An order without lines still gets a single row, so that it can be seen and selected.
          const lines = order.items?.length ? order.items : [undefined];
          // The index keeps keys distinct when two lines carry the same goods and SKU codes. The
          // sequence counts orders across pages: on page 3 with 20 per page, position 4 gives 2 ×
          // 20 + 4 + 1 = 45, shared by that order's lines.
          return lines.map((item, index) => (
            <RenderGuard key={JSON.stringify([key, item?.goods_id ?? "", item?.sku_code ?? "", index])} fallback={<OddOrder order={order} />}>
              <OrderRow
                order={order}
                lineIndex={index}
                sequence={(page - 1) * page_size + position + 1}
                selected={selected.includes(key)}
                setSelected={setSelected}
                loading={loading}
                now={now}
                {...actions}
              />
            </RenderGuard>
          ));
        })}
      </table>
      {items.length === 0 && <NoOrders loading={loading} onRetry={onRetry} />}
    </div>
  );
});

/** Leaves the other orders in place. */
function OddOrder({ order }: { order: OrderRecord }) {
  return (
    <tbody>
      <tr className="order-row-head">
        <td colSpan={HEADS.length + 1} className="muted-text">
          订单 {order.order_no}：这条数据不完整，暂时无法显示
        </td>
      </tr>
    </tbody>
  );
}

/**
 * Loading is tested first, so a new attempt in progress hides the error of the previous one.
 */
function NoOrders({ loading, onRetry }: Pick<Props, "loading" | "onRetry">) {
  if (loading) return <LoadingState text="正在读取订单…" />;
  if (onRetry) return <ErrorState message="未能读取订单。" onRetry={onRetry} />;
  return <EmptyState title="没有符合条件的订单" text="可重置筛选，或选择已授权店铺同步订单。" />;
}

function useMinuteClock(): number {
  const [now, setNow] = useState(() => Date.now());
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), CLOCK_MS);
    return () => clearInterval(timer);
  }, []);
  return now;
}
