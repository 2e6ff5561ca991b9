/*
 * Drives the full-managed operations through the service's HTTP-style client, from order query to
 * delivery history. Each test follows the same path: read an order, preview a delivery from its
 * open quantities, confirm the preview by id, then look at the attempt until it settles. The
 * tracking number selects the outcome, and the clock is moved by hand rather than waited for.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import type { FullManagedDeliveryHistory, FullManagedDeliveryReceipt, FullManagedPurchaseOrder } from "../../../contracts/core/full-managed";
import { startTestService, type TestClient } from "../test-client";

let client: TestClient;
// A new service for each test keeps deliveries made in one test from changing the quantities
// another reads.
beforeEach(async () => {
  client = await startTestService();
  await client.signIn();
});
afterEach(() => client.close());

/**
 * The default store is a full-managed one; tests pass another id to see the refusal.
 */
const operate = (operation: string, payload: object, store = "7100004") => client.call("POST", `shein/stores/${store}/operations/${operation}`, { payload });
const receipt = (reply: { data: unknown }) => reply.data as FullManagedDeliveryReceipt;

async function purchaseOrder(orderNos = "PO00041001"): Promise<FullManagedPurchaseOrder> {
  const { data } = await operate("query_full_managed_purchase_orders", { orderNos, pageNumber: 1, pageSize: 20 });
  // The assertion hides an empty result, so a wrong order number shows up later as an undefined
  // order.
  return (data.list as FullManagedPurchaseOrder[])[0]!;
}

async function preview(order: FullManagedPurchaseOrder, tracking: string, share: number, extras: object = {}) {
  // Takes a share of what is still undelivered, rounded down: 5 open pieces at 0.5 give 2. The
  // numbers come from the order passed in, so an order read before a delivery yields outdated
  // quantities.
  const quantities = order.orderExtends.map((line) => ({ skuCode: line.skuCode, quantity: Math.floor((line.orderQuantity! - line.deliveryQuantity!) * share) }));
  const input = { orderNo: order.orderNo, addressId: 5101, supplierWarehouseId: 7101, expressId: "SF", expressCode: tracking, packageNumber: 1, reserveParcelTime: "2099-01-01 10:00:00", adminName: "张三", quantities, ...extras };
  return operate("preview_full_managed_delivery", { input });
}
const confirm = (previewId: unknown) => operate("confirm_full_managed_delivery", { previewId, confirmed: true });
const look = (attemptId: unknown) => operate("query_full_managed_delivery_attempt", { attemptId });

test("a partial delivery is made once and continued once", async () => {
  const order = await purchaseOrder();
  const first = await preview(order, "SF1001", 0.5);
  expect(first.data).toMatchObject({ summary: { partial: true, batchNumber: 1 } });
  expect(receipt(await confirm(first.data.previewId)).status).toBe("pending");
  // While one attempt is pending, a preview for the same order returns that attempt instead of a
  // new plan.
  expect((await preview(order, "SF1002", 1)).data).toMatchObject({ status: "pending", attemptId: first.data.attemptId });
  // The first look does not settle the attempt yet, so its answer is ignored and the second one is
  // checked.
  await look(first.data.attemptId);
  const done = receipt(await look(first.data.attemptId));
  expect(done).toMatchObject({ status: "succeeded", canContinue: true });
  // Confirming the same preview again must return the existing delivery, not make a second one.
  expect(receipt(await confirm(first.data.previewId)).deliveryCode).toBe(done.deliveryCode);
  expect((await operate("query_full_managed_deliveries", { deliveryCode: done.deliveryCode })).data.count).toBe(1);

  // The order is read again because the open quantities have changed, and previousAttemptId ties
  // the new batch to the first.
  const next = await preview(await purchaseOrder(), "SF1003", 1, { previousAttemptId: done.attemptId });
  await confirm(next.data.previewId);
  await look(next.data.attemptId);
  await look(next.data.attemptId);
  const delivered = await purchaseOrder();
  expect(delivered.status).toBe(4);
  expect(delivered.orderExtends.every((line) => line.deliveryQuantity === line.orderQuantity)).toBe(true);

  const history = (await operate("list_full_managed_delivery_attempts", { orderNo: order.orderNo })).data as unknown as FullManagedDeliveryHistory;
  // Newest first. Batch 1 could be continued earlier, but no longer once batch 2 has delivered the
  // rest.
  expect(history.items.map((item) => [item.batchNumber, item.status, item.canContinue])).toEqual([[2, "succeeded", false], [1, "succeeded", false]]);
});

test.each([
  ["UNKNOWN1", "unknown"],
  ["REJECT1", "rejected"],
])("tracking number %s: %s", async (tracking, status) => {
  const { data } = await preview(await purchaseOrder(), tracking, 1);
  expect(receipt(await confirm(data.previewId)).status).toBe(status);
});

test("an old preview, and one of quantities that have changed, create nothing", async () => {
  const order = await purchaseOrder();
  // Both previews exist before either is confirmed, so confirming the second makes the quantities
  // of the first outdated.
  const [stale, used] = [await preview(order, "SF1", 1), await preview(order, "SF2", 1)];
  await confirm(used.data.previewId);
  expect(receipt(await confirm(stale.data.previewId)).status).toBe("rejected");
  const late = await preview(await purchaseOrder("PO00041002"), "SF3", 1);
  // Moves the service clock 11 minutes on, after which the untouched preview is too old to
  // confirm.
  client.advance(11 * 60_000);
  expect(receipt(await confirm(late.data.previewId)).status).toBe("rejected");
});

test("only full-managed stores have purchase orders and stock", async () => {
  const { orderExtends } = await purchaseOrder("PO00041009");
  // The unknown code is left out of the answer, so one group remains.
  const stock = await operate("query_full_managed_stock", { skuCodeList: [orderExtends[0]!.skuCode, "none"], invType: "PI" });
  expect(stock.data.goodsInventory).toHaveLength(1);
  expect((await operate("query_full_managed_stock", { skuCodeList: ["none"], invType: "PI" }, "7100001")).code).toBe("STORE_UNAVAILABLE");
});
