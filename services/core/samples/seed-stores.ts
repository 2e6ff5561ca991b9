/*
 * Writes a fixed set of sample stores that differ in market, operating mode, authorization and
 * quota. Each starts from `newCredential`, and the fields spread or written after it replace its
 * values, so the order inside each object matters. Times are counted back from the Core's clock,
 * which keeps them equally old whenever the samples are seeded.
 */
import { type StoreCredential, STORE_UNBOUND_MESSAGE } from "../../../contracts/core/stores";
import type { Core } from "../core";
import { recordsOf } from "../records";
import { newCredential } from "../stores/credentials";

const HOUR = 3_600_000;

/** The account's stores as this computer knows them, one in each state that the seller can meet. */
export function seedStores(core: Core): void {
  // Hours before now: `at(2)` is two hours ago, `at(24 * 40)` forty days.
  const at = (hours: number) => new Date(Date.parse(core.now()) - hours * HOUR).toISOString();
  // Only for stores that have been synchronized. The replaced, closed, waiting and unbound ones
  // leave this out and keep the sync times that `newCredential` gives.
  const synced = { authorized_at: at(24 * 40), last_synced_at: at(2), quota_synced_at: at(2) };
  const stores: StoreCredential[] = [
    {
      ...newCredential("store-us-1", "7100001", "晨光家居美国店", "US", "SEMI_MANAGED"), ...synced,
      remark: "主力店，周一上新", product_quota: { availableLimit: 88, totalLimit: 100 }, shelf_quota: { need: true, remain_count: 1976, total_quota_count: 2000 },
    },
    {
      ...newCredential("store-us-2", "7100002", "晨光自营美国店", "US", "SELF_OPERATED"), ...synced,
      auth_status: "授权失败", available: false, error_message: "SHEIN 店铺授权校验失败，请重新授权当前店铺。",
    },
    {
      ...newCredential("store-mx-1", "7100003", "晨光家居墨西哥店", "MX", "SEMI_MANAGED"), ...synced,
      product_quota: { availableLimit: 12, totalLimit: 100 }, shelf_quota: { need: false },
    },
    {
      ...newCredential("store-full-1", "7100004", "晨光全托管店", "GLOBAL", "FULL_MANAGED"), ...synced,
      product_quota: { availableLimit: 45, totalLimit: 50 },
    },
    // The account holds this store as self-operated: the seller has to settle which is right.
    { ...newCredential("store-us-7", "7100007", "远帆鞋包店", "US", "SEMI_MANAGED"), ...synced, product_quota: { availableLimit: 0, totalLimit: 20 } },
    {
      ...newCredential("store-old-8", "7100001", "晨光家居美国店（旧授权）", "US", "SEMI_MANAGED"),
      auth_status: "已停用", available: false, error_message: "已由新的授权记录替代", authorized_at: at(24 * 200),
    },
    {
      ...newCredential("store-us-8", "7100008", "晨光旧美国店", "US", "SEMI_MANAGED"),
      auth_status: "已停用", available: false, error_message: "店铺已停止经营", authorized_at: at(24 * 200),
    },
    { ...newCredential("store-us-10", "7100010", "山茶日用店", "US", "SELF_OPERATED"), auth_status: "待授权", available: false },
    {
      ...newCredential("store-nz-11", "7100011", "旧仓清货店", "NZ", "SEMI_MANAGED"),
      auth_status: "已解绑", available: false, error_message: STORE_UNBOUND_MESSAGE, authorized_at: at(24 * 300),
    },
  ];
  // Stores are kept by id. `store-us-1` and `store-old-8` share the number 7100001, yet both
  // remain because their ids differ.
  for (const store of stores) recordsOf(core.store).stores.put(store);
}
