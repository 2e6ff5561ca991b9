/*
 * Checks the rules for publication lookups in two stages. A table first runs commands and answers
 * through the two normalisers directly, and then the installed channel handler is driven with a
 * stub session. The samples build on one another by spreading, so a row differs from an accepted
 * answer in the one point it tests, and a change to a base sample moves many rows.
 */
import { expect, test, vi } from "vitest";

import type { ChannelHandler, ChannelSender } from "../platform/types";
import type { JsonRecord } from "../../contracts/checks/contract-values";
import { normalizePublishReviewInput, normalizePublishReviewResult, type PublishReviewCommand } from "./member/publish-review-command";
import { installPublishReviewIpc } from "./publish-review-ipc";
import { HASH, MEMBER, publication, REQUEST_ID, STORE } from "./test-samples";

const lookup = { expectedDataId: MEMBER, action: "request", data: { id: REQUEST_ID } };
const recorded = { requestId: REQUEST_ID, status: "failed", officialResponseAvailable: false, errorCode: "" };
/**
 * These members come as a group: the table accepts a record with all of them or none, and refuses
 * one that adds userId alone.
 */
const extended = { userId: MEMBER, storeId: STORE, requestHash: HASH, updatedAt: "2026-01-01T00:00:00.000Z", response: null };
const answer = { original: recorded, receipt: null, unresolved: true, resendAllowed: false };
const receipt = {
  receiptId: REQUEST_ID, commandId: REQUEST_ID, previewId: REQUEST_ID, userId: MEMBER, source: "administrator_manual_review",
  officialSuccess: false, resendAllowed: false, accountMigrationExecuted: false,
  original: { requestId: REQUEST_ID, status: "outcome_unknown", response: null },
};
/**
 * The id goes in upper case while the sample answer keeps the usual spelling, so the accepted row
 * also needs the command to be normalised first.
 */
const previewCommand = {
  expectedDataId: MEMBER, action: "preview", data: { requestId: REQUEST_ID.toUpperCase(), storeId: STORE, payload: publication, spuName: "p1" },
};
const preview = {
  previewId: REQUEST_ID, userId: MEMBER, storeId: STORE, spuName: "p1", observedAt: "2026-01-01", expiresAt: "2026-01-02",
  original: { ...receipt.original, requestHash: HASH }, expected: {},
  readback: { originalRequestCorrelation: "unproven", identityMatch: true, storeIdentityVerified: true, findings: [], sourceOperations: [] },
  eligibleForManualReview: true, originalRequestsUnchanged: true, notice: "",
};

/**
 * The cast hides a possible null, so a command used here must itself be valid; otherwise a refusal
 * would say nothing about the answer.
 */
function accepts(command: object, result: unknown): boolean {
  return normalizePublishReviewResult(result, normalizePublishReviewInput(command) as PublishReviewCommand) !== null;
}

/**
 * Builds as many objects as levels around the number 1: nested(2) is { a: { a: 1 } }. The table
 * uses 14 and 15 to sit on both sides of the depth limit.
 */
const nested = (levels: number): unknown => (levels === 0 ? 1 : { a: nested(levels - 1) });

// Rows are told apart by index in the test name, so inserting one renumbers those after it. A
// non-null response passes with a succeeded record that has an official response, and fails with
// the failed one. The four spread rows show that credential-like keys are refused inside a nested
// member, whatever their spelling style. The last rows mark the list limit, 5,000 against 5,001
// items, and refuse a text of 20,001 characters.
test.each<[object, JsonRecord, boolean]>([
  [lookup, answer, true],
  [lookup, { ...answer, original: { ...recorded, ...extended } }, true],
  [lookup, { ...answer, original: { ...recorded, userId: MEMBER } }, false],
  [lookup, { ...answer, original: { ...recorded, ...extended, response: {} } }, false],
  [lookup, { ...answer, original: { ...recorded, ...extended, status: "succeeded", officialResponseAvailable: true, response: {} } }, true],
  [lookup, { ...answer, receipt }, true],
  [lookup, { ...answer, receipt: { ...receipt, userId: MEMBER.toUpperCase() } }, false],
  [lookup, { ...answer, resendAllowed: true }, false],
  [{ ...lookup, action: "receipt" }, receipt, true],
  [{ ...lookup, action: "receipt" }, { ...receipt, commandId: MEMBER }, false],
  [previewCommand, preview, true],
  [previewCommand, { ...preview, originalRequestsUnchanged: false }, false],
  [previewCommand, { ...preview, readback: { ...preview.readback, originalRequestCorrelation: "proven" } }, false],
  ...["accessToken", "open_key", "Set-Cookie", "openKeyId"].map((key): [object, JsonRecord, boolean] => [previewCommand, { ...preview, expected: { [key]: 1 } }, false]),
  [previewCommand, { ...preview, expected: nested(14) }, true],
  [previewCommand, { ...preview, expected: nested(15) }, false],
  [previewCommand, { ...preview, notice: Array(5_000).fill(0) }, true],
  [previewCommand, { ...preview, notice: Array(5_001).fill(0) }, false],
  [previewCommand, { ...preview, notice: "x".repeat(20_001) }, false],
])("answer %#", (command, result, accepted) => {
  expect(accepts(command, result)).toBe(accepted);
});

/**
 * Captures the handler that registration hands to the channel, so tests call it as the platform
 * would. Without publishReview the gate is undefined, which stands for nobody being signed in.
 */
function install(publishReview?: (command: unknown) => Promise<unknown>) {
  let handler: ChannelHandler = () => undefined;
  installPublishReviewIpc({
    channels: { handle: (_channel, installed) => (handler = installed) },
    assertTrustedIpcSender: (sender) => {
      if (!sender.isTopFrame) throw new Error("untrusted");
    },
    getGate: () => publishReview && { publishReview },
  });
  return (isTopFrame: boolean, ...args: unknown[]) => handler({ isTopFrame } as ChannelSender, ...args);
}

/**
 * The message holds a credential-like text; since replies are compared in full, a leak of it would
 * fail the test.
 */
const failing = (code: string) => () => Promise.reject(Object.assign(new Error("Bearer abc"), { code }));

test("the page gets the checked answer, or the channel's own sentence", async () => {
  const publishReview = vi.fn(() => Promise.resolve(answer));
  await expect(install(publishReview)(true, { ...lookup, expectedDataId: MEMBER.toUpperCase() })).resolves.toEqual({ ok: true, data: answer });
  // The call was made with an upper-case member id, yet the session gets the lookup in its normal
  // form.
  expect(publishReview).toHaveBeenCalledExactlyOnceWith(lookup);
  // The sender check throws synchronously, before a promise exists, hence the wrapper function and
  // no await.
  expect(() => install(publishReview)(false, lookup)).toThrow("untrusted");

  // The calls start while this array is built; the loop below only collects their replies.
  const failures: [Promise<unknown> | unknown, string, string][] = [
    [install(publishReview)(true), "INVALID_REQUEST", "原发布核对参数无效；此入口只允许取证和查询。"],
    [install(publishReview)(true, lookup, 1), "INVALID_REQUEST", "原发布核对参数无效；此入口只允许取证和查询。"],
    [install()(true, lookup), "AUTHENTICATION_REQUIRED", "请先在线验证当前会员账号。"],
    [install(() => Promise.resolve({}))(true, lookup), "RESPONSE_INVALID", "核对响应无法验证，请稍后重新读取。"],
    [install(failing("PUBLISH_REVIEW_STALE"))(true, lookup), "PUBLISH_REVIEW_STALE", "原记录或店铺已变化，请重新取证。"],
    [install(failing("QUEUE_TIMEOUT"))(true, lookup), "SERVICE_UNAVAILABLE", "核对服务暂不可用，请稍后查询；不会重发原商品。"],
    [install(failing("toString"))(true, lookup), "SERVICE_UNAVAILABLE", "核对服务暂不可用，请稍后查询；不会重发原商品。"],
  ];
  for (const [reply, code, message] of failures) expect(await reply).toEqual({ ok: false, error: { code, message } });
  // Still the single call from the start: the foreign sender and both malformed calls were stopped
  // before the session.
  expect(publishReview).toHaveBeenCalledOnce();
});
