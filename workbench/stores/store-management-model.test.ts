/*
 * Checks the merging of local stores with the account's bindings and the answers derived from a
 * merged row. The two builders make a store and a binding that agree with each other, so each case
 * states just the difference it is about. Tables cover ids, sites, conflicts and authorization
 * labels; the longer tests follow whole rows.
 */
import { expect, it, test } from "vitest";
import type { CloudStoreBinding, StoreCredential } from "../../contracts/core/stores";
import {
  authorizationDisplay,
  canManageCloudBinding,
  canUseLocalActions,
  expiryDisplay,
  externalStoreId,
  mergeStoreRows,
  storeNeedsAttention,
  storeSite,
  type StoreScope,
} from "./store-management-model";

/**
 * The defaults match those of `binding` in id 71, site US and mode, which makes the two pair up
 * unless a case changes one of them.
 */
const store = (changes: object = {}): StoreCredential => ({
  id: "a", store_name: "一号店", supplier_id: "71", market_code: "US", site_currency: "USD", supplier_business_mode: "SEMI_MANAGED",
  auth_status: "已授权", available: true, error_message: "", remark: "", ...changes,
});
const binding = (changes: object = {}): CloudStoreBinding => ({
  externalStoreId: "71", displayName: "云端一号", siteCode: "US", status: "active", configured: true, businessMode: "SEMI_MANAGED", ...changes,
});
/**
 * The market is passed in lower case on purpose of comparison with "US" sites, so these cases also
 * depend on the merge normalizing it. The scope defaults to "all" here, not to the function's own
 * "current".
 */
const merge = (local: StoreCredential[], cloud: CloudStoreBinding[], scope: StoreScope = "all") => mergeStoreRows(local, { stores: cloud }, "us", scope);

// The first field that is not null or undefined decides, even when its value is invalid: an empty
// `supplier_id` does not fall back to `store_id`. The 33 digits are one more than an id may have.
test.each([
  [{ supplier_id: " 71 " }, "71"],
  [{ store_id: 7100001 }, "7100001"],
  [{ supplier_id: "071", store_id: "71" }, ""],
  [{ supplier_id: "", store_id: "71" }, ""],
  [{ supplier_id: "1".repeat(33) }, ""],
  [null, ""],
])("store id of %j", (record, id) => expect(externalStoreId(record)).toBe(id));

// Two letters outside the supported sites count as a conflict, while "USA" has three and is passed
// over, leaving JP. GLOBAL beside a country is a conflict even for a full-managed store.
test.each([
  [{ market_code: "us" }, "US"],
  [{ market_code: "uk" }, ""],
  [{ market_code: "USA", main_site: "JP" }, "JP"],
  [{ market_code: "US", siteCode: "GB" }, ""],
  [{ market_code: "GLOBAL", supplier_business_mode: "FULL_MANAGED" }, "GLOBAL"],
  [{ market_code: "GLOBAL", site_abbr: "US", supplier_business_mode: "FULL_MANAGED" }, ""],
  [{ market_code: "GLOBAL", businessMode: "SEMI_MANAGED" }, ""],
])("site of %j", (record, site) => expect(storeSite(record)).toBe(site));

it("shows a store known to both sides as one row, its retired records only as a count", () => {
  // The retired record has the same id 71; were it not set aside first, the store would count as a
  // duplicate and lose its actions.
  const rows = merge([store(), store({ id: "old", auth_status: "已停用" })], [binding()]);
  expect(rows).toHaveLength(1);
  expect(rows[0]).toMatchObject({ id: "a", _cloudOnly: false, _localRetiredCount: 1, _identityReason: "", _cloud: { displayName: "云端一号" } });
  expect(canUseLocalActions(rows[0], "US")).toBe(true);
  expect(canUseLocalActions(rows[0], "GB")).toBe(false);
  expect(canManageCloudBinding(rows[0])).toBe(true);
});

it("gives a store that only the account knows a row of its own", () => {
  // The snapshot has no `stores`, so `pending` is read instead. The last part of the expected id
  // is the binding's position, 0.
  const [row] = mergeStoreRows([], { pending: [binding({ configured: false, localName: "本地名" })] } as object, "US");
  expect(row).toMatchObject({ id: "cloud:71:US:0", store_name: "本地名", auth_status: "待授权", available: false, _cloudOnly: true });
  expect(canUseLocalActions(row, "US")).toBe(false);
  expect(storeNeedsAttention(row!)).toBe(true);
});

// The number is the count of rows expected. Nothing is paired in these cases, so it is local plus
// account records: two stores and one binding give three rows.
test.each([
  ["店铺ID无效", [store({ supplier_id: "0" })], [], 1],
  ["本机存在多条", [store(), store({ id: "b" })], [binding()], 3],
  ["云端存在多条", [], [binding(), binding()], 2],
  ["店铺站点信息冲突", [store({ siteCode: "GB" })], [binding()], 2],
  ["核对过的原因", [store()], [binding({ localMatchKind: "ambiguous", localMatchReason: "核对过的原因" })], 2],
  ["本机店铺记录不一致", [store()], [binding({ localStoreId: "other" })], 2],
  ["店铺站点不一致", [store()], [binding({ siteCode: "GB" })], 2],
  ["经营模式不一致", [store()], [binding({ businessMode: "SELF_OPERATED" })], 2],
])("keeps both sides apart, without their actions: %s", (reason, local, cloud, count) => {
  const rows = merge(local, cloud);
  expect(rows).toHaveLength(count);
  for (const row of rows) {
    expect(row._identityReason).toContain(reason);
    expect([canUseLocalActions(row, "US"), canManageCloudBinding(row)]).toEqual([false, false]);
  }
});

it("takes a missing site from the account, for showing only", () => {
  // The GB filled in from the account equals the active market, so the row is in the "current"
  // scope and not cross-site; the unknown local site alone withholds its actions.
  const [row] = mergeStoreRows([store({ market_code: "" })], { stores: [binding({ siteCode: "GB" })] }, "GB");
  expect(row).toMatchObject({ market_code: "GB", _localSiteKnown: false, _crossSite: false });
  expect(canUseLocalActions(row, "GB")).toBe(false);
});

it("lists by scope", () => {
  const local = [
    store(),
    store({ id: "mx", supplier_id: "72", market_code: "MX" }),
    store({ id: "full", supplier_id: "73", market_code: "GLOBAL", supplier_business_mode: "FULL_MANAGED" }),
    store({ id: "nowhere", supplier_id: "74", market_code: "GLOBAL" }),
  ];
  const ids = (scope: StoreScope) => merge(local, [], scope).map((row) => `${row.id}${row._crossSite ? "*" : ""}`);
  // A star marks a cross-site row. "nowhere" is GLOBAL without being full-managed, which resolves
  // to no site, so it is listed under "current" and has no star.
  expect([ids("current"), ids("all"), ids("full")]).toEqual([["a", "nowhere"], ["a", "mx*", "full", "nowhere"], ["full"]]);
});

// A failed local authorization outranks a disabled binding, and a missing platform authorization
// outranks the local "已授权". The last two cases blank the local status so that the account's word,
// or the lack of it, decides.
test.each([
  ["授权需处理", { auth_status: "授权失败" }, { status: "disabled" }],
  ["已停用", {}, { status: "disabled" }],
  ["待授权", {}, { platformAuthorization: { status: "missing" } }],
  ["授权已保存", { auth_status: "" }, { platformAuthorization: { status: "configured" } }],
  ["授权待核对", { auth_status: "" }, {}],
])("authorization reads %s", (label, local, cloud) => {
  expect(authorizationDisplay(merge([store(local)], [binding(cloud)])[0]!).label).toBe(label);
});

it("tells a time to the minute", () => {
  // Month 0 is January; month, day, hour and minute are padded to two digits.
  expect(expiryDisplay(new Date(2026, 0, 5, 9, 7).toISOString()).date).toBe("2026/01/05 09:07");
  expect(expiryDisplay("soon").date).toBe("期限格式无效");
});
