/*
 * Turns a failure of a gateway request into the reply that the caller may see, and into one log
 * warning. A refusal raised by the broker passes through as it is; other failures are reduced to a
 * code and a status, which must match a fixed table before their text is used. What matches
 * nothing gets a generic reply. The account cloud route has its own fallback and also reports a
 * data id.
 */
import { CLOUD_ERRORS } from "./account-cloud/account-cloud-command";
import { matches, UUID } from "../../contracts/checks/contract-values";
import { isSheinOperation, propertiesOf } from "./shein-operations";
import { NEGOTIATION_ERRORS } from "./member/negotiation-command";
import { PUBLISH_REVIEW_ERRORS } from "./member/publish-review-command";

/** A refusal of the broker itself: what it holds is the reply. */
export class BrokerInputError extends Error {
  override readonly name = "BrokerInputError";

  /**
   * The message reaches the caller unchanged through replyOf, so it must never be built from
   * upstream text.
   */
  constructor(
    readonly statusCode: number,
    readonly code: string,
    message: string,
  ) {
    super(message);
  }
}

interface ErrorEntry {
  readonly statusCode: number;
  readonly message: string;
}

/**
 * Entries are shared by all replies, so they are frozen; replyOf spreads them into a new object
 * each time.
 */
const entry = (statusCode: number, message: string): ErrorEntry => Object.freeze({ statusCode, message });

/** The upstream codes that may reach the Core, each at one status and with our own text. */
export const SAFE_UPSTREAM_ERRORS = Object.freeze({
  SHEIN_RESPONSE_TOO_LARGE: entry(502, "SHEIN 返回的数据超过读取上限，请联系管理员处理。"),
  REQUEST_CANCELLED: entry(409, "调用已取消，排队中的操作未发送"),
  QUEUE_TIMEOUT: entry(408, "排队等待超时，本次操作未发送"),
  STORE_ID_MISMATCH: entry(409, "店铺同步返回的店铺 ID 与当前绑定不一致，已停止同步并保留原绑定"),
  SESSION_REPLACED: entry(401, "账号已在别的地点登录"),
  STORE_WRITE_BUSY: entry(409, "当前请求正在处理中，请稍后核对原请求；本次未发送"),
  STORE_WRITE_REVIEW_REQUIRED: entry(409, "该请求有待核对的提交结果，请先在平台核对；旧请求未清除或重试"),
  STORE_WRITE_NOT_OWNER: entry(409, "当前请求身份不一致，请回到原任务核对"),
  STORE_WRITE_REVIEW_STALE: entry(409, "待核对请求已变化，请刷新并重新核对"),
  SOURCE_PUBLICATION_REQUIRED: entry(409, "请先升级软件后再发布；当前版本缺少同店来源商品防重复校验，本次未发送"),
  SOURCE_PUBLICATION_INVALID: entry(400, "采集来源商品或分组信息无效，请核对原资料；本次未发送"),
  SOURCE_PUBLICATION_CONFLICT: entry(409, "该采集商品在此店铺已有发布记录或正在提交，请核对原商品；本次未发送"),
  SOURCE_PUBLICATION_PART_BLOCKED: entry(409, "该来源商品分组已提交、正在提交或结果待核对，不会重复发送"),
  SOURCE_PUBLICATION_GROUP_CHANGED: entry(409, "原发布分组或任务身份已变化，请核对原任务；本次未发送"),
  SOURCE_PUBLICATION_HISTORY_UNAVAILABLE: entry(503, "云端发布历史暂时无法核对，本次未发送；请稍后重新核对，原记录已保留"),
  INVALID_REQUEST: entry(400, "Gateway request data is invalid."),
  AUTHENTICATION_REQUIRED: entry(401, "Online member authorization is required."),
  ACCOUNT_BLOCKED: entry(403, "会员账号已被禁用，请联系管理员"),
  PASSWORD_CHANGE_REQUIRED: entry(403, "请先完成密码修改，再重新授权店铺"),
  RATE_LIMITED: entry(429, "授权请求过于频繁，请稍后重试"),
  STORE_REAUTHORIZATION_REQUIRED: entry(409, "SHEIN 店铺授权校验失败，请重新授权当前店铺。"),
  STORE_UNAVAILABLE: entry(403, "SHEIN store is unavailable."),
  SHEIN_OAUTH_GRANT_INVALID: entry(409, "本次 SHEIN 授权已过期或已使用，请返回应用重新发起授权"),
  STORE_ALREADY_BOUND: entry(409, "该 SHEIN 店铺已绑定其他会员账号，请联系管理员处理"),
  SHEIN_OAUTH_UPSTREAM_UNAVAILABLE: entry(503, "SHEIN 授权服务暂时不可用，请稍后重新发起授权"),
  SHEIN_OAUTH_UPSTREAM_REJECTED: entry(502, "SHEIN 未接受本次授权，请返回应用重新发起授权"),
  SHEIN_OAUTH_RESPONSE_INVALID: entry(502, "SHEIN 授权服务返回异常数据，请稍后重新授权"),
  SHEIN_OAUTH_EXCHANGE_FAILED: entry(502, "SHEIN 店铺授权未完成，请返回应用重新发起授权"),
  IDEMPOTENCY_CONFLICT: entry(409, "SHEIN 写入请求标识与当前内容冲突，请重新打开商品后再操作"),
  PREVIOUSLY_FAILED: entry(409, "相同的商品修改此前已被 SHEIN 拒绝，本次未重复提交；请调整内容后再保存"),
  UPSTREAM_OUTCOME_UNKNOWN: entry(409, "上次提交结果不确定，请先到 SHEIN 后台核对，禁止重复提交"),
  SERVICE_UNAVAILABLE: entry(503, "授权服务暂时不可用，请稍后重试"),
  SHEIN_UPSTREAM_UNAVAILABLE: entry(503, "SHEIN OpenAPI is temporarily unavailable."),
  SHEIN_UPSTREAM_REJECTED: entry(502, "SHEIN rejected the gateway operation."),
  SHEIN_RESPONSE_INVALID: entry(502, "SHEIN returned an invalid response."),
} satisfies Record<string, ErrorEntry>);

type ErrorTable = Readonly<Record<string, ErrorEntry>>;

/** Some routes have texts of their own, which go before the common ones. */
const ROUTE_ERRORS: Readonly<Record<string, ErrorTable>> = {
  "account-cloud": CLOUD_ERRORS,
  "publish-review": PUBLISH_REVIEW_ERRORS,
  negotiation: NEGOTIATION_ERRORS,
};

/**
 * The route's table wins even when its status differs from the common one, because the search
 * stops at the first table that holds the code. An unlisted code gives undefined.
 */
function findEntry(route: string, code: string): ErrorEntry | undefined {
  const tables: ErrorTable[] = [ROUTE_ERRORS[route] ?? {}, SAFE_UPSTREAM_ERRORS];
  // Codes come from outside, so only own keys count; a code such as "toString" would otherwise
  // find an inherited member.
  return tables.find((table) => Object.hasOwn(table, code))?.[code];
}

/** What is read of a failure. Its message is not: it may hold anything that an upstream wrote. */
function readFailure(error: unknown): { code: string; statusCode: unknown; retryAfterMs: unknown; dataId: unknown } {
  // Anything can be thrown. A string, null or undefined becomes an empty object here, which leads
  // to an empty code and no status.
  const failure = typeof error === "object" && error !== null ? (error as Record<string, unknown>) : {};
  const { code, statusCode, retryAfterMs, dataId } = failure;
  return { code: typeof code === "string" ? code : "", statusCode, retryAfterMs, dataId };
}

export interface FailedRequest {
  /** Empty when the request never found a route. */
  route: string;
  operation: string;
  error: unknown;
  /**
   * The data id that the request named, used when the error carries no valid one.
   */
  expectedDataId?: string | undefined;
}

export interface FailureReply {
  statusCode: number;
  code: string;
  message: string;
  retryAfterMs?: number;
  /** Present on the account cloud route only. */
  dataId?: string | null;
}

/**
 * On the account cloud route the reply names the data it concerns: the error's own id if it is a
 * UUID, else the id the request expected, else null. Other routes leave the member out.
 */
export function failureReply(failed: FailedRequest): FailureReply {
  if (failed.route !== "account-cloud") return replyOf(failed);
  const { dataId } = readFailure(failed.error);
  return { ...replyOf(failed), dataId: matches(dataId, UUID) ? dataId : (failed.expectedDataId ?? null) };
}

/**
 * The last resort of replyOf; it tells nothing about the cause.
 */
const GENERIC_REPLY: FailureReply = {
  statusCode: 503,
  code: "AUTHORIZATION_UNAVAILABLE",
  message: "网关授权暂时不可用，请稍后重试",
};

/**
 * The cases run from specific to general. Broker refusals come first because their text is already
 * ours; the account cloud branch always returns, so none of the cases below it apply to that
 * route.
 */
function replyOf({ route, operation, error }: FailedRequest): FailureReply {
  if (error instanceof BrokerInputError) return { statusCode: error.statusCode, code: error.code, message: error.message };
  const { code, statusCode, retryAfterMs } = readFailure(error);
  const known = findEntry(route, code);
  // Code and status must both agree. RATE_LIMITED with 429 gets its text, but with 500 it counts
  // as unknown and, on most routes, ends in the generic 503.
  const isKnown = known !== undefined && known.statusCode === statusCode;

  if (route === "account-cloud") {
    return isKnown ? { code, ...known } : { code: "CLOUD_SERVICE_UNAVAILABLE", ...CLOUD_ERRORS.CLOUD_SERVICE_UNAVAILABLE! };
  }
  if (code === "SHEIN_RATE_LIMITED" && statusCode === 429) {
    return { statusCode, code, message: "SHEIN requests are temporarily rate limited." };
  }
  // This reply also carries a wait, bounded so that an absent or extreme value cannot stall the
  // caller or make it retry at once.
  if (code === "GATEWAY_RATE_LIMITED" && statusCode === 429) {
    return { statusCode, code, message: "会员服务器提交额度暂满，请等待后继续", retryAfterMs: boundedDelay(retryAfterMs) };
  }
  if (isKnown) return { code, ...known };
  // Applies only when the error has no status, or a status of 0. The reply gets a code and status
  // of its own, and the operation is tested before its properties are looked up, since it is a
  // plain string here.
  if (route === "command" && code === "RESPONSE_INVALID" && !statusCode) {
    // The delivery order may exist although its confirmation could not be read; nobody may be invited to a second one.
    const message =
      isSheinOperation(operation) && propertiesOf(operation).kind === "confirmation"
        ? SAFE_UPSTREAM_ERRORS.UPSTREAM_OUTCOME_UNKNOWN.message
        : "会员服务响应异常，本次未进入 SHEIN 发布，请稍后重试";
    return { statusCode: 502, code: "MEMBER_RESPONSE_INVALID", message };
  }
  return GENERIC_REPLY;
}

function boundedDelay(value: unknown): number {
  // A non-number, NaN, infinity or 0 becomes 60,000. The limits then apply: 500 gives 1,000, -5
  // gives 1,000 and 300,000 gives 120,000.
  const delay = (Number.isFinite(value) && (value as number)) || 60_000;
  return Math.min(Math.max(delay, 1_000), 120_000);
}

export interface GatewayLogger {
  warn(message: string, details: Readonly<Record<string, unknown>>): void;
}

/** One warning with nothing in it that the Core, the member or an upstream wrote. */
export function logSafeGatewayFailure(
  logger: GatewayLogger | undefined,
  failed: { route: string; operation: string; error: unknown; durationMs: number },
): void {
  const { code, statusCode } = readFailure(failed.error);
  // A status outside 400 to 599, or one that is no integer, is logged as 0.
  const isStatus = Number.isSafeInteger(statusCode) && (statusCode as number) >= 400 && (statusCode as number) <= 599;
  try {
    // A code that is not in capitals, digits and underscores, or is longer than 64 characters, is
    // logged as UNCLASSIFIED_ERROR. The duration loses its fraction and cannot fall below zero:
    // 12.9 gives 12 and -3 gives 0.
    logger?.warn("[shein-gateway] request failed", {
      route: failed.route,
      operation: failed.operation,
      errorCode: /^[A-Z][A-Z0-9_]{0,63}$/.test(code) ? code : "UNCLASSIFIED_ERROR",
      statusCode: isStatus ? statusCode : 0,
      durationMs: Math.max(0, Math.trunc(failed.durationMs)),
    });
  } catch {
    // A broken logger must not change the reply.
  }
}
