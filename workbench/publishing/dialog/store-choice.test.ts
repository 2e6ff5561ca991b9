/*
 * Pins down how store quotas, flags and business modes are read, and how the preflight sorts the
 * chosen stores. The first tests call pure functions with values in mixed forms. The last one
 * replaces the global `fetch`, so the real request and error handling run against prepared
 * responses.
 */
import { expect, it, vi } from "vitest";
import type { StoreCredential } from "../../../contracts/core/stores";
import { businessModeLabel, storeBusinessModeLabel } from "../../shared/business-mode";
import { preflightPublishStores } from "./store-preflight";
import { optionalBoolean, publishBlockReason, quotaLabel } from "./store-quota";

// A quota equal to the need is enough: 12 for 12 passes, 12 for 13 does not. An unreadable or
// absent quota gives no reason to block.
it.each([
  [{ availableLimit: 107 }, 1, ""],
  [{ availableLimit: 0 }, 1, "发品额度不足（需要 1，剩余 0）"],
  [{ availableLimit: "12" }, 12, ""],
  [{ availableLimit: "12" }, 13, "发品额度不足（需要 13，剩余 12）"],
  [{ availableLimit: "很多" }, 5, ""],
  [{}, 5, ""],
])("a publish quota of %j for %i products: '%s'", (product_quota, products, reason) => {
  expect(publishBlockReason({ product_quota }, products)).toBe(reason);
});

it("reads quotas and flags in the forms in which SHEIN sends them", () => {
  // Field names are passed in because the publish quota and the shelf quota name their counts
  // differently.
  const label = (remaining: unknown, total?: unknown) => quotaLabel({ remaining, total }, "remaining", "total");
  // Negative, fractional, blank and boolean values count as unknown. An unknown remaining count
  // gives "-" even when the total is known, as with -1 of 3.
  expect([label(5), label(5, "20"), label(-1, 3), label(1.5), label(" "), label(true), quotaLabel(undefined, "a" as never, "b" as never)])
    .toEqual(["剩余 5", "5 / 20", "-", "-", "-", "-", "-"]);
  // Case and surrounding blanks don't matter; anything that is not a known text yields null, which
  // differs from false.
  expect(["TRUE", 1, " 0 ", "yes", null, false].map(optionalBoolean)).toEqual([true, true, false, null, null, false]);
});

it("names business modes, the record's own before the store's", () => {
  // Blanks are trimmed but case counts. "toString" makes sure that a name inherited from
  // `Object.prototype` is not taken for a label.
  expect([" FULL_MANAGED ", "半托管", "full_managed", "toString", undefined].map(businessModeLabel)).toEqual(["全托管", "半托管", "未知", "未知", "未知"]);
  const store = { supplier_business_mode: "SELF_OPERATED" };
  expect([storeBusinessModeLabel({ business_mode: "SEMI_MANAGED" }, store), storeBusinessModeLabel({ business_mode: "" }, store), storeBusinessModeLabel({})])
    .toEqual(["半托管", "自运营", "未知"]);
});

it("blocks the stores that refuse or cannot be asked, in the order of the choice", async () => {
  // Three outcomes: a failed request with a message of its own, a refusal without a reason, and a
  // permission.
  const answers: Record<string, () => Response> = {
    down: () => new Response('{"detail":"店铺服务繁忙"}', { status: 503 }),
    refused: () => Response.json({ allowed: false, reason: "" }),
    open: () => Response.json({ allowed: true, reason: "" }),
  };
  // The reply is picked by the store id in the request body, so the order in which requests arrive
  // doesn't matter.
  vi.stubGlobal("fetch", async (_url: string, init: RequestInit) =>
    answers[(JSON.parse(String(init.body)) as { store_credential_id: string }).store_credential_id]?.());
  // Only "down" has a record, whose empty name gives way to the supplier id "88"; "refused" has
  // none and is shown by its id.
  const stores = [{ id: "down", store_name: "", supplier_id: "88" }] as StoreCredential[];
  expect(await preflightPublishStores(stores, ["down", "open", "refused"], 1, 2)).toEqual({
    allowedStoreIds: ["open"],
    blockedStores: [
      { storeId: "down", storeName: "88", reason: "店铺服务繁忙" },
      { storeId: "refused", storeName: "refused", reason: "店铺当前不可发布" },
    ],
  });
  vi.unstubAllGlobals();
});
