// The dashboard's figures. Every amount is in yuan, as decimal text; null where nothing could be summed.

export interface DashboardFilters {
  start_date: string;
  end_date: string;
  market: string;
  store_key: string;
}

/**
 * Keeps the original amount and its rate beside the yuan figure; a null `cny` is no zero.
 */
export interface DashboardCurrencyRow {
  currency: string;
  amount: string;
  rate: string;
  cny: string | null;
}

/**
 * The optional counts and the currency rows may be absent, so a reader needs a default before
 * adding or listing them.
 */
export interface DashboardAmount {
  value: string | null;
  status: string;
  known_count: number;
  total_count: number;
  missing_amount_count?: number;
  invalid_amount_count?: number;
  missing_currency_count?: number;
  missing_rate_count?: number;
  by_currency?: DashboardCurrencyRow[];
}

export interface DashboardMetrics {
  orders: number;
  income: DashboardAmount;
  order_amount: DashboardAmount;
  /**
   * Narrower than DashboardAmount: it has a reason but no status or counts, so code written for
   * the other amounts cannot take it.
   */
  refund_due: { value: string | null; reason: string };
  after_sale_orders: number;
  pending_orders: number;
  shipped_orders: number;
}

export interface DashboardTrendPoint {
  date: string;
  orders: number;
  income: DashboardAmount;
}

export interface DashboardStoreRow {
  key: string;
  name: string;
  markets: string[];
  orders: number;
  income: DashboardAmount;
  order_amount: DashboardAmount;
  after_sale_orders: number;
}

export interface DashboardProductRow {
  key: string;
  title: string;
  product_id: string;
  image_url: string;
  store_name: string;
  market: string;
  /**
   * Null is possible here, unlike for `orders`, so a sum or a sort has to settle that case first.
   */
  quantity: number | null;
  missing_quantity_count: number;
  orders: number;
  income: DashboardAmount;
}

export interface DashboardOrderRow {
  key: string;
  order_no: string;
  store_name: string;
  market: string;
  income: DashboardAmount;
  order_amount: DashboardAmount;
  paid_at: string;
  status_code: string;
  status_label: string;
}

export interface DashboardMarketRow {
  code: string;
  name: string;
  orders: number;
  income: DashboardAmount;
}

export interface DashboardStoreOption {
  key: string;
  name: string;
  markets: string[];
  historical: boolean;
}

export interface DashboardMarketOption {
  code: string;
  name: string;
}

export interface DashboardSnapshot {
  /**
   * A literal type: a snapshot with another number does not fit, so a new shape needs a change
   * here too.
   */
  schema_version: 1;
  currency: "CNY";
  owner_token: string;
  scope_key: string;
  account_id: string;
  filters: DashboardFilters;
  metrics: DashboardMetrics;
  /**
   * Null means that there is no percentage to show; 0 is a real result and must stay distinct from
   * it.
   */
  comparison: { orders_change_percent: number | null; income_change_percent: number | null };
  trend: DashboardTrendPoint[];
  store_ranking: DashboardStoreRow[];
  product_ranking: DashboardProductRow[];
  recent_orders: DashboardOrderRow[];
  markets: DashboardMarketRow[];
  /**
   * Choices for the filters, without figures; `markets` above has the orders and income for each
   * market.
   */
  options: { stores: DashboardStoreOption[]; markets: DashboardMarketOption[] };
  definitions: Record<string, string>;
  warnings: string[];
  data_status: string;
  last_order_synced_at: string;
}
