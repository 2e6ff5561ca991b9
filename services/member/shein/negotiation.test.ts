/*
 * Checks price negotiation from the queue sync to the final outcome through the service client.
 * Most steps go through submit, which prepares a plan and then confirms it by id. Together the
 * tests fix the rules on rounds: one attempt per round, a new round after a new quote, and no
 * other submission in the store while an outcome is unknown.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import type { SheinNegotiation } from "../../../contracts/core/price-negotiation";
import { startTestService, type TestClient } from "../test-client";

let client: TestClient;
// Each test gets its own service, because attempts and synced queues would otherwise carry over.
beforeEach(async () => {
  client = await startTestService();
  await client.signIn();
});
afterEach(() => client.close());

const negotiate = (action: string, data: object, store = "7100001") => client.call("POST", `shein/stores/${store}/negotiation`, { action, data });
/**
 * The four digits complete the number of an order in store 7100001: "0001" gives NG00010001.
 */
const order = async (ending: string) => (await negotiate("view", { discuss_sn: `NG0001${ending}` })).data.items as SheinNegotiation[];
async function submit(ending: string, request: object, acknowledged = true) {
  const plan = await negotiate("prepare", { discuss_sn: `NG0001${ending}`, ...request });
  // A refused plan is returned as it is, so callers can check its code; submitting needs the
  // plan_id that only a successful prepare supplies.
  return plan.code ? plan : negotiate("submit", { plan_id: plan.data.plan_id, confirmed: true, source_acknowledged: acknowledged });
}

test("a long queue is read in portions", async () => {
  expect((await negotiate("view", {}, "7100003")).data.total).toBe(0);
  // One sync reads 6 orders and the next continues where it stopped, reaching all 12 that have
  // status 1.
  expect((await negotiate("sync", { status: 1 }, "7100003")).data.sync).toMatchObject({ state: "incomplete", scanned: 6 });
  expect((await negotiate("sync", { status: 1 }, "7100003")).data.sync).toMatchObject({ state: "complete", scanned: 12 });
  // The view counts all sixteen sample orders, not just the twelve with the synced status.
  expect((await negotiate("view", {}, "7100003")).data.total).toBe(16);
});

test("a new quote comes back as another round", async () => {
  const [before] = await order("0001");
  const prices = before!.skus.map((sku) => ({ sku_code: sku.sku_code, cost: "10.50", currency: "CNY" }));
  const tooHigh = prices.map((price) => ({ ...price, cost: "9999" }));
  // A quote that is too high is refused without using up the round, so the next one can still be
  // confirmed.
  expect((await submit("0001", { action: "requote", prices: tooHigh })).code).toBe("INVALID_REQUEST");
  expect((await submit("0001", { action: "requote", prices })).data.state).toBe("confirmed");
  // The round was used by the new quote, so accepting it is no longer possible.
  expect((await submit("0001", { action: "accept" })).code).toBe("ROUND_ALREADY_ATTEMPTED");
  // The next round is checked after another sync: its number has risen by one and one appeal fewer
  // is left.
  await negotiate("sync", { status: 1 });
  const [after] = await order("0001");
  expect(after).toMatchObject({ status: 1, serial_number: before!.serial_number + 1, appeal_count: before!.appeal_count - 1 });
  expect(after!.skus[0]!.last_price).toBe("10.50");
});

test("unproven source prices need the seller's word", async () => {
  // This refusal leaves the round open, and the same acceptance succeeds below once the prices are
  // proven.
  expect((await submit("0002", { action: "accept" }, false)).code).toBe("SOURCE_ACK_REQUIRED");
  const [{ skus }] = (await order("0002")) as [SheinNegotiation];
  // Covers every SKU of the order with an exact match, the only status the route accepts as proof.
  const items = skus.map(({ sku_code }) => ({
    sku_code, source_snapshot_id: "s1", source_price: "20", source_currency: "CNY", evidence_basis: "frozen_capture", source_url: "https://detail.1688.com/offer/1.html",
    source_market: "CN", captured_at: "2025-01-01", time_verified: true, unit: "", match_status: "exact",
  }));
  expect((await negotiate("source_prices", { items })).data.stored).toBe(skus.length);
  expect((await submit("0002", { action: "accept" }, false)).data.state).toBe("confirmed");
});

test("a lost answer blocks the store until it is reconciled", async () => {
  // The ninth order carries the ending reserved for a lost answer.
  const lost = await submit("0009", { action: "accept" });
  expect(lost.data.state).toBe("unknown");
  expect(await order("0009"), "found in the seller's list").toMatchObject([{ status: 1, operation: { state: "unknown" } }]);
  // The block covers the whole store, so a different order is refused too.
  expect((await submit("0001", { action: "accept" })).code).toBe("STORE_OUTCOME_UNKNOWN");
  const reconcile = () => negotiate("reconcile", { attempt_id: lost.data.attempt_id });
  // The first reconcile still finds nothing certain; the second confirms the attempt with official
  // status 3.
  expect((await reconcile()).data.state).toBe("unknown");
  expect((await reconcile()).data).toMatchObject({ state: "confirmed", official_status: 3 });
  // The order refused during the block kept its round and can now be answered.
  expect((await submit("0001", { action: "reject" })).data.state).toBe("confirmed");
});
