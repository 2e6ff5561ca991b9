/*
 * Checks the cleaning of pack copy from the outside, by calling the routes on a fresh test core
 * and letting the scheduled work run in between. The tests cover the life of a job, stopping it,
 * what is cut from a text, the wait for a rewrite, and the title limit of a store. Settings and
 * copy have to be in place before the work runs, because the steps read them at that time and not
 * when the job is ordered.
 */
import { expect, test } from "vitest";
import type { MaterialPack } from "../../../../contracts/core/packs";
import type { TitleSensitiveJob, TitleSensitiveStatus } from "../../../../contracts/core/title-sensitive";
import { GatewayError } from "../../gateway";
import { openTestCore, work } from "../../test-core";

const ids = ["product-us-001", "product-us-002", "product-us-004"];

test("products are cleaned one after the other; a new word list makes the result stale", async () => {
  const core = openTestCore();
  const { call } = core;
  await call("PATCH", "/api/packs/pack-us-001/copy", { title: "Nordavo Summer Dress (best)", description: "Free Shipping today" });
  await call("PUT", "/api/title-sensitive/settings", { words: ["(best)", "free shipping"], store_credential_id: null });
  const order = { request_id: "r1", product_ids: ids };
  const job = await call<TitleSensitiveJob>("POST", "/api/title-sensitive/jobs", order);
  // The same request_id returns the first job and starts no second one. The two answers are equal
  // because no work has run in between.
  expect(await call("POST", "/api/title-sensitive/jobs", order)).toEqual(job);
  // With a new request_id it counts as a new order, but its three products are still open in the
  // first job, so none is left to take.
  expect(await call("POST", "/api/title-sensitive/jobs", { ...order, request_id: "r2" })).toEqual({ total: 0 });
  await work(core, 30);
  // "Nordavo" goes as well, although the word list doesn't hold it.
  expect(await call<MaterialPack>("GET", "/api/packs/pack-us-001")).toMatchObject({ title: "Summer Dress", description: "today" });
  const states = async () =>
    (await call<{ items: TitleSensitiveStatus[] }>("POST", "/api/title-sensitive/status", { product_ids: ids })).items.map((item) => item.state);
  expect(await states()).toEqual(["done", "done", "done"]);
  // No pack is touched here: the words are part of the checked fingerprint, so changing them alone
  // makes the three results stale.
  await call("PUT", "/api/title-sensitive/settings", { words: ["sale"], store_credential_id: null });
  expect(await states()).toEqual(["stale", "stale", "stale"]);
});

test("after a stop no product is changed any more, not even the one in work", async () => {
  const core = openTestCore();
  const { call } = core;
  await call("PATCH", "/api/packs/pack-us-001/copy", { title: "Nordavo mug", description: "mug" });
  const { id } = await call<TitleSensitiveJob>("POST", "/api/title-sensitive/jobs", { request_id: "r1", product_ids: ids });
  // Work has to run far enough for the first product to be marked as running, but not so far that
  // it is finished.
  await work(core, 2);
  // The job is still active after the stop, because the running product is only cancelled by the
  // next step. The queued ones are cancelled at once.
  expect(await call("POST", `/api/title-sensitive/jobs/${id}/stop`, {})).toMatchObject({ id, active: true, in_flight: 1, stop_requested: true });
  await work(core, 5);
  const { items } = await call<{ items: TitleSensitiveJob[] }>("GET", "/api/title-sensitive/jobs");
  expect(items[0]).toMatchObject({ active: false, in_flight: 0 });
  expect(items[0]?.items.map((item) => item.state)).toEqual(["cancelled", "cancelled", "cancelled"]);
  expect((await call<MaterialPack>("GET", "/api/packs/pack-us-001")).title).toBe("Nordavo mug");
});

// The rows show where a match begins and ends. "art" leaves "Party" and "Smart" alone, "free
// shipping" also matches across two spaces, and the full-width word finds "Gift". Chinese text
// needs no word border, so 最好的 keeps its last character. A title that would end up empty stays as
// it is.
test.each([
  ["Party Dress with Smart Mirvana print", "Party Dress with Smart Mirvana print"],
  ["ART print, Nordavo连衣裙 最好的", "print, 连衣裙 的"],
  ["Free  shipping (best) C++ mug", "mug"],
  ["Gift mug, sugar free", "mug, sugar"],
  ["A-line Nordavo!", "A-line !"],
  ["Best-Seller A-line 1/2 [X] mug", "A-line mug"],
  ["NORDAVO", "NORDAVO"],
])("%s becomes %s", async (title, cleaned) => {
  const core = openTestCore();
  const { call } = core;
  await call("PUT", "/api/title-sensitive/settings", { words: ["art", "free", "free shipping", "ＧＩＦＴ", "(best)", "C++", "best-seller", "1/2 [x]", "最好"], store_credential_id: null });
  const copy = { title, description: "mug\nmug" };
  await call("PATCH", "/api/packs/pack-us-001/copy", copy);
  // The US localization gets the same text, to show that it is cleaned together with the pack's
  // own copy.
  await call("PUT", "/api/packs/pack-us-001/localizations/US", { ...copy, language: "en", source: "manual" });
  await call("POST", "/api/title-sensitive/jobs", { request_id: "r1", product_ids: ids.slice(0, 1) });
  await work(core, 5);
  const kept = { title: cleaned, description: copy.description };
  // The line break in the description has to survive the cleaning.
  expect(await call("GET", "/api/packs/pack-us-001")).toMatchObject({ ...kept, localizations: [kept] });
  const { items } = await call<{ items: TitleSensitiveStatus[] }>("POST", "/api/title-sensitive/status", { product_ids: ids.slice(0, 1) });
  expect(items[0]?.state).toBe(title === "NORDAVO" ? "failed" : "done");
  // An edit by hand makes the result stale whether it was done or failed.
  await call("PATCH", "/api/packs/pack-us-001/copy", { ...copy, title: "Mended by hand" });
  expect(await call("POST", "/api/title-sensitive/status", { product_ids: ids.slice(0, 1) })).toMatchObject({ items: [{ state: "stale" }] });
});

// Both orders are placed before any work runs, so the cleaning has to wait for the rewrite.
// "Everyday" isn't in the title or description set by hand; finding it among the removed words
// proves that the new copy was the one cleaned.
test("a rewrite ordered just before is cleaned, not thrown away", async () => {
  const core = openTestCore();
  const { call } = core;
  await call("PUT", "/api/title-sensitive/settings", { words: ["Everyday"], store_credential_id: null });
  await call("PATCH", "/api/packs/pack-us-001/copy", { title: "Nordavo mug", description: "mug" });
  await call("POST", "/api/packs/copy-batch", { product_ids: ids.slice(0, 1), target_market: "US", mode: "all" });
  await call("POST", "/api/title-sensitive/jobs", { request_id: "r1", product_ids: ids.slice(0, 1) });
  await work(core, 30);
  const { items } = await call<{ items: TitleSensitiveStatus[] }>("POST", "/api/title-sensitive/status", { product_ids: ids.slice(0, 1) });
  expect(items).toMatchObject([{ state: "done", result: { removed: ["Everyday"] } }]);
  expect((await call<MaterialPack>("GET", "/api/packs/pack-us-001")).title).toContain("Dress");
});

// "Long Summer" has 11 characters and fits into 12, while the full title has 17, so the last word
// goes as a whole. Without a store, or without an answer from it, the title keeps its length.
test.each([
  ["no store", undefined, undefined, "Long Summer Dress"],
  ["a store's limit", "store-us-1", 12, "Long Summer"],
  ["a store that can't be asked", "store-us-1", null, "Long Summer Dress"],
])("titles are as long as the chosen store allows: %s", async (_name, store_credential_id, limit, title) => {
  const core = openTestCore();
  const { call } = core;
  const { gateway } = core.core;
  const { command } = gateway;
  // Only the query for the publishing rules is answered here; other commands go on to the
  // original. It must be replaced before the work runs, as the rule is fetched during a step.
  gateway.command = async <T>(...order: Parameters<typeof command>): Promise<T> => {
    if (order[1] !== "query_publish_fill_in_standard") return command<T>(...order);
    if (limit === null) throw new GatewayError(503, "SERVICE_UNAVAILABLE", "服务暂时不可用");
    return { rules: [{ field_key: "product_title", maximum_length: limit }] } as T;
  };
  await call("PATCH", "/api/packs/pack-us-001/copy", { title: "Long Summer Dress", description: "dress" });
  await call("POST", "/api/title-sensitive/jobs", { request_id: "r1", product_ids: ids.slice(0, 1), store_credential_id });
  await work(core, 10);
  expect((await call<MaterialPack>("GET", "/api/packs/pack-us-001")).title).toBe(title);
  const { items } = await call<{ items: TitleSensitiveStatus[] }>("POST", "/api/title-sensitive/status", { product_ids: ids.slice(0, 1) });
  // Undefined means that no length was checked at all, null that a store was chosen but gave no
  // limit.
  expect(items[0]?.result?.title_length?.fields[0]?.limit).toBe(limit);
});
