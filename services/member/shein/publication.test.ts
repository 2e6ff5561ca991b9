/*
 * Drives the member service through a test client and checks what happens to product writes that
 * are repeated, refused, rate limited or left without an answer. Every test starts and signs in to
 * its own service, so request ids and supplier codes can be reused from one test to the next. The
 * supplier code in a payload selects the simulated outcome: S10001 succeeds, S10006 is rejected
 * and S10008 stays unknown. The review and store-write tests also pass replies through the desktop
 * normalizers, so both ends of the contract are checked together.
 */
import { afterEach, beforeEach, describe, expect, test } from "vitest";
import { normalizePublishReviewInput, normalizePublishReviewResult } from "../../../desktop/gateway/member/publish-review-command";
import { normalizeStoreWriteInput, normalizeStoreWriteResult } from "../../../desktop/gateway/member/store-write-command";
import { DEMO_ACCOUNT } from "../accounts";
import { startTestService, type TestClient } from "../test-client";

const STORE = "7100001";
/**
 * The digit must be a single one to keep the UUID shape: requestId(1) gives
 * 00000001-0000-4000-8000-00000000000a. The final letter matters too, since without it
 * upper-casing the id would change nothing.
 */
const requestId = (digit: number) => `0000000${digit}-0000-4000-8000-00000000000a`;

let client: TestClient;
beforeEach(async () => {
  client = await startTestService();
  await client.signIn();
});
afterEach(() => client.close());

/**
 * The codes of the variants are derived from the supplier code: S10001 gives S10001-A and
 * S10001-A-1. Passing another name changes the content while all codes stay the same, which the
 * conflict test relies on.
 */
const payloadOf = (supplier_code: string, name = "Shirt") => ({
  category_id: "1733", product_type_id: 2103, source_system: "OpenAPI", supplier_code, suit_flag: 0, is_spu_pic: false,
  multi_language_name_list: [{ language: "en", name }], multi_language_desc_list: [{ language: "en", name: "Soft" }],
  skc_list: [{ supplier_code: `${supplier_code}-A`, sku_list: [{ supplier_sku: `${supplier_code}-A-1` }] }],
});
const operate = (operation: string, body: object, store = STORE) => client.call("POST", `shein/stores/${store}/operations/${operation}`, body);
/**
 * The extras stand beside the payload and not inside it, so source details and confirmations are
 * no part of the product content.
 */
const publish = (id: string, payload: object, extras: object = {}) => operate("publish_or_edit", { requestId: id, payload, ...extras });

describe("a write is carried out once", () => {
  test("a repeat gets the first answer, other content is a conflict", async () => {
    const first = await publish(requestId(1), payloadOf("S10001"));
    expect(first.data.spu_name).toMatch(/^g26/);
    // Restarting between the two sends shows that the first answer is kept with the saved state
    // and not just in the running service.
    await client.restart();
    // The upper-case id must find the same record, so ids are compared without regard to case.
    expect((await publish(requestId(1).toUpperCase(), payloadOf("S10001"))).data).toEqual(first.data);
    expect((await publish(requestId(1), payloadOf("S10001", "Blouse"))).code).toBe("IDEMPOTENCY_CONFLICT");
    // Three sends went out under one id, and the remaining limit must reflect a single
    // publication.
    expect((await operate("check_publish_permission", { payload: {} })).data.availableLimit).toBe(99);
  });

  // The columns are supplier code, first refusal, its HTTP status and the code for an identical
  // repeat. A definite rejection is remembered as a failure, while an unknown outcome keeps
  // answering the same until it is settled.
  test.each([
    ["S10006", "SHEIN_UPSTREAM_REJECTED", 502, "PREVIOUSLY_FAILED"],
    ["S10008", "UPSTREAM_OUTCOME_UNKNOWN", 409, "UPSTREAM_OUTCOME_UNKNOWN"],
  ])("supplier code %s: %s", async (code, refusal, status, repeat) => {
    expect(await publish(requestId(1), payloadOf(code))).toMatchObject({ code: refusal, status });
    expect((await publish(requestId(1), payloadOf(code))).code).toBe(repeat);
  });

  test("a limited write was not sent: the same request may come again", async () => {
    expect(await publish(requestId(1), payloadOf("S10004"))).toMatchObject({ status: 429, code: "GATEWAY_RATE_LIMITED", retryAfter: "2" });
    // The clock is not advanced before this second try; it passes because the limited attempt left
    // no record that would block or replay the id.
    expect((await publish(requestId(1), payloadOf("S10004"))).status).toBe(200);
  });
});

test("a published product is reviewed and listed", async () => {
  const { data } = await publish(requestId(1), payloadOf("S10001"));
  const spuList = [data.spu_name];
  // Asking is what moves the review on: two queries find the product under review and the third
  // finds it approved, with no time passing in between.
  const state = async () => ((await operate("query_document_state", { payload: { spuList } })).data.items as { status: string }[])[0]?.status;
  // The awaits in the array run one after another, so the three answers arrive in a fixed order.
  expect([await state(), await state(), await state()]).toEqual(["审核中", "审核中", "审核通过"]);
  const found = await operate("search_products", { payload: { pageNum: 1, pageSize: 10, spuNameList: spuList } });
  expect(found.data).toMatchObject({ total: 1, items: [{ title: "Shirt", sku_count: 1 }] });
});

test("a collected product is published once to a store, unless the seller confirms a republication", async () => {
  const partId = "a".repeat(64);
  // The same source goes with each attempt below, so the block depends on the collected part and
  // not on the supplier code or request id.
  const source = { protocol: 1, sourcePlatform: "1688", sourceProductId: "123", sourceMarket: "CN", sourceUrl: "https://detail.1688.com/offer/123.html", groupId: requestId(9), partId, partIds: [partId] };
  const withSource = (id: string, code: string, extras: object = {}) => publish(id, payloadOf(code), { sourcePublication: source, ...extras });
  // A rejected publication does not use up the source part, which is why the next attempt succeeds
  // under a new id.
  expect((await withSource(requestId(1), "S10006")).code).toBe("SHEIN_UPSTREAM_REJECTED");
  expect((await withSource(requestId(2), "S10001")).status).toBe(200);
  expect((await withSource(requestId(3), "S10002")).code).toBe("SOURCE_PUBLICATION_PART_BLOCKED");
  // The confirmation names the supplier code that the payload carries.
  const confirmedRepublication = { confirmed: true, confirmationId: requestId(8), supplierCode: "S10002" };
  // Request id 3 can be used again because the blocked attempt was not recorded as a write.
  expect((await withSource(requestId(3), "S10002", { confirmedRepublication })).status).toBe(200);
});

test("an unknown outcome is found out by review, without another submission", async () => {
  const payload = payloadOf("S10008");
  await publish(requestId(1), payload);
  const listed = await operate("search_products", { payload: { pageNum: 1, pageSize: 1 } });
  // The product is listed although its publication had no answer. Taking the first item relies on
  // the new product heading the list.
  const spuName = (listed.data.items as { spu_name: string }[])[0]!.spu_name;
  const expectedDataId = DEMO_ACCOUNT.dataId;
  const lookUp = async () => {
    const { data } = await client.call("GET", `shein/publish-review/requests/${requestId(1)}`);
    // The normalizer checks the reply against the command that asked for it, so the command is
    // built here with the same request id.
    return normalizePublishReviewResult(data, normalizePublishReviewInput({ expectedDataId, action: "request", data: { id: requestId(1) } })!);
  };
  expect(await lookUp()).toMatchObject({ original: { status: "outcome_unknown" }, receipt: null, unresolved: true });

  // The payload has to be the one sent originally, because the service compares its hash with the
  // recorded request.
  const evidence = { requestId: requestId(1), storeId: STORE, payload, spuName };
  const preview = await client.call("POST", "shein/publish-review/preview", evidence);
  expect(normalizePublishReviewResult(preview.data, normalizePublishReviewInput({ expectedDataId, action: "preview", data: evidence })!)).toMatchObject({ eligibleForManualReview: true });
  // One different supplier code changes the hash, so this preview is refused and leaves no
  // evidence behind.
  expect((await client.call("POST", "shein/publish-review/preview", { ...evidence, payload: payloadOf("S10009") })).code).toBe("PUBLISH_REVIEW_REQUEST_MISMATCH");

  // The clock moves 61 seconds, just past the 60 seconds after which evidence counts as reviewed.
  client.advance(61_000);
  const reviewed = await lookUp();
  expect(reviewed).toMatchObject({ unresolved: false, receipt: { previewId: preview.data.previewId } });
});

test("the write guard asks for a review of unknown outcomes before the next write", async () => {
  const fingerprint = "b".repeat(64);
  const guard = async (body: Record<string, unknown>) => {
    const command = { storeId: STORE, ...body };
    const { data, code } = await client.call("POST", "shein/store-write", command);
    // A refusal comes back as its bare code and a success as the normalized result, so the
    // expectations below compare either a string or an object.
    return code ?? normalizeStoreWriteResult(data, normalizeStoreWriteInput(command)!);
  };
  expect(await guard({ action: "begin", requestId: requestId(1), fingerprint })).toMatchObject({ proceed: true });
  await guard({ action: "complete", requestId: requestId(1), fingerprint, outcome: "unknown", spuName: "" });
  // Another request id does not get round the open write, even with the same fingerprint.
  expect(await guard({ action: "begin", requestId: requestId(2), fingerprint })).toBe("STORE_WRITE_REVIEW_REQUIRED");
  const inspected = (await guard({ action: "inspect" })) as Record<string, unknown>;
  expect(inspected).toMatchObject({ ownedByCurrentDevice: true, ownerDeviceName: "测试电脑", pendingCount: 1, reviewRequired: true });
  const review = (reviewed: unknown) => guard({ action: "review", confirmed: true, fingerprint: reviewed, reason: "已在平台后台核对过该商品" });
  // A review must quote the reviewFingerprint handed out by inspect; the fingerprint of the write
  // itself is turned down as stale.
  expect(await review(fingerprint)).toBe("STORE_WRITE_REVIEW_STALE");
  expect(await review(inspected.reviewFingerprint)).toMatchObject({ reviewRecorded: true });
  // The very request that was refused before the review may now proceed.
  expect(await guard({ action: "begin", requestId: requestId(2), fingerprint })).toMatchObject({ proceed: true });
});

test.each(["complete", "review", "discard"])("a store can go once its open write has been settled by %s, and a settled request does nothing more", async (action) => {
  const fingerprint = "b".repeat(64);
  const guard = (body: object) => client.call("POST", "shein/store-write", { storeId: STORE, ...body });
  const unbind = async () => (await client.call("POST", `shein/stores/${STORE}/unbind`, { reason: "停用" })).code;
  const id = requestId(1);
  await guard({ action: "begin", requestId: id, fingerprint });
  await guard({ action: "complete", requestId: id, fingerprint, outcome: "unknown", spuName: "" });
  expect(await unbind()).toBe("STORE_UNBIND_PENDING_WRITE");
  // The fingerprint is fetched while the write is still open, since the review case has to quote
  // it.
  const { reviewFingerprint } = (await guard({ action: "inspect" })).data;
  // Request bodies are keyed by action name, so the test parameter selects both the action and its
  // fields.
  const settle: Record<string, object> = {
    complete: { requestId: id, fingerprint, outcome: "not_sent", spuName: "" },
    review: { confirmed: true, fingerprint: reviewFingerprint, reason: "已在平台后台核对过该商品" },
    discard: { requestId: id, confirmed: true },
  };
  expect((await guard({ action, ...settle[action] })).status).toBe(200);
  // Completing as not_sent or discarding closes the id for good: a later publication under it is
  // answered as a previous failure.
  if (action !== "review") expect((await publish(id, payloadOf("S10001"))).code).toBe("PREVIOUSLY_FAILED");
  // No code in the reply means that the unbinding was accepted.
  expect(await unbind()).toBeUndefined();
});

test("supplier codes belong to one product each, whatever the store", async () => {
  // The request_id is the same in all calls, so differing answers come from the product identity,
  // the preferred code and the store.
  const allocate = (source_product_id: string, preferred_supplier_code = "", has_successful_publish = false, store = STORE) =>
    operate("allocate_supplier_code", {
      payload: { request_id: requestId(1), identity: { source_platform: "TEMU", source_market: "US", target_market: "US", source_product_id }, preferred_supplier_code, has_successful_publish },
    }, store).then((reply) => [reply.data.supplier_code, reply.data.status]);
  expect(await allocate("1")).toEqual(["S10001", "allocated"]);
  expect(await allocate("1")).toEqual(["S10001", "existing"]);
  // S10001 already belongs to product 1, so product 2 gets the next code instead of its
  // preference.
  expect(await allocate("2", "S10001")).toEqual(["S10002", "reassigned"]);
  // A product that was already published under a code keeps it, and the clash is reported in the
  // status.
  expect(await allocate("3", "S10001", true)).toEqual(["S10001", "legacy_conflict"]);
  expect(await allocate("4", "", false, "7100004")).toEqual(["S40001", "allocated"]);
});
