/*
 * Sends a member's store, review, image, cloud-account and SHEIN authorization calls through the
 * one request function it is given. Every operation follows the same path: the input is checked
 * and normalized, the request goes out with the caller's bearer, and the reply is handed on only
 * after a check of its own. Bad input therefore fails before anything is sent, and a reply of the
 * wrong shape ends as an error instead of reaching the caller. Nothing is remembered between
 * calls.
 */
import type { SheinOAuthCapabilities } from "../../contracts/bridge";
import { normalizeBindingsInput, normalizeBindingsResult } from "../gateway/member/cloud-store-bindings";
import { hasExactOwnKeys, isRecord, type JsonRecord } from "../../contracts/checks/contract-values";
import { normalizeNegotiationInput, normalizeNegotiationResult } from "../gateway/member/negotiation-command";
import { normalizePublishReviewInput, normalizePublishReviewResult, type PublishReviewCommand } from "../gateway/member/publish-review-command";
import { normalizeSheinImageUpload, normalizeSheinImageUploadResult } from "../gateway/operations/shein-image-upload";
import {
  normalizeSheinOAuthAuthorization, normalizeSheinOAuthAuthorizationResult, normalizeSheinOAuthExchange, normalizeSheinOAuthExchangeResult,
} from "../gateway/member/shein-oauth";
import { normalizeSheinStoreMigration, normalizeSheinStoreMigrationResult } from "../gateway/member/shein-store-migration";
import { normalizeSheinStoreUnbind, normalizeSheinStoreUnbindResult } from "../gateway/member/shein-store-unbind";
import { normalizeStoreWriteInput, normalizeStoreWriteResult } from "../gateway/member/store-write-command";
import { isAccessToken } from "../../contracts/checks/access-token";
import { CLOUD_ERRORS, normalizeCloudData, normalizeCloudInput, ROUTES } from "../gateway/account-cloud/account-cloud-command";
import { CloudClientError } from "./cloud-client-error";
import { type CloudRequest, EXCHANGE_PATH } from "./cloud-request";
import { invalidRequest, knownError } from "./error-messages";
import { isBoolean, oneOf, record } from "../../contracts/checks/record-checks";
import type { RelayExecution } from "./shein-relay";

/**
 * Multiplied where a call sets its response limit: 4 * MEBIBYTE is 4_194_304.
 */
const MEBIBYTE = 1_048_576;
const STORES = "api/v1/plugin/shein/stores";
const REVIEWS = "api/v1/plugin/shein/publish-review";

/**
 * The named field stays unknown because its shape is proved only at run time, by the normalizer
 * that accept is given.
 */
type Input<K extends string> = { accessToken: string } & Record<K, unknown>;

/** The checked record of an input that holds exactly the bearer and that record. */
function accept<T>(input: unknown, field: string, normalize: (value: unknown) => T | null | undefined): T {
  // The order matters: the keys and the bearer are read only once the input is known to be a
  // record. One further key, as in { accessToken, command, extra }, is enough to refuse it.
  const valid = isRecord(input) && hasExactOwnKeys(input, ["accessToken", field]) && isAccessToken(input.accessToken);
  // The normalizer doesn't run on a refused input. Both kinds of failure leave value undefined or
  // null and end in the same error.
  const value = valid ? normalize(input[field]) : undefined;
  if (!value) throw invalidRequest();
  return value;
}

/**
 * Takes the error as a function, so that it is built only on failure and each operation can choose
 * its own.
 */
function required<T>(result: T | null | undefined, failure: () => CloudClientError): T {
  if (!result) throw failure();
  return result;
}

const authorizationInvalid = () => knownError("AUTHORIZATION_INVALID");
const responseInvalid = () => knownError("RESPONSE_INVALID", { statusCode: 502 });

const application = record({ configured: isBoolean });
/**
 * Demands all three business modes, so that a caller can read any of them without checking that it
 * is there.
 */
const capabilities = record({
  schemaVersion: oneOf(1),
  applications: record({ SEMI_MANAGED: application, SELF_OPERATED: application, FULL_MANAGED: application }),
});

/**
 * Stands in for a reply when the service has no capabilities route. Every such call gets this same
 * object, so callers must not change it.
 */
const SERVER_TOO_OLD: SheinOAuthCapabilities = {
  schemaVersion: 1,
  applications: {
    SEMI_MANAGED: { configured: false },
    SELF_OPERATED: { configured: false },
    FULL_MANAGED: { configured: false },
  },
  reason: "server_upgrade_required",
};

/** The member service's operations beside sign-in and the SHEIN command relay. None waits in a queue, none is repeated. */
export function createMemberRequests(request: CloudRequest) {
  return {
    async storeWrite(input: Input<"command">) {
      const body = accept(input, "command", normalizeStoreWriteInput);
      const data = await request("api/v1/plugin/shein/store-write", { method: "POST", accessToken: input.accessToken, body });
      // The checked command goes along with the reply, so that the answer can be held against what
      // was asked.
      return required(normalizeStoreWriteResult(data, body), responseInvalid);
    },

    async negotiation(input: Input<"command">) {
      const command = accept(input, "command", normalizeNegotiationInput);
      // The store ID moves into the path and is left out of the body. It has to come from the
      // checked command, not from the raw input, because it is inserted as it stands.
      const reply = await request(`${STORES}/${command.storeId}/negotiation`, {
        method: "POST",
        accessToken: input.accessToken,
        body: { action: command.action, data: command.data },
        responseLimit: 16 * MEBIBYTE,
        negotiationErrors: true,
      });
      return required(normalizeNegotiationResult(reply, command), responseInvalid);
    },

    async publishReview(input: Input<"command">) {
      const command = accept(input, "command", normalizePublishReviewInput);
      // Only a preview carries data and is posted. The other actions name an existing entry in the
      // path and are plain reads.
      const reply = await request(reviewPath(command), {
        ...(command.action === "preview" ? { method: "POST", body: command.data } : { method: "GET" }),
        accessToken: input.accessToken,
        responseLimit: 4 * MEBIBYTE,
        publishReviewErrors: true,
      });
      return required(normalizePublishReviewResult(reply, command), responseInvalid);
    },

    async syncSheinStoreBindings(input: Input<"bindings">) {
      const body = accept(input, "bindings", normalizeBindingsInput);
      const { accessToken } = input;
      // An empty list has nothing to report, so the call only reads. Otherwise the metadata must
      // be accepted first: if this request fails, the bindings aren't fetched.
      if (body.stores.length > 0) await request(`${STORES}/binding-metadata`, { method: "POST", accessToken, body });
      const data = await request(`${STORES}/bindings`, { method: "GET", accessToken });
      return required(normalizeBindingsResult(data), invalidRequest);
    },

    // Runs one operation from the route table. The execution can cancel the call before it is sent
    // and can supply a newer bearer.
    async executeAccountCloud(input: Input<"command">, execution: RelayExecution = {}): Promise<JsonRecord> {
      const { operation, payload } = accept(input, "command", normalizeCloudInput);
      const route = ROUTES[operation];
      // Refused before beforeDispatch runs, so an operation without a route has no effect at all.
      if (!route) throw invalidRequest();
      const requireCaller = () => {
        if (execution.signal?.aborted) throw knownError("REQUEST_CANCELLED", { statusCode: 409 });
      };
      requireCaller();
      // A bearer returned by the hook replaces the caller's; null or undefined keeps the one from
      // the input.
      const accessToken = (await execution.beforeDispatch?.()) ?? input.accessToken;
      // Checked again because the hook's bearer hasn't passed through accept.
      if (!isAccessToken(accessToken)) throw invalidRequest();
      // The caller may have cancelled while the hook was awaited. This is the last point at which
      // an abort stops the call.
      requireCaller();

      const [method, path] = route;
      // A GET has no body, so { page: 2, size: 20 } becomes "page=2&size=20". Values are turned
      // into text with String, so they have to be flat: an object would become "[object Object]".
      const query = method === "GET" ? new URLSearchParams(Object.entries(payload).map(([key, value]) => [key, String(value)])) : "";
      // With an empty payload the query is empty text, and the path is sent without a trailing
      // question mark.
      const data = await request(String(query) ? `${path}?${query}` : path, {
        method,
        accessToken,
        ...(method !== "GET" && { body: payload }),
        responseLimit: MEBIBYTE,
      });
      const { statusCode, message } = CLOUD_ERRORS.CLOUD_RESPONSE_INVALID!;
      return required(normalizeCloudData(operation, data), () => new CloudClientError("CLOUD_RESPONSE_INVALID", message, { statusCode }));
    },

    async uploadSheinImage(input: Input<"upload">) {
      // Splits the checked upload: the store ID addresses the route, and all the rest is the body.
      const { storeId, ...body } = accept(input, "upload", normalizeSheinImageUpload);
      const data = await request(`${STORES}/${storeId}/images/upload`, { method: "POST", accessToken: input.accessToken, body });
      return required(normalizeSheinImageUploadResult(data), invalidRequest);
    },

    async migrateSheinStoreCredentials(input: Input<"migration">) {
      const body = accept(input, "migration", normalizeSheinStoreMigration);
      const data = await request(`${STORES}/migrate`, { method: "POST", accessToken: input.accessToken, body });
      // An unusable reply is reported as AUTHORIZATION_INVALID here and in the other credential
      // calls below, not as the RESPONSE_INVALID of the store commands.
      return required(normalizeSheinStoreMigrationResult(data), authorizationInvalid);
    },

    async unbindSheinStore(input: Input<"unbind">) {
      const { storeId, reason } = accept(input, "unbind", normalizeSheinStoreUnbind);
      const data = await request(`${STORES}/${storeId}/unbind`, { method: "POST", accessToken: input.accessToken, body: { reason } });
      return required(normalizeSheinStoreUnbindResult(data), authorizationInvalid);
    },

    async createSheinOAuthAuthorization(input: Input<"businessMode">) {
      // The input holds the bare mode, while the normalizer wants a record, so the value is
      // wrapped first. What it returns is sent as the body.
      const body = accept(input, "businessMode", (businessMode) => normalizeSheinOAuthAuthorization({ businessMode }));
      const data = await request("api/v1/plugin/shein/oauth/authorization", { method: "POST", accessToken: input.accessToken, body });
      return required(normalizeSheinOAuthAuthorizationResult(data), authorizationInvalid);
    },

    async getSheinOAuthCapabilities(input: { accessToken: string }): Promise<SheinOAuthCapabilities> {
      // Spelled out because accept expects a second field beside the bearer, and this input has
      // none.
      if (!isRecord(input) || !hasExactOwnKeys(input, ["accessToken"]) || !isAccessToken(input.accessToken)) throw invalidRequest();
      try {
        const data = await request("api/v1/plugin/shein/oauth/capabilities", { method: "GET", accessToken: input.accessToken });
        if (!capabilities(data)) throw invalidRequest();
        return data as unknown as SheinOAuthCapabilities;
      } catch (error) {
        // Only a 404 is read as a service without this route. Any other failure, a 401 or a 500
        // for example, goes on to the caller, so that an outage isn't mistaken for missing
        // capabilities.
        if (error instanceof CloudClientError && error.statusCode === 404) return SERVER_TOO_OLD;
        throw error;
      }
    },

    async exchangeSheinOAuth(input: Input<"exchange">) {
      const body = accept(input, "exchange", normalizeSheinOAuthExchange);
      const { accessToken } = input;
      // The only call here that sets storeExperience.
      const data = await request(EXCHANGE_PATH, { method: "POST", accessToken, body, storeExperience: true });
      return required(normalizeSheinOAuthExchangeResult(data), authorizationInvalid);
    },
  };
}

/**
 * For the ID "r7", the action "request" gives ".../requests/r7"; a preview has no ID in its path.
 */
function reviewPath(command: PublishReviewCommand): string {
  if (command.action === "preview") return `${REVIEWS}/preview`;
  // Whatever is neither a preview nor a request ends at the receipts, so a new action needs its
  // own case here.
  return `${REVIEWS}/${command.action === "request" ? "requests" : "receipts"}/${command.data.id}`;
}
