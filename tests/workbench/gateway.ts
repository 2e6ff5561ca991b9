/*
 * Calls the Core from inside the page in one long test: it syncs the store bindings, publishes two
 * products, compares the store's listing before and after, then syncs and reads orders. The
 * publication is accepted first and finished later, so the test polls the batch before it counts
 * again.
 */
import { expect, test, vi } from "vitest";
import type { StoreProductPage } from "../../contracts/core/store-products";
import type { OrderListPage } from "../../contracts/core/orders";
import type { Product } from "../../contracts/core/products";
import type { PublicationBatch, PublicationBatchAccepted } from "../../contracts/core/publication";
import type { CloudBindingSnapshot } from "../../contracts/core/stores";
import { openScreen } from "../support/shared-run";

// From the page through the Core, the host's gateway and the member service to SHEIN, and back.
test("publishes products and reads orders over the real way", async () => {
  const page = await openScreen("#/orders");
  // The arguments are serialised on their way into the page, so the body travels as text. A call
  // without a body must send none, since fetch refuses a GET that has one. A failed status throws
  // with verb, address and answer, which tells the calls apart in a report.
  const call = <T>(method: string, path: string, body?: unknown) =>
    page.evaluate(async ([verb = "", address = "", text]) => {
      const headers = { "content-type": "application/json" };
      const answer = await fetch(`http://127.0.0.1:17891${address}`, { method: verb, headers, ...(text && { body: text }) });
      if (!answer.ok) throw new Error(`${verb} ${address}: ${answer.status} ${await answer.text()}`);
      return (await answer.json()) as unknown;
    }, [method, path, body === undefined ? "" : JSON.stringify(body)]) as Promise<T>;

  const bindings = await call<CloudBindingSnapshot>("POST", "/api/shein/cloud-bindings/sync", { force: true });
  expect(bindings.error).toBeUndefined();
  expect(bindings.stores).toContainEqual(expect.objectContaining({ externalStoreId: "7100001", status: "active" }));

  const listed = async () => (await call<StoreProductPage>("POST", "/api/shein/stores/store-us-1/products/search", { page_num: 1, page_size: 10, language_list: ["en"] })).total;
  // Only the difference counts later, so the store may start with any number of products.
  const before = await listed();
  const { items } = await call<{ items: Product[] }>("GET", "/api/products?target_market=US&page_size=100");
  // One sample has no SKU, and so nothing to publish.
  const ready = items.filter(({ workflow_status, title }) => workflow_status === "采集成功" && !title.endsWith("单款现货"));
  // Two products must be ready, or the success count of 2 below cannot be reached.
  const product_ids = ready.slice(0, 2).map((product) => product.id).sort();
  const order = {
    request_id: crypto.randomUUID(), product_ids, store_credential_ids: ["store-us-1"], mode: "normal", publish_inventory_rule: "custom",
    minimum_source_stock: 1, publish_inventory: 20, publish_price_multiplier: 1.5, confirm_live_submit: true,
  };
  const { id } = await call<PublicationBatchAccepted>("POST", "/api/shein/publish/batches", order);
  // The same order with the same `request_id` goes out twice. It must count once: the listing
  // grows by 2, not by 4.
  await call("POST", "/api/shein/publish/batches", order);
  // A failed expectation makes `waitFor` try again after a second. The states of the items go into
  // the message, so a timeout shows which product is stuck.
  await vi.waitFor(async () => {
    const { summary, items: states } = await call<PublicationBatch>("GET", `/api/shein/publish/batches/${id}`);
    expect(summary, JSON.stringify(states)).toMatchObject({ active: 0, success: 2 });
  }, { interval: 1000 });
  expect(await listed()).toBe(before + 2);

  await call("POST", "/api/shein/orders/sync", { store_credential_ids: ["store-us-1"], start_time: "", end_time: "" });
  const orders = await call<OrderListPage>("GET", "/api/shein/orders?credential_id=store-us-1&page_size=20");
  // With no order the chain yields undefined, which fails the match too, so this also proves that
  // an order has arrived.
  expect(orders.items[0]?.items?.[0]?.image_url).toMatch(/^https:/);
});
