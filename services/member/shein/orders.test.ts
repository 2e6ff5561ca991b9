/*
 * Runs the order operations end to end against a test service that is started and signed in anew
 * for each test. `read` and `write` call the same route, but only `write` sends a request id. The
 * tests pick an order by the last digits of its number and follow it through its steps, reading it
 * again after a change.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import type { FulfillmentCapability, LabelPackage } from "../../../contracts/core/order-fulfillment";
import type { SheinOrder } from "../../shared/sample-orders";
import { startTestService, type TestClient } from "../test-client";

let client: TestClient;
beforeEach(async () => {
  client = await startTestService();
  await client.signIn();
});
afterEach(() => client.close());

/**
 * Not reset between tests, so each write has an id of its own; the first ends in 000000000001.
 */
let requests = 0;
const read = (operation: string, payload: object) => client.call("POST", `shein/stores/7100001/operations/${operation}`, { payload });
const write = (operation: string, payload: object) =>
  client.call("POST", `shein/stores/7100001/operations/${operation}`, { payload, requestId: `00000000-0000-4000-8000-${String((requests += 1)).padStart(12, "0")}` });

/**
 * Reads capability and record afresh at each call, so a value kept from before a write shows the
 * older state.
 */
async function orderEnding(ending: string) {
  const { data } = await read("query_order_fulfillment_capabilities", {});
  const items = data.items as (FulfillmentCapability & { order_no: string; label_packages: LabelPackage[] })[];
  const capability = items.find((item) => item.order_no.endsWith(ending))!;
  // The extra number matches no order; a single returned record shows that it is passed over.
  const details = (await read("query_order_detail", { orderNoList: [capability.order_no, "unknown"] })).data as unknown as SheinOrder[];
  expect(details).toHaveLength(1);
  return { capability, order: details[0]!, orderNo: capability.order_no };
}

test("orders are found within their window of time", async () => {
  // `toISOString` prints UTC, so the clock is moved 8 hours ahead to give the Beijing time that
  // the orders carry.
  const now = Date.now() + 8 * 3_600_000;
  const text = (milliseconds: number) => new Date(milliseconds).toISOString().slice(0, 19).replace("T", " ");
  const window = { queryType: 1, startTime: text(now - 24 * 3_600_000), endTime: text(now), pageSize: 5 };
  const first = await read("query_orders", { ...window, page: 1 });
  const second = await read("query_orders", { ...window, page: 2 });
  expect(first.data).toMatchObject({ count: 7 });
  // Seven orders at five to a page leave two for the second page, while `count` stays at the full
  // seven.
  expect([first, second].map((page) => (page.data.items as object[]).length)).toEqual([5, 2]);
});

test("the seller's own shipping: accept, upload tracking numbers, correct the refused one", async () => {
  const accepted = await orderEnding("11");
  expect((await write("prepare_order_shipment", { orderNo: accepted.orderNo, handleType: 2 })).data).toHaveProperty("phone");
  // Accepting closes `prepare` and opens `tracking`, which needs an order that is waiting for
  // shipment.
  expect((await orderEnding("11")).capability).toMatchObject({ prepare: { enabled: false }, tracking: { enabled: true } });

  const { orderNo, capability } = await orderEnding("15");
  const upload = (goods: string[]) =>
    write("upload_order_tracking", { orderNo, infoList: goods.map((goodsId) => ({ goodsId, expressCode: "9400", expressIdCode: "USPS", status: 2 })) });
  // One of the goods is refused on the first upload, and the rest are taken.
  expect((await upload(capability.eligible_goods)).data.failed_items).toHaveLength(1);
  // Only the refused one is still eligible, so the second upload carries it alone and completes
  // the order.
  const left = (await orderEnding("15")).capability.eligible_goods;
  expect(left).toHaveLength(1);
  expect((await upload(left)).data.failed_items).toEqual([]);
  expect((await orderEnding("15")).order).toMatchObject({ status_code: "7", waybill_no: "9400" });
});

test("partner logistics: quote, place, confirm, print", async () => {
  const { orderNo } = await orderEnding("13");
  const size = { packageHeight: "5", packageLength: "20", packageWidth: "10", unit: "cm" };
  const quote = async (warehouseAddressCode: string) =>
    (await read("quote_order_shipping", { orderNo, warehouseAddressCode, packageSizeInfo: size, packageWeightInfo: { packageWeight: "200", unit: "g" } })).data;
  // The same parcel gets no channel from this warehouse but does from the next one, whose quote is
  // used for the placement.
  expect((await quote("WA-GZ-02")).channels).toEqual([]);
  const { preRequestId, channels } = await quote("WA-YW-01");
  const placement = await write("place_order_shipment", { expressChannelCode: (channels as { expressChannelCode: string }[])[0]!.expressChannelCode, preRequestId, packageInfoList: [{ orderNo }] });
  const look = () => read("query_order_shipment", { placeRequestId: placement.data.placeRequestId });
  // The carrier's answer takes two looks: the first is still pending and the second brings the
  // delivery number needed for printing.
  expect((await look()).data).toEqual({ state: "pending" });
  const { deliveryNo } = (await look()).data;
  const printed = await write("print_order_label", { deliveryNo });
  const [label] = printed.data.labels as { filePdfUrl: string }[];
  // Fetches the link to show that it leads to a real PDF, not merely that a link was returned.
  expect((await client.fetchFile(label!.filePdfUrl)).contentType).toBe("application/pdf");
  expect((await orderEnding("13")).order.status_code).toBe("7");
});

test("every package that the platform assigned has its label", async () => {
  const { orderNo, capability } = await orderEnding("12");
  const packageNo = capability.label_packages.map((parcel) => parcel.packageNo);
  // This order has two parcels, so asking for both must give two labels.
  expect(packageNo).toHaveLength(2);
  expect((await write("print_order_label", { orderNo, packageNo })).data.labels).toHaveLength(2);
  // A parcel number that does not belong to the order is rejected.
  expect((await write("print_order_label", { orderNo, packageNo: ["PK0"] })).code).toBe("SHEIN_UPSTREAM_REJECTED");
});
