import { randomBytes } from "node:crypto";
import { once } from "node:events";
import { createServer, type IncomingMessage, type Server, type ServerResponse } from "node:http";
import type { AddressInfo, Socket } from "node:net";

import { BrokerInputError, failureReply, type GatewayLogger, logSafeGatewayFailure } from "./broker-errors";
import { hasValidCapability, isLocalCaller, readBody, singleHeader, writeJson } from "./broker-http";
import { type AcceptedRequest, createRoutes, type GatewayExecutors, type Route } from "./broker-routes";

export { BrokerInputError, logSafeGatewayFailure, SAFE_UPSTREAM_ERRORS } from "./broker-errors";
export {
  COMMAND_PATH,
  SHEIN_IMAGE_UPLOAD_PATH,
  SHEIN_OAUTH_AUTHORIZATION_PATH,
  SHEIN_OAUTH_EXCHANGE_PATH,
  SHEIN_STORE_MIGRATION_PATH,
  SHEIN_STORE_UNBIND_PATH,
} from "./broker-routes";

/** The word before the capability in the `Authorization` header. */
export const CAPABILITY_SCHEME = "LumoraCapability";

const DEFAULT_REQUEST_BODY_TIMEOUT_MS = 10_000;
/**
 * Counted from the arrival of the request, not from the end of its body. A body that takes 8 s to
 * come in leaves 22 s for the execution.
 */
const EXECUTION_TIME_MS = 30_000;

/** What the Core needs to reach the broker. The capability is new with every listener and is never logged. */
export interface GatewayEndpoint {
  readonly origin: string;
  readonly capability: string;
}

export interface GatewayBrokerOptions extends GatewayExecutors {
  logger?: GatewayLogger | undefined;
  requestBodyTimeoutMs?: number | undefined;
}

export interface GatewayBroker {
  start(): Promise<GatewayEndpoint>;
  stop(): Promise<void>;
  address(): GatewayEndpoint | null;
}

function checkOptions(options: GatewayBrokerOptions): void {
  if (typeof options.authorizeRequest !== "function") throw new TypeError("authorizeRequest must be a function");
  const optional = [
    "authorizeStoreWrite", "authorizeNegotiation", "authorizePublishReview", "authorizeMigration", "authorizeStoreUnbind",
    "authorizeOAuthAuthorization", "authorizeOAuthExchange", "authorizeImageUpload",
  ] as const;
  for (const name of optional) {
    if (options[name] !== undefined && typeof options[name] !== "function") throw new TypeError(`${name} must be a function`);
  }
  if (options.logger !== undefined && typeof options.logger?.warn !== "function") {
    throw new TypeError("logger.warn must be a function");
  }
  const timeout = options.requestBodyTimeoutMs;
  if (timeout !== undefined && !(Number.isSafeInteger(timeout) && timeout >= 1)) {
    throw new TypeError("requestBodyTimeoutMs must be a positive integer");
  }
}

/** The loopback service through which the Core reaches all that needs the member's account. */
export function createSheinGatewayBroker(options: GatewayBrokerOptions): GatewayBroker {
  checkOptions(options);
  const { logger, requestBodyTimeoutMs = DEFAULT_REQUEST_BODY_TIMEOUT_MS } = options;
  const routes = createRoutes(options);
  /** Connections that have sent no complete request head: nothing is owed to them when the broker stops. */
  const silent = new Set<Socket>();
  let listener: Server | undefined;
  let endpoint: GatewayEndpoint | null = null;
  let starting: Promise<GatewayEndpoint> | undefined;
  let stopped = false;

  // The order decides which refusal a caller sees. The capability is checked before readBody, so a
  // caller without it cannot make the process take in a body, and the parsed value reaches
  // route.accept only after the other checks have passed.
  async function acceptRequest(request: IncomingMessage, route: Route | undefined, authorization: Buffer): Promise<AcceptedRequest> {
    if (!route) throw new BrokerInputError(404, "ROUTE_NOT_FOUND", "Gateway route not found.");
    if (request.method !== "POST") throw new BrokerInputError(405, "METHOD_NOT_ALLOWED", "Gateway method not allowed.");
    if (!hasValidCapability(request, authorization)) {
      throw new BrokerInputError(401, "INVALID_CAPABILITY", "Gateway authorization failed.");
    }
    // A route names the moment of its check. With "late", a body that is not JSON is answered with
    // 400 before a foreign caller would get 403; a route without localOnly passes both calls.
    const requireLocalCaller = (check: "early" | "late") => {
      if (route.localOnly?.check !== check || isLocalCaller(request)) return;
      throw new BrokerInputError(403, "INVALID_ORIGIN", route.localOnly.refusal);
    };
    requireLocalCaller("early");
    if (singleHeader(request, "content-type") !== "application/json") {
      throw new BrokerInputError(415, "UNSUPPORTED_MEDIA_TYPE", "Gateway commands require application/json.");
    }
    const body = parseBody(await readBody(request, route.maximumBytes, requestBodyTimeoutMs));
    requireLocalCaller("late");
    return route.accept(body);
  }

  async function handle(request: IncomingMessage, response: ServerResponse, authorization: Buffer): Promise<void> {
    const arrivedAt = Date.now();
    const caller = new AbortController();
    // The close event also follows a reply that was sent in full. Only when the connection ended
    // earlier is the signal aborted, which tells accepted.run that nobody waits any more.
    response.once("close", () => {
      if (!response.writableFinished) caller.abort();
    });
    const route = routes.get(request.url ?? "");
    // Stays undefined until all checks have passed. The catch block reads it to tell a refused
    // request, which is not logged, from one that failed while it ran.
    let accepted: AcceptedRequest | undefined;
    try {
      accepted = await acceptRequest(request, route, authorization);
      const reply = await accepted.run({ signal: caller.signal, deadline: arrivedAt + EXECUTION_TIME_MS });
      writeJson(request, response, 200, reply, requestBodyTimeoutMs);
    } catch (error) {
      const failed = { route: route?.key ?? "", operation: accepted?.operation ?? "", error };
      if (accepted) logSafeGatewayFailure(logger, { ...failed, durationMs: Date.now() - arrivedAt });
      const { statusCode, dataId, ...details } = failureReply({ ...failed, expectedDataId: accepted?.expectedDataId });
      writeJson(request, response, statusCode, JSON.stringify({ ok: false, dataId, error: details }), requestBodyTimeoutMs);
    }
  }

  async function open(): Promise<GatewayEndpoint> {
    const capability = randomBytes(32).toString("base64url");
    const authorization = Buffer.from(`${CAPABILITY_SCHEME} ${capability}`);
    // Without a Host header a request still gets the reply of its route.
    const server = createServer({ requireHostHeader: false }, (request, response) => {
      silent.delete(request.socket);
      void handle(request, response, authorization);
    });
    server.on("connection", (socket: Socket) => {
      silent.add(socket);
      socket.once("close", () => silent.delete(socket));
    });
    server.listen({ host: "127.0.0.1", port: 0, exclusive: true });
    // once rejects if the server emits an error first, so a failed listen reaches the caller of
    // start. Afterwards its own error listener is gone, and an error event without a listener
    // would be thrown.
    await once(server, "listening");
    // A connection that could not be taken, for want of file handles for one, must not end the host.
    server.on("error", () => undefined);
    // stop may have been called during the wait. The server is then closed here and never becomes
    // the listener, so stop finds nothing left to close.
    if (stopped) {
      server.close();
      throw stoppedError();
    }
    listener = server;
    endpoint = Object.freeze({ origin: `http://127.0.0.1:${(server.address() as AddressInfo).port}`, capability });
    return endpoint;
  }

  return Object.freeze({
    async start() {
      if (stopped) throw stoppedError();
      // Overlapping calls share one promise, and so one port and one capability. A failed opening
      // is kept as well.
      starting ??= open();
      return starting;
    },
    async stop() {
      // Set before the first await, so that an opening still under way sees it.
      stopped = true;
      endpoint = null;
      await starting?.catch(() => undefined);
      const open = listener;
      listener = undefined;
      if (!open?.listening) return;
      const closed = new Promise<void>((resolve, reject) => {
        open.close((error) => (error ? reject(error) : resolve()));
      });
      // close takes no new connections but waits for the open ones. A socket that never sent a
      // request could hold it up, while requests already being handled may finish.
      for (const socket of silent) socket.destroy();
      await closed;
    },
    address: () => endpoint,
  });
}

function parseBody(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    throw new BrokerInputError(400, "INVALID_COMMAND", "Invalid gateway command.");
  }
}

function stoppedError(): Error {
  return new Error("The gateway broker has stopped");
}
