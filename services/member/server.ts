/*
 * Answers the member API over HTTPS. A request's body is read first; the path then leads to a
 * control call under `/__dev/`, a public file, or a route below the base path. Handlers return
 * plain data or throw a MemberServiceError, and both become a JSON envelope with `ok` set to true
 * or false. The state is saved once a handler has run, before its reply is sent. A fault taken
 * from the controls can delay, replace or cut off a route's answer.
 */
import { createServer, type Server } from "node:https";
import type { IncomingMessage, ServerResponse } from "node:http";
import { isRecord } from "../../contracts/checks/contract-values";
import type { Certificate } from "./certificate";
import type { Controls } from "./controls";
import { MemberServiceError, refuse } from "./errors";
import type { PublicFile } from "./public-file";
import { matchRoute, type Route } from "./routes";
import type { Sessions } from "./sessions";
import type { MemberState } from "./state";

const BASE_PATH = "/api/v1/plugin/";
/**
 * Counted in bytes as received, before decoding: 16,777,216 are still admitted, one more is not.
 */
const BODY_LIMIT = 16 * 1024 * 1024;

interface Reply {
  status: number;
  body: unknown;
  retryAfterSeconds?: number;
}

export interface MemberServerOptions {
  certificate: Certificate;
  state: MemberState;
  sessions: Sessions;
  routes: readonly Route[];
  controls: Controls;
  publicFile(path: string): PublicFile | undefined;
}

export function createMemberServer({ certificate, state, sessions, routes, controls, publicFile }: MemberServerOptions): Server {
  return createServer({ key: certificate.key, cert: certificate.cert }, (request, response) => {
    // Catches what fails outside replyOf, such as a request stream that breaks off. Headers may
    // already be out by then, so the connection is dropped instead of answered.
    void answer(request, response).catch((error: unknown) => {
      console.error("[member] request failed", error);
      response.destroy();
    });
  });

  async function answer(request: IncomingMessage, response: ServerResponse) {
    // The base only makes a relative request target parseable; nothing but the path and the query
    // is read from the result.
    const url = new URL(request.url ?? "/", "https://127.0.0.1");
    const method = request.method ?? "GET";
    // Read before any routing, so the control calls and the record below get the body too. An
    // unreadable body is undefined here and is refused only in handle.
    const body = await readBody(request);
    if (url.pathname.startsWith("/__dev/")) return send(response, await controlReply(method, url.pathname, body));
    // Comes before the base path check and asks for no bearer, so a file is served wherever its
    // path lies.
    const file = method === "GET" ? publicFile(url.pathname) : undefined;
    if (file) return void response.writeHead(200, { "content-type": file.contentType, "cache-control": "max-age=86400" }).end(file.content);
    if (!url.pathname.startsWith(BASE_PATH)) return send(response, failure(new MemberServiceError("NOT_FOUND")));

    const path = url.pathname.slice(BASE_PATH.length);
    // Recorded before the fault and the route match, so calls that are faulted or match no route
    // are recorded as well.
    controls.record(method, path, body);
    const fault = controls.takeFault(path);
    if (fault?.delayMs) await new Promise((resolve) => setTimeout(resolve, fault.delayMs));
    // Held back as a function because the fault decides whether the handler runs at all.
    const perform = () => replyOf(() => handle(method, path, url.searchParams, request, body));
    // A fault that only delays still gets the real answer.
    if (!fault || (fault.status === undefined && !fault.malformed && !fault.afterEffect)) return send(response, await perform());
    // The handler runs and its state is saved, but its reply is dropped. With no status or
    // malformed body asked for, control falls through to the destroy below, and the client sees a
    // broken connection after a call that took effect.
    if (fault.afterEffect) await perform();
    if (fault.status !== undefined) {
      const error = { code: fault.code ?? "SERVICE_UNAVAILABLE", message: "injected" };
      return send(response, { status: fault.status, body: { ok: false, error }, retryAfterSeconds: fault.retryAfter });
    }
    if (fault.malformed) return void response.writeHead(200, { "content-type": "application/json" }).end("{\"ok\":true,");
    response.destroy();
  }

  // The checks run in a fixed order: route, body, bearer, password. An unknown path is therefore
  // NOT_FOUND even without a bearer.
  async function handle(method: string, path: string, query: URLSearchParams, request: IncomingMessage, body: unknown): Promise<unknown> {
    const match = matchRoute(routes, method, path);
    if (!match) refuse("NOT_FOUND");
    if (!isRecord(body)) refuse("INVALID_REQUEST");
    const call = { params: match.params, query, body };
    if (match.route.access === "open") return match.route.handle(call);
    // A missing header and a malformed one both give no match and end in the same refusal. The
    // issued tokens, 43 base64url characters, fit this pattern.
    const bearer = /^Bearer ([A-Za-z0-9._-]{1,8192})$/.exec(request.headers.authorization ?? "")?.[1];
    const { member, session } = bearer ? sessions.authenticate(bearer) : refuse("AUTHENTICATION_REQUIRED");
    if (member.mustChangePassword && match.route.access === "member") refuse("PASSWORD_CHANGE_REQUIRED");
    return match.route.handle({ ...call, member, session });
  }

  /** A refused call may have left a trace too (a request known as rejected), so the state is saved either way. */
  async function replyOf(action: () => unknown): Promise<Reply> {
    try {
      // The await must stay inside the try: without it, a rejected promise from an async handler
      // would pass by the catch below.
      return { status: 200, body: { ok: true, data: await action() } };
    } catch (error) {
      if (error instanceof MemberServiceError) return failure(error);
      // The details go to the log alone; the client learns only that the service is unavailable.
      console.error("[member] unexpected failure", error);
      return failure(new MemberServiceError("SERVICE_UNAVAILABLE"));
    } finally {
      state.save();
    }
  }

  async function controlReply(method: string, path: string, body: unknown): Promise<Reply> {
    return replyOf(() => controls.handle(method, path.slice("/__dev/".length), isRecord(body) ? body : {}));
  }
}

function failure(error: MemberServiceError): Reply {
  return { status: error.status, body: { ok: false, error: { code: error.code, message: error.code } }, retryAfterSeconds: error.retryAfterSeconds };
}

function send(response: ServerResponse, reply: Reply) {
  const retryAfter = reply.retryAfterSeconds === undefined ? {} : { "retry-after": String(reply.retryAfterSeconds) };
  response.writeHead(reply.status, { "content-type": "application/json; charset=utf-8", "cache-control": "no-store", ...retryAfter });
  response.end(JSON.stringify(reply.body));
}

/** The parsed body; an empty record without one; undefined when it is no JSON or too large. */
async function readBody(request: IncomingMessage): Promise<unknown> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of request as AsyncIterable<Buffer>) {
    size += chunk.length;
    // Past the limit the chunks are dropped but reading goes on, so memory stays bounded and the
    // request is still drained before it is answered.
    if (size <= BODY_LIMIT) chunks.push(chunk);
  }
  if (size > BODY_LIMIT) return undefined;
  if (size === 0) return {};
  try {
    // Joined before decoding, since a multi-byte character may be split between two chunks.
    return JSON.parse(Buffer.concat(chunks).toString("utf8"));
  } catch {
    return undefined;
  }
}
