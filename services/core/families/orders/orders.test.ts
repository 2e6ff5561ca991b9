/*
 * Exercises the order routes through a test core, from lists, notes and purchases to shipping,
 * addresses, synchronisation and alerts. Each test opens a core of its own and picks sample orders
 * by the ending of their number. Shipping tests follow the path of the page: preview gives an
 * attempt_id, execute sends it, and check looks up what became of it. Trouble on the platform's
 * side is brought about by loseNext or by replacing gateway.command with a function that calls the
 * earlier one, so the moment at which this is done decides which requests it touches.
 */
import { expect, test } from "vitest";
import type { OrderFilters, OrderListPage, OrderRecord, OrderReference, OrderSummary } from "../../../../contracts/core/orders";
import type { StoreCredential } from "../../../../contracts/core/stores";
import { GatewayError } from "../../gateway";
import { ordersOf } from "../../orders/order-store";
import { findPublishedCode } from "../../publishing/published-codes";
import { recordsOf } from "../../records";
import { loseNext, openTestCore, type TestCore } from "../../test-core";

const STORE = "store-us-1";
const ORDERS = "/api/shein/orders";

/** The sample orders' numbers end in the case that each stands for. */
async function orderOf({ call }: TestCore, ending: string): Promise<OrderReference & OrderRecord> {
  const { items } = await call<OrderListPage>("GET", `${ORDERS}?credential_id=${STORE}&page_size=100`);
  // The ending alone wouldn't do: the development route numbers its orders GSO, a time and 11,
  // which would match "11" as well.
  const order = items.find((item) => item.order_no.startsWith("GSO0001N") && item.order_no.endsWith(ending));
  // Rejecting here names the missing ending, where an undefined order would fail later at some
  // unrelated line.
  return order ?? Promise.reject(new Error(`No order …${ending}`));
}

/**
 * Cuts a record down to what identifies an order, so that request bodies carry nothing else and a
 * list such as failed can be compared with it.
 */
const reference = ({ credential_id, order_no }: OrderReference) => ({ credential_id, order_no });

/**
 * The last argument is the HTTP status that the test expects. Refusals have to name theirs, such
 * as 409 or 422.
 */
const act = async <T>({ call }: TestCore, operation: string, body: object, status?: number) =>
  call<T>("POST", `${ORDERS}/fulfillment/${operation}`, body, status);

/**
 * One shape for the answers of preview, execute and check. A preview gives an attempt_id but no
 * status, so status is read from the other two.
 */
interface Answer {
  status: string;
  attempt_id: string;
  result?: { failed_items?: unknown[] };
}

test("orders are counted in every status, and filtered by day, text and the seller's own records", async () => {
  const { call } = openTestCore();
  const summary = await call<OrderSummary>("GET", `${ORDERS}/summary?status=1`);
  expect(summary.total).toBe(200);
  expect(Object.values(summary.counts).every((count) => count > 0)).toBe(true);
  const total = async (query: string) => (await call<OrderListPage>("GET", `${ORDERS}?${query}`)).total;
  // The abnormal filter is no status of its own: it has to find as many orders as statuses 8 and 9
  // together.
  expect(await total("status=__abnormal__")).toBe((summary.counts["8"] ?? 0) + (summary.counts["9"] ?? 0));
  // The two purchase filters have to share out all 200 orders, with none missing and none counted
  // twice.
  expect((await total("purchase_status=recorded")) + (await total("purchase_status=unrecorded"))).toBe(200);
  expect(await total("keyword=t-88213")).toBeGreaterThan(0);
  // Strictly less, so the sample needs orders paid on 30 April, and the shorter range must really
  // leave them out.
  expect(await total("time_type=paid&start_date=2026-05-01&end_date=2026-05-01")).toBeLessThan(await total("time_type=paid&start_date=2026-04-30&end_date=2026-05-01"));
  // Page 9 lies beyond the last one. The answer falls back to page 1 with its orders instead of
  // giving an empty page.
  const past = await call<OrderListPage>("GET", `${ORDERS}?status=3&page=9&page_size=20`);
  expect([past.page, past.items.length > 0]).toEqual([1, true]);
});

// Each filter is laid alone over the same range of days and must find something, yet not as much
// as the range does without it. A filter that the route ignored would give the same number.
test("no filter is ignored", async () => {
  const { call } = openTestCore();
  const total = async (filters: object) => (await call<OrderListPage>("GET", `${ORDERS}?${new URLSearchParams({ ...filters })}`)).total;
  const spring = { start_date: "2026-03-25", end_date: "2026-04-25" };
  const all = await total(spring);
  const changes: OrderFilters = {
    credential_id: STORE, market: "MX", status: "5", keyword: "GSO0001", note_status: "marked", purchase_status: "recorded", after_sale: "yes",
    time_type: "deadline", start_date: "2026-04-10", end_date: "2026-04-10",
  };
  // One change at a time: start_date alone gives 10 to 25 April, end_date alone 25 March to 10
  // April, and the other filters keep the whole range.
  for (const [name, value] of Object.entries(changes)) {
    const found = await total({ ...spring, [name]: value });
    // The name is passed as the message, so a failure says which filter it was.
    expect([found > 0, found !== all], name).toEqual([true, true]);
  }
});

test("notes and purchases change all at once or not at all, and survive a synchronisation", async () => {
  const open = openTestCore();
  const { call } = open;
  const first = await orderOf(open, "11");
  const second = await orderOf(open, "12");
  // Sends the version that the page last saw, or 0 for an order without one. A test can pass
  // another to play a page that is out of date.
  const note = (order: OrderRecord, version = order.note_version ?? 0) => ({ ...reference(order), note_version: version });
  // Version 7 is wrong for the second order alone, yet the first must stay unchanged too.
  await call("POST", `${ORDERS}/notes`, { orders: [note(first), note(second, 7)], mode: "replace", note: "加急" }, 409);
  expect((await orderOf(open, "11")).note).toBe(first.note);
  await call("POST", `${ORDERS}/notes`, { orders: [note(second), note(first)], mode: "append", note: "急".repeat(2000) }, 422);
  // Uses the same versions as the two refused calls, so it passes only if neither of them raised a
  // version.
  await call("POST", `${ORDERS}/notes`, { orders: [note(first), note(second)], mode: "append", note: "加急" });

  // The spaces around A1 and the single decimal are there for the last check, which expects "A1"
  // and a total of "12.50".
  const entry = { source_url: "", amount: "12.5", currency: "CNY", purchase_no: " A1 ", tracking_no: "", status: "ordered", origin: "kept" };
  const purchase = { ...reference(first), version: first.purchases?.version, entries: [entry] };
  await call("POST", `${ORDERS}/purchases`, purchase);
  // The same body again: the first save has raised the version, so this one is out of date.
  await call("POST", `${ORDERS}/purchases`, purchase, 409);
  const refused = await call("POST", `${ORDERS}/purchases`, { ...purchase, version: 1, entries: [{ ...entry, amount: "-1" }] }, 422);
  expect(refused).toEqual({ detail: [{ msg: "Value error, 采购 1：金额须为非负数字，最多两位小数。" }] });

  // An entry from an older version stands in nobody's way.
  const old = { ...entry, purchase_no: "A0", currency: "元" };
  const stored = ordersOf(open.core).all().find(({ order_no }) => order_no === first.order_no)!;
  // Put straight into the store, because the route would have to judge this entry first.
  ordersOf(open.core).put({ ...stored, entries: [old] });
  // The old entry passes beside a new one as long as it is unchanged. The next call alters its
  // amount to -1, and then it is checked like any other.
  await call("POST", `${ORDERS}/purchases`, { ...purchase, version: 1, entries: [old, entry] });
  await call("POST", `${ORDERS}/purchases`, { ...purchase, version: 2, entries: [{ ...old, amount: "-1" }] }, 422);
  // Leaves out the old entry, so the purchases after the synchronisation must consist of the one
  // entry.
  await call("POST", `${ORDERS}/purchases`, { ...purchase, version: 2 });

  await call("POST", `${ORDERS}/sync`, { store_credential_ids: [STORE], start_time: "", end_time: "" });
  const after = await orderOf(open, "11");
  expect(after.note).toMatch(/加急$/);
  // An array in toMatchObject has to have the same length, so a second entry would fail here.
  expect(after.purchases).toMatchObject({ totals: { CNY: "12.50" }, entries: [{ purchase_no: "A1", origin: "kept" }] });
});

// The sample order 08 loses the answer to its shipment without help from loseNext. Executing again
// has to give "unknown" once more, and check then brings the real end.
test("a shipment is sent once, and a lost answer is looked up", async () => {
  const open = openTestCore();
  const order = await orderOf(open, "08");
  const { attempt_id } = await act<Answer>(open, "preview", { ...reference(order), action: "prepare" });
  const execute = () => act<Answer>(open, "execute", { attempt_id, confirmed: true });
  expect((await execute()).status).toBe("unknown");
  expect((await execute()).status).toBe("unknown");
  // While the outcome is open, no second attempt can be prepared for the same order and action.
  // Otherwise a new attempt_id would be a way to ship twice.
  await act(open, "preview", { ...reference(order), action: "prepare" }, 409);
  expect((await act<Answer>(open, "check", { attempt_id })).status).toBe("succeeded");
  expect((await orderOf(open, "08")).status_code).toBe("2");
});

test.each([
  ["11", "prepare", "request", "succeeded"],
  ["11", "prepare", "answer", "succeeded"],
  // SHEIN refuses this order once the request reaches it.
  ["06", "prepare", "request", "failed"],
  ["12", "label", "answer", "succeeded"],
])("order …%s: a %s whose %s was lost ends as it really did", async (ending, action, lost, end) => {
  const open = openTestCore();
  const order = await orderOf(open, ending);
  const { label_packages } = await act<{ label_packages: { packageNo: string }[] }>(open, "options", reference(order));
  // The parcel numbers are sent for "prepare" as well, where describe doesn't use them, so one
  // body serves all rows.
  const body = { ...reference(order), action, package_nos: label_packages.map((entry) => entry.packageNo) };
  const { attempt_id } = await act<Answer>(open, "preview", body);
  // Set after the preview, so that it hits the command which execute sends. That command depends
  // on the action, hence the choice of name.
  loseNext(open, action === "label" ? "print_order_label" : "prepare_order_shipment", lost as "request" | "answer");
  expect((await act<Answer>(open, "execute", { attempt_id, confirmed: true })).status).toBe("unknown");
  // For labels the count alone is compared. In the other rows the condition is false and spreads
  // to nothing.
  expect(await act(open, "check", { attempt_id })).toMatchObject({ status: end, ...(action === "label" && { labels: { length: 2 } }) });
});

test("labels that SHEIN has issued arrive although the order can't be read again", async () => {
  const open = openTestCore();
  const order = await orderOf(open, "12");
  // The parcel's number is made from the order's: slice(3) drops "GSO", so GSO0001N5 would give
  // PK0001N5-1.
  const { attempt_id } = await act<Answer>(open, "preview", { ...reference(order), action: "label", package_nos: [`PK${order.order_no.slice(3)}-1`] });
  // Without a look at the order's present state none is printed.
  loseNext(open, "query_order_detail", "request");
  // The refusal must not use up the attempt, since the same attempt_id is executed again below.
  await act(open, "execute", { attempt_id, confirmed: true }, 503);
  const { gateway } = open.core;
  // Taken out before the replacement, because the new function has to call the earlier one and not
  // itself.
  const { command } = gateway;
  gateway.command = async <T>(...given: Parameters<typeof command>) => {
    const reply = await command<T>(...given);
    // Armed once the labels have been printed: the look at the order before printing still
    // succeeds, and the one after it fails.
    if (given[1] === "print_order_label") loseNext(open, "query_order_detail", "request");
    return reply;
  };
  // The labels count as a success, and the failed refresh is reported beside them in
  // refresh_notice.
  expect(await act(open, "execute", { attempt_id, confirmed: true })).toMatchObject({ status: "succeeded", labels: { length: 1 }, result: { refresh_notice: expect.any(String) } });
  // Their first answer may have been lost on the way to the page.
  expect(await act(open, "execute", { attempt_id, confirmed: true })).toMatchObject({ status: "succeeded", labels: { length: 1 } });
});

test("each way of fulfilment leads to a dispatched order", async () => {
  const open = openTestCore();
  const run = async (body: object) => {
    const { attempt_id } = await act<Answer>(open, "preview", body);
    // Adds the attempt_id from the preview, so that a caller can check the attempt later.
    return { ...(await act<Answer>(open, "execute", { attempt_id, confirmed: true })), attempt_id };
  };
  const own = await orderOf(open, "15");
  const options = await act<{ capabilities: { eligible_goods: string[] } }>(open, "options", reference(own));
  const track = (goods_ids: string[]) => run({ ...reference(own), action: "tracking", carrier: "USPS", channel: "", tracking: "9400111", goods_ids });
  const goods = options.capabilities.eligible_goods;
  // Of the two goods the second is refused at first, which makes the attempt partial and not
  // failed.
  expect(await track(goods)).toMatchObject({ status: "partial", result: { failed_items: [{ goodsId: goods[1] }] } });
  // Sends the refused one alone; the first has been shipped already and must not go out again.
  expect(await track(goods.slice(1))).toMatchObject({ status: "succeeded" });
  expect(await orderOf(open, "15")).toMatchObject({ status_code: "7", waybill_no: "9400111" });

  const online = await orderOf(open, "13");
  // Asks for a quote each time, since the channel is looked up in the stored quote that quote_id
  // names.
  const place = async (weight: string) => {
    const parcel = { warehouse: "WA-YW-01", length: "20", width: "15", height: "5.5", weight };
    const quote = await act<{ quote_id: string; channels: { expressChannelCode: string }[] }>(open, "quote", { ...reference(online), ...parcel });
    return run({ ...reference(online), action: "place", quote_id: quote.quote_id, channel: quote.channels[0]?.expressChannelCode });
  };
  // The weight is in grams: 31000 is 31 kg, above the 30 kg that the reason speaks of. The failure
  // shows at the check, and a new attempt for the same order is possible afterwards.
  const { attempt_id } = await place("31000");
  expect(await act(open, "check", { attempt_id })).toMatchObject({ status: "failed", result: { placeStateFailReasonDesc: expect.stringContaining("30 千克") } });
  const placed = await place("320");
  const check = () => act<Answer>(open, "check", { attempt_id: placed.attempt_id });
  // Array elements are evaluated from left to right, so this is the status after execute, after
  // the first check and after the second.
  expect([placed.status, (await check()).status, (await check()).status]).toEqual(["pending", "pending", "succeeded"]);
  // Gives no package_nos, so the label is asked for by the delivery number that the preview found
  // for the order.
  expect(await run({ ...reference(online), action: "label" })).toMatchObject({ status: "succeeded", labels: [{ filePdfUrl: expect.stringMatching(/^https:/) }] });
  expect((await orderOf(open, "13")).status_code).toBe("7");
});

test("an order in two parcels shows, finds and exports both numbers", async () => {
  const open = openTestCore();
  const order = await orderOf(open, "15");
  const [first = "", second = ""] = (order.items ?? []).map((item) => item.goods_id);
  // Doesn't look at the status, because the second parcel is refused at its first try and has to
  // be sent again.
  const track = async (goods_id: string, tracking: string) => {
    const { attempt_id } = await act<Answer>(open, "preview", { ...reference(order), action: "tracking", carrier: "USPS", channel: "", tracking, goods_ids: [goods_id] });
    await act(open, "execute", { attempt_id, confirmed: true });
  };
  const numbers = async () => (await orderOf(open, "15")).workspace?.packages?.map((parcel) => parcel.waybill_no);
  await track(first, "AAA111");
  expect(await numbers()).toEqual(["AAA111"]);
  // SHEIN refuses the last of several goods at the first try.
  for (let tries = 0; tries < 2; tries += 1) await track(second, "BBB222");
  expect(await numbers()).toEqual(["AAA111", "BBB222"]);
  // The numbers are stored in capitals and searched in small letters. Each keyword must find this
  // one order and no other, even though it has two parcels.
  for (const keyword of ["aaa111", "bbb222", `${order.order_no}_2`]) {
    expect((await open.call<OrderListPage>("GET", `${ORDERS}?keyword=${keyword}`)).items).toMatchObject([{ order_no: order.order_no }]);
  }
  // Both numbers share one cell of the export, so the order isn't split into two rows.
  expect(await open.call("POST", `${ORDERS}/export`, { filters: {}, selected: [reference(order)] })).toMatchObject({ csv: expect.stringContaining('"AAA111、BBB222"') });
});

/** From here on SHEIN says of every order that its buyer has cancelled it. Gives the operations that are asked for. */
function cancelOrders({ core: { gateway } }: TestCore): string[] {
  const { command } = gateway;
  // Returned while still empty and filled as commands are sent, so a test has to read it after the
  // calls it asks about.
  const sent: string[] = [];
  gateway.command = async <T>(...given: Parameters<typeof command>) => {
    // Noted before the command runs, so one that fails is listed too.
    sent.push(given[1]);
    const reply = await command<T>(...given);
    return given[1] === "query_order_detail" ? (reply as OrderRecord[]).map((record) => ({ ...record, status_code: "8" })) as T : reply;
  };
  return sent;
}

test("what the buyer has cancelled gets no label, whether it was checked or previewed before", async () => {
  const open = openTestCore();
  const order = await orderOf(open, "12");
  // Marks the order as reviewed while it is still in order, to show that this mark doesn't let a
  // label through later.
  await act(open, "review", { orders: [reference(order)] });
  const body = { ...reference(order), action: "label", package_nos: [`PK${order.order_no.slice(3)}-1`] };
  const { attempt_id } = await act<Answer>(open, "preview", body);
  const sent = cancelOrders(open);
  const refusal = { detail: expect.stringContaining("已取消") };
  expect(await act(open, "execute", { attempt_id, confirmed: true }, 409)).toEqual(refusal);
  // The refusal has also brought the stored order up to date, which the preview below relies on.
  expect((await orderOf(open, "12")).status_code).toBe("8");
  // Known as cancelled, it needs no fresh look.
  loseNext(open, "query_order_detail", "request");
  // The next query for details is set to fail, so an answer of 409 shows that the stored status
  // was enough.
  expect(await act(open, "preview", body, 409)).toEqual(refusal);
  expect(sent).not.toContain("print_order_label");
});

test("a lost request for labels isn't repeated once the order is cancelled, and its store goes on", async () => {
  const open = openTestCore();
  const order = await orderOf(open, "12");
  const { attempt_id } = await act<Answer>(open, "preview", { ...reference(order), action: "label", package_nos: [`PK${order.order_no.slice(3)}-1`] });
  loseNext(open, "print_order_label", "request");
  expect(await act(open, "execute", { attempt_id, confirmed: true })).toMatchObject({ status: "unknown" });
  const { gateway } = open.core;
  // Asks the gateway itself whether writing to the store is held up. This goes through
  // gateway.call, so it doesn't appear in the list of sent commands.
  const needsReview = async () => (await gateway.call<{ reviewRequired: boolean }>("/v1/stores/shein/write", { action: "inspect", storeId: "7100001" })).reviewRequired;
  expect(await needsReview()).toBe(true);
  const sent = cancelOrders(open);
  expect(await act(open, "check", { attempt_id })).toMatchObject({ status: "failed", message: expect.stringContaining("已取消") });
  // The list was begun after the lost request, so it holds what the check has sent: no second
  // request for labels. The store is free for other writes again.
  expect([sent.includes("print_order_label"), await needsReview()]).toEqual([false, false]);
});

/** From here on SHEIN gives buyers another street, wherever it gives one. */
function moveBuyers({ core: { gateway } }: TestCore, street: string): void {
  const { command } = gateway;
  gateway.command = async <T>(...given: Parameters<typeof command>) => {
    const reply = await command<T>(...given);
    // Replies without a street pass unchanged. The in operator throws on anything but an object,
    // so a command that answers with plain text or nothing would fail here.
    return "street" in (reply as object) ? ({ ...reply, street }) : reply;
  };
}

test("a kept address counts until its order changes", async () => {
  const open = openTestCore();
  const order = await orderOf(open, "11");
  const read = () => act(open, "address", { ...reference(order), force_refresh: false });
  expect(await read()).toMatchObject({ source: "platform" });
  // Comes after the first reading, so the kept street and the platform's now differ and the answer
  // tells which one was used.
  moveBuyers(open, "1 New Road");
  expect(await read()).toMatchObject({ source: "local", recipients: [{ street: expect.not.stringContaining("New") }] });
  // An order's id is the JSON of its store and number. The new updated_at changes what stateOf
  // gives, and the kept recipient no longer matches.
  ordersOf(open.core).patch(JSON.stringify([order.credential_id, order.order_no]), { updated_at: "2026-05-01 16:00:01" });
  expect(await read()).toMatchObject({ source: "platform", recipients: [{ street: "1 New Road" }] });
  expect(await read()).toMatchObject({ source: "local" });
});

test("exported addresses are SHEIN's present ones, and cancelled orders have none", async () => {
  const open = openTestCore();
  const [order, cancelled] = [await orderOf(open, "11"), await orderOf(open, "26")];
  // Keeps the old street first. An export that relied on the kept recipient would show it in place
  // of the new one.
  await act(open, "address", reference(order));
  moveBuyers(open, "1 New Road");
  expect(await act(open, "address-export", { orders: [order, cancelled].map(reference) })).toMatchObject({
    csv: expect.stringContaining('"1 New Road"'), row_count: 1, failed: [reference(cancelled)],
  });
});

test("an order leads to its supplier although the product has left the library", async () => {
  const open = openTestCore();
  const line = async () => (await orderOf(open, "11")).items?.[0];
  const before = await line();
  // Makes sure that there is a supplier and a price to lose; without this, two empty lines would
  // compare as equal.
  expect(before).toMatchObject({ upstream_source: { status: "matched" }, publication_reference: { source_price: expect.stringMatching(/\d/) } });
  const sold = findPublishedCode(open.core, before?.seller_sku);
  await open.call("DELETE", `/api/products/${sold?.product_id}`);
  expect(await line()).toEqual(before);
});

// Two of the twelve that the second reading brings were made days before the first.
test.each([
  [1, 0, {}],
  [2, 10, {}],
  [2, 0, { status_code: "5" }],
  [2, 0, { status_code: "8" }],
  [2, 10, { status_code: "9" }],
])("orders that a store's synchronisation %i brings first cause %i alerts: %o", async (first, alerts, change) => {
  const { call, core } = openTestCore();
  const { stores } = recordsOf(core.store);
  // Leaves one store, so that the alerts counted below come from a single reading in each round.
  for (const store of stores.all()) if (store.id !== STORE) stores.remove(store.id);
  // Without last_synced_at the poll treats the store as one never read, and starts two days back.
  const { last_synced_at: _synced, ...store } = stores.get(STORE) as StoreCredential;
  stores.put(store);
  for (const order of ordersOf(core).all()) ordersOf(core).remove(order.id);
  const { command } = core.gateway;
  let round = 0;
  core.gateway.command = async <T>(...given: Parameters<typeof command>) => {
    // Until the round given by first, the platform seems to have no orders. With first at 2, the
    // first poll finds nothing and the second brings them.
    if (given[1] === "query_orders" && round < first) return { count: 0, items: [] } as T;
    const reply = await command<T>(...given);
    return given[1] === "query_order_detail" ? (reply as object[]).map((record) => ({ ...record, ...change })) as T : reply;
  };
  const poll = () => call<{ events: unknown[] }>("POST", `${ORDERS}/notifications/poll`, { not_before: "2026-04-01T00:00:00Z" });
  // The loop counts in the outer variable that the replaced command reads. It ends with round
  // equal to first, so the poll after it is the one that gets the orders. With first at 1 it
  // doesn't run at all.
  for (round = 1; round < first; round += 1) expect((await poll()).events).toEqual([]);
  expect((await poll()).events).toHaveLength(alerts);
});

test("after days without the application its first poll brings all that was ordered meanwhile", async () => {
  const open = openTestCore();
  const { call, core } = open;
  const missed = await orderOf(open, "21");
  ordersOf(core).remove(JSON.stringify([missed.credential_id, missed.order_no]));
  // The poll reads from this time on when it lies further back than two days, though at most 31
  // days back.
  recordsOf(core.store).stores.patch(STORE, { last_synced_at: "2026-04-26T08:00:00Z" });
  // What is read of a period long past says nothing of the days since.
  await call("POST", `${ORDERS}/sync`, { store_credential_ids: [STORE], start_time: "2026-04-01 00:00:00", end_time: "2026-04-02 23:59:59" });
  await call("POST", `${ORDERS}/notifications/poll`, { not_before: "2026-04-01T00:00:00Z" });
  // orderOf rejects when the order is missing, so its coming back at all is what is tested.
  expect(await orderOf(open, "21")).toMatchObject({ order_no: missed.order_no });
});

test("a query that waited in vain behind those of other stores is asked again", async () => {
  const { call, core } = openTestCore();
  const { command } = core.gateway;
  let isBusy = true;
  core.gateway.command = async <T>(...given: Parameters<typeof command>) => {
    if (!isBusy) return command<T>(...given);
    // Cleared before the error is thrown, so just the first command fails and the repeated one
    // gets through.
    isBusy = false;
    throw new GatewayError(408, "QUEUE_TIMEOUT", "");
  };
  expect(await call("POST", `${ORDERS}/sync`, { store_credential_ids: [STORE] })).toMatchObject({ stores: [{ status: "succeeded" }] });
});

test("an export made after midnight in Beijing carries the new day", async () => {
  const { call, core } = openTestCore();
  // Beijing is eight hours ahead of UTC: 16:30 on 1 May is 00:30 on 2 May there, so the UTC date
  // would name the wrong day.
  core.now = () => "2026-05-01T16:30:00.000Z";
  expect(await call("POST", `${ORDERS}/export`, { filters: {}, selected: [] })).toMatchObject({ filename: "消费者订单-2026-05-02.csv" });
});
