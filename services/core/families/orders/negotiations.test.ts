/*
 * Tests price negotiations and full-managed deliveries through the routes of a test Core.
 * Negotiation tests sync the US store first, because its list is empty until then, and then
 * prepare plans and submit them. Several replace the gateway's call to lose requests or answers,
 * slow the platform down or count submissions, and check the state each attempt ends in. The last
 * test takes one purchase order from query to delivery history and then collects the sentence
 * given for each refusal.
 */
import { randomUUID } from "node:crypto";
import { expect, test, vi } from "vitest";
import type { FullManagedDeliveryReceipt, FullManagedPurchaseOrder, FullManagedShippingBasics } from "../../../../contracts/core/full-managed";
import type { NegotiationListPage } from "../../../../contracts/core/price-negotiation";
import { GatewayError } from "../../gateway";
import { recordsOf } from "../../records";
import { openTestCore, type TestCore } from "../../test-core";

const NEGOTIATIONS = "/api/price-negotiations";
const US = "store-us-1";

interface Row {
  discuss_sn: string;
  status: number;
}

interface Prepared {
  plans: { credential_id: string; plan_id: string; summary: { source_missing: boolean } }[];
  errors: unknown[];
}

test("a negotiation is answered once, and a lost answer blocks its store until it is settled", async () => {
  const { call } = openTestCore();
  const list = async () => (await call<{ items: Row[] }>("GET", `${NEGOTIATIONS}?credential_ids=${US}&status=1&page_size=100`)).items;
  expect(await list()).toEqual([]);
  await call("POST", `${NEGOTIATIONS}/sync`, { credential_ids: [US], status: 1 });
  const open = await list();
  // The order whose number ends in 09 is the one whose submission comes back as unknown here.
  const lost = open.find((row) => row.discuss_sn.endsWith("09"));
  const prepare = (...rows: (Row | undefined)[]) =>
    call<Prepared>("POST", `${NEGOTIATIONS}/prepare`, { items: rows.map((row) => ({ credential_id: US, discuss_sn: row?.discuss_sn, action: "accept" })) });
  const submit = async ({ plans }: Prepared) => {
    const body = { plans: plans.map(({ credential_id, plan_id }) => ({ credential_id, plan_id })), confirmed: true, source_acknowledged: true };
    return (await call<{ results: { state: string; attempt_id: string }[] }>("POST", `${NEGOTIATIONS}/submit`, body)).results;
  };

  const plan = await prepare(open[0]);
  const first = await submit(plan);
  expect(first).toMatchObject([{ state: "confirmed" }]);
  // Submitting the same plan again returns the first result, attempt id included, instead of
  // answering the negotiation twice.
  expect(await submit(plan)).toEqual(first);
  // The answered order has left status 1, so the open list is one shorter.
  expect((await list()).length).toBe(open.length - 1);

  const [unknown] = await submit(await prepare(lost));
  expect(unknown?.state).toBe("unknown");
  // While that attempt is unsettled, even a different order of the same store gets no plan, only
  // an error saying that something is still to be checked.
  expect(await prepare(open[1])).toMatchObject({ plans: [], errors: [{ credential_id: US, message: expect.stringContaining("待核对") }] });
  const reconcile = () => call("POST", `${NEGOTIATIONS}/reconcile`, { credential_id: US, attempt_id: unknown?.attempt_id });
  // The first reconciliation still learns nothing and the second finds the official status. Only
  // then can the store prepare again.
  expect(await reconcile()).toMatchObject({ state: "unknown" });
  expect(await reconcile()).toMatchObject({ state: "confirmed", official_status: 3 });
  expect((await prepare(open[1])).plans).toHaveLength(1);
});

test("a negotiated product keeps the price that it was collected at, whatever it is called since", async () => {
  const { call, core } = openTestCore();
  await call("POST", `${NEGOTIATIONS}/sync`, { credential_ids: [US], status: 1 });
  const sources = async () => (await call<NegotiationListPage>("GET", `${NEGOTIATIONS}?credential_ids=${US}&page_size=100`)).items.map((row) => row.skus[0]?.source);
  const before = await sources();
  // Makes sure that at least one source was matched; otherwise the comparison at the end could
  // hold with nothing to compare.
  expect(before.some((source) => source?.match_status === "exact")).toBe(true);
  const { products } = recordsOf(core.store);
  // Renames every US product after the sync. If sources were looked up by the current title, the
  // second reading would differ from the first.
  for (const { id } of products.all().filter((product) => product.target_market === "US")) products.patch(id, { title: "新标题" });
  expect(await sources()).toEqual(before);
});

/** The open negotiations of the US store, and what it takes to accept some. */
async function openQueue(open: TestCore) {
  const { call } = open;
  await call("POST", `${NEGOTIATIONS}/sync`, { credential_ids: [US], status: 1 });
  const { items } = await call<{ items: Row[] }>("GET", `${NEGOTIATIONS}?credential_ids=${US}&status=1&page_size=100`);
  const prepare = (rows: Row[]) =>
    call<Prepared>("POST", `${NEGOTIATIONS}/prepare`, { items: rows.map((row) => ({ credential_id: US, discuss_sn: row.discuss_sn, action: "accept" })) });
  const accept = async (...rows: Row[]) => {
    const { plans } = await prepare(rows);
    const body = { plans: plans.map(({ credential_id, plan_id }) => ({ credential_id, plan_id })), confirmed: true, source_acknowledged: true };
    return (await call<{ results: { state: string; message: string; attempt_id: string }[] }>("POST", `${NEGOTIATIONS}/submit`, body)).results;
  };
  return { items, prepare, accept };
}

/** Stands between the Core and every submission. */
function onSubmit({ core: { gateway } }: TestCore, around: (submit: () => Promise<unknown>) => Promise<unknown>) {
  // The original function is taken before the replacement is set, because the replacement still
  // calls it; reading gateway.call inside would make it call itself.
  const { call } = gateway;
  // Only bodies with the action submit pass through around. Views and other actions reach the
  // platform as before, so the Core can still look at the order after a lost submission.
  gateway.call = <T>(path: string, body: object) =>
    ("action" in body && body.action === "submit" ? around(() => call(path, body)) : call(path, body)) as Promise<T>;
}

// The first two rows fail with the same code but end differently, so the error alone cannot decide
// the state. It depends on whether the submission reached the platform before the error was
// thrown.
test.each([
  ["request", "SERVICE_UNAVAILABLE", "not_sent"],
  ["answer", "SERVICE_UNAVAILABLE", "confirmed"],
  ["answer", "RESPONSE_INVALID", "confirmed"],
  ["answer", "ACCOUNT_CHANGED", "confirmed"],
])("a submission whose %s was lost (%s) is known by what the order shows: %s", async (lost, code, state) => {
  const open = openTestCore();
  const { items: [row], accept } = await openQueue(open);
  onSubmit(open, async (submit) => {
    if (lost === "answer") await submit();
    throw new GatewayError(503, code, "请稍后重试");
  });
  expect(await accept(row as Row)).toMatchObject([{ state }]);
});

test("a submission without any answer can be asked about once the platform is back", async () => {
  const open = openTestCore();
  const { items: [row], accept } = await openQueue(open);
  const { gateway } = open.core;
  // Kept from before onSubmit, so that putting it back later removes both the wrapper and the
  // failing call.
  const { call } = gateway;
  onSubmit(open, () => {
    // From the first submission on, every gateway call fails, including any look at the order
    // afterwards. That is why the attempt ends as unknown instead of not_sent.
    gateway.call = () => Promise.reject(new GatewayError(503, "SERVICE_UNAVAILABLE", "请稍后重试"));
    return gateway.call("", {});
  });
  const [lost] = await accept(row as Row);
  expect(lost).toMatchObject({ state: "unknown", message: "没有收到平台的处理结果" });
  const reconcile = () => open.call("POST", `${NEGOTIATIONS}/reconcile`, { credential_id: US, attempt_id: lost?.attempt_id });
  expect(await reconcile()).toMatchObject({ state: "unknown" });
  gateway.call = call;
  // With the platform back, the order shows that the submission never arrived. The attempt is
  // settled as not_sent, and the same order can be accepted after all.
  expect(await reconcile()).toMatchObject({ state: "not_sent" });
  expect(await accept(row as Row)).toMatchObject([{ state: "confirmed" }]);
});

test("a refused negotiation can be operated again, and a refused preparation names its order", async () => {
  const { items, accept, prepare } = await openQueue(openTestCore());
  const refused = items.find((row) => row.discuss_sn.endsWith("06")) as Row;
  // The order ending in 06 is refused the first time and accepted the second. A rejection
  // therefore closes nothing, while the confirmation makes the third preparation fail with an
  // error that carries the order's number.
  expect(await accept(refused)).toMatchObject([{ state: "rejected" }]);
  expect(await accept(refused)).toMatchObject([{ state: "confirmed" }]);
  expect((await prepare([refused])).errors).toMatchObject([{ credential_id: US, discuss_sn: refused.discuss_sn }]);
});

test("a submission that names an unknown store sends nothing", async () => {
  const open = openTestCore();
  const { items, prepare } = await openQueue(open);
  const { plans } = await prepare(items.slice(0, 1));
  // The spy passes submissions on, so it changes nothing but the count.
  const submitted = vi.fn((submit: () => Promise<unknown>) => submit());
  onSubmit(open, submitted);
  // The valid plan stands first on purpose: the 404 for the unknown store has to come before that
  // plan is sent, not after.
  await open.call("POST", `${NEGOTIATIONS}/submit`, { plans: [...plans, { credential_id: "gone", plan_id: "p" }], confirmed: true, source_acknowledged: true }, 404);
  expect(submitted).not.toHaveBeenCalled();
});

test("a batch on a slow platform is answered in time; the rest was not sent", async () => {
  const open = openTestCore();
  const { items, accept } = await openQueue(open);
  onSubmit(open, (submit) => {
    // Each submission takes 12 of the test's time. After three of them 36 have gone by, and the
    // remaining two orders are answered as not_sent instead of being tried late.
    open.pass(12);
    return submit();
  });
  expect((await accept(...items.slice(0, 5))).map((result) => result.state)).toEqual(["confirmed", "confirmed", "confirmed", "not_sent", "not_sent"]);
});

test("a full-managed purchase order is read, and its delivery created once", async () => {
  const { call } = openTestCore();
  const deliver = <T>(operation: string, body: object) => call<T>("POST", `/api/full-managed/fulfillment/${operation}`, { credential_id: "store-full-1", ...body });
  const query = (payload: object, status?: number) =>
    call<{ data: { list: FullManagedPurchaseOrder[] } }>("POST", "/api/full-managed/procurement/query", { credential_id: "store-full-1", kind: "purchase_orders", payload }, status);
  const window = { pageNumber: 1, pageSize: 20, combineTimeStart: "2026-04-01 00:00:00" };
  // From 1 April, an end on 1 July (91 days) is refused with 400, while one on 2 May (31 days) is
  // accepted.
  await query({ ...window, combineTimeEnd: "2026-07-01 00:00:00" }, 400);
  const { data } = await query({ ...window, combineTimeEnd: "2026-05-02 00:00:00" });
  // More than one line is needed because the input below ships 2 of the first SKU and 0 of the
  // others.
  const order = data.list.find((entry) => entry.type === 2 && entry.orderExtends.length > 1);
  const options = await deliver<{ basic: FullManagedShippingBasics }>("options", { order_no: order?.orderNo, address_id: 5101 });
  const input = {
    orderNo: order?.orderNo, addressId: 5101, supplierWarehouseId: options.basic.supplierWarehouseList[0]?.supplierWarehouseId, expressId: "SF", expressCode: "SF14022",
    packageNumber: 1, reserveParcelTime: "2026-05-03 10:00:00", adminName: "张敏",
    quantities: order?.orderExtends.map(({ skuCode }, index) => ({ skuCode, quantity: index ? 0 : 2 })),
  };
  const { previewId, attemptId } = await deliver<FullManagedDeliveryReceipt>("preview", { input });
  const confirm = () => deliver<FullManagedDeliveryReceipt>("confirm", { preview_id: previewId, confirmed: true });
  // Confirming the same preview twice gives the same attempt. The single history entry further
  // down shows that no second delivery was made.
  expect((await confirm()).attemptId).toBe((await confirm()).attemptId);
  const look = () => deliver<FullManagedDeliveryReceipt>("attempt", { attempt_id: attemptId });
  // The first look's answer is not checked; the attempt is expected to have succeeded by the
  // second.
  await look();
  expect(await look()).toMatchObject({ status: "succeeded", deliveryCode: expect.any(String), canContinue: true });
  expect((await deliver<{ items: unknown[] }>("history", { order_no: order?.orderNo })).items).toHaveLength(1);

  // The member service refuses without a reason.
  const numberOf = (status: number, sceneType: number) => data.list.find((entry) => entry.status === status && entry.sceneType === sceneType)?.orderNo;
  const first = data.list.find((entry) => entry.firstMark && entry.status === 3 && entry.sceneType === 1);
  // One piece of each SKU is too little for a first order, which brings up the 80% rule in the
  // third refusal.
  const few = first?.orderExtends.map(({ skuCode }) => ({ skuCode, quantity: 1 }));
  // The fourth case repeats the valid input with an unknown previous attempt. No rule is broken,
  // so the refusal falls through to the sentence about a changed order.
  const refusals: [operation: string, body: object, reason: string][] = [
    ["options", { order_no: numberOf(2, 1) }, "采购单必须处于发货中状态"],
    ["options", { order_no: numberOf(3, 3) }, "补充入仓或未知采购场景不能创建发货单"],
    ["preview", { input: { ...input, orderNo: first?.orderNo, quantities: few } }, "首单累计发货须达到下单数量的80%"],
    ["preview", { input: { ...input, previousAttemptId: randomUUID() } }, "采购单在上一批之后已有变化"],
    ["confirm", { preview_id: randomUUID(), confirmed: true }, "发货预览已失效"],
    ["attempt", { attempt_id: randomUUID() }, "没有找到这个核对编号"],
  ];
  // toThrow looks for the text within the message, so the beginning of a sentence is enough.
  for (const [operation, body, reason] of refusals) await expect(deliver(operation, body)).rejects.toThrow(reason);
});
