/*
 * Page controls for the order list, which report the wanted page or size and keep no state.
 */
import { Button, Select } from "antd";
import type { OrderListPage } from "../../../contracts/core/orders";

const SIZES = [20, 50, 100].map((size) => ({ value: size, label: `${size} 条 / 页` }));

interface Props {
  orders: OrderListPage;
  pageSize: number;
  loading: boolean;
  onSize: (size: number) => void;
  onPage: (page: number) => void;
}

/**
 * With 45 orders at 20 a page there are ceil(45 / 20) = 3 pages; on page 2, 40 is below 45, so
 * next is enabled, and on page 3, 60 is not. An empty list still reads page 1 of 1. Both buttons
 * are locked while loading.
 */
export function OrderPagination({ orders: { total, page, page_size }, pageSize, loading, onSize, onPage }: Props) {
  return (
    <nav className="order-pagination" aria-label="订单分页">
      <span>共 {total} 条</span>
      <Select aria-label="每页订单数" value={pageSize} options={SIZES} onChange={onSize} />
      <Button disabled={loading || page <= 1} onClick={() => onPage(page - 1)}>
        上一页
      </Button>
      <span>
        第 {page} / {Math.max(1, Math.ceil(total / pageSize))} 页
      </span>
      <Button disabled={loading || page * page_size >= total} onClick={() => onPage(page + 1)}>
        下一页
      </Button>
    </nav>
  );
}
