import { expect, test } from "vitest";
import type { MaterialPack } from "../../../contracts/core/packs";
import type { TitleSensitiveJob, TitleSensitiveStatus } from "../../../contracts/core/title-sensitive";
import { openTestCore } from "../test-core";

const ids = ["product-us-001", "product-us-002", "product-us-004"];

test("products are cleaned one after the other; a new word list makes the result stale", async () => {
  const { call, pass } = openTestCore();
  await call("PATCH", "/api/packs/pack-us-001/copy", { title: "Nike Summer Dress (best)", description: "Free Shipping today" });
  await call("PUT", "/api/title-sensitive/settings", { words: ["(best)", "free shipping"], store_credential_id: null });
  const order = { request_id: "r1", product_ids: ids };
  const job = await call<TitleSensitiveJob>("POST", "/api/title-sensitive/jobs", order);
  expect(await call("POST", "/api/title-sensitive/jobs", order)).toEqual(job);
  expect(await call("POST", "/api/title-sensitive/jobs", { ...order, request_id: "r2" })).toEqual({ total: 0 });
  pass(10);
  expect(await call<MaterialPack>("GET", "/api/packs/pack-us-001")).toMatchObject({ title: "Summer Dress", description: "today" });
  const states = async () =>
    (await call<{ items: TitleSensitiveStatus[] }>("POST", "/api/title-sensitive/status", { product_ids: ids })).items.map((item) => item.state);
  expect(await states()).toEqual(["done", "done", "done"]);
  await call("PUT", "/api/title-sensitive/settings", { words: ["sale"], store_credential_id: null });
  expect(await states()).toEqual(["stale", "stale", "stale"]);
});

test("a stop ends what waits and lets the running product finish", async () => {
  const { call, pass } = openTestCore();
  const { id } = await call<TitleSensitiveJob>("POST", "/api/title-sensitive/jobs", { request_id: "r1", product_ids: ids });
  pass(2);
  expect(await call("POST", `/api/title-sensitive/jobs/${id}/stop`, {})).toMatchObject({ id, active: true, in_flight: 1, stop_requested: true });
  pass(5);
  const { items } = await call<{ items: TitleSensitiveJob[] }>("GET", "/api/title-sensitive/jobs");
  expect(items[0]).toMatchObject({ active: false, in_flight: 0 });
  expect(items[0]?.items.map((item) => item.state)).toEqual(["done", "cancelled", "cancelled"]);
});
