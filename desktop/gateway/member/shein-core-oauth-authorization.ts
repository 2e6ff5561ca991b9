/*
 * Obtains a SHEIN authorization URL from the Core on the loopback address in two steps. It first
 * lists the app profiles and picks the single one for the requested business mode, then asks for
 * an authorization for that profile. Both answers pass through the same reader, which bounds their
 * size and accepts nothing but JSON. Failures surface as errors with fixed texts for the user, and
 * the URL is returned once it agrees with the state and expiry sent beside it.
 */
import type { BusinessMode } from "../../../contracts/bridge";
import { BASE64URL_43, isBusinessMode, isRecord, type JsonRecord, matches } from "../../../contracts/checks/contract-values";
import { isFixedAuthorizationUrl, MAX_AUTHORIZATION_URL_LENGTH } from "./shein-oauth";

export const FIXED_CORE_ORIGIN = "http://127.0.0.1:17891";

const MAX_RESPONSE_BYTES = 65_536;
/**
 * Applies to each request separately, so the two steps together may take up to 30 seconds.
 */
const REQUEST_TIMEOUT_MS = 15_000;
const PROFILE_ID = /^[A-Za-z0-9][A-Za-z0-9_-]{0,127}$/;
/**
 * A zone is mandatory, because Date.parse would read a date and time without one as local time.
 */
const EXPIRY = /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}:\d{2}(?:\.\d{1,6})?(?:Z|[+-]\d{2}:\d{2})$/;
const MODE_LABELS: Readonly<Record<BusinessMode, string>> = {
  FULL_MANAGED: "全托管",
  SELF_OPERATED: "自运营",
  SEMI_MANAGED: "半托管",
};
const UNAVAILABLE = "本地 SHEIN 授权服务暂时不可用，请稍后重试";
const ABNORMAL_DATA = "本地 SHEIN 授权服务返回了异常数据";

export interface CoreSheinOAuthRequest {
  businessMode: unknown;
  coreBaseUrl: string;
  localApiToken: string;
  fetchImpl?: (url: string, init: RequestInit) => Promise<Response>;
}

/** Has the Core create an authorization. Only the checked URL leaves; state and expiry stay with the Core. */
export async function createCoreSheinOAuthAuthorization({
  businessMode,
  coreBaseUrl,
  localApiToken,
  fetchImpl = fetch,
}: CoreSheinOAuthRequest): Promise<{ readonly authorizationUrl: string }> {
  if (!isBusinessMode(businessMode)) throw new Error("SHEIN 店铺业务模式无效");
  // Compared as exact text, so even a trailing slash is refused.
  if (coreBaseUrl !== FIXED_CORE_ORIGIN) throw new Error("本地 SHEIN 授权服务地址无效");
  if (!matches(localApiToken, BASE64URL_43)) throw new Error("本地 SHEIN 授权凭证无效");
  if (typeof fetchImpl !== "function") throw new TypeError("fetchImpl must be a function");

  // The presence of a body decides the method: none gives GET, a record gives POST with a JSON
  // content type. Redirects are errors, so the token header is not carried to another address.
  async function ask(path: "/api/shein/app-profiles" | "/api/shein/auth/url", body?: JsonRecord): Promise<unknown> {
    const response = await fetchImpl(FIXED_CORE_ORIGIN + path, {
      method: body ? "POST" : "GET",
      redirect: "error",
      headers: {
        Accept: "application/json",
        "X-Shein-Local-Token": localApiToken,
        ...(body && { "Content-Type": "application/json" }),
      },
      ...(body && { body: JSON.stringify(body) }),
      signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS),
    }).catch(() => {
      // Covers a failed connection, a redirect and a timeout before the headers. Errors from
      // readAnswer arise outside this catch and keep their own messages.
      throw new Error(UNAVAILABLE);
    });
    return readAnswer(response);
  }

  const profileId = chooseProfile(await ask("/api/shein/app-profiles"), businessMode);
  const answer = await ask("/api/shein/auth/url", { app_profile_id: profileId });
  if (!isAuthorization(answer, profileId)) throw new Error("本地 SHEIN 授权地址响应无效");
  return Object.freeze({ authorizationUrl: answer.authorization_url });
}

async function readAnswer(response: Response): Promise<unknown> {
  // Parameters and case are ignored: "Application/JSON; charset=utf-8" becomes "application/json".
  // A missing header becomes empty text and is refused.
  const mediaType = (response.headers.get("content-type") ?? "").split(";")[0]?.trim().toLowerCase();
  if (mediaType !== "application/json") {
    // The unread body is cancelled to release the connection; a failure to cancel must not replace
    // the error below.
    await response.body?.cancel().catch(() => undefined);
    throw new Error(ABNORMAL_DATA);
  }
  const text = await readText(response);
  let value: unknown;
  try {
    value = JSON.parse(text);
  } catch {
    throw new Error(ABNORMAL_DATA);
  }
  // The status is checked after parsing, so an error answer that isn't JSON reports abnormal data
  // instead of its status.
  if (!response.ok) throw new Error(`本地 SHEIN 授权服务请求失败（${response.status}）`);
  return value;
}

async function readText(response: Response): Promise<string> {
  if (!response.body) return "";
  const chunks: Uint8Array[] = [];
  let size = 0;
  try {
    // Leaving the loop early also cancels the rest of the answer.
    for await (const chunk of response.body) {
      // Counts bytes as they arrive and stops before storing the chunk that passes the limit, so
      // memory stays bounded whatever length the answer claims.
      size += chunk.length;
      if (size > MAX_RESPONSE_BYTES) break;
      chunks.push(chunk);
    }
  } catch {
    throw new Error(UNAVAILABLE);
  }
  if (size > MAX_RESPONSE_BYTES) throw new Error("本地 SHEIN 授权服务响应过大");
  // Chunks are joined before decoding, since a multi-byte character may be split between two of
  // them.
  return Buffer.concat(chunks).toString("utf8");
}

/**
 * Entries that are no records, have another mode or carry a malformed id are dropped silently.
 * Exactly one id must remain: none means not configured, and two are refused rather than guessed
 * between, even if they are equal.
 */
function chooseProfile(profiles: unknown, mode: BusinessMode): string {
  if (!Array.isArray(profiles)) throw new Error("本地 SHEIN 应用配置响应无效");
  const ids = profiles
    .filter((profile) => isRecord(profile))
    .filter((profile) => String(profile.business_mode ?? "").trim().toUpperCase() === mode)
    .map((profile) => String(profile.id ?? ""))
    .filter((id) => PROFILE_ID.test(id));
  const [id, ...others] = ids;
  if (id === undefined) throw new Error(`${MODE_LABELS[mode]} SHEIN 应用尚未配置`);
  if (others.length > 0) throw new Error(`${MODE_LABELS[mode]} SHEIN 应用配置重复，请先在设置中整理`);
  return id;
}

/**
 * The answer must name the profile that was asked for, and its state must be the one inside the
 * URL. The pattern for the expiry runs before Date.parse; an impossible date that fits the pattern
 * parses to NaN, and the comparison then fails.
 */
function isAuthorization(answer: unknown, profileId: string): answer is { authorization_url: string } {
  if (!isRecord(answer)) return false;
  const { app_profile_id, state, authorization_url, expires_at } = answer;
  return (
    app_profile_id === profileId &&
    matches(state, BASE64URL_43) &&
    typeof authorization_url === "string" &&
    authorization_url.length <= MAX_AUTHORIZATION_URL_LENGTH &&
    isFixedAuthorizationUrl(authorization_url, state) &&
    matches(expires_at, EXPIRY) &&
    Date.parse(expires_at) > Date.now()
  );
}
