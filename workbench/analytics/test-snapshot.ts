/*
 * Builds a whole dashboard snapshot for tests, so that a test names only the fields it is about.
 */
import type { DashboardAmount, DashboardSnapshot } from "../../contracts/core/analytics";

/**
 * Both counts stay at 1 whatever is passed, also for a null value.
 */
export const amount = (value: string | null, status = "complete"): DashboardAmount => ({ value, status, known_count: 1, total_count: 1 });

/**
 * The merge is shallow: a test that passes metrics replaces all of them, and has to give orders
 * and the rest again if it needs them.
 */
export function snapshot(changes: Partial<DashboardSnapshot> = {}): DashboardSnapshot {
  return {
    schema_version: 1,
    currency: "CNY",
    owner_token: "owner",
    scope_key: "scope",
    account_id: "member",
    filters: { start_date: "2026-01-01", end_date: "2026-01-07", market: "", store_key: "" },
    metrics: {
      orders: 3, income: amount("120.5"), order_amount: amount("200"), refund_due: { value: null, reason: "平台未返回" },
      after_sale_orders: 0, pending_orders: 1, shipped_orders: 2,
    },
    comparison: { orders_change_percent: null, income_change_percent: null },
    trend: [], store_ranking: [], product_ranking: [], recent_orders: [], markets: [],
    options: { stores: [], markets: [] },
    definitions: {}, warnings: [], data_status: "ready", last_order_synced_at: "",
    ...changes,
  };
}
