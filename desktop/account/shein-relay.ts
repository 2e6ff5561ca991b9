import { hasExactOwnKeys, isRecord, type JsonRecord } from "../../contracts/checks/contract-values";
import { normalizeSheinCommand, normalizeSheinCommandResult, type SheinCommand } from "../gateway/operations/shein-gateway-command";
import type { CommandExecution } from "../gateway/broker-routes";
import { propertiesOf, type SheinOperation } from "../gateway/shein-operations";
import { isAccessToken } from "../../contracts/checks/access-token";
import { CloudClientError } from "./cloud-client-error";
import type { CloudRequest, CloudRequestOptions } from "./cloud-request";
import { invalidRequest, knownError } from "./error-messages";

const AUTHORIZATION_TRANSIENT_RETRY_DELAYS_MS = [300, 900];
const SHEIN_RATE_LIMIT_RETRY_DELAYS_MS = [1_000, 2_000];
const WRITE_RATE_LIMIT_WAIT_MS = 60_000;
const LAST_ATTEMPT = 2;

export interface RelayExecution extends CommandExecution {
  /** Runs before every send; its answer replaces the bearer. */
  beforeDispatch?(): Promise<string | undefined>;
}

export interface SheinRelayOptions {
  request: CloudRequest;
  requestTimeoutMs: number;
  sleep(milliseconds: number): Promise<void>;
}

export function createSheinRelay({ request, requestTimeoutMs, sleep }: SheinRelayOptions) {
  let queueTail: Promise<unknown> = Promise.resolve();

  /** One command at a time for all stores, in order of arrival; a failed one never affects the next. */
  function enqueueSheinCommand<T>(run: () => Promise<T>): Promise<T> {
    const outcome = queueTail.then(run);
    queueTail = outcome.catch(() => undefined);
    return outcome;
  }

  return async function executeSheinCommand(
    input: { accessToken: string; command: unknown },
    execution: RelayExecution = {},
  ): Promise<unknown> {
    if (!isRecord(input) || !hasExactOwnKeys(input, ["accessToken", "command"])) throw invalidRequest();
    const command = normalizeSheinCommand(input.command);
    if (!command || !isAccessToken(input.accessToken)) throw invalidRequest();

    const { operation, storeId } = command;
    const deadline = Number.isFinite(execution.deadline) ? (execution.deadline as number) : Date.now() + requestTimeoutMs;
    const path = `api/v1/plugin/shein/stores/${storeId}/operations/${operation}`;
    const options: CloudRequestOptions = {
      method: "POST",
      accessToken: input.accessToken,
      body: commandBody(command),
      publicationResponseBudget: operation === "publish_or_edit",
      allowArrayData: propertiesOf(operation).large === "list",
    };

    const prepare = async () => {
      requirePending(execution.signal, deadline);
      const token = await execution.beforeDispatch?.();
      if (token !== undefined) {
        if (!isAccessToken(token)) throw invalidRequest();
        options.accessToken = token;
      }
      requirePending(execution.signal, deadline);
    };
    const send = () => request(path, options);
    const data = await enqueueSheinCommand(() => requestSheinCommandWithRateLimitRetry(operation, prepare, send, sleep));
    return checkedResult(command, data);
  };
}

function commandBody({ operation, requestId, payload, sourcePublication, confirmedRepublication }: SheinCommand): JsonRecord {
  if (propertiesOf(operation).kind !== "write") return { payload };
  return {
    requestId,
    payload,
    ...(sourcePublication && { sourcePublication }),
    ...(confirmedRepublication && { confirmedRepublication }),
  };
}

function requirePending(signal: AbortSignal | undefined, deadline: number): void {
  if (signal?.aborted) throw knownError("REQUEST_CANCELLED", { statusCode: 409 });
  if (Date.now() >= deadline) throw knownError("QUEUE_TIMEOUT", { statusCode: 408 });
}

/** Sends a command at most three times. A write is sent once: whether it took effect is settled by a query, never by a repeat. */
async function requestSheinCommandWithRateLimitRetry(
  operation: SheinOperation,
  prepare: () => Promise<void>,
  send: () => Promise<JsonRecord>,
  sleep: SheinRelayOptions["sleep"],
): Promise<JsonRecord> {
  for (let attempt = 0; ; attempt += 1) {
    await prepare();
    try {
      return await send();
    } catch (error) {
      if (!(error instanceof CloudClientError)) throw error;
      await sleep(delayBeforeRepeat(operation, error, attempt));
    }
  }
}

/** The wait before the next send; throws what ends the command when there is none. */
function delayBeforeRepeat(operation: SheinOperation, error: CloudClientError, attempt: number): number {
  const { kind } = propertiesOf(operation);
  const transient = error.code === "SERVICE_UNAVAILABLE" && error.retryable;
  if (transient && attempt < LAST_ATTEMPT && kind === "read") {
    return AUTHORIZATION_TRANSIENT_RETRY_DELAYS_MS[attempt] as number;
  }
  // A cool-down of the member service can take minutes: the Core waits for it, not this queue.
  if (error.statusCode !== 429 || error.code === "GATEWAY_RATE_LIMITED") throw error;
  if (kind === "write" || kind === "confirmation") {
    const retryAfterMs = error.retryAfterMs || WRITE_RATE_LIMIT_WAIT_MS;
    throw new CloudClientError("RATE_LIMITED", "提交请求暂时受限，请稍后重新检查", { statusCode: 429, retryable: true, retryAfterMs });
  }
  if (attempt === LAST_ATTEMPT) {
    const { retryAfterMs } = error;
    throw new CloudClientError("SHEIN_RATE_LIMITED", "SHEIN 请求过于频繁，请稍后重试", { statusCode: 429, retryable: true, retryAfterMs });
  }
  return error.retryAfterMs || (SHEIN_RATE_LIMIT_RETRY_DELAYS_MS[attempt] as number);
}

function checkedResult(command: SheinCommand, data: JsonRecord): unknown {
  const result = normalizeSheinCommandResult(command, data);
  if (command.operation === "query_store_info" && isRecord(result)) {
    const supplierId = (isRecord(result.storeInfo) ? result.storeInfo.supplierId : undefined) ?? result.supplierId;
    if (supplierId !== undefined && supplierId !== null && String(supplierId).trim() !== command.storeId) {
      throw knownError("STORE_ID_MISMATCH", { statusCode: 409 });
    }
  }
  if (!result) throw knownError("RESPONSE_INVALID");
  return result;
}
