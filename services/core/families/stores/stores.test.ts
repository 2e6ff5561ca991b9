/*
 * Checks how the local store records follow the account's cloud bindings, through the API routes
 * of a test core. One test covers new, lost and unconfirmed stores. The other takes a binding away
 * by replacing the gateway's call, brings it back in two ways, and expects the old record and its
 * orders to be reused.
 */
import { expect, test } from "vitest";
import type { OrderListPage } from "../../../../contracts/core/orders";
import type { CloudBindingSnapshot, StoreCredential } from "../../../../contracts/core/stores";
import { recordsOf } from "../../records";
import { openTestCore } from "../../test-core";

test("the account's list brings new stores in and retires those that it lost", async () => {
  const { call, core } = openTestCore();
  const { stores } = recordsOf(core.store);
  // A copy under a supplier id that the cloud list lacks, so the sync has a store to retire.
  stores.put({ ...(stores.get("store-mx-1") as StoreCredential), id: "store-gone", supplier_id: "7199999" });
  const snapshot = await call<CloudBindingSnapshot>("POST", "/api/shein/cloud-bindings/sync", { force: true });
  expect(snapshot.stores).toHaveLength(8);
  expect(stores.get("store-7100009")).toMatchObject({ available: true, market_code: "US" });
  expect(stores.get("store-gone")).toMatchObject({ available: false, error_message: "云端账号已解除此店铺绑定" });
  expect(stores.get("store-us-10")?.auth_status).toBe("待授权");

  const mode = { externalStoreId: "7100005", businessMode: "SELF_OPERATED", siteCode: "US" };
  // The same body without confirm is refused; the next call differs only in that flag.
  await call("POST", "/api/shein/cloud-bindings/mode", mode, 422);
  const confirmed = await call<CloudBindingSnapshot>("POST", "/api/shein/cloud-bindings/mode", { ...mode, confirm: true });
  expect(confirmed.stores.find((store) => store.externalStoreId === "7100005")).toMatchObject({ businessMode: "SELF_OPERATED", localStoreId: "store-7100005" });
});

test.each(["sync", "authorization"])("a store that is bound again, by %s, takes up its record and its orders", async (way) => {
  const { call, core } = openTestCore();
  const { stores } = recordsOf(core.store);
  const orders = async () => (await call<OrderListPage>("GET", "/api/shein/orders")).total;
  const before = await orders();
  const { gateway } = core;
  const member = gateway.call;
  const [bound] = (await member<CloudBindingSnapshot>("/v1/stores/shein/bindings", { stores: [] })).stores;
  const sync = () => call("POST", "/api/shein/cloud-bindings/sync", {});
  await sync();
  const synced = stores.all().length;

  // Leaves out the first binding, which makes the next sync treat store-us-1 as lost.
  gateway.call = async <T>(path: string, body: object) =>
    (path === "/v1/stores/shein/bindings" ? { stores: (await member<CloudBindingSnapshot>(path, body)).stores.slice(1) } as T : member<T>(path, body));
  await sync();
  expect(stores.get("store-us-1")).toMatchObject({ available: false });

  // Builds on the first call again, so the bindings list is whole once more, and the code exchange
  // answers with the binding that was dropped.
  gateway.call = async <T>(path: string, body: object) => (path === "/v1/oauth/exchange" ? bound as T : member<T>(path, body));
  if (way === "sync") await sync();
  else {
    const { state } = await call<{ state: string }>("POST", "/api/shein/auth/url", { app_profile_id: "semi-managed" });
    await call("GET", `/api/shein/auth/callback?state=${state}&tempToken=t`);
  }
  expect(stores.get("store-us-1")).toMatchObject({ available: true, error_message: "", remark: "主力店，周一上新" });
  // An unchanged count shows that the store came back under its old record instead of a second
  // one.
  expect(stores.all()).toHaveLength(synced);
  await call("POST", "/api/shein/orders/sync", { store_credential_ids: ["store-us-1"] });
  // Fetching the orders again after the return must not add any twice.
  expect(await orders()).toBe(before);
});
