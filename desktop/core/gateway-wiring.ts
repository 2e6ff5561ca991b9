/*
 * Owns one loopback broker at a time and turns its requests into calls on the signed-in account
 * session. start builds the broker with the executors and stores its endpoint, and stop takes both
 * away. The executors look the session up per request, so a broker that outlives a sign-out
 * refuses instead of using an old session.
 */
import type { AccountSession } from "../account/types";
import type { HostLogger } from "../shared/configure-logging";
import type { GatewayExecutors } from "../gateway/broker-routes";
import { createSheinGatewayBroker, type GatewayBroker, type GatewayEndpoint } from "../gateway/shein-gateway-broker";

export interface GatewayWiringOptions {
  log: HostLogger;
  createBroker?: typeof createSheinGatewayBroker;
  /** The account session while the member is signed in. */
  signedInSession(): AccountSession | undefined;
  /**
   * Remembers the page that shows the stores now; the result tells that page of a new store,
   * unless the member, the window or its page has changed since.
   */
  watchWorkbench(): (externalStoreId: string) => void;
}

export interface GatewayWiring {
  start(): Promise<GatewayEndpoint>;
  endpoint(): GatewayEndpoint | undefined;
  stop(): Promise<void>;
}

/** Runs the loopback broker through which the Core reaches the member account. */
export function createGatewayWiring({
  log,
  createBroker = createSheinGatewayBroker,
  signedInSession,
  watchWorkbench,
}: GatewayWiringOptions): GatewayWiring {
  // Set before the broker's own start is awaited, so that a stop during the start can reach it.
  // The endpoint follows once the start has succeeded.
  let broker: GatewayBroker | undefined;
  let endpoint: GatewayEndpoint | undefined;

  function session(): AccountSession {
    const current = signedInSession();
    if (!current) throw new Error("SHEIN gateway authorization is unavailable.");
    return current;
  }

  // Required makes a forgotten executor a type error even where the broker treats it as optional.
  // The async wrappers turn the throw of session() into a rejected promise.
  const executors: Required<GatewayExecutors> = {
    authorizeRequest: async (command, execution) => session().executeSheinCommand(command, execution),
    authorizeMigration: async (migration) => session().migrateSheinStoreCredentials(migration),
    authorizeStoreUnbind: async (unbind) => session().unbindSheinStore(unbind),
    authorizeOAuthAuthorization: async (input) => session().createSheinOAuthAuthorization(input),
    authorizeOAuthExchange: async (exchange) => {
      // Taken before the exchange is awaited, so that the page remembered is the one shown when
      // the request came in. If the exchange fails, nothing is announced.
      const announce = watchWorkbench();
      const { externalStoreId, displayName, siteCode, configured, businessMode } = await session().exchangeSheinOAuth(exchange);
      announce(externalStoreId);
      // Built field by field, so that whatever else the session returns, such as the openKey in
      // the test's answer, does not reach the broker.
      return { externalStoreId, displayName, siteCode, configured, businessMode };
    },
    authorizeStoreBindings: async (bindings) => session().syncSheinStoreBindings(bindings),
    authorizeAccountCloud: async (command, execution) => session().executeAccountCloud(command, execution),
    authorizeCore: async (request) => session().authorizeCore(request),
    authorizeStoreWrite: async (command) => session().storeWrite(command),
    authorizeNegotiation: async (command) => session().negotiation(command),
    authorizePublishReview: async (command) => session().publishReview(command),
    authorizeImageUpload: async (upload) => session().uploadSheinImage(upload),
  };

  return {
    endpoint: () => endpoint,
    async start() {
      if (endpoint) return endpoint;
      // Called for its throw alone: without a signed-in member no broker is created.
      session();
      const created = createBroker({ ...executors, logger: log });
      broker = created;
      const started = await created.start();
      // A stop that came in between has already taken this broker.
      if (broker === created) endpoint = started;
      // Just the origin is logged, because the endpoint also carries the capability.
      log.info("[shein-gateway] loopback broker ready", { origin: started.origin });
      return started;
    },
    async stop() {
      // Both variables are cleared before the wait, so endpoint() is empty at once and a start in
      // the meantime makes a new broker. A repeated stop finds no broker and does nothing.
      const stopped = broker;
      broker = undefined;
      endpoint = undefined;
      await stopped?.stop();
    },
  };
}
