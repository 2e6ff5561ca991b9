/*
 * Computes the dashboard from the stored orders: totals, trend, rankings, recent orders and filter
 * choices. Paid orders are sorted once, then cut down to the chosen days, market and store; most
 * figures come from that cut. Amounts go through sumInYuan with the current exchange rates. The
 * filter choices and the last sync time use all paid orders, so they do not shrink with the
 * filters.
 */
import type {
  DashboardAmount, DashboardFilters, DashboardProductRow, DashboardSnapshot, DashboardStoreOption, DashboardStoreRow, DashboardTrendPoint,
} from "../../../contracts/core/analytics";
import type { OrderItem } from "../../../contracts/core/orders";
import { beijingDay } from "../../shared/beijing-time";
import { refuse } from "../api-error";
import type { Core } from "../core";
import { exchangeRatesOf } from "../settings/exchange-rates";
import { fingerprintOf } from "../fingerprint";
import { groupBy } from "../group-by";
import { ordersOf, type StoredOrder } from "../orders/order-store";
import { recordsOf } from "../records";
import { isRetired } from "../stores/credentials";
import { sumInYuan } from "./yuan-amount";

const DAY = 86_400_000;
const RECENT = 20;

const MARKET_NAMES: Record<string, string> = { US: "美国", GB: "英国", CA: "加拿大", MX: "墨西哥", FR: "法国", DE: "德国", JP: "日本", NZ: "新西兰" };

const DEFINITIONS = {
  orders: "已付款订单，每单计一次，含之后取消的",
  income: "平台返回的预计收入，含已取消与售后订单，不是到账金额，也不是利润",
  order_amount: "订单商品金额合计",
  after_sale_orders: "当前处于平台售后的订单",
  pending_orders: "待处理与待发货的订单",
  shipped_orders: "已交运、运输中与已签收的订单",
};

/**
 * Keeps an item beside its order, because the product rows need the store, market and order id,
 * which are read from the order.
 */
interface SoldItem {
  order: StoredOrder;
  item: OrderItem;
}

/** The figures of one scope, counted from the orders on this computer. */
export function buildDashboard(core: Core, filters: DashboardFilters): DashboardSnapshot {
  const rates = exchangeRatesOf(core.store).get();
  const stores = new Map(recordsOf(core.store).stores.all().map((store) => [store.id, store]));
  // The name in the store's record wins; the one kept on the order serves when the record is gone.
  const nameOf = (order: StoredOrder) => stores.get(order.credential_id)?.store_name ?? order.store_name ?? "";
  // Newest first, which recent_orders relies on when it takes the first 20. Orders without a
  // payment time drop out here and count nowhere.
  const paid = ordersOf(core).all().filter((order) => order.payment_time).sort((a, b) => (b.payment_time ?? "").localeCompare(a.payment_time ?? ""));
  const range = rangeOf(core, filters);
  // Days are compared as YYYY-MM-DD text, whose order is that of the calendar; both ends are
  // included. An empty market or store filter lets everything through.
  const inScope = (from: string, to: string) => paid.filter((order) => {
    const day = dayOf(order);
    return day >= from && day <= to && (!filters.market || order.market_code === filters.market) && (!filters.store_key || order.credential_id === filters.store_key);
  });
  const orders = inScope(range.start, range.end);
  // The period of equal length just before: for the 8th to the 14th, 7 days, it is the 1st to the
  // 7th. The market and store filters apply to it as well.
  const earlier = inScope(shift(range.start, -range.days), shift(range.start, -1));
  // Each order brings its own currency, so a list may mix currencies.
  const income = (list: StoredOrder[]) => sumInYuan(list.map((order) => ({ amount: order.estimated_gross_income, currency: order.order_currency })), rates);
  const goods = (list: StoredOrder[]) => sumInYuan(list.map((order) => ({ amount: order.product_total_price, currency: order.order_currency })), rates);
  // Counts within the chosen scope, not over all paid orders.
  const withStatus = (...codes: string[]) => orders.filter((order) => codes.includes(order.status_code)).length;
  const total = income(orders);
  const account_id = core.environment.accountId;

  return {
    schema_version: 1,
    currency: "CNY",
    owner_token: fingerprintOf(["dashboard", account_id]),
    scope_key: fingerprintOf([account_id, filters]),
    account_id,
    filters,
    metrics: {
      orders: orders.length,
      income: total,
      order_amount: goods(orders),
      refund_due: { value: null, reason: "平台未返回退款金额" },
      after_sale_orders: withStatus("6"),
      pending_orders: withStatus("1", "2", "3"),
      shipped_orders: withStatus("4", "5", "7"),
    },
    comparison: { orders_change_percent: change(orders.length, earlier.length), income_change_percent: change(Number(total.value), Number(income(earlier).value)) },
    trend: trendOf(orders, range, income),
    store_ranking: Array.from(groupBy(orders, (order) => order.credential_id), ([key, own]): DashboardStoreRow => ({
      key, name: own[0] ? nameOf(own[0]) : "", markets: marketsOf(own), orders: own.length, income: income(own), order_amount: goods(own),
      after_sale_orders: own.filter((order) => order.status_code === "6").length,
    })),
    product_ranking: productsOf(orders, (sold) => sumInYuan(sold.map(({ item }) => ({ amount: item.estimated_income, currency: item.estimated_income_currency })), rates), nameOf),
    recent_orders: orders.slice(0, RECENT).map((order) => ({
      key: order.id, order_no: order.order_no, store_name: nameOf(order), market: order.market_code ?? "", income: income([order]), order_amount: goods([order]),
      paid_at: order.payment_time ?? "", status_code: order.status_code, status_label: order.status_label,
    })),
    markets: Array.from(groupBy(orders, (order) => order.market_code ?? ""), ([code, own]) => ({ code, name: MARKET_NAMES[code] ?? code, orders: own.length, income: income(own) })),
    options: {
      stores: Array.from(groupBy(paid, (order) => order.credential_id), ([key, own]): DashboardStoreOption => {
        // A store with orders but no record, or a retired one, stays selectable and is marked
        // historical.
        const store = stores.get(key);
        return { key, name: own[0] ? nameOf(own[0]) : key, markets: marketsOf(own), historical: !store || isRetired(store) };
      }),
      markets: marketsOf(paid).map((code) => ({ code, name: MARKET_NAMES[code] ?? code })),
    },
    definitions: DEFINITIONS,
    warnings: total.missing_rate_count ? [`${total.missing_rate_count} 个订单的币种没有设置汇率，未计入预计收入`] : [],
    data_status: orders.length ? "ready" : "empty",
    last_order_synced_at: paid.reduce((latest, order) => ((order.synced_at ?? "") > latest ? order.synced_at ?? "" : latest), ""),
  };
}

/**
 * The first ten characters of the payment time are its day, taken as written without a time zone
 * conversion.
 */
const dayOf = (order: StoredOrder) => (order.payment_time ?? "").slice(0, 10);
const marketsOf = (orders: StoredOrder[]) => [...new Set(orders.map((order) => order.market_code ?? ""))].filter(Boolean);
/**
 * A bare day is parsed as UTC and written back as UTC, so the computer's time zone cannot move the
 * result.
 */
const shift = (day: string, days: number) => new Date(Date.parse(day) + days * DAY).toISOString().slice(0, 10);
/**
 * Percent with one decimal: from 3 to 4 gives 33.3. Without a positive earlier figure there is
 * nothing to compare with, and the result is null.
 */
const change = (now: number, before: number) => (before > 0 ? Math.round(((now - before) / before) * 1000) / 10 : null);

function rangeOf(core: Core, { start_date, end_date }: DashboardFilters) {
  // Today is the day in Beijing, not that of the computer's clock setting.
  const end = end_date || beijingDay(Date.parse(core.now()));
  // 29 days back plus the end day itself makes a range of 30 days.
  const start = start_date || shift(end, -29);
  // Both ends count, so the same start and end give 1 day.
  const days = (Date.parse(end) - Date.parse(start)) / DAY + 1;
  // An unreadable date makes days NaN, which fails both comparisons and is refused like a reversed
  // range.
  return days >= 1 && days <= 366 ? { start, end, days } : refuse(422, "日期范围无效，最多可选 366 天");
}

function trendOf(orders: StoredOrder[], { start, days }: { start: string; days: number }, income: (list: StoredOrder[]) => DashboardAmount): DashboardTrendPoint[] {
  const byDay = groupBy(orders, dayOf);
  // Walks the days of the range rather than the groups, so a day without orders still gets a point
  // with 0 orders.
  return Array.from({ length: days }, (_, index) => {
    const date = shift(start, index);
    const own = byDay.get(date) ?? [];
    return { date, orders: own.length, income: income(own) };
  });
}

/** The same product in two stores is two rows. */
function productsOf(orders: StoredOrder[], income: (sold: SoldItem[]) => DashboardAmount, nameOf: (order: StoredOrder) => string): DashboardProductRow[] {
  // One entry per item; an order without items adds nothing here, though it still counts in the
  // other figures.
  const sold = orders.flatMap((order) => (order.items ?? []).map((item) => ({ order, item })));
  // Title, picture and market come from the first item of the group. Two items of one product in
  // the same order, with quantities 2 and none, give quantity 2, one missing quantity and one
  // order, because order ids are counted once.
  return Array.from(groupBy(sold, ({ order, item }) => `${order.credential_id}/${item.spu_name}`), ([key, own]): DashboardProductRow => {
    const [first] = own;
    return {
      key,
      title: first?.item.display_title ?? "",
      product_id: first?.item.spu_name ?? "",
      image_url: first?.item.image_url ?? "",
      store_name: first ? nameOf(first.order) : "",
      market: first?.order.market_code ?? "",
      quantity: own.reduce((sum, { item }) => sum + (item.quantity ?? 0), 0),
      missing_quantity_count: own.filter(({ item }) => item.quantity === undefined).length,
      orders: new Set(own.map(({ order }) => order.id)).size,
      income: income(own),
    };
  });
}
