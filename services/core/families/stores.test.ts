/*
 * Tests the sync of store bindings with the account's list, and the change of a store's business
 * mode, which must be confirmed.
 */
import { expect, test } from "vitest";
import type { CloudBindingSnapshot, StoreCredential } from "../../../contracts/core/stores";
import { recordsOf } from "../records";
import { openTestCore } from "../test-core";

test("the account's list brings new stores in and retires those that it lost", async () => {
  const { call, core } = openTestCore();
  const { stores } = recordsOf(core.store);
  // A copy of an existing store under a supplier id that the account's list doesn't have, so the
  // sync must retire it.
  stores.put({ ...(stores.get("store-mx-1") as StoreCredential), id: "store-gone", supplier_id: "7199999" });
  const snapshot = await call<CloudBindingSnapshot>("POST", "/api/shein/cloud-bindings/sync", { force: true });
  expect(snapshot.stores).toHaveLength(8);
  expect(stores.get("store-7100009")).toMatchObject({ available: true, market_code: "US" });
  // The lost store keeps its record and is only marked unavailable.
  expect(stores.get("store-gone")).toMatchObject({ available: false, error_message: "云端账号已解除此店铺绑定" });
  expect(stores.get("store-us-10")?.auth_status).toBe("待授权");

  const mode = { externalStoreId: "7100005", businessMode: "SELF_OPERATED", siteCode: "US" };
  // Without confirm the change is refused; the same body with it goes through.
  await call("POST", "/api/shein/cloud-bindings/mode", mode, 422);
  const confirmed = await call<CloudBindingSnapshot>("POST", "/api/shein/cloud-bindings/mode", { ...mode, confirm: true });
  expect(confirmed.stores.find((store) => store.externalStoreId === "7100005")).toMatchObject({ businessMode: "SELF_OPERATED", localStoreId: "store-7100005" });
});
