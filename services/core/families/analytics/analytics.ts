/*
 * Answers the dashboard and exports it as CSV, either as a summary or as a list of paid orders.
 * Both exports start from a freshly built snapshot, whose filters and tokens are used from there
 * on.
 */
import type { DashboardFilters, DashboardSnapshot } from "../../../../contracts/core/analytics";
import { buildDashboard } from "../../analytics/dashboard";
import type { Core, Family } from "../../core";
import { csvName, csvText } from "../../formats/csv";
import { filterOrders } from "../../orders/filter-orders";
import { ordersOf } from "../../orders/order-store";
import { orderPresenter } from "../../orders/present-order";
import type { CoreRequest } from "../../router";

export function analyticsFamily(core: Core): Family {
  // Copies four named filters and no others; a missing one becomes an empty string.
  const complete = ({ start_date = "", end_date = "", market = "", store_key = "" }: Partial<DashboardFilters>): DashboardFilters =>
    ({ start_date, end_date, market, store_key });

  // The empty arrays give blank lines between the totals, the days and the stores, as all three
  // share one sheet.
  function summaryRows({ filters, metrics, trend, store_ranking }: DashboardSnapshot): unknown[][] {
    return [
      ["项目", "数值"], ["开始日期", filters.start_date], ["结束日期", filters.end_date], ["成交订单", metrics.orders],
      ["预计收入（CNY）", metrics.income.value], ["订单商品金额（CNY）", metrics.order_amount.value], ["平台售后订单", metrics.after_sale_orders],
      [], ["日期", "订单", "预计收入（CNY）"], ...trend.map((day) => [day.date, day.orders, day.income.value]),
      [], ["店铺", "订单", "预计收入（CNY）"], ...store_ranking.map((store) => [store.name, store.orders, store.income.value]),
    ];
  }

  function orderRows({ market, store_key, start_date, end_date }: DashboardFilters): unknown[][] {
    // Orders without a payment time are dropped first, since the period is applied to that time.
    // The dashboard's store_key is passed as credential_id.
    const orders = filterOrders(ordersOf(core).all().filter((order) => order.payment_time), {
      credential_id: store_key, market, status: "", keyword: "", note_status: "", purchase_status: "", after_sale: "", time_type: "paid", start_date, end_date,
    });
    return [
      ["店铺", "订单号", "站点", "状态", "付款时间", "币种", "商品金额", "预计收入"],
      ...orders.map(orderPresenter(core)).map((order) => [
        order.store_name, order.order_no, order.market_code, order.status_label, order.payment_time, order.order_currency, order.product_total_price, order.estimated_gross_income,
      ]),
    ];
  }

  function exportCsv(request: CoreRequest) {
    const { filters = {}, kind } = request.json<{ filters: Partial<DashboardFilters>; kind: "summary" | "orders" }>();
    const snapshot = buildDashboard(core, complete(filters));
    // Takes the filters from the snapshot and not from the request, so the rows match the scope
    // sent with them.
    const rows = kind === "orders" ? orderRows(snapshot.filters) : summaryRows(snapshot);
    const { account_id, owner_token, scope_key } = snapshot;
    // The first heading is not counted: three orders make four rows and a row_count of 3.
    return {
      account_id, owner_token, scope_key, content: csvText(rows), mime_type: "text/csv;charset=utf-8",
      filename: csvName(core, kind === "orders" ? "数据大屏订单" : "数据大屏汇总"), row_count: rows.length - 1,
    };
  }

  return {
    routes: {
      "GET /api/analytics/dashboard": ({ query }) => buildDashboard(core, complete(Object.fromEntries(query))),
      "POST /api/analytics/dashboard/export": exportCsv,
    },
  };
}
