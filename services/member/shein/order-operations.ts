/*
 * Answers the two read operations on orders from the store's list in `SheinOrders`. One filters by
 * time and status and returns short rows by page, the other returns whole records by number.
 */
import type { Operations } from "./operations";
import type { SheinOrders } from "./orders";

interface OrderQuery {
  queryType: 1 | 2;
  startTime: string;
  endTime: string;
  orderStatus?: number;
  page: number;
  pageSize: number;
}

export function orderOperations(orders: SheinOrders) {
  return {
    query_orders({ store, payload }) {
      const { queryType, startTime, endTime, orderStatus, page, pageSize } = payload as unknown as OrderQuery;
      const rows = orders
        .of(store)
        .map(({ record, updated_at }) => ({ order_no: record.order_no, status_code: record.status_code, updated_at, created_at: record.order_create_time ?? "" }))
        .filter((row) => {
          // Times are compared as text, which needs the same fixed-width format on both sides.
          // Both ends of the window count.
          const time = queryType === 1 ? row.created_at : row.updated_at;
          return time >= startTime && time <= endTime && (orderStatus === undefined || row.status_code === String(orderStatus));
        });
      // Pages start at 1: page 2 of size 5 begins at row 5. `count` is taken before the cut.
      const start = (page - 1) * pageSize;
      return { count: rows.length, items: rows.slice(start, start + pageSize).map(({ created_at: _created, ...row }) => row) };
    },
    query_order_detail({ store, payload }) {
      const asked = payload.orderNoList as string[];
      // Unknown numbers are left out, not refused.
      return orders.of(store).flatMap(({ record }) => (asked.includes(record.order_no) ? [record] : []));
    },
  } satisfies Partial<Operations>;
}
