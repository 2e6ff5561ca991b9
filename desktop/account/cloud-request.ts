/*
 * Turns a path and its options into one HTTP call and settles it with the data of the envelope or
 * with a CloudClientError. A rejected reply is looked up in a fixed order: the tables that the
 * caller asked for, the account cloud's table, the general codes, and at last the status alone.
 * The message comes from a host table and not from the reply. Repeating is left to the caller, who
 * can go by retryable and retryAfterMs.
 */
import { isRecord, type JsonRecord } from "../../contracts/checks/contract-values";
import { NEGOTIATION_ERRORS } from "../gateway/member/negotiation-command";
import { PUBLISH_REVIEW_ERRORS } from "../gateway/member/publish-review-command";
import { CLOUD_ERRORS } from "../gateway/account-cloud/account-cloud-command";
import { CloudClientError } from "./cloud-client-error";
import type { CloudConfig } from "./cloud-config";
import { knownError, SAFE_ERROR_MESSAGES } from "./error-messages";
import type { ErrorEntry } from "../gateway/account-cloud/member-message-command";
import type { AccountFetch } from "./types";

const PUBLICATION_RESPONSE_TIMEOUT_MS = 110_000;
const MAX_RETRY_AFTER_MS = 5_000;
const MAX_GATEWAY_COOLDOWN_MS = 120_000;

export const EXCHANGE_PATH = "api/v1/plugin/shein/oauth/exchange";

export interface CloudRequestOptions {
  method: "GET" | "POST" | "PUT";
  accessToken?: string;
  body?: unknown;
  /** Most bytes of the reply. */
  responseLimit?: number;
  publicationResponseBudget?: boolean;
  allowArrayData?: boolean;
  publishReviewErrors?: boolean;
  negotiationErrors?: boolean;
  storeExperience?: boolean;
}

export type CloudRequest = (path: string, options: CloudRequestOptions) => Promise<JsonRecord>;

/** Sends one request and returns the `data` of its success envelope; never repeats a request. */
export function createCloudRequest(config: CloudConfig, fetchImpl: AccountFetch): CloudRequest {
  return async function request(path, options) {
    const abort = new AbortController();
    const limit = options.publicationResponseBudget ? PUBLICATION_RESPONSE_TIMEOUT_MS : config.requestTimeoutMs;
    // One timer covers both the wait for the headers and the reading of the body, since it is
    // cleared only in the finally block.
    const timer = setTimeout(() => abort.abort(), limit);
    try {
      const response = await fetchImpl(new URL(path, config.apiBaseUrl).href, {
        method: options.method,
        headers: requestHeaders(path, options),
        ...(options.body !== undefined && { body: JSON.stringify(options.body) }),
        redirect: "error",
        signal: abort.signal,
      });
      // A body cut off by the timer is read as undefined, so a 200 then ends as RESPONSE_INVALID
      // and not as SERVICE_UNAVAILABLE.
      const body = await parseJsonBody(response, options.responseLimit);
      if (response.ok && isRecord(body) && body.ok === true) {
        const { data } = body;
        if (isRecord(data) || (options.allowArrayData && Array.isArray(data))) return data as JsonRecord;
      }
      throw mapResponseError(response.status, body, response.headers, options);
    } catch (error) {
      // Mapped replies are thrown inside the same try and must keep their code. What remains, such
      // as a failed connection, a refused redirect or an abort, becomes a retryable 503.
      if (error instanceof CloudClientError) throw error;
      throw knownError("SERVICE_UNAVAILABLE", { statusCode: 503, retryable: true });
    } finally {
      clearTimeout(timer);
    }
  };
}

function requestHeaders(path: string, options: CloudRequestOptions): Record<string, string> {
  return {
    Accept: "application/json",
    ...(path === EXCHANGE_PATH && options.storeExperience && { "x-corvel-store-experience": "1" }),
    ...(options.body !== undefined && { "Content-Type": "application/json" }),
    ...(options.accessToken !== undefined && { Authorization: `Bearer ${options.accessToken}` }),
  };
}

/** The parsed body; nothing when it is too large, cut off or not JSON, so that the status alone decides. */
async function parseJsonBody(response: Response, limit = Infinity): Promise<unknown> {
  // A declared length above the limit is refused before reading. A missing header counts as 0 and
  // leaves the decision to the loop below.
  if (Number(response.headers.get("content-length") ?? 0) > limit) {
    await response.body?.cancel().catch(() => undefined);
    return undefined;
  }
  try {
    if (limit === Infinity || !response.body) return await response.json();
    const chunks: Uint8Array[] = [];
    let size = 0;
    // Leaving the loop early cancels the stream.
    for await (const chunk of response.body as unknown as AsyncIterable<Uint8Array>) {
      // The size is tested before the chunk is kept, so the collected chunks never exceed the
      // limit.
      size += chunk.byteLength;
      if (size > limit) return undefined;
      chunks.push(chunk);
    }
    return JSON.parse(Buffer.concat(chunks).toString("utf8"));
  } catch {
    return undefined;
  }
}

const RETRYABLE_CODES = new Set([
  "SERVICE_UNAVAILABLE", "IP_RATE_LIMITED", "ACCOUNT_LOCKED", "SHEIN_UPSTREAM_UNAVAILABLE", "SHEIN_RESPONSE_INVALID",
]);

type ErrorTables = Pick<CloudRequestOptions, "publishReviewErrors" | "negotiationErrors">;

/** Turns a rejected reply into an error of ours. Only codes pass, and only those that the host knows. */
function mapResponseError(status: number, body: unknown, headers: Headers, tables: ErrorTables): CloudClientError {
  const code = reportedCode(body);

  const own =
    (tables.publishReviewErrors && entryOf(PUBLISH_REVIEW_ERRORS, code)) ||
    (tables.negotiationErrors && entryOf(NEGOTIATION_ERRORS, code));
  if (own) {
    // A code from the caller's tables counts only with the status listed for it; a mismatch is
    // answered as an invalid reply. The account cloud's table below is milder: there a mismatch
    // falls through to the general codes.
    if (status !== own.statusCode) return knownError("RESPONSE_INVALID", { statusCode: 502 });
    return new CloudClientError(code, own.message, { statusCode: status });
  }

  const cloud = entryOf(CLOUD_ERRORS, code);
  if (cloud?.statusCode === status) return new CloudClientError(code, cloud.message, { statusCode: status });

  const known = Object.hasOwn(SAFE_ERROR_MESSAGES, code) ? code : "";
  const transient = status === 408 || status === 429 || (status >= 500 && status <= 599);
  // SERVICE_UNAVAILABLE reported with a 400 is not believed and becomes RESPONSE_INVALID, while an
  // unknown code with a 503 becomes SERVICE_UNAVAILABLE.
  const finalCode = known && (known !== "SERVICE_UNAVAILABLE" || transient) ? known : codeOfStatus(status, transient, known);
  // GATEWAY_RATE_LIMITED may ask for up to 120 seconds, other codes for 5. It is not in
  // RETRYABLE_CODES, so it can carry a wait without being marked retryable.
  const longestWait = known === "GATEWAY_RATE_LIMITED" ? MAX_GATEWAY_COOLDOWN_MS : MAX_RETRY_AFTER_MS;
  return new CloudClientError(finalCode, SAFE_ERROR_MESSAGES[finalCode] as string, {
    statusCode: status,
    retryable: transient && RETRYABLE_CODES.has(finalCode),
    retryAfterMs: status === 429 ? retryAfterMilliseconds(headers, longestWait) : 0,
  });
}

function codeOfStatus(status: number, transient: boolean, known: string): string {
  if (transient) return "SERVICE_UNAVAILABLE";
  // A known code gets this far only as SERVICE_UNAVAILABLE with a status that is not transient, so
  // even with a 401 it is an invalid reply and no loss of authorization.
  return !known && (status === 401 || status === 403) ? "AUTHORIZATION_INVALID" : "RESPONSE_INVALID";
}

function reportedCode(body: unknown): string {
  if (!isRecord(body) || body.ok !== false || !isRecord(body.error)) return "";
  return typeof body.error.code === "string" ? body.error.code : "";
}

/**
 * Looks at own keys only, so that a reported code such as "constructor" finds nothing on the
 * prototype.
 */
const entryOf = (table: Readonly<Record<string, ErrorEntry>>, code: string): ErrorEntry | undefined =>
  Object.hasOwn(table, code) ? table[code] : undefined;

/** The wait that the service asked for in whole seconds, within the maximum; 0 without one. */
function retryAfterMilliseconds(headers: Headers, maximum: number): number {
  const text = headers.get("retry-after")?.trim() ?? "";
  // Digits only, so an HTTP date gives 0. "3" gives 3000; "60" gives 60000, which the usual
  // maximum cuts to 5000. A number too large to be a safe integer gives 0 and not the maximum.
  const wait = /^\d+$/.test(text) ? Number(text) * 1_000 : 0;
  return Number.isSafeInteger(wait) ? Math.min(wait, maximum) : 0;
}
