import { timingSafeEqual } from "node:crypto";
import { createServer, type IncomingMessage, type Server, type ServerResponse } from "node:http";
import { MAX_UPLOAD_BYTES, UPLOAD_TOO_LARGE } from "../../contracts/core/uploads";
import type { IncomingCall, OutgoingAnswer } from "./app";
import { noticePage } from "./notice-page";
import { FileAnswer } from "./router";

export interface ServerOptions {
  token: string;
  accessLog: boolean;
  answer(call: IncomingCall): Promise<OutgoingAnswer>;
}

/**
 * What the seller's own browser opens, which has no token: the return from an authorization, guarded by its state,
 * and exported files, whose ids nobody can guess.
 */
const OPEN_PATHS = /^\/api\/(shein\/auth\/callback|exports\/records\/[0-9a-f]{32}\/(file|manifest))$/;

// The page asks for up to 1,000 products by id in one address.
const MAX_HEADER_BYTES = 128 * 1024;

export function createCoreServer({ token, accessLog, answer }: ServerOptions): Server {
  return createServer({ maxHeaderSize: MAX_HEADER_BYTES }, (request, response) => {
    // Whatever goes wrong with one request, the Core stays for the others.
    handle(request, response).catch((error: unknown) => {
      console.error("请求处理出错", error);
      response.destroy();
    });
  });

  async function handle(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { method = "GET", url = "/" } = request;
    const path = url.split("?")[0] ?? "";
    if (accessLog) response.on("finish", () => console.log(`${method} ${path} ${response.statusCode}`));

    allowPage(request, response);
    if (method === "OPTIONS") return send(response, { status: 204 });
    if (path === "/health") return send(response, { status: 200, value: { service: "Trovel Core", status: "ok" } });
    if (!OPEN_PATHS.test(path) && !hasToken(request, token)) {
      return send(response, { status: 401, value: { detail: "本地服务拒绝了未授权的请求" } });
    }
    const body = await readBody(request).catch(() => undefined);
    if (!body) return send(response, { status: 413, value: { detail: UPLOAD_TOO_LARGE } });
    const outcome = await answer({ method, url, contentType: request.headers["content-type"], body });
    return send(response, OPEN_PATHS.test(path) ? readable(outcome) : outcome);
  }
}

/** The page runs from a file (origin "null" or "file://") or a local development server; other sites get no access. */
function allowPage(request: IncomingMessage, response: ServerResponse): void {
  const { origin } = request.headers;
  response.setHeader("Vary", "Origin");
  if (!origin || !/^(null|file:\/\/|https?:\/\/(localhost|127\.0\.0\.1)(:\d+)?)$/.test(origin)) return;
  response.setHeader("Access-Control-Allow-Origin", origin);
  response.setHeader("Access-Control-Allow-Methods", "GET, POST, PUT, PATCH, DELETE");
  response.setHeader("Access-Control-Allow-Headers", "Content-Type, X-Shein-Local-Token");
  response.setHeader("Access-Control-Max-Age", "600");
}

function hasToken(request: IncomingMessage, token: string): boolean {
  if (!token) return true;
  const expected = Buffer.from(token);
  const given = Buffer.from(String(request.headers["x-shein-local-token"] ?? ""));
  return given.length === expected.length && timingSafeEqual(given, expected);
}

async function readBody(request: IncomingMessage): Promise<Uint8Array> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of request as AsyncIterable<Buffer>) {
    size += chunk.length;
    if (size > MAX_UPLOAD_BYTES) throw new Error("Body too large");
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
}

/** In a browser a refusal is a page with its sentence. */
function readable({ status, value }: OutgoingAnswer): OutgoingAnswer {
  if (status < 400) return { status, value };
  return { status, value: noticePage("未能完成", (value as { detail: string }).detail) };
}

function send(response: ServerResponse, { status, value }: OutgoingAnswer): void {
  response.statusCode = status;
  if (value === undefined) {
    response.end();
  } else if (value instanceof FileAnswer) {
    response.setHeader("Content-Type", value.contentType);
    response.setHeader("X-Content-Type-Options", "nosniff");
    if (value.filename) {
      response.setHeader("Content-Disposition", `attachment; filename*=UTF-8''${encodeURIComponent(wholeCharacters(value.filename))}`);
    }
    response.end(value.bytes);
  } else {
    response.setHeader("Content-Type", "application/json; charset=utf-8");
    // Orders and settings must not stay behind in a browser's cache.
    response.setHeader("Cache-Control", "no-store");
    response.end(JSON.stringify(value));
  }
}

/** A title cut in the middle of an emoji has half a character at its end, which no address can carry. */
const wholeCharacters = (text: string) => text.replaceAll(/\p{Surrogate}/gu, "");
