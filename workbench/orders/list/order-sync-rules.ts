/*
 * Pure rules around an order sync: planSync turns the dialog's choice into a request or an error
 * sentence, and syncReport turns the answer into a notice.
 */
import type { StoreCredential } from "../../../contracts/core/stores";
import { dayProblem } from "../../shared/fields/date-text";
import type { Notice } from "../shared/page-messages";
import type { OrderSync, OrderSyncResult } from "../shared/order-api";

/**
 * Limits how many failed stores are spelled out; the notice still gives the full number. Of five
 * failures, three are named and the count says 5.
 */
const NAMED_FAILURES = 3;

export interface SyncChoice {
  /** Empty for every ready store of the filtered market. */
  store: string;
  start: string;
  end: string;
}

/** The request for a choice, or the sentence that says what is wrong with it. */
export function planSync({ store, start, end }: SyncChoice, readyStores: readonly Pick<StoreCredential, "id" | "market_code">[], market: string): OrderSync | string {
  // A chosen store is taken as it is, without a look at readyStores or the market. An empty market
  // lets every ready store through.
  const stores = store ? [store] : readyStores.filter((ready) => !market || ready.market_code === market).map(({ id }) => id);
  if (stores.length === 0) return "没有可同步的已授权店铺";
  // Both dates or neither. Comparing them as text works because year-first, zero-padded days sort
  // by time; two empty strings pass, and the times below then stay empty as well. A single day is
  // valid and runs from 00:00:00 to 23:59:59.
  if (Boolean(start) !== Boolean(end) || start > end || dayProblem(start) || dayProblem(end)) return "请填写完整且有效的同步日期范围";
  return {
    store_credential_ids: stores,
    start_time: start && `${start} 00:00:00`,
    end_time: end && `${end} 23:59:59`,
  };
}

/**
 * Stores still running are mentioned but do not make the notice a warning; one failed store does.
 */
export function syncReport({ synced_order_count, stores }: OrderSyncResult): Notice {
  const failed = stores.filter(({ status }) => status === "failed");
  const running = stores.filter(({ status }) => status === "running").length;
  const done = `已同步 ${synced_order_count ?? 0} 个订单${running ? `，${running} 个店铺订单较多，仍在后台读取，请稍后刷新列表` : ""}`;
  if (failed.length === 0) return done;
  const reasons = failed
    .slice(0, NAMED_FAILURES)
    .map(({ store_name, credential_id, error }) => `${store_name || credential_id || "店铺"}：${error || "同步失败"}`);
  return { warning: `${done}，${failed.length} 个店铺失败：${reasons.join("；")}` };
}
