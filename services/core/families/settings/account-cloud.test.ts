/*
 * Drives the account-cloud and settings routes together through one cloud conflict: provoke it,
 * see it reported, fail to resolve it twice, then resolve it and read the settings that came out.
 */
import { expect, test } from "vitest";
import type { CloudSyncState } from "../../../../contracts/core/account-cloud";
import { openTestCore } from "../../test-core";
import { accountCloudFamily } from "./account-cloud";
import { settingsFamily } from "./settings";

test("a conflict stays until every setting has its source, and shows no key", async () => {
  const { call } = openTestCore({ cloud: accountCloudFamily, settings: settingsFamily });
  const sync = () => call<CloudSyncState>("POST", "/api/account-cloud/sync", {});
  expect(await sync()).toMatchObject({ state: "idle" });
  await call("POST", "/dev/cloud-conflict");
  const { state, conflict } = await sync();
  expect(state).toBe("conflict");
  expect(JSON.stringify(conflict)).not.toContain("key-of");

  const resolve = (conflict_id: string, choices: object, status?: number) => call("POST", "/api/account-cloud/resolve", { conflict_id, choices }, status);
  const choices = Object.fromEntries((conflict?.fields ?? []).map(({ path }) => [path, path === "preferences.activeMarket" ? "cloud" : "local"]));
  // Neither an unknown conflict id nor an empty set of choices may close the conflict; the full
  // resolve after them still finds it open.
  await resolve("other", choices, 409);
  await resolve(conflict?.id ?? "", {}, 422);
  expect(await resolve(conflict?.id ?? "", choices)).toMatchObject({ state: "idle" });
  // Only the market was taken from the cloud side, so MX replaces the default US, while the model
  // key keeps its local, unconfigured state.
  expect(await call("GET", "/api/settings/active-market")).toEqual({ market_code: "MX" });
  expect(await call("GET", "/api/settings/model")).toMatchObject({ text_model_api_key_configured: false });
});
