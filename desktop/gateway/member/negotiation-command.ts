/*
 * Checks price negotiation commands before they are passed on, and the replies that come back. The
 * action of a command picks its rule in DATA_RULES, and the same action later picks the rule for
 * the reply in REPLY_RULES, so a new action needs an entry in both. normalizeNegotiationResult
 * relies on a command that normalizeNegotiationInput has accepted, because it takes the store and
 * the action from it. Both return a copy within size limits, or null where something does not fit.
 */
import { base64ImageType } from "../../../contracts/checks/base64-image";
import { copyWithinLimits, type WalkLimits } from "../../../contracts/checks/bounded-walk";
import {
  boundedJsonCopy,
  hasExactOwnKeys,
  hasOwnKeys,
  HASH,
  isBoolean,
  isBoundedInteger,
  isCleanText,
  isListOf,
  isOneOf,
  isOptional,
  isRecord,
  isSafeText,
  type JsonRecord,
  matches,
  STORE_ID,
  UUID,
} from "../../../contracts/checks/contract-values";
import { isQuoteAmount, LONGEST_QUOTE_REASON } from "../../../contracts/checks/quote";
import { webAddress } from "../../../contracts/checks/web-address";

export type NegotiationAction = "sync" | "view" | "prepare" | "submit" | "reconcile" | "source_prices" | "upload";

export interface NegotiationCommand {
  storeId: string;
  action: NegotiationAction;
  data: JsonRecord;
}

export type NegotiationReply = JsonRecord & { store_id: string; version: 1 };

/** The member service's codes, each with the status at which it is believed. */
export const NEGOTIATION_ERRORS: Readonly<Record<string, { readonly statusCode: number; readonly message: string }>> = Object.freeze({
  SOURCE_ACK_REQUIRED: { statusCode: 409, message: "来源规格价尚未完整核实，请单单明确确认后再处理" },
  CONFIRMATION_REQUIRED: { statusCode: 400, message: "请确认核价操作计划及金额" },
  PLAN_NOT_FOUND: { statusCode: 409, message: "核价计划不存在或不属于本店，请重新准备" },
  SYNC_INCOMPLETE: { statusCode: 409, message: "店铺议价单尚未完整同步，请刷新后核对" },
  ORDER_NOT_FOUND: { statusCode: 409, message: "本店未找到该议价单，请刷新后核对" },
  ROUND_ALREADY_ATTEMPTED: { statusCode: 409, message: "本轮已有处理记录，请先核对原操作，不能重复提交" },
  STORE_OUTCOME_UNKNOWN: { statusCode: 409, message: "该店存在结果待核对的原提交，请先核对，不自动重发" },
  OUTCOME_UNKNOWN: { statusCode: 409, message: "核价处理结果待核对，不自动重发" },
  STORE_UNAVAILABLE: { statusCode: 403, message: "店铺授权、有效期或托管模式不满足核价条件" },
  NEGOTIATION_UNAVAILABLE: { statusCode: 503, message: "核价配套服务器尚未配置，请联系管理员更新配套服务" },
  ACCOUNT_CHANGED: { statusCode: 409, message: "账号已变化，原核价结果需核对，不自动重发" },
});

const MAX_COMMAND_BYTES = 262_144;
/**
 * Base64 turns 3 bytes into 4 characters, so an image of the full 10,485,760 bytes takes
 * 13,981,016 characters. This limit has to stay above that, with room for the other fields.
 */
const MAX_UPLOAD_COMMAND_BYTES = 15_728_640;
const MAX_UPLOAD_IMAGE_BYTES = 10_485_760;
const PLAN_ACTIONS = ["accept", "reject", "requote"] as const;
const ATTEMPT_STATES = ["confirmed", "rejected", "not_sent", "unknown", "platform_handled_unattributed", "stale"] as const;

const isShortText = (value: unknown, maximum = 160) => isSafeText(value, 1, maximum);
const isCount = (value: unknown) => isBoundedInteger(value, 0, Number.MAX_SAFE_INTEGER);

/**
 * Checks the shape alone, not a list of currencies: XYZ passes, cny does not.
 */
function isCurrency(value: unknown): boolean {
  return matches(value, /^[A-Z]{3}$/);
}

function isWebAddress(value: unknown): boolean {
  return isShortText(value, 2_000) && webAddress(value) !== undefined;
}

/**
 * Serves both the files of a requote and the reply to an upload, so what an upload returns has the
 * shape that prepare takes.
 */
function isUploadedFile(value: unknown): boolean {
  return (
    isRecord(value) &&
    hasExactOwnKeys(value, ["file_name", "object_key", "type", "url"]) &&
    isShortText(value.file_name, 255) &&
    isShortText(value.object_key, 1_000) &&
    value.type === 1 &&
    isWebAddress(value.url)
  );
}

function isPrice(value: unknown): value is JsonRecord {
  return (
    isRecord(value) &&
    hasExactOwnKeys(value, ["sku_code", "cost", "currency"]) &&
    isShortText(value.sku_code) &&
    isQuoteAmount(value.cost) &&
    isCurrency(value.currency)
  );
}

/**
 * The rows are checked before their codes are read. A repeated sku_code makes the set smaller than
 * the list: two rows for A give 1 against 2, and the list is refused.
 */
function isPriceList(value: unknown): boolean {
  return isListOf(value, 1, 1_000) && value.every(isPrice) && new Set(value.map((row) => row.sku_code)).size === value.length;
}

function isSourcePrice(value: unknown): boolean {
  const keys = [
    "sku_code", "source_snapshot_id", "source_price", "source_currency", "evidence_basis", "source_url",
    "source_market", "captured_at", "time_verified", "unit", "match_status",
  ];
  if (!isRecord(value) || !hasExactOwnKeys(value, keys)) return false;
  // A cost that the seller entered by hand has no source page.
  const hasSource =
    value.evidence_basis === "manual_cost_snapshot"
      ? value.source_url === "" && value.source_market === ""
      : isWebAddress(value.source_url) && isShortText(value.source_market, 16);
  // time_verified may be true only with a captured_at that is not empty; false goes with either.
  return (
    hasSource &&
    isShortText(value.sku_code) &&
    isShortText(value.source_snapshot_id) &&
    isQuoteAmount(value.source_price) &&
    isCurrency(value.source_currency) &&
    isShortText(value.evidence_basis, 255) &&
    isCleanText(value.captured_at, 0, 50) &&
    isBoolean(value.time_verified) &&
    !(value.time_verified === true && value.captured_at === "") &&
    isCleanText(value.unit, 0, 80) &&
    isOneOf(value.match_status, ["exact", "unverified"])
  );
}

function isPlanRequest(data: JsonRecord): boolean {
  if (!isOneOf(data.action, PLAN_ACTIONS) || !isShortText(data.discuss_sn) || !isOptional(data.batch, isBoolean)) return false;
  // Accept and reject carry no prices, reason or files, so an extra reason alone refuses the plan.
  if (data.action !== "requote") return hasOwnKeys(data, ["discuss_sn", "action"], ["batch"]);
  // The reason is limited in characters, while the length of a string counts UTF-16 units, of
  // which an emoji takes two or more. The first check therefore allows twice the limit and bounds
  // the work, and Array.from then counts code points: with a limit of 255, 255 simple emoji have
  // length 510 and pass.
  return (
    hasOwnKeys(data, ["discuss_sn", "action", "prices"], ["reason", "files", "batch"]) &&
    isOptional(data.reason, (reason) => isCleanText(reason, 0, LONGEST_QUOTE_REASON * 2) && Array.from(reason).length <= LONGEST_QUOTE_REASON) &&
    isPriceList(data.prices) &&
    isOptional(data.files, (files) => isListOf(files, 0, 1) && files.every(isUploadedFile))
  );
}

const DATA_RULES: Readonly<Record<NegotiationAction, (data: JsonRecord) => boolean>> = {
  sync: (data) => hasOwnKeys(data, [], ["status"]) && isOptional(data.status, (status) => isBoundedInteger(status, 1, 6)),
  view: (data) => hasOwnKeys(data, [], ["discuss_sn"]) && isOptional(data.discuss_sn, (sn) => isShortText(sn)),
  prepare: isPlanRequest,
  // confirmed has to be the boolean true; the text "true" or a missing field refuses the
  // submission.
  submit: (data) =>
    hasOwnKeys(data, ["plan_id", "confirmed"], ["source_acknowledged", "batch"]) &&
    matches(data.plan_id, UUID) &&
    data.confirmed === true &&
    isOptional(data.source_acknowledged, isBoolean) &&
    isOptional(data.batch, isBoolean),
  reconcile: (data) => hasExactOwnKeys(data, ["attempt_id"]) && matches(data.attempt_id, UUID),
  source_prices: (data) => hasExactOwnKeys(data, ["items"]) && isListOf(data.items, 0, 200) && data.items.every(isSourcePrice),
  // The type found in the image data has to equal the declared one, so JPEG bytes under image/png
  // are refused.
  upload: (data) =>
    hasExactOwnKeys(data, ["file_name", "content_type", "data_base64"]) &&
    isShortText(data.file_name, 255) &&
    isOneOf(data.content_type, ["image/jpeg", "image/png"]) &&
    base64ImageType(data.data_base64, MAX_UPLOAD_IMAGE_BYTES) === data.content_type,
};

export function normalizeNegotiationInput(value: unknown): NegotiationCommand | null {
  if (!isRecord(value) || !hasExactOwnKeys(value, ["storeId", "action", "data"])) return null;
  const { storeId, action, data } = value;
  // Object.hasOwn keeps inherited names out. Without it, the action toString would find a function
  // on the prototype, and that function would be called below as if it were a rule.
  if (!matches(storeId, STORE_ID) || typeof action !== "string" || !Object.hasOwn(DATA_RULES, action)) return null;
  if (!isRecord(data) || !DATA_RULES[action as NegotiationAction](data)) return null;
  const maximumBytes = action === "upload" ? MAX_UPLOAD_COMMAND_BYTES : MAX_COMMAND_BYTES;
  return boundedJsonCopy({ storeId, action: action as NegotiationAction, data }, maximumBytes) ?? null;
}

interface ReplyRule {
  keys: readonly string[];
  optional?: readonly string[];
  holds(reply: JsonRecord): boolean;
}

/**
 * An empty attempt_id is accepted with each of the states; otherwise it has to be a UUID.
 */
const isAttempt = (reply: JsonRecord) =>
  isOneOf(reply.state, ATTEMPT_STATES) && (reply.attempt_id === "" || matches(reply.attempt_id, UUID));

const REPLY_RULES: Readonly<Record<NegotiationAction, ReplyRule>> = {
  sync: { keys: ["sync"], holds: () => true },
  view: {
    keys: ["items", "total", "sync"],
    holds: (reply) => Array.isArray(reply.items) && isCount(reply.total) && isRecord(reply.sync),
  },
  prepare: {
    keys: ["plan_id", "discuss_sn", "action", "fingerprint", "expires_at", "summary"],
    holds: (reply) =>
      matches(reply.plan_id, UUID) &&
      isShortText(reply.discuss_sn) &&
      isOneOf(reply.action, PLAN_ACTIONS) &&
      matches(reply.fingerprint, HASH) &&
      isRecord(reply.summary),
  },
  submit: { keys: ["plan_id", "attempt_id", "state", "message"], holds: isAttempt },
  reconcile: { keys: ["attempt_id", "state", "message"], optional: ["official_status"], holds: isAttempt },
  source_prices: { keys: ["stored"], holds: (reply) => isCount(reply.stored) },
  upload: {
    keys: ["file_name", "object_key", "type", "url"],
    // The four fields are picked out because the reply also holds store_id and version, which the
    // exact key check in isUploadedFile would refuse.
    holds: ({ file_name, object_key, type, url }) => isUploadedFile({ file_name, object_key, type, url }),
  },
};

/**
 * Matches anywhere in a key and in either case, so sessionToken is refused for its token part.
 */
const FORBIDDEN_KEY = /token|secret|password|authorization|openkey|signature|headers|__proto__|constructor|prototype/i;

/**
 * The limits reach nested values too. They matter most for fields without a rule of their own: the
 * message of a submit reply is held to 4,000 characters only here.
 */
const REPLY_LIMITS: WalkLimits = {
  values: 200_000,
  depth: 20,
  items: 20_000,
  keys: 100,
  isKey: (key) => !FORBIDDEN_KEY.test(key),
  isText: (text) => text.length <= 4_000,
  bytes: 16_777_216,
};
/**
 * A view may hold 1,000,000 values instead of 200,000; its other limits are the same.
 */
const VIEW_LIMITS: WalkLimits = { ...REPLY_LIMITS, values: 1_000_000 };

export function normalizeNegotiationResult(reply: unknown, command: NegotiationCommand): NegotiationReply | null {
  const rule = REPLY_RULES[command.action];
  // Ties the reply to the store of the command, so an answer for another store is refused.
  if (!isRecord(reply) || reply.store_id !== command.storeId || reply.version !== 1) return null;
  if (!hasOwnKeys(reply, ["store_id", "version", ...rule.keys], rule.optional)) return null;
  const copy = copyWithinLimits(reply, command.action === "view" ? VIEW_LIMITS : REPLY_LIMITS);
  // The rule judges the copy, so the object that was checked is the one returned.
  return copy && rule.holds(copy) ? (copy as NegotiationReply) : null;
}
