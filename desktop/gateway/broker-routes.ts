/*
 * Maps each gateway path to a route that checks a request body, runs one operation of the member's
 * account and projects the result into reply text. Work is split in two: accept validates the body
 * at once and raises a refusal, while the run function it returns does the asynchronous part. Most
 * routes come from two builders, one that fails with generic replies and one with texts for each
 * refusal; commands, the account cloud and core authorization have builders of their own. A result
 * that breaks its contract is raised as an error and not passed on.
 */
import { isAccessToken } from "../../contracts/checks/access-token";
import { CLOUD_ERRORS, normalizeCloudInput, normalizeCloudResult } from "./account-cloud/account-cloud-command";
import type { AccountCloudCommand } from "./account-cloud/member-message-command";
import { BrokerInputError } from "./broker-errors";
import { normalizeBindingsInput, normalizeBindingsResult, type StoreBindingMetadata } from "./member/cloud-store-bindings";
import { isRecord, type JsonRecord } from "../../contracts/checks/contract-values";
import { isCoreAuthorizationRequest } from "./member/core-authorization";
import { type NegotiationCommand, normalizeNegotiationInput, normalizeNegotiationResult } from "./member/negotiation-command";
import type { PublishReviewCommand } from "./member/publish-review-command";
import { normalizePublishReviewRequest, projectPublishReview } from "./publish-review-wire";
import {
  hasResultContract,
  normalizeSheinCommand,
  normalizeSheinCommandResult,
  type SheinCommand,
} from "./operations/shein-gateway-command";
import { propertiesOf, type SheinOperation } from "./shein-operations";
import { normalizeSheinImageUpload, normalizeSheinImageUploadResult, type SheinImageUpload } from "./operations/shein-image-upload";
import {
  normalizeSheinOAuthAuthorization,
  normalizeSheinOAuthAuthorizationResult,
  normalizeSheinOAuthExchange,
  normalizeSheinOAuthExchangeResult,
  type SheinOAuthAuthorizationRequest,
  type SheinOAuthExchange,
} from "./member/shein-oauth";
import { normalizeSheinStoreMigrationCommand, normalizeSheinStoreMigrationResult, type SheinStoreMigration } from "./member/shein-store-migration";
import { normalizeSheinStoreUnbind, normalizeSheinStoreUnbindResult, type SheinStoreUnbind } from "./member/shein-store-unbind";
import { normalizeStoreWriteInput, normalizeStoreWriteResult, type StoreWriteCommand } from "./member/store-write-command";

export const COMMAND_PATH = "/v1/commands";
export const SHEIN_STORE_MIGRATION_PATH = "/v1/migrations/shein-store";
export const SHEIN_STORE_UNBIND_PATH = "/v1/stores/shein/unbind";
export const SHEIN_OAUTH_AUTHORIZATION_PATH = "/v1/oauth/authorization";
export const SHEIN_OAUTH_EXCHANGE_PATH = "/v1/oauth/exchange";
export const SHEIN_IMAGE_UPLOAD_PATH = "/v1/uploads/shein-image";

/**
 * The default of both route builders; a route that needs more passes its own limit.
 */
const MAX_REQUEST_BYTES = 262_144;
const MAX_IMAGE_REQUEST_BYTES = 5_242_880;
const MAX_NEGOTIATION_REQUEST_BYTES = 15_728_640;
/**
 * Slightly above the common limit, by 8,192 bytes.
 */
const MAX_CLOUD_REQUEST_BYTES = 270_336;
/**
 * Response limits count the UTF-8 bytes of the result's JSON text, before the reply is wrapped
 * around it.
 */
const MAX_RESPONSE_DATA_BYTES = 1_048_576;
/**
 * Applies to operations whose properties mark them as large.
 */
const MAX_CATEGORY_RESPONSE_DATA_BYTES = 16_777_216;

/** How long the caller of a command waits, and whether it still does. */
export interface CommandExecution {
  signal?: AbortSignal;
  /** Milliseconds of the host's clock. */
  deadline?: number;
}

/** The operations of the member's account that the routes reach. An absent one answers that it is unavailable. */
export interface GatewayExecutors {
  /**
   * The one executor that must be present. The routes call executors detached from this object, so
   * an implementation must not rely on `this`.
   */
  authorizeRequest(command: SheinCommand, execution: CommandExecution): Promise<unknown>;
  authorizeMigration?(migration: SheinStoreMigration): Promise<unknown>;
  authorizeStoreUnbind?(unbind: SheinStoreUnbind): Promise<unknown>;
  authorizeOAuthAuthorization?(request: SheinOAuthAuthorizationRequest): Promise<unknown>;
  authorizeOAuthExchange?(exchange: SheinOAuthExchange): Promise<unknown>;
  authorizeImageUpload?(upload: SheinImageUpload): Promise<unknown>;
  authorizeStoreBindings?(bindings: { stores: StoreBindingMetadata[] }): Promise<unknown>;
  authorizeAccountCloud?(command: AccountCloudCommand, execution: CommandExecution): Promise<unknown>;
  authorizeCore?(request: unknown): Promise<unknown>;
  authorizeStoreWrite?(command: StoreWriteCommand): Promise<unknown>;
  authorizeNegotiation?(command: NegotiationCommand): Promise<unknown>;
  authorizePublishReview?(command: PublishReviewCommand): Promise<unknown>;
}

/** A request that passed its input contract. Only failures from here on are logged. */
export interface AcceptedRequest {
  /**
   * The name used for this request in error replies and logs; several routes give "unknown".
   */
  operation: string;
  /**
   * Set by the account cloud route alone, so that a failed reply can still name the data it was
   * about.
   */
  expectedDataId?: string | undefined;
  /** Resolves to the text of the reply. */
  run(execution: CommandExecution): Promise<string>;
}

export interface Route {
  /**
   * The error tables and special cases in broker-errors.ts go by these names, such as "command"
   * and "negotiation", so a renamed key must change there too.
   */
  key: string;
  maximumBytes: number;
  /** Set where only local programs may call, and whether that is looked at before or after the body. */
  localOnly?: { check: "early" | "late"; refusal: string };
  /** Raises a `BrokerInputError` for a body that breaks the route's input contract. */
  accept(body: unknown): AcceptedRequest;
}

/**
 * Members are spread after ok, so one named ok would override it.
 */
const replyText = (members: JsonRecord): string => JSON.stringify({ ok: true, ...members });

/** Without a code, so that the caller learns no more than that the gateway is unavailable. */
function demand<T>(result: T | null | undefined): T {
  // Only null and undefined count as broken; an empty string or false would pass.
  if (result === null || result === undefined) throw new Error("The result breaks its contract");
  return result;
}

function invalidCommand(): BrokerInputError {
  return new BrokerInputError(400, "INVALID_COMMAND", "Invalid gateway command.");
}

/**
 * Builds a route from four parts: normalize checks the body, execute does the work, project
 * reduces the result to what may leave, and demand refuses a missing projection. The execution
 * settings are not handed on to these operations.
 */
function contractRoute<Input>(
  key: string,
  normalize: (body: unknown) => Input | null,
  execute: ((input: Input) => Promise<unknown>) | undefined,
  project: (result: unknown) => unknown,
  maximumBytes = MAX_REQUEST_BYTES,
): Route {
  return {
    key,
    maximumBytes,
    accept(body) {
      const input = normalize(body);
      if (!input) throw invalidCommand();
      // An absent executor yields undefined, which goes through project like any result. The
      // projection must answer null or undefined to it, or the request would look successful.
      return { operation: key, run: async () => replyText({ data: demand(project(await execute?.(input))) }) };
    },
  };
}

/** A command's result as JSON text, within the size that its operation may answer. */
function normalizeAuthorizationData(operation: SheinOperation, result: unknown): string | undefined {
  const { large } = propertiesOf(operation);
  // A result must be a record. An array is accepted only from an operation whose large property is
  // "list".
  if (!isRecord(result) && !(large === "list" && Array.isArray(result))) return undefined;
  const text = JSON.stringify(result);
  // Bytes are counted and not characters, since one Chinese character takes three bytes in UTF-8.
  if (Buffer.byteLength(text) > (large ? MAX_CATEGORY_RESPONSE_DATA_BYTES : MAX_RESPONSE_DATA_BYTES)) {
    // A large operation gets a refusal that tells the caller about the size. Any other oversized
    // result returns undefined, which demand turns into an error without a code.
    if (large) throw new BrokerInputError(502, "SHEIN_RESPONSE_TOO_LARGE", "SHEIN 返回的数据超过读取上限，请联系管理员处理。");
    return undefined;
  }
  return text;
}

function commandRoute({ authorizeRequest }: GatewayExecutors): Route {
  return {
    key: "command",
    maximumBytes: MAX_REQUEST_BYTES,
    accept(body) {
      const command = normalizeSheinCommand(body);
      if (!command) throw invalidCommand();
      const { operation } = command;
      return {
        operation,
        async run(execution) {
          // Size and basic form are settled here for both kinds of operation, before the result is
          // either passed on or read again.
          const text = demand(normalizeAuthorizationData(operation, await authorizeRequest(command, execution)));
          // A large result that goes on as it is would hold up the host if it were read and written again.
          if (!hasResultContract(operation)) return `{"ok":true,"data":${text}}`;
          // The contract reads the parsed text and not the original object, so it sees exactly
          // what JSON can carry; members that were undefined are already gone.
          return replyText({ data: demand(normalizeSheinCommandResult(command, JSON.parse(text))) });
        },
      };
    },
  };
}

/**
 * Unlike the contract routes, this one keeps the expected data id with the request and raises
 * coded refusals, which replyOf passes through.
 */
function accountCloudRoute({ authorizeAccountCloud }: GatewayExecutors): Route {
  return {
    key: "account-cloud",
    maximumBytes: MAX_CLOUD_REQUEST_BYTES,
    localOnly: { check: "early", refusal: "仅允许本机核心服务调用" },
    accept(body) {
      const command = normalizeCloudInput(body);
      if (!command) throw invalidCommand();
      return {
        operation: "account-cloud",
        expectedDataId: command.expectedDataId,
        async run(execution) {
          // The command goes in again because the result is checked against what was asked. An
          // absent executor gives undefined here.
          const result = normalizeCloudResult(command, await authorizeAccountCloud?.(command, execution));
          if (!result) throw new BrokerInputError(502, "CLOUD_RESPONSE_INVALID", CLOUD_ERRORS.CLOUD_RESPONSE_INVALID!.message);
          // The data id stands beside data in the reply, not inside it.
          return replyText({ dataId: result.dataId, data: result.data });
        },
      };
    },
  };
}

function coreAuthorizationRoute({ authorizeCore }: GatewayExecutors): Route {
  return {
    key: "core-authorization",
    maximumBytes: MAX_REQUEST_BYTES,
    localOnly: { check: "early", refusal: "仅允许本机核心服务调用" },
    accept(body) {
      // The body is only tested here, not normalized; the executor receives it as it came.
      if (!isCoreAuthorizationRequest(body)) throw new BrokerInputError(400, "INVALID_REQUEST", "Invalid core authorization request.");
      return {
        operation: "unknown",
        async run() {
          // An absent executor, a result that is no record and a malformed token all end in the
          // same 403 below.
          const result = await authorizeCore?.(body);
          const token = isRecord(result) ? result.token : undefined;
          // Only the token is copied into the reply; whatever else the result holds stays behind.
          if (isAccessToken(token)) return replyText({ data: { token } });
          throw new BrokerInputError(403, "AUTHENTICATION_REQUIRED", "Online member authorization is required.");
        },
      };
    },
  };
}

/**
 * One text for each refusal of a guarded route: a caller that is not local, a body that breaks the
 * contract (400), a missing executor (503) and a result that breaks the contract (502).
 */
interface RouteTexts {
  caller: string;
  input: string;
  absent: string;
  result: string;
}

/** The routes whose every refusal has a text of its own, and which look at the caller after the body. */
function guardedRoute<Input>(
  key: string,
  texts: RouteTexts,
  normalize: (body: unknown) => Input | null,
  execute: ((input: Input) => Promise<unknown>) | undefined,
  project: (result: unknown, input: Input) => JsonRecord | null,
  maximumBytes = MAX_REQUEST_BYTES,
): Route {
  return {
    key,
    maximumBytes,
    localOnly: { check: "late", refusal: texts.caller },
    accept(body) {
      const input = normalize(body);
      if (!input) throw new BrokerInputError(400, "INVALID_REQUEST", texts.input);
      // Tested after the body, so a malformed request gets 400 even where the executor is missing.
      // It also happens before run, so no work has started.
      if (!execute) throw new BrokerInputError(503, "SERVICE_UNAVAILABLE", texts.absent);
      return {
        operation: "unknown",
        async run() {
          // The projection also receives the input, so it can compare the answer with the
          // question.
          const data = project(await execute(input), input);
          if (!data) throw new BrokerInputError(502, "RESPONSE_INVALID", texts.result);
          return replyText({ data });
        },
      };
    },
  };
}

/**
 * Executors are read once, while the map is built; replacing a member of the object later does not
 * change the routes.
 */
export function createRoutes(executors: GatewayExecutors): ReadonlyMap<string, Route> {
  // Held in a constant so that the wrapper below is created only when the executor exists. Without
  // that test the route would always have a function to call and could not answer that the lookup
  // is unavailable.
  const { authorizePublishReview } = executors;
  return new Map<string, Route>([
    [COMMAND_PATH, commandRoute(executors)],
    [
      SHEIN_STORE_MIGRATION_PATH,
      contractRoute("migration", normalizeSheinStoreMigrationCommand, executors.authorizeMigration, normalizeSheinStoreMigrationResult),
    ],
    [
      SHEIN_STORE_UNBIND_PATH,
      contractRoute("store-unbind", normalizeSheinStoreUnbind, executors.authorizeStoreUnbind, normalizeSheinStoreUnbindResult),
    ],
    [
      SHEIN_OAUTH_AUTHORIZATION_PATH,
      contractRoute(
        "oauth-authorization",
        normalizeSheinOAuthAuthorization,
        executors.authorizeOAuthAuthorization,
        normalizeSheinOAuthAuthorizationResult,
      ),
    ],
    [
      SHEIN_OAUTH_EXCHANGE_PATH,
      contractRoute("oauth-exchange", normalizeSheinOAuthExchange, executors.authorizeOAuthExchange, normalizeSheinOAuthExchangeResult),
    ],
    [
      SHEIN_IMAGE_UPLOAD_PATH,
      contractRoute(
        "image-upload",
        normalizeSheinImageUpload,
        executors.authorizeImageUpload,
        normalizeSheinImageUploadResult,
        MAX_IMAGE_REQUEST_BYTES,
      ),
    ],
    [
      "/v1/stores/shein/bindings",
      contractRoute("store-bindings", normalizeBindingsInput, executors.authorizeStoreBindings, normalizeBindingsResult),
    ],
    ["/v1/account/cloud", accountCloudRoute(executors)],
    ["/v1/core/authorization", coreAuthorizationRoute(executors)],
    [
      "/v1/stores/shein/write",
      guardedRoute(
        "store-write",
        {
          caller: "Only the local Core can request submission ownership.",
          input: "Invalid submission ownership request.",
          absent: "Submission ownership is unavailable.",
          result: "Invalid submission ownership response.",
        },
        normalizeStoreWriteInput,
        executors.authorizeStoreWrite,
        normalizeStoreWriteResult,
      ),
    ],
    [
      "/v1/stores/shein/negotiation",
      guardedRoute(
        "negotiation",
        {
          caller: "Only local Core can request negotiation.",
          input: "Invalid negotiation request.",
          absent: "Negotiation integration unavailable.",
          result: "Invalid negotiation response.",
        },
        normalizeNegotiationInput,
        executors.authorizeNegotiation,
        normalizeNegotiationResult,
        MAX_NEGOTIATION_REQUEST_BYTES,
      ),
    ],
    [
      "/v1/publish/review",
      guardedRoute(
        "publish-review",
        {
          caller: "Only local Core can read publication results.",
          input: "Invalid publication result lookup.",
          absent: "Publication result lookup unavailable.",
          result: "Invalid publication result response.",
        },
        normalizePublishReviewRequest,
        authorizePublishReview && (({ lookup }) => authorizePublishReview(lookup)),
        projectPublishReview,
      ),
    ],
  ]);
}
