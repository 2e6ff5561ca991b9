/*
 * Drives publications through a test Core and a simulated SHEIN, and compares what the Core
 * reports with what the store really lists. A test places an order or creates a draft, lets the
 * background work run with work(), and then reads the summary, the draft or the records. Several
 * tests replace a function of the gateway or call loseNext to lose a request or its answer at a
 * chosen moment. The common aim is that no product reaches a store twice, whatever is lost,
 * stopped, deleted or repeated.
 */
import { randomUUID } from "node:crypto";
import { expect, test } from "vitest";
import type { PipelineReport, PublicationBatch, PublicationBatchAccepted, PublicationRecord, PublishDraft } from "../../../../contracts/core/publication";
import { GatewayError } from "../../gateway";
import { findPublishedCode } from "../../publishing/published-codes";
import { originOf } from "../../publishing/source-publication";
import { recordsOf } from "../../records";
import { loseNext, openTestCore, type TestCore, work } from "../../test-core";

const STORE = "store-us-1";
const BATCHES = "/api/shein/publish/batches";
const DRAFTS = "/api/shein/publish/drafts";

/**
 * Takes the first products that are collected for the US and not yet in use. Each call draws a new
 * request_id, so a test that wants to repeat a request must keep the order and send it again.
 */
function orderOf({ core }: TestCore, count: number) {
  const free = recordsOf(core.store).products.all().filter((product) => product.workflow_status === "采集成功" && product.target_market === "US");
  return {
    request_id: randomUUID(), product_ids: free.slice(0, count).map((product) => product.id), store_credential_ids: [STORE], mode: "normal",
    publish_inventory_rule: "custom", minimum_source_stock: 1, publish_inventory: 50, publish_price_multiplier: 1.5, confirm_live_submit: true,
  };
}

/**
 * Asks the store's side for its total, which shows real publications independently of the Core's
 * own records. One item per page is enough, as only the total is read.
 */
const listed = async ({ core }: TestCore) =>
  (await core.gateway.command<{ total: number }>("7100001", "search_products", { pageNum: 1, pageSize: 1 })).total;

const batchOf = ({ call }: TestCore, id: string) => call<PublicationBatch>("GET", `${BATCHES}/${id}`);

async function newDraft({ call, core }: TestCore): Promise<PublishDraft> {
  // The state of the product is read at each call, so a pack whose product has been published is
  // passed over and one whose product is free again can be chosen again.
  const [pack] = recordsOf(core.store).packs.all().filter(({ product_id, title }) => {
    const product = recordsOf(core.store).products.get(product_id);
    return title && product?.workflow_status === "采集成功" && product.target_market === "US";
  });
  return call<PublishDraft>("POST", DRAFTS, { pack_id: pack?.id, store_credential_id: STORE, publish_price_multiplier: 1.5 });
}

const SUBMIT = { auto_fill: true, upload_images: true, submit: true, confirm_live_submit: true };

test("live prices and stocks out of range are refused", async () => {
  const open = openTestCore();
  // Each change spoils one field of an order that is otherwise valid, so the 422 can be laid to
  // that field.
  for (const change of [{ publish_price_multiplier: 100_000 }, { publish_inventory: -5 }, { minimum_source_stock: 0 }]) {
    await open.call("POST", BATCHES, { ...orderOf(open, 1), ...change }, 422);
  }
});

test("a batch meets every answer of SHEIN, and a repeated request starts no second one", async () => {
  const open = openTestCore();
  const before = await listed(open);
  const order = orderOf(open, 9);
  const first = await open.call<PublicationBatchAccepted>("POST", BATCHES, order);
  // The same request_id with the same content returns the first acceptance. With another stock
  // under the same id, the next line expects a refusal.
  expect(await open.call("POST", BATCHES, order)).toEqual(first);
  await open.call("POST", BATCHES, { ...order, publish_inventory: 51 }, 409);
  await work(open, 250);

  // The fourth is held back for a while, the sixth refused; the eighth is carried out but its answer is lost.
  const { summary, execution, items } = await batchOf(open, first.id);
  // The nine items add up: 6 succeeded, 1 was refused and 2 need a look. Only one of those two has
  // an unknown outcome.
  expect(summary).toEqual({ active: 0, success: 6, failed: 1, running: 0, waiting: 0, review: 2, stopped: 0, skipped: 0 });
  expect(execution?.unknown).toBe(1);
  expect(items.filter((item) => item.display_status === "failed").map((item) => item.status_reason)).toEqual([expect.stringContaining("SHEIN")]);
  // Seven, not six: the item whose answer was lost is in the store as well.
  expect(await listed(open)).toBe(before + 7);

  // Nothing more goes to the store until the seller has looked.
  await open.call("POST", `${BATCHES}/${first.id}/resume`, { confirm_live_submit: true });
  await work(open, 60);
  // The resume takes up the refused item again, but it now joins the two in review: 6 + 3 = 9.
  expect((await batchOf(open, first.id)).summary).toMatchObject({ success: 6, review: 3 });
  const records = await open.call<{ items: { source_id: string }[] }>("GET", `/api/shein/publish/records?display_status=待核对&store_credential_id=${STORE}`);
  const draft = records.items[0]?.source_id ?? "";
  // A draft under review cannot be queued around the check, not even with every confirmation set.
  await open.call("POST", `${DRAFTS}/${draft}/pipeline/queue`, SUBMIT, 409);
  await open.call("POST", `${DRAFTS}/${draft}/manual-confirmation`, { confirmed: true, fingerprint: "older" }, 409);
  // The confirmation must carry the fingerprint of the state that the seller has seen; the
  // outdated one was refused above.
  const { fingerprint } = await open.call<{ fingerprint: string }>("GET", `${DRAFTS}/${draft}/manual-confirmation`);
  await open.call("POST", `${DRAFTS}/${draft}/manual-confirmation`, { confirmed: true, fingerprint });
  await open.call("POST", `${BATCHES}/${first.id}/resume`, { confirm_live_submit: true });
  await work(open, 60);
  // The confirmed item counts as a success, the one held back is now sent, and the refused one
  // fails again: 8 + 1 = 9.
  expect((await batchOf(open, first.id)).summary).toMatchObject({ success: 8, failed: 1, review: 0 });
  // One more than before the confirmation. The confirmed item was listed already and is not sent
  // anew.
  expect(await listed(open)).toBe(before + 8);
});

test("a stop holds also for what would have begun while another item asked SHEIN", async () => {
  const open = openTestCore();
  const limit = (publish_concurrency: number) => open.call("PATCH", "/api/settings/model", { publish_concurrency });
  // With room for one, a single item begins and the other two have to wait for it.
  await limit(1);
  const { id } = await open.call<PublicationBatchAccepted>("POST", BATCHES, orderOf(open, 3));
  const { gateway } = open.core;
  const { call } = gateway;
  // The replacement puts the original back first, so that the stop is sent once. The stop is thus
  // complete while the first item still waits for its answer, and the request then goes on as
  // usual.
  gateway.call = async <T>(path: string, body: object): Promise<T> => {
    gateway.call = call;
    await open.call("POST", `${BATCHES}/${id}/stop`, {});
    return call<T>(path, body);
  };
  await work(open, 2);
  // Now there would be room for the waiting items. If the stop did not hold, they would begin
  // here.
  await limit(3);
  await work(open, 60);
  // The item already under way is finished; the two that had not begun stay stopped.
  expect((await batchOf(open, id)).summary).toMatchObject({ success: 1, stopped: 2 });
});

test("a batch names what a full-managed store still asks for", async () => {
  const open = openTestCore();
  // Nobody has read the rules for this store or filled in its settings, so the item must fail with
  // a reason that names them.
  const { id } = await open.call<PublicationBatchAccepted>("POST", BATCHES, { ...orderOf(open, 1), store_credential_ids: ["store-full-1"] });
  await work(open, 60);
  expect((await batchOf(open, id)).items).toEqual([expect.objectContaining({
    display_status: "failed", status_reason: "发布前字段需要补齐。全托管发布设置：请读取最新店铺规则，填写上架、样品和 SKU 要求",
  })]);
});

test("a stop of the Core in the middle loses and doubles nothing", async () => {
  // Every restart hands back a new Core, so the variable is replaced and the old one is not used
  // again.
  let open = openTestCore();
  const before = await listed(open);
  const { id } = await open.call<PublicationBatchAccepted>("POST", BATCHES, orderOf(open, 3));
  // Twelve cuts after short stretches of work hit the items at different steps.
  for (let round = 0; round < 12; round += 1) {
    await work(open, 5);
    open = open.restart();
  }
  const cut = await batchOf(open, id);
  // After a restart the batch does not go on by itself; it takes a resume with a new confirmation
  // for live submission.
  expect(cut.state).toBe("interrupted");
  await open.call("POST", `${BATCHES}/${id}/resume`, { confirm_live_submit: true });
  await work(open, 120);
  expect((await batchOf(open, id)).summary).toMatchObject({ success: 3, active: 0 });
  // The summary alone would not show a double submission. The store's total does.
  expect(await listed(open)).toBe(before + 3);
});

test("an answer lost on the way is found again without another submission", async () => {
  const open = openTestCore();
  const before = await listed(open);
  const { id } = await newDraft(open);
  const { command } = open.core.gateway;
  // The real command runs first, so SHEIN has the product before the answer is dropped. Other
  // operations keep their answers.
  open.core.gateway.command = async (...call) => {
    const answer = await command(...call);
    if (call[1] === "publish_or_edit") throw new GatewayError(503, "CONNECTION_LOST", "连接中断");
    return answer as never;
  };
  await open.call("POST", `${DRAFTS}/${id}/pipeline/queue`, SUBMIT);
  // The draft is already queued, and a second request must not start it twice.
  await open.call("POST", `${DRAFTS}/${id}/pipeline/queue`, SUBMIT, 409);
  await work(open, 60);
  // The connection works again from here on, as the check of the outcome needs it.
  open.core.gateway.command = command;

  const { draft } = await open.call<{ draft: PublishDraft }>("GET", `${DRAFTS}/${id}/pipeline`);
  // While the outcome is open, the draft may not be sent again.
  expect(draft.form._publication_outcome).toMatchObject({ can_retry: false });
  // The page's older form knows nothing of the outcome; saving it must not set the draft free.
  const { _publication_outcome: _open, ...older } = draft.form;
  await open.call("PATCH", `${DRAFTS}/${id}`, { form: older }, 409);
  await open.call("POST", `${DRAFTS}/${id}/pipeline/queue`, SUBMIT, 409);
  // The check finds the earlier submission and settles the draft without publishing anything.
  expect(await open.call("POST", `${DRAFTS}/${id}/outcome/check`, {})).toEqual({ state: "accepted" });
  const settled = await open.call<PipelineReport>("GET", `${DRAFTS}/${id}/pipeline`);
  expect(settled.draft).toMatchObject({ status: "成功", remote_spu_name: expect.stringMatching(/^g26/) });
  expect(settled.steps.at(-1)).toMatchObject({ status: "完成", description: "" });
  expect(findPublishedCode(open.core, String(draft.form.supplier_code)), "its orders lead back to it").toMatchObject({ product_id: draft.product_id });
  expect(await listed(open)).toBe(before + 1);
  // Once published, the same pack is refused for the same store, also at another price.
  await open.call("POST", DRAFTS, { pack_id: draft.pack_id, store_credential_id: STORE, publish_price_multiplier: 1 }, 409);
});

// The columns are the state reached, the operation that is cut, whether the request or its answer
// is lost, and how the second attempt ends. A lost request never reached SHEIN, so the second
// attempt succeeds. After a lost answer the product is there, and the second attempt fails over
// its supplier code.
test.each([
  ["失败", "suggest_category", "request", "成功"],
  ["待核对", "publish_or_edit", "request", "成功"],
  // SHEIN has it already.
  ["待核对", "publish_or_edit", "answer", "失败"],
] as const)("a publication that is %s (%s, lost %s) no longer holds its product once its record is deleted", async (display_status, operation, lost, next) => {
  const open = openTestCore();
  const order = orderOf(open, 1);
  const address = "/api/shein/opportunity-publish/tasks";
  // Must be set before the order is placed, since it concerns the next call of that operation.
  loseNext(open, operation, lost);
  await open.call("POST", address, order);
  await work(open, 60);
  const { items: [record] } = await open.call<{ items: PublicationRecord[] }>("GET", "/api/shein/publish/records?page_size=1");
  expect(record).toMatchObject({ display_status });
  await open.call("DELETE", `${address}/${record?.source_id}`, undefined, 204);
  // Deleting the record sets the product back to its collected state, which makes it available for
  // an order.
  expect(await open.call("GET", `/api/products/${order.product_ids[0]}`)).toMatchObject({ workflow_status: "采集成功" });
  // The same order is sent with its old request_id. After the deletion it has to start new work
  // and not return the earlier acceptance.
  await open.call("POST", address, order);
  await work(open, 60);
  const again = await open.call<{ items: PublicationRecord[] }>("GET", "/api/shein/publish/records?page_size=1");
  expect(again.items).toMatchObject([{ display_status: next, error_message: next === "失败" ? expect.stringContaining("自定义货号") : "" }]);
});

test.each([false, true])("a publication that was cancelled after its announcement got no answer can be started again (from the pack: %s)", async (anew) => {
  const open = openTestCore();
  const { id } = await newDraft(open);
  const { gateway } = open.core;
  const { call } = gateway;
  let isAway = false;
  gateway.call = async <T>(path: string, body: object) => {
    // Calls pass through up to and including the announcement with the action "begin". That one
    // arrives but its answer is lost, and from then on nothing gets through until the original
    // function is put back.
    const answer = isAway ? undefined : await call<T>(path, body);
    isAway ||= "action" in body && body.action === "begin";
    return isAway ? Promise.reject(new GatewayError(503, "CONNECTION_LOST", "连接中断")) : (answer as T);
  };
  await open.call("POST", `${DRAFTS}/${id}/pipeline/queue`, SUBMIT);
  await work(open, 40);
  // The cancellation comes while the connection is still down, so it cannot count on the other
  // side hearing of it.
  await open.call("POST", `${DRAFTS}/${id}/pipeline/cancel`, undefined, 204);
  gateway.call = call;
  // Both ways must work: queueing the cancelled draft again, and making a new draft from a pack.
  const next = anew ? (await newDraft(open)).id : id;
  await open.call("POST", `${DRAFTS}/${next}/pipeline/queue`, SUBMIT);
  await work(open, 40);
  expect(await open.call("GET", `${DRAFTS}/${next}/pipeline`)).toMatchObject({ draft: { status: "成功" } });
});

test("the account knows what was collected from any platform, so deleting the records never lets it go to a store twice", () => {
  const { core } = openTestCore();
  const { importSources } = recordsOf(core.store);
  // The pack and the form are left empty, so the origin has to be found from the product alone.
  const unknown = importSources.all().filter(({ product_id }) => !originOf(core, { product_id, pack_id: "", form: {} }).sourcePublication);
  // Comparing the platforms and not a count lets a failure name those that are missing.
  expect(unknown.map((source) => source.source_platform)).toEqual([]);
});

test("an edited form is checked again and keeps what the Core knows", async () => {
  const open = openTestCore();
  const created = await newDraft(open);
  const [skc] = created.form.skc_list ?? [];
  // Builds a form as a page might send it, cut down to one SKU at the given price. The
  // pipeline_task in it belongs to the Core and must not be taken over.
  const price = (value: string) => ({
    ...created.form, pipeline_task: { status: "完成" },
    skc_list: [{ ...skc, sku_list: (skc?.sku_list ?? []).slice(0, 1).map((sku) => ({ ...sku, price: value })) }],
  });
  const edited = await open.call<PublishDraft>("PATCH", `${DRAFTS}/${created.id}`, { category_id: "1727", product_type_id: "2104", form: price("12.5") });
  // With a single SKU the lowest and the highest price are the same.
  expect(edited).toMatchObject({ category_id: "1727", publish_price_min: 12.5, publish_price_max: 12.5, validation: { sku_count: 1, ready: false } });
  expect(edited.form.pipeline_task).toBeUndefined();
  // The page sends the whole form back, with the names of the category that was corrected.
  const corrected = await open.call<PublishDraft>("PATCH", `${DRAFTS}/${created.id}`, { category_id: "1740", form: edited.form });
  // The second request still carried the names of category 1727. They must follow the category_id
  // and not the form.
  expect([edited, corrected].map(({ form }) => form.category_name_path)).toEqual([["女装", "连体装", "女士连衣裙"], ["女装", "下装", "女士长裤"]]);
  const issues = async (value: string) =>
    (await open.call<PublishDraft>("PATCH", `${DRAFTS}/${created.id}`, { form: price(value) })).validation?.issues?.map((issue) => issue.field);
  // A price of zero is saved but reported with the path of its field, whereas a form of the wrong
  // shape is refused outright below.
  expect(await issues("0")).toContain("skc_list[0].sku_list[0].price");
  await open.call("PATCH", `${DRAFTS}/${created.id}`, { form: { ...created.form, skc_list: {} } }, 422);
});

test("the sample publication without an answer is known to the member service, with the product that it became", async () => {
  const { call, core } = openTestCore();
  const { items: [record] } = await call<{ items: PublicationRecord[] }>("GET", "/api/shein/publish/records?display_status=待核对&publish_mode=normal&keyword=KNIT-1008");
  // The outcome keeps the request as it was sent. The lookup below needs its id, store and payload
  // together.
  const { original } = await call<{ original: { request_id: string; store_id: string; payload: object } }>("GET", `${DRAFTS}/${record?.source_id}/outcome`);
  const { request_id: requestId, store_id: storeId, payload } = original;
  // The original command goes along with the request id, so that the service can compare it with
  // what it holds.
  const known = await core.gateway.call("/v1/publish/review", {
    action: "request", data: { id: requestId }, originalCommand: { operation: "publish_or_edit", requestId, storeId, payload },
  });
  expect(known).toMatchObject({ original: { status: "outcome_unknown", wireVerified: true } });
  const { items: [listed] } = await core.gateway.command<{ items: { title: string }[] }>(storeId, "search_products", { pageNum: 1, pageSize: 1 });
  // The store does have the product, although the record here still waits for a check.
  expect(listed?.title).toBe(record?.product_title);
});

test.each(["SHEIN's answer", "the seller, after a lost answer"])("a product that is published according to %s goes to the same store again only under a new code that he has allowed", async (source) => {
  const open = openTestCore();
  const isLost = source.includes("lost");
  // Just the first publication loses its answer; the later ones run normally.
  if (isLost) loseNext(open, "publish_or_edit", "answer");
  const publish = async ({ id }: PublishDraft) => {
    await open.call("POST", `${DRAFTS}/${id}/pipeline/queue`, SUBMIT);
    await work(open, 40);
    return (await open.call<{ draft: PublishDraft }>("GET", `${DRAFTS}/${id}/pipeline`)).draft;
  };
  const first = await publish(await newDraft(open));
  // The SPU comes with SHEIN's answer, so it is missing as long as that answer is lost.
  expect(Boolean(first.remote_spu_name)).toBe(!isLost);
  const confirmation = `${DRAFTS}/${first.id}/manual-confirmation`;
  // What the GET returns is sent back with the confirmation, so the fingerprint is the current
  // one.
  if (isLost) await open.call("POST", confirmation, { ...(await open.call<object>("GET", confirmation)), confirmed: true });
  // Without a status the call has to succeed; with 409 it has to be refused.
  const again = (status?: number) =>
    open.call<PublishDraft>("POST", DRAFTS, { pack_id: first.pack_id, store_credential_id: STORE, publish_price_multiplier: 1.5 }, status);
  await again(409);

  const path = `/api/packs/${first.pack_id}/supplier-code`;
  const wish = { code: "SECOND-ROUND", allow_confirmed_republication: true };
  // The preview supplies the fingerprint and the revision that the confirmation must repeat, which
  // ties the leave to the state that was shown.
  const { fingerprint, revision } = await open.call<{ fingerprint: string; revision: number }>("POST", `${path}/preview`, wish);
  await open.call("POST", `${path}/confirm`, { ...wish, fingerprint, expected_revision: revision, confirmed: true });
  const second = await publish(await again());
  expect(second).toMatchObject({ status: "成功", publish_supplier_code: "SECOND-ROUND" });
  // The second publication is a product of its own and no change to the first.
  expect(second.remote_spu_name).not.toBe(first.remote_spu_name);
  // The leave was used up by the second publication.
  await again(409);
  // The leave is for one publication under the code, also when this computer has forgotten it.
  await open.call("DELETE", `${DRAFTS}/${second.id}`, undefined, 204);
  // With the record gone a draft can be created again, but the publication itself ends in failure
  // and nothing is sent twice.
  expect(await publish(await again())).toMatchObject({ status: "失败", error_message: expect.stringContaining("不会重复发送") });
});
