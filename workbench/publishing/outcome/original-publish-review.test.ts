// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from "vitest";
import type { WindowBridge } from "../../../contracts/bridge";
import { lookUpReview, previewReview, readBundleFile, type ReviewBundle } from "./original-publish-review";

/**
 * All three must be well-formed UUIDs, since other values are refused before they are compared.
 * RECEIPT also serves as the preview id and as the id of a different member.
 */
const ME = "0f8fad5b-d9cb-469f-a165-70867728950e";
const REQUEST = "7c9e6679-7425-40de-944b-e07fc1f90ae7";
const RECEIPT = "16fd2706-8baf-433b-82eb-8c7fada847da";
const account = { dataId: ME, username: "小林" };
const bundle: ReviewBundle = { requestId: REQUEST, storeId: "71", payload: { supplier_code: "A-1" } };

const profile = vi.fn();
const review = vi.fn();
beforeEach(() => {
  // The profile is read twice for each call, before and after it, so the default answers every
  // time with the same member.
  profile.mockReset().mockResolvedValue({ dataId: ME, username: "小林" });
  review.mockReset();
  // Both functions have to be present: with either one missing there is no account, and every call
  // would end as a change of account.
  window.zarorEzudiro = { getAuthorizationProfile: profile, reviewOriginalPublish: review } as unknown as WindowBridge;
});

const preview = {
  previewId: RECEIPT, userId: ME, storeId: "71", spuName: "g1", eligibleForManualReview: true, expiresAt: "2026-01-01T00:00:00Z",
  original: { requestId: REQUEST, status: "outcome_unknown" },
};

// Each failing row spoils one thing in a good reply. The code "toString" exists on every object's
// prototype, so that row proves that only the table's own keys are looked up. The host's
// "internal" message must not surface.
it.each([
  ["an answer that fits", { ok: true, data: preview }, undefined],
  ["another member's answer", { ok: true, data: { ...preview, userId: RECEIPT } }, "核对未完成或响应无法验证"],
  ["a settled request", { ok: true, data: { ...preview, original: { requestId: REQUEST, status: "succeeded" } } }, "核对未完成或响应无法验证"],
  ["a known refusal", { ok: false, error: { code: "PUBLISH_REVIEW_NOT_NEW", message: "internal" } }, "编辑和追加变体不支持此入口。"],
  ["an unknown refusal", { ok: false, error: { code: "toString", message: "internal" } }, "核对未完成或响应无法验证"],
])("previews %s", async (_case, reply, failure) => {
  review.mockResolvedValue(reply);
  const answer = previewReview(account, bundle, " g1 ");
  if (failure) await expect(answer).rejects.toThrow(failure);
  else expect(await answer).toMatchObject({ previewId: RECEIPT });
  // Checked for the refused rows as well: the request goes out the same way each time, with " g1 "
  // trimmed to "g1".
  expect(review).toHaveBeenCalledWith({ expectedDataId: ME, action: "preview", data: { ...bundle, spuName: "g1" } });
});

it("shows nothing that was read across a change of account", async () => {
  review.mockResolvedValue({ ok: true, data: preview });
  // The first profile passes the check before the call, the second fails the one after it, so a
  // good reply is thrown away.
  profile.mockResolvedValueOnce({ dataId: ME }).mockResolvedValueOnce({ dataId: RECEIPT });
  await expect(previewReview(account, bundle, "g1")).rejects.toThrow("账号已变化");
});

it("looks a receipt up by its number in any letter case and believes only a manual review of the own account", async () => {
  const receipt = {
    receiptId: RECEIPT, commandId: REQUEST, userId: ME, source: "administrator_manual_review", officialSuccess: false, resendAllowed: false,
    original: { requestId: RECEIPT, status: "outcome_unknown" },
  };
  review.mockResolvedValue({ ok: true, data: receipt });
  // toEqual is exact, so this also shows that userId, source and the flags are checked but not
  // handed on.
  expect(await lookUpReview(account, "receipt", ` ${REQUEST.toUpperCase()} `)).toEqual({
    original: receipt.original, receipt: { receiptId: RECEIPT, commandId: REQUEST }, unresolved: false,
  });
  review.mockResolvedValue({ ok: true, data: { ...receipt, officialSuccess: true } });
  await expect(lookUpReview(account, "receipt", REQUEST)).rejects.toThrow("回执未能核实");

  review.mockResolvedValue({ ok: true, data: { original: { requestId: REQUEST, status: "outcome_unknown" }, receipt: null, unresolved: true, resendAllowed: false } });
  expect(await lookUpReview(account, "request", REQUEST)).toMatchObject({ receipt: undefined, unresolved: true });
  // Forgets the earlier calls, so the last expectation counts only the lookup of "42", which must
  // fail before the host is asked.
  review.mockClear();
  await expect(lookUpReview(account, "request", "42")).rejects.toThrow("请输入有效的原请求或操作编号。");
  expect(review).not.toHaveBeenCalled();
});

/**
 * Only the two members that the reader uses. The size can be set apart from the text to imitate a
 * file that reports too little.
 */
const file = (content: unknown, size?: number) => {
  const text = JSON.stringify(content);
  return { size: size ?? text.length, text: async () => text } as File;
};

it("takes the data of the original request and nothing else from a file", async () => {
  const content = { ...bundle, requestId: REQUEST.toUpperCase(), spuName: "g1" };
  expect(await readBundleFile(file(content))).toEqual({ bundle, spuName: "g1" });
  // One broken rule per file: a byte too many, an unknown key, a store id with a letter, a line
  // break in the code, and a list instead of an object. The file claiming 10 bytes holds 100,000
  // characters of three bytes each, so only measuring the text itself catches it.
  for (const refused of [
    file(content, 264 * 1024 + 1),
    file({ ...content, log: "" }),
    file({ ...content, storeId: "7a" }),
    file({ ...content, payload: { supplier_code: "a\nb" } }),
    file({ ...content, payload: { supplier_code: "A", text: "字".repeat(100_000) } }, 10),
    file([content]),
  ]) {
    await expect(readBundleFile(refused)).rejects.toThrow("原请求资料格式无效或过大");
  }
});
