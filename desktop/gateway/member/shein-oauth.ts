/*
 * Defines what counts as a valid SHEIN authorization URL and checks the messages exchanged around
 * the OAuth steps. The URL check reads the parameters from the fragment and compares every part of
 * the address with fixed values. The normalize functions take unknown input and return a new
 * frozen object, or null at the first broken rule, without throwing an error of their own. The
 * authorization result builds on the URL check, so its state and URL cannot disagree.
 */
import type { BusinessMode } from "../../../contracts/bridge";
import { SHEIN_AUTHORIZATION_HOST } from "../../../contracts/marketplace-hosts";
import { isCanonicalTime } from "../../shared/canonical-time";
import {
  BASE64URL_43,
  hasExactOwnKeys,
  isBusinessMode,
  isRecord,
  isSafeText,
  isTrimmed,
  matches,
  SITE_CODE,
  STORE_ID,
} from "../../../contracts/checks/contract-values";

/**
 * isFixedAuthorizationUrl doesn't check the length itself, so callers compare it with this limit
 * separately.
 */
export const MAX_AUTHORIZATION_URL_LENGTH = 4_096;

/** SHEIN returns the seller's browser to this address of the local Core. */
const CORE_CALLBACK = Buffer.from("http://127.0.0.1:17891/api/shein/auth/callback").toString("base64");
/**
 * The parameters follow the # of the address, which is why the real query string has to be empty.
 */
const FRAGMENT_PREFIX = "#/empower?";

export interface SheinOAuthAuthorizationRequest {
  readonly businessMode: BusinessMode;
}

export interface SheinOAuthAuthorization {
  readonly authorizationUrl: string;
  readonly state: string;
  readonly expiresAt: string;
  readonly businessMode: BusinessMode;
}

export interface SheinOAuthExchange {
  readonly state: string;
  readonly tempToken: string;
}

/**
 * The outcome of an exchange describes the store; neither the state nor the temporary token is
 * part of it.
 */
export interface SheinOAuthExchangeResult {
  readonly externalStoreId: string;
  readonly displayName: string;
  readonly siteCode: string;
  readonly configured: true;
  readonly businessMode: BusinessMode;
}

/** The parameters that an authorization URL carries in its fragment, or nothing for any other text. */
export function authorizationParameters(value: string): URLSearchParams | undefined {
  // The URL constructor throws on malformed text, so this test comes first and turns that case
  // into undefined.
  if (!URL.canParse(value)) return undefined;
  const { hash } = new URL(value);
  return hash.startsWith(FRAGMENT_PREFIX) ? new URLSearchParams(hash.slice(FRAGMENT_PREFIX.length)) : undefined;
}

/**
 * The expected state must come from the caller, because a URL alone can't show which authorization
 * it belongs to.
 */
export function isFixedAuthorizationUrl(value: unknown, expectedState: unknown): boolean {
  if (typeof value !== "string" || typeof expectedState !== "string") return false;
  const parameters = authorizationParameters(value);
  if (!parameters) return false;
  const url = new URL(value);
  // The origin covers scheme, host and port, but not a user name or password, so those are
  // compared apart. Repeated parameters count towards the size: with exactly three entries and
  // three required names, each name occurs once. A second "state" would make four and be refused.
  return (
    url.origin === `https://${SHEIN_AUTHORIZATION_HOST}` &&
    url.username === "" &&
    url.password === "" &&
    url.pathname === "/" &&
    url.search === "" &&
    parameters.size === 3 &&
    matches(parameters.get("appid"), /^[A-Za-z0-9_-]{1,128}$/) &&
    parameters.get("state") === expectedState &&
    parameters.get("redirectUrl") === CORE_CALLBACK
  );
}

export function normalizeSheinOAuthAuthorization(value: unknown): SheinOAuthAuthorizationRequest | null {
  if (!isRecord(value) || !hasExactOwnKeys(value, ["businessMode"]) || !isBusinessMode(value.businessMode)) return null;
  return Object.freeze({ businessMode: value.businessMode });
}

export function normalizeSheinOAuthAuthorizationResult(value: unknown): SheinOAuthAuthorization | null {
  if (!isRecord(value) || !hasExactOwnKeys(value, ["authorizationUrl", "state", "expiresAt", "businessMode"])) return null;
  const { authorizationUrl, state, expiresAt, businessMode } = value;
  if (typeof authorizationUrl !== "string" || authorizationUrl.length > MAX_AUTHORIZATION_URL_LENGTH) return null;
  // The state's form is checked before it is compared with the URL, so an odd state is refused
  // even if the URL repeats it.
  if (!matches(state, BASE64URL_43) || !isFixedAuthorizationUrl(authorizationUrl, state)) return null;
  if (!isCanonicalTime(expiresAt) || !isBusinessMode(businessMode)) return null;
  return Object.freeze({ authorizationUrl, state, expiresAt, businessMode });
}

export function normalizeSheinOAuthExchange(value: unknown): SheinOAuthExchange | null {
  if (!isRecord(value) || !hasExactOwnKeys(value, ["state", "tempToken"])) return null;
  const { state, tempToken } = value;
  if (!matches(state, BASE64URL_43) || !isSafeText(tempToken, 1, 4_096)) return null;
  return Object.freeze({ state, tempToken });
}

export function normalizeSheinOAuthExchangeResult(value: unknown): SheinOAuthExchangeResult | null {
  const keys = ["externalStoreId", "displayName", "siteCode", "configured", "businessMode"];
  if (!isRecord(value) || !hasExactOwnKeys(value, keys)) return null;
  const { externalStoreId, displayName, siteCode, configured, businessMode } = value;
  if (!matches(externalStoreId, STORE_ID) || !matches(siteCode, SITE_CODE)) return null;
  // A display name with outer white space is refused, not trimmed, so the returned name is exactly
  // the one received.
  if (typeof displayName !== "string" || displayName === "" || displayName.length > 255 || !isTrimmed(displayName)) return null;
  if (configured !== true || !isBusinessMode(businessMode)) return null;
  return Object.freeze({ externalStoreId, displayName, siteCode, configured, businessMode });
}
