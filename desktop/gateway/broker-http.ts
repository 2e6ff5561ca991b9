import { timingSafeEqual } from "node:crypto";
import type { IncomingMessage, ServerResponse } from "node:http";

import { BrokerInputError } from "./broker-errors";

/** The value of a header that was sent exactly once. The parsed header object would hide a second copy. */
export function singleHeader(request: IncomingMessage, name: string): string | undefined {
  const { rawHeaders } = request;
  let found: string | undefined;
  for (let index = 0; index < rawHeaders.length; index += 2) {
    if (rawHeaders[index]?.toLowerCase() !== name) continue;
    if (found !== undefined) return undefined;
    found = rawHeaders[index + 1];
  }
  return found;
}

export function hasValidCapability(request: IncomingMessage, expected: Buffer): boolean {
  const given = Buffer.from(singleHeader(request, "authorization") ?? "");
  return given.length === expected.length && timingSafeEqual(given, expected);
}

/** Only a process on this machine that is no web page: pages always name their origin or another host. */
export function isLocalCaller(request: IncomingMessage): boolean {
  const { localPort, remoteAddress } = request.socket;
  return (
    !("origin" in request.headers) &&
    (remoteAddress === "127.0.0.1" || remoteAddress === "::ffff:127.0.0.1") &&
    singleHeader(request, "host") === `127.0.0.1:${localPort}`
  );
}

export function readBody(request: IncomingMessage, limit: number, timeoutMs: number): Promise<string> {
  const tooLarge = () => new BrokerInputError(413, "REQUEST_TOO_LARGE", `Gateway request exceeds ${limit} bytes.`);
  const announced = request.headers["content-length"] ?? "";
  if (/^\d+$/.test(announced) && Number(announced) > limit) return Promise.reject(tooLarge());

  return new Promise((resolve, reject) => {
    const chunks: Buffer[] = [];
    let size = 0;
    const refuse = (error: BrokerInputError) => {
      clearTimeout(timer);
      request.off("data", keep);
      reject(error);
    };
    const keep = (chunk: Buffer) => {
      size += chunk.length;
      if (size > limit) refuse(tooLarge());
      else chunks.push(chunk);
    };
    const breakOff = () => {
      if (!request.readableEnded) refuse(new BrokerInputError(400, "INVALID_COMMAND", "Invalid gateway command."));
    };
    const timer = setTimeout(() => refuse(new BrokerInputError(408, "REQUEST_TIMEOUT", "Gateway request body timed out.")), timeoutMs);
    timer.unref();
    request.on("data", keep);
    request.once("end", () => {
      clearTimeout(timer);
      resolve(Buffer.concat(chunks, size).toString("utf8"));
    });
    request.once("error", breakOff);
    request.once("close", breakOff);
  });
}

/** Writes the whole reply, unless one has begun or the caller has gone. */
export function writeJson(request: IncomingMessage, response: ServerResponse, statusCode: number, text: string, drainMs: number): void {
  if (response.headersSent || response.destroyed) return;
  response.writeHead(statusCode, {
    "Cache-Control": "no-store",
    Connection: "close",
    "Content-Length": Buffer.byteLength(text),
    "Content-Type": "application/json; charset=utf-8",
    "X-Content-Type-Options": "nosniff",
    ...(statusCode === 405 && { Allow: "POST" }),
  });
  if (request.readableEnded || statusCode === 408) {
    response.end(text);
    return;
  }
  // The connection closes with the response. A caller that is still sending would see a reset in place of
  // its reply, so the rest of the body is read away first.
  response.write(text);
  const finish = () => {
    clearTimeout(timer);
    response.end();
  };
  const timer = setTimeout(finish, drainMs);
  timer.unref();
  request.once("end", finish);
  request.once("close", finish);
  request.resume();
}
