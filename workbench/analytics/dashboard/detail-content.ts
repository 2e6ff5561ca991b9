/*
 * Turns a chosen figure or list row into the texts and values of a detail panel, without any
 * markup. A selection carries no more than a kind and, for a row, its key; `detailContent` looks
 * up the rest in the snapshot it is given. Kinds about the whole range read `metrics` and
 * `definitions`, while the three row kinds search their own list and fall back to `GONE`.
 */
import type { DashboardAmount, DashboardCurrencyRow, DashboardSnapshot } from "../../../contracts/core/analytics";
import { countText, quantityText } from "../analytics-dashboard-model";
import { stamp } from "./display-text";

/**
 * The last three kinds name a list row and need an `item`; the others describe the whole range and
 * ignore it.
 */
export type DetailKind =
  | "orders" | "income" | "aftersale" | "refund" | "definitions" | "coverage"
  | "store" | "product" | "order";

/** What the panels ask to be opened: a figure, or one row of a list. */
export interface DashboardDetail {
  kind: DetailKind;
  /**
   * Only the key is used, so a caller may pass a whole row without its figures being shown from
   * here later.
   */
  item?: { key: string } | undefined;
}

export type OnDetail = (kind: DetailKind, item?: { key: string }) => void;

/**
 * Everything but the title is optional, and the dialog leaves out a part that is absent or empty.
 */
export interface DetailContent {
  title: string;
  text?: string | undefined;
  /** A record is an amount, a text stands as it is. */
  values?: readonly (readonly [caption: string, value: string | DashboardAmount | undefined])[];
  list?: readonly string[];
  currencies?: readonly DashboardCurrencyRow[];
  note?: string;
}

/**
 * A plain string instead of an amount record, so the dialog prints it as it stands, without a
 * currency sign or badge.
 */
const NOT_RETURNED = "待回传";

/**
 * Shared by the store, product and order kinds. It appears as soon as the key is missing from the
 * list searched, for example when a refresh drops a store from the ranking.
 */
const GONE: DetailContent = {
  title: "该记录已不在当前快照",
  text: "本地数据已刷新，请关闭详情，在当前列表中重新选择。",
};

/** Reads from the snapshot on screen, so that an open detail follows every refresh. */
export function detailContent({ kind, item }: DashboardDetail, snapshot: DashboardSnapshot): DetailContent {
  const { metrics, filters } = snapshot;
  // Without definitions the lookups below give undefined, and the dialog then shows no paragraph
  // instead of failing.
  const definitions = snapshot.definitions ?? {};
  const { income } = metrics;
  // Compares keys and not objects, because a refreshed snapshot may hold new row objects for the
  // same record. With no item the wanted key is undefined, which equals no string key, so the
  // result is undefined.
  const find = <Row extends { key: string }>(rows: readonly Row[]) => rows.find((row) => row.key === item?.key);

  // There is no default branch: each kind returns, and under strict checks a new `DetailKind`
  // without a case is reported as a missing return.
  switch (kind) {
    case "definitions":
      // The date range is appended after the definitions, so this list has at least one entry even
      // when there are none.
      return {
        title: "统计口径与数据范围",
        text: "本页仅统计本机已同步订单，最近入库时间不代表所有店铺已完整同步。",
        list: [...Object.values(definitions), `统计范围：${filters.start_date} 至 ${filters.end_date}（北京时间）。`],
      };
    case "coverage":
      return {
        title: "金额与数据覆盖",
        text: "只汇总已返回并可按当前配置汇率换算的金额。缺失金额、币种或汇率不会按零计入。",
        values: [
          ["已计入预计收入", countText(income.known_count)],
          ["所选成交订单", countText(metrics.orders)],
          ["金额未返回", countText(income.missing_amount_count)],
          ["金额无效", countText(income.invalid_amount_count)],
          ["币种缺失", countText(income.missing_currency_count)],
          ["汇率未配置", countText(income.missing_rate_count)],
        ],
        list: snapshot.warnings ?? [],
        currencies: income.by_currency ?? [],
      };
    case "income":
      // `income` goes in as a record so that the dialog can add its badge; counts have to be made
      // into text first, as `values` takes no bare numbers.
      return {
        title: "预计收入",
        text: definitions.income,
        values: [
          ["预计收入", income],
          ["订单商品金额", metrics.order_amount],
          ["成交订单", countText(metrics.orders)],
          ["可换算订单", countText(income.known_count)],
        ],
      };
    case "orders":
      return {
        title: "成交订单数",
        text: definitions.orders,
        values: [
          ["成交订单", countText(metrics.orders)],
          ["待发货订单", countText(metrics.pending_orders)],
          ["已发货订单", countText(metrics.shipped_orders)],
          ["当前平台售后", countText(metrics.after_sale_orders)],
        ],
      };
    case "aftersale":
      return {
        title: "售后订单数",
        text: definitions.after_sale_orders,
        values: [["当前平台售后", countText(metrics.after_sale_orders)], ["应退金额", NOT_RETURNED]],
        note: "当前状态不能代表全部历史售后，也不能证明退款已完成。",
      };
    case "refund":
      return {
        title: "应退金额待回传",
        text: metrics.refund_due.reason,
        values: [["应退金额", NOT_RETURNED], ["当前平台售后", countText(metrics.after_sale_orders)]],
        note: "不以整单金额推算部分退款，不将应退金额当作已经退款。",
      };
    case "store": {
      const store = find(snapshot.store_ranking);
      // `||` and not `??`, so that an empty name gets the substitute as well as a missing one. The
      // product and order cases do the same.
      return store ? {
        title: store.name || "店铺经营",
        text: `${(store.markets ?? []).join(" / ")} · 按当前筛选范围统计`,
        values: [
          ["预计收入", store.income],
          ["成交订单", countText(store.orders)],
          ["订单商品金额", store.order_amount],
          ["当前平台售后", countText(store.after_sale_orders)],
        ],
      } : GONE;
    }
    case "product": {
      const product = find(snapshot.product_ranking);
      return product ? {
        title: product.title || product.product_id || "商品明细",
        text: [product.store_name || "历史店铺", product.market || "站点待核对", product.product_id || "商品标识待核对"].join(" · "),
        values: [
          ["成交件数", quantityText(product)],
          ["相关订单", countText(product.orders)],
          ["预计收入", product.income],
          ["数量待核对", countText(product.missing_quantity_count)],
        ],
      } : GONE;
    }
    case "order": {
      const order = find(snapshot.recent_orders);
      return order ? {
        title: order.order_no,
        text: `${order.store_name || "历史店铺"} · ${order.market || "站点待核对"} · ${stamp(order.paid_at)}（北京）`,
        values: [["预计收入", order.income], ["订单商品金额", order.order_amount], ["状态", order.status_label || "待核对"]],
      } : GONE;
    }
  }
}
