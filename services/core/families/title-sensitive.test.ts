/*
 * Runs title cleaning through the API of a test core, where pass moves the scheduled work on
 * without real waiting. The tests cover the order of a job's steps, repeated requests, stopping,
 * the word matching itself, and when a finished result turns stale.
 */
import { expect, test } from "vitest";
import type { MaterialPack } from "../../../contracts/core/packs";
import type { TitleSensitiveJob, TitleSensitiveStatus } from "../../../contracts/core/title-sensitive";
import { openTestCore } from "../test-core";

const ids = ["product-us-001", "product-us-002", "product-us-004"];

test("products are cleaned one after the other; a new word list makes the result stale", async () => {
  const { call, pass } = openTestCore();
  await call("PATCH", "/api/packs/pack-us-001/copy", { title: "Nordavo Summer Dress (best)", description: "Free Shipping today" });
  await call("PUT", "/api/title-sensitive/settings", { words: ["(best)", "free shipping"], store_credential_id: null });
  const order = { request_id: "r1", product_ids: ids };
  const job = await call<TitleSensitiveJob>("POST", "/api/title-sensitive/jobs", order);
  // The same request id returns the job already made, so a repeated request starts nothing new.
  expect(await call("POST", "/api/title-sensitive/jobs", order)).toEqual(job);
  // A new request id does not help either: all three products are still open in the first job,
  // which leaves nothing to queue.
  expect(await call("POST", "/api/title-sensitive/jobs", { ...order, request_id: "r2" })).toEqual({ total: 0 });
  // Three products need four steps: the first only starts product one, the next two each finish
  // one product and start another, and the fourth finishes the last.
  pass(10);
  expect(await call<MaterialPack>("GET", "/api/packs/pack-us-001")).toMatchObject({ title: "Summer Dress", description: "today" });
  const states = async () =>
    (await call<{ items: TitleSensitiveStatus[] }>("POST", "/api/title-sensitive/status", { product_ids: ids })).items.map((item) => item.state);
  expect(await states()).toEqual(["done", "done", "done"]);
  // No copy changes here. The word list is part of the fingerprint, so replacing it alone outdates
  // all three results.
  await call("PUT", "/api/title-sensitive/settings", { words: ["sale"], store_credential_id: null });
  expect(await states()).toEqual(["stale", "stale", "stale"]);
});

test("after a stop no product is changed any more, not even the one in work", async () => {
  const { call, pass } = openTestCore();
  await call("PATCH", "/api/packs/pack-us-001/copy", { title: "Nordavo mug", description: "mug" });
  const { id } = await call<TitleSensitiveJob>("POST", "/api/title-sensitive/jobs", { request_id: "r1", product_ids: ids });
  // Long enough for the first step only, so one product is running and two are queued.
  pass(2);
  // The queued products are cancelled at once, but the running one waits for the next step, which
  // is why the job still counts as active.
  expect(await call("POST", `/api/title-sensitive/jobs/${id}/stop`, {})).toMatchObject({ id, active: true, in_flight: 1, stop_requested: true });
  pass(5);
  const { items } = await call<{ items: TitleSensitiveJob[] }>("GET", "/api/title-sensitive/jobs");
  expect(items[0]).toMatchObject({ active: false, in_flight: 0 });
  expect(items[0]?.items.map((item) => item.state)).toEqual(["cancelled", "cancelled", "cancelled"]);
  expect((await call<MaterialPack>("GET", "/api/packs/pack-us-001")).title).toBe("Nordavo mug");
});

// "Party", "Smart" and "Mirvana" contain a listed word or a brand only as part of a longer word
// and stay whole. Chinese text needs no such gap: "最好" goes out of "最好的", and a brand directly
// before Chinese characters is still found. Case and doubled spaces do not prevent a match, and
// words with signs such as "C++" or "1/2 [x]" are taken literally.
test.each([
  ["Party Dress with Smart Mirvana print", "Party Dress with Smart Mirvana print"],
  ["ART print, Nordavo连衣裙 最好的", "print, 连衣裙 的"],
  ["Free  shipping (best) C++ mug", "mug"],
  ["A-line Nordavo!", "A-line !"],
  ["Best-Seller A-line 1/2 [X] mug", "A-line mug"],
  ["NORDAVO", "NORDAVO"],
])("%s becomes %s", async (title, cleaned) => {
  const { call, pass } = openTestCore();
  await call("PUT", "/api/title-sensitive/settings", { words: ["art", "free shipping", "(best)", "C++", "best-seller", "1/2 [x]", "最好"], store_credential_id: null });
  // The description holds no listed word; its line break must survive the cleaning.
  const copy = { title, description: "mug\nmug" };
  await call("PATCH", "/api/packs/pack-us-001/copy", copy);
  await call("PUT", "/api/packs/pack-us-001/localizations/US", { ...copy, language: "en", source: "manual" });
  await call("POST", "/api/title-sensitive/jobs", { request_id: "r1", product_ids: ids.slice(0, 1) });
  pass(5);
  const kept = { title: cleaned, description: copy.description };
  expect(await call("GET", "/api/packs/pack-us-001")).toMatchObject({ ...kept, localizations: [kept] });
  const { items } = await call<{ items: TitleSensitiveStatus[] }>("POST", "/api/title-sensitive/status", { product_ids: ids.slice(0, 1) });
  // Removing the brand would leave this title empty, so the job fails and the original text stays.
  expect(items[0]?.state).toBe(title === "NORDAVO" ? "failed" : "done");
  // A manual edit outdates the failed result as well as the finished ones.
  await call("PATCH", "/api/packs/pack-us-001/copy", { ...copy, title: "Mended by hand" });
  expect(await call("POST", "/api/title-sensitive/status", { product_ids: ids.slice(0, 1) })).toMatchObject({ items: [{ state: "stale" }] });
});
