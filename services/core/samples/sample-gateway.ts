/*
 * Answers the broker's requests within this process by calling the member service's route
 * handlers. The returned function turns the body into plain JSON, lets `answer` find and run the
 * route, and wraps the result or a `MemberServiceError` in the broker's reply form. Most paths are
 * translated by `routeOf`, while publish review and store bindings have their own steps in
 * `answer`. Handlers and state are opened at the first request and shared by those that follow.
 */
import { join } from "node:path";
import { failureReply } from "../../../desktop/gateway/broker-errors";
import { normalizeBindingsResult } from "../../../desktop/gateway/member/cloud-store-bindings";
import { normalizePublishReviewRequest, projectPublishReview } from "../../../desktop/gateway/publish-review-wire";
import { DEMO_ACCOUNT } from "../../member/accounts";
import type { ServiceContext } from "../../member/context";
import { MemberServiceError } from "../../member/errors";
import { createOAuth } from "../../member/oauth-routes";
import { createPictures } from "../../member/pictures";
import { matchRoute, type MemberCall } from "../../member/routes";
import { sheinRoutes } from "../../member/shein/shein-side";
import { openState } from "../../member/state";
import { createStores } from "../../member/stores";
import type { GatewayTransport } from "../gateway";

type Body = Record<string, unknown>;

/** The member service's route behind each of the broker's. */
function routeOf(path: string, body: Body): { key: string; method: string; path: string; body: Body } | undefined {
  // Both values move into the path for store routes, which therefore get `rest`; store-write and
  // OAuth receive the whole body.
  const { storeId, operation, ...rest } = body;
  const store = `shein/stores/${String(storeId)}`;
  switch (path) {
    case "/v1/commands":
      return { key: "command", method: "POST", path: `${store}/operations/${String(operation)}`, body: rest };
    case "/v1/stores/shein/write":
      return { key: "store-write", method: "POST", path: "shein/store-write", body };
    case "/v1/stores/shein/negotiation":
      return { key: "negotiation", method: "POST", path: `${store}/negotiation`, body: rest };
    case "/v1/uploads/shein-image":
      return { key: "image-upload", method: "POST", path: `${store}/images/upload`, body: rest };
    case "/v1/oauth/authorization":
    case "/v1/oauth/exchange":
      return { key: "oauth", method: "POST", path: path.replace("/v1/", "shein/"), body };
    default:
      return undefined;
  }
}

/** SHEIN for a Core that runs without the host: the member service's own answers, in this process. */
export function sampleTransport(dataDir: string, now: () => number): GatewayTransport {
  // Stays undefined until the first request, so a transport that is never used opens no state.
  let handle: ((method: string, path: string, body: Body) => unknown) | undefined;

  function open() {
    const folder = join(dataDir, "sample-shein");
    const state = openState(folder);
    const pictures = createPictures({ folder });
    const context: ServiceContext = { state, now, folder, baseUrl: () => "https://shein.example/" };
    const stores = createStores(context);
    const routes = [...sheinRoutes(context, { stores, pictures, sessions: { isActive: () => true } }), ...createOAuth(context, stores).routes];
    // Every call acts as the demo account, in one fixed session that counts as active.
    const caller = { member: { dataId: DEMO_ACCOUNT.dataId }, session: { id: "core", deviceName: "本机" } };

    return async (method: string, path: string, body: Body) => {
      const match = matchRoute(routes, method, path);
      if (!match) throw new MemberServiceError("NOT_FOUND");
      // The `await` matters: without it `finally` would save before an asynchronous handler had
      // finished. A handler that throws is saved too, as it may have changed the state before
      // failing.
      try {
        return await match.route.handle({ ...caller, params: match.params, query: new URLSearchParams(), body } as MemberCall);
      } finally {
        state.save();
      }
    };
  }

  async function answer(path: string, body: Body): Promise<unknown> {
    // `open` runs without a pause, so requests arriving together still share one state.
    handle ??= open();
    if (path === "/v1/publish/review") {
      // `expectedDataId` comes after the spread, so a value in the body cannot replace it.
      const review = normalizePublishReviewRequest({ ...body, expectedDataId: DEMO_ACCOUNT.dataId });
      // Also catches a request that did not normalize, since its action is then undefined.
      if (review?.lookup.action !== "request") throw new MemberServiceError("INVALID_REQUEST");
      return projectPublishReview(await handle("GET", `shein/publish-review/requests/${review.lookup.data.id}`, {}), review);
    }
    if (path !== "/v1/stores/shein/bindings") {
      const route = routeOf(path, body);
      // A path unknown to `routeOf` is posted unchanged, and ends as NOT_FOUND if no route matches
      // it.
      return handle(route?.method ?? "POST", route?.path ?? path, route?.body ?? body);
    }
    // Metadata goes in before the bindings are read, so the answer can already reflect it.
    if ((body.stores as unknown[]).length) await handle("POST", "shein/stores/binding-metadata", body);
    return normalizeBindingsResult(await handle("GET", "shein/stores/bindings", {}));
  }

  return async (path, given) => {
    // What crosses the broker is text.
    const body = JSON.parse(JSON.stringify(given)) as Body;
    try {
      // The clone keeps the caller from changing the service's state through the answer.
      return { status: 200, value: { ok: true, data: structuredClone(await answer(path, body)) } };
    } catch (error) {
      // Anything else is a programming error or a broken environment, and must not pass for an
      // answer of the service.
      if (!(error instanceof MemberServiceError)) throw error;
      // Seconds become milliseconds: 3 gives 3000, and no delay gives 0.
      const failure = { code: error.code, statusCode: error.status, retryAfterMs: (error.retryAfterSeconds ?? 0) * 1000 };
      // The route is looked up again only for its key, which is empty for review and bindings. The
      // status code is split off because it belongs to the reply, not to the error details.
      const { statusCode, ...details } = failureReply({ route: routeOf(path, body)?.key ?? "", operation: String(body.operation), error: failure });
      return { status: statusCode, value: { ok: false, error: details } };
    }
  };
}
