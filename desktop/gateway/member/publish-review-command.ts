/*
 * Checks the commands of the manual publish review and the answers to them.
 * normalizePublishReviewInput builds a command with its UUIDs in lower case, and
 * normalizePublishReviewResult holds the answer against that same command, so an answer about
 * another id gives null. The answer is first copied within limits and then judged by the check for
 * its action. Receipts and previews pass only while the outcome of the original request is
 * unknown.
 */
import { copyWithinLimits, type WalkLimits } from "../../../contracts/checks/bounded-walk";
import {
  hasExactOwnKeys,
  hasControlCharacter,
  HASH,
  isBoolean,
  isCleanText,
  isOneOf,
  isRecord,
  isSafeText,
  type JsonRecord,
  matches,
  STORE_ID,
  UUID,
} from "../../../contracts/checks/contract-values";
import { normalizeSheinCommand } from "../operations/shein-gateway-command";

/**
 * The id of a request command is compared with original.requestId, that of a receipt command with
 * commandId.
 */
export type PublishReviewCommand = { readonly expectedDataId: string } & (
  | { readonly action: "request" | "receipt"; readonly data: { readonly id: string } }
  | {
      readonly action: "preview";
      readonly data: {
        readonly requestId: string;
        readonly storeId: string;
        readonly payload: Readonly<JsonRecord>;
        readonly spuName: string;
      };
    }
);

/** The member service's codes, each with the status at which it is believed. */
export const PUBLISH_REVIEW_ERRORS: Readonly<Record<string, { readonly statusCode: number; readonly message: string }>> = Object.freeze({
  PUBLISH_REVIEW_DISABLED: { statusCode: 403, message: "该账号尚未开放原发布人工核对。" },
  PUBLISH_REVIEW_NOT_FOUND: { statusCode: 404, message: "没有找到本账号的原请求或回执；查询不到不表示原操作失败。" },
  PUBLISH_REVIEW_STALE: { statusCode: 409, message: "核对依据已过期或原记录已变化，请重新取证。" },
  PUBLISH_REVIEW_SCOPE_CHANGED: { statusCode: 409, message: "当前账号或店铺授权不可用，请先核对。" },
  PUBLISH_REVIEW_REQUEST_MISMATCH: { statusCode: 409, message: "原请求资料摘要不一致，不能用修改后的商品资料替代。" },
  PUBLISH_REVIEW_INELIGIBLE: { statusCode: 409, message: "仅支持结果未知的普通新品原请求。" },
  PUBLISH_REVIEW_NOT_NEW: { statusCode: 409, message: "编辑或追加变体不支持此入口。" },
  PUBLISH_REVIEW_CODES_REQUIRED: { statusCode: 409, message: "原请求缺少完整、唯一的货号关系。" },
});

/**
 * The optional character in open.?key catches openKey, open_key and open-key alike.
 */
const FORBIDDEN_KEY = /token|secret|password|authorization|open.?key|signature|headers|cookie|__proto__|constructor|prototype/is;

const ANSWER_LIMITS: WalkLimits = {
  values: 100_000,
  depth: 15,
  items: 5_000,
  keys: 64,
  isKey: (key) => !FORBIDDEN_KEY.test(key),
  isText: (text) => text.length <= 20_000 && !hasControlCharacter(text),
  bytes: 4_194_304,
};

/**
 * Gives equal ids one spelling. Answers are compared with them by ===, so the ids there have to be
 * in lower case as well.
 */
function lowerCaseUuid(value: unknown): string | null {
  return matches(value, UUID) ? value.toLowerCase() : null;
}

export function normalizePublishReviewInput(value: unknown): PublishReviewCommand | null {
  if (!isRecord(value) || !hasExactOwnKeys(value, ["expectedDataId", "action", "data"]) || !isRecord(value.data)) return null;
  const expectedDataId = lowerCaseUuid(value.expectedDataId);
  if (!expectedDataId) return null;
  const { action, data } = value;
  if (action === "request" || action === "receipt") {
    const id = hasExactOwnKeys(data, ["id"]) ? lowerCaseUuid(data.id) : null;
    return id ? { expectedDataId, action, data: { id } } : null;
  }
  if (action !== "preview" || !hasExactOwnKeys(data, ["requestId", "storeId", "payload", "spuName"])) return null;
  const { storeId, spuName } = data;
  const requestId = lowerCaseUuid(data.requestId);
  // The checks for a publish command decide on the store and payload, and the values returned
  // below are the ones it hands back, not those of the input. requestId may still be null here;
  // the next line refuses that.
  const publication = normalizeSheinCommand({ requestId, storeId, operation: "publish_or_edit", payload: data.payload });
  if (!requestId || !publication || !isSafeText(spuName, 1, 160)) return null;
  return { expectedDataId, action, data: { requestId, storeId: publication.storeId, payload: publication.payload, spuName } };
}

/**
 * Date.parse gives NaN for text it cannot read, so a word such as abc is refused although its
 * length fits.
 */
const isDateText = (value: unknown) => isCleanText(value, 1, 80) && !Number.isNaN(Date.parse(value));

function isUnknownOutcome(value: unknown): value is JsonRecord {
  return isRecord(value) && value.status === "outcome_unknown" && value.response === null;
}

/**
 * The flags have to be false itself: a missing one is undefined and refuses the receipt.
 */
function isReceipt(value: unknown, member: string): value is JsonRecord & { original: JsonRecord } {
  return (
    isRecord(value) &&
    [value.receiptId, value.commandId, value.previewId].every((id) => matches(id, UUID)) &&
    value.userId === member &&
    value.source === "administrator_manual_review" &&
    value.officialSuccess === false &&
    value.resendAllowed === false &&
    value.accountMigrationExecuted === false &&
    isUnknownOutcome(value.original) &&
    matches(value.original.requestId, UUID)
  );
}

const EXTENDED_KEYS = ["userId", "storeId", "requestHash", "updatedAt", "response"];

function isOriginalRequest(value: unknown, id: string, member: string): boolean {
  if (
    !isRecord(value) ||
    value.requestId !== id ||
    !isOneOf(value.status, ["processing", "succeeded", "failed", "outcome_unknown"]) ||
    !isBoolean(value.officialResponseAvailable) ||
    !isCleanText(value.errorCode, 0, 2_000)
  ) {
    return false;
  }
  // An original comes in a short or a long form. With none of the extended keys the checks above
  // are enough; a single one of them calls for all five. An original with updatedAt alone fails,
  // because its userId is undefined and not the member.
  if (!EXTENDED_KEYS.some((key) => Object.hasOwn(value, key))) return true;
  // Only a succeeded request whose official response is available may carry a response; for
  // another status, such as failed, the field has to be null.
  const mayHoldResponse = value.status === "succeeded" && value.officialResponseAvailable === true;
  return (
    value.userId === member &&
    matches(value.storeId, STORE_ID) &&
    matches(value.requestHash, HASH) &&
    isDateText(value.updatedAt) &&
    (value.response === null || (mayHoldResponse && isRecord(value.response)))
  );
}

/**
 * A lookup without a receipt has to say so with null, since a missing key fails the exact key
 * check. A receipt that is present has to concern the same request.
 */
function isRequestLookup(answer: JsonRecord, id: string, member: string): boolean {
  const { original, receipt, unresolved, resendAllowed } = answer;
  return (
    hasExactOwnKeys(answer, ["original", "receipt", "unresolved", "resendAllowed"]) &&
    isOriginalRequest(original, id, member) &&
    (receipt === null || (isReceipt(receipt, member) && receipt.original.requestId === id)) &&
    isBoolean(unresolved) &&
    resendAllowed === false
  );
}

const PREVIEW_KEYS = [
  "previewId", "userId", "storeId", "spuName", "observedAt", "expiresAt", "original", "expected", "readback",
  "eligibleForManualReview", "originalRequestsUnchanged", "notice",
];

/**
 * Member, store, name and request have to equal those of the command, so a preview of something
 * else is refused. readback has to say unproven even where identityMatch is true.
 */
function isPreview(answer: JsonRecord, command: Extract<PublishReviewCommand, { action: "preview" }>): boolean {
  const { original, readback } = answer;
  return (
    hasExactOwnKeys(answer, PREVIEW_KEYS) &&
    matches(answer.previewId, UUID) &&
    answer.userId === command.expectedDataId &&
    answer.storeId === command.data.storeId &&
    answer.spuName === command.data.spuName &&
    isDateText(answer.observedAt) &&
    isDateText(answer.expiresAt) &&
    isUnknownOutcome(original) &&
    original.requestId === command.data.requestId &&
    matches(original.requestHash, HASH) &&
    isRecord(answer.expected) &&
    isRecord(readback) &&
    readback.originalRequestCorrelation === "unproven" &&
    isBoolean(readback.identityMatch) &&
    isBoolean(readback.storeIdentityVerified) &&
    Array.isArray(readback.findings) &&
    Array.isArray(readback.sourceOperations) &&
    isBoolean(answer.eligibleForManualReview) &&
    answer.originalRequestsUnchanged === true
  );
}

function answers(answer: JsonRecord, command: PublishReviewCommand): boolean {
  const member = command.expectedDataId;
  if (command.action === "preview") return isPreview(answer, command);
  if (command.action === "request") return isRequestLookup(answer, command.data.id, member);
  return isReceipt(answer, member) && answer.commandId === command.data.id;
}

export function normalizePublishReviewResult(answer: unknown, command: PublishReviewCommand): JsonRecord | null {
  // Copying first applies the limits before the checks read a field, and the caller gets the very
  // object that was checked.
  const copy = copyWithinLimits(answer, ANSWER_LIMITS);
  return copy && answers(copy, command) ? copy : null;
}
