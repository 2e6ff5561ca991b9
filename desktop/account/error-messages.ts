/*
 * Holds the host's error codes with the sentences shown for them, and builds errors from them.
 * knownError serves the host's own throws and takes only codes of the local table, while
 * SAFE_ERROR_MESSAGES adds the negotiation codes and is the lookup for codes that arrive as text.
 * For logging, an error of any shape is cut down to a code, a status and a fixed sentence.
 */
import { NEGOTIATION_ERRORS } from "../gateway/member/negotiation-command";
import { CloudClientError, type CloudErrorDetails } from "./cloud-client-error";

/**
 * The keys form the type of knownError's argument, so a misspelled code fails to compile. They
 * also decide which reported codes the request layer recognises: without its key, a code is judged
 * by its status unless another table holds it.
 */
const MESSAGES = {
  // Sign-in and member session
  INVALID_REQUEST: "登录信息无效，请重新输入",
  INVALID_CREDENTIALS: "账号或密码错误",
  ACCOUNT_LOCKED: "登录尝试过多，请稍后重试",
  IP_RATE_LIMITED: "登录尝试过多，请稍后重试",
  ACCOUNT_BLOCKED: "账号已被禁用，请联系管理员",
  PASSWORD_CHANGE_REQUIRED: "请先完成密码修改，再重新授权店铺",
  INVALID_NEW_PASSWORD: "新密码不符合安全要求",
  AUTHENTICATION_REQUIRED: "登录已失效，请重新登录",
  REFRESH_TOKEN_INVALID: "登录已失效，请重新登录",
  REFRESH_TOKEN_REUSE: "登录状态异常，请重新登录",
  SESSION_REPLACED: "当前电脑的登录已被新的登录替换，请重新登录",
  AUTHORIZATION_INVALID: "授权已失效，请重新登录",

  // Service, queue and relay
  SERVICE_UNAVAILABLE: "授权服务暂时不可用，请稍后重试",
  RESPONSE_INVALID: "授权服务返回的数据格式异常，请稍后重试",
  RATE_LIMITED: "授权请求过于频繁，请稍后重试",
  GATEWAY_RATE_LIMITED: "会员服务器提交额度暂满，等待后将继续处理",
  REQUEST_CANCELLED: "调用已取消，排队中的操作未发送",
  QUEUE_TIMEOUT: "排队等待超时，本次操作未发送",

  // Stores
  STORE_ID_MISMATCH: "店铺同步返回的店铺 ID 与当前绑定不一致，已停止同步并保留原绑定",
  STORE_REAUTHORIZATION_REQUIRED: "SHEIN 店铺授权已失效，请重新授权店铺",
  STORE_UNAVAILABLE: "SHEIN 店铺不可用，请刷新店铺状态后重试",
  STORE_ALREADY_BOUND: "该 SHEIN 店铺已绑定其他会员账号，请联系管理员处理",
  STORE_UNBIND_PENDING_WRITE: "该店铺仍有进行中或结果待核对的请求，请先核对原记录，再移除ERP绑定。",
  STORE_BUSINESS_MODE_CONFLICT: "该店铺原授权的经营模式不同或尚未确认，请先核对原授权；原有凭证保持不变",

  // Write guard and repeated writes
  STORE_WRITE_BUSY: "当前请求正在处理中，请稍后核对原请求；本次未发送",
  STORE_WRITE_REVIEW_REQUIRED: "该请求有待核对的提交结果，请先在平台核对；不会自动清除或重试旧请求",
  STORE_WRITE_NOT_OWNER: "当前请求身份不一致，请回到原任务核对",
  STORE_WRITE_REVIEW_STALE: "待核对请求已变化，请刷新并重新核对",
  IDEMPOTENCY_CONFLICT: "SHEIN 写入请求标识与当前内容冲突，请重新打开商品后再操作",
  PREVIOUSLY_FAILED: "相同的商品修改此前已被 SHEIN 拒绝，本次未重复提交；请调整内容后再保存",
  UPSTREAM_OUTCOME_UNKNOWN: "上次提交结果不确定，请先到 SHEIN 后台核对，禁止重复提交",

  // Publications of collected products
  SOURCE_PUBLICATION_REQUIRED: "请先升级软件后再发布；当前版本缺少同店来源商品防重复校验，本次未发送",
  SOURCE_PUBLICATION_INVALID: "采集来源商品或分组信息无效，请核对原资料；本次未发送",
  SOURCE_PUBLICATION_CONFLICT: "该采集商品在此店铺已有发布记录或正在提交，请核对原商品；本次未发送",
  SOURCE_PUBLICATION_PART_BLOCKED: "该来源商品分组已提交、正在提交或结果待核对，不会重复发送",
  SOURCE_PUBLICATION_GROUP_CHANGED: "原发布分组或任务身份已变化，请核对原任务；本次未发送",
  SOURCE_PUBLICATION_HISTORY_UNAVAILABLE: "云端发布历史暂时无法核对，本次未发送；请稍后重新核对，原记录已保留",

  // Store authorization
  SHEIN_OAUTH_APPLICATION_UNAVAILABLE: "该经营模式的独立应用尚未配置，请联系管理员",
  SHEIN_OAUTH_GRANT_INVALID: "本次 SHEIN 授权已过期或已使用，请返回应用重新发起授权",
  SHEIN_OAUTH_UPSTREAM_UNAVAILABLE: "SHEIN 授权服务暂时不可用，请稍后重新发起授权",
  SHEIN_OAUTH_UPSTREAM_REJECTED: "SHEIN 未接受本次授权，请返回应用重新发起授权",
  SHEIN_OAUTH_RESPONSE_INVALID: "SHEIN 授权服务返回异常数据，请稍后重新授权",
  SHEIN_OAUTH_EXCHANGE_FAILED: "SHEIN 店铺授权未完成，请返回应用重新发起授权",

  // SHEIN behind the member service
  SHEIN_UPSTREAM_UNAVAILABLE: "SHEIN OpenAPI 暂时不可用，请稍后重试",
  SHEIN_UPSTREAM_REJECTED: "SHEIN 拒绝了当前操作，请检查接口权限或请求参数",
  SHEIN_RESPONSE_INVALID: "SHEIN 返回异常数据，请稍后重试",
  SHEIN_RESPONSE_TOO_LARGE: "SHEIN 返回的数据超过读取上限，请联系管理员处理。",
} as const;

/** Every code that the host knows, with the sentence shown for it. Any other code is never shown. */
export const SAFE_ERROR_MESSAGES: Readonly<Record<string, string>> = Object.freeze({
  ...Object.fromEntries(Object.entries(NEGOTIATION_ERRORS).map(([code, { message }]) => [code, message])),
  ...MESSAGES,
});

/** An error with the usual sentence of its code. */
export const knownError = (code: keyof typeof MESSAGES, details?: CloudErrorDetails): CloudClientError =>
  new CloudClientError(code, MESSAGES[code], details);

/**
 * The default status of 0 lies outside 100 to 599, so safeErrorForLog reports it as null.
 */
export const invalidRequest = (statusCode = 0): CloudClientError => knownError("INVALID_REQUEST", { statusCode });
/**
 * Carries a 401 even when no reply brought one, for example when the session ended while an
 * operation waited for its bearer.
 */
export const authenticationRequired = (): CloudClientError => knownError("AUTHENTICATION_REQUIRED", { statusCode: 401 });

/** What a log line may say of an error: no server text, token, password or path. */
export function safeErrorForLog(error: unknown): { code: string; statusCode: number | null; message: string } {
  // Null and undefined are replaced by an empty object, because destructuring them would throw
  // inside the error handling itself.
  const { code, statusCode } = (error ?? {}) as { code?: unknown; statusCode?: unknown };
  // Passes a capital letter followed by at most 63 capitals, digits or underscores. ENOENT is
  // kept, while a path or a sentence placed in the code becomes UNKNOWN.
  const safeCode = typeof code === "string" && /^[A-Z][A-Z0-9_]{0,63}$/.test(code) ? code : "UNKNOWN";
  // Only real integers count: 503 stays 503, while 99 and the text "503" both end as null.
  const status = Number.isInteger(statusCode) ? (statusCode as number) : 0;
  // The error's own message is not read, since it could hold server text. A code that fits the
  // pattern but has no sentence here gets the fixed English one.
  return {
    code: safeCode,
    statusCode: status >= 100 && status <= 599 ? status : null,
    message: Object.hasOwn(SAFE_ERROR_MESSAGES, safeCode)
      ? (SAFE_ERROR_MESSAGES[safeCode] as string)
      : "Authorization operation failed.",
  };
}
