/*
 * Drives the product, pack and import routes through requests against a core that each test opens
 * for itself. `call` sends the request and can name the status it expects, while `pass` lets
 * queued work advance between two requests. Where a reply cannot show what was left behind, the
 * test reads the records through `recordsOf(core.store)` instead.
 */
import { expect, test } from "vitest";
import type { Product, ProductListReply, WorkflowDetail } from "../../../../contracts/core/products";
import { recordsOf } from "../../records";
import { openTestCore } from "../../test-core";

test("the list filters, pages and stays the same text while nothing changes", async () => {
  const { call } = openTestCore();
  const list = (query: string) => call<ProductListReply>("GET", `/api/products?target_market=US&${query}`);
  const all = await list("page_size=1000");
  expect(new Set(all.items.map((item) => item.workflow_status)).size).toBe(6);
  expect(JSON.stringify(await list("page_size=1000"))).toBe(JSON.stringify(all));
  // A page past the end is an empty list and not an error. The total still counts every match, so
  // a pager can find its way back.
  expect(await list("page=99&page_size=20")).toEqual({ items: [], total: all.total, page: 99, page_size: 20 });
  const { sku } = all.items.find((item) => item.id === "product-us-001")!;
  // The SKU is sent in lower case, so this holds only while the search term and the stored SKU are
  // normalised alike.
  expect((await list(`search=${encodeURIComponent(sku.toLowerCase())}`)).items.map((item) => item.id)).toEqual(["product-us-001"]);
  const tagged = await call<ProductListReply>("GET", `/api/catalog-management/products?target_market=US&tag=${encodeURIComponent("爆款")}`);
  expect(tagged.total).toBeGreaterThan(0);
  expect(tagged.items.every((item) => item.tags.includes("爆款"))).toBe(true);
});

test("a deleted product takes everything along; one that is being published stays", async () => {
  const { call, core } = openTestCore();
  const records = recordsOf(core.store);
  await call("DELETE", "/api/products/product-us-001", undefined, 204);
  await call("GET", "/api/products/product-us-001", undefined, 404);
  await call("GET", "/api/packs/pack-us-001", undefined, 404);
  // A 404 for the product and its pack says nothing about rows that merely point at them, so those
  // are looked for in the store.
  expect(records.assets.all().some((asset) => asset.product_id === "product-us-001")).toBe(false);
  expect(records.packVersions.all().some((version) => version.pack_id === "pack-us-001")).toBe(false);

  const busy = records.products.all().find((product) => product.workflow_status === "发布中") as Product;
  await call("DELETE", `/api/products/${busy.id}`, undefined, 409);
});

test("every product that is asked for has its workflow detail", async () => {
  const { call } = openTestCore();
  const ids = ["product-us-001", "product-gone"];
  const { items } = await call<{ items: Record<string, WorkflowDetail> }>(
    "GET", `/api/workflow-details/products?${ids.map((id) => `product_id=${id}`).join("&")}`);
  // An id without a product still gets an entry, and the entries keep the order in which the ids
  // were asked for.
  expect(Object.keys(items)).toEqual(ids);
});

test("a collection runs from the queue to a finished product; a cancelled one disappears", async () => {
  const { call, pass } = openTestCore();
  const placeholders = async () =>
    (await call<ProductListReply>("GET", "/api/products?page_size=1000")).items.filter((item) => item.is_import_placeholder);
  const before = await placeholders();
  expect(before.map((item) => item.import_task_status).sort()).toEqual(["待处理", "待处理", "运行中"]);
  await call("POST", "/api/imports/tasks/import-3/cancel", {}, 204);
  pass(95);
  // Of the three placeholders, cancelling import-3 takes one away and the time passed finishes
  // another, which leaves import-2 alone.
  const [waiting, ...others] = await placeholders();
  expect(others).toEqual([]);
  expect(waiting?.import_task_id).toBe("import-2");
  await call("GET", "/api/products/product-us-301");
});
