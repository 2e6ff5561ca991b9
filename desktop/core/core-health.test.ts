/*
 * Runs the health probes against a real HTTP server on the loopback interface, with one small
 * listener for each case. healthOf starts the server and returns probes aimed at it, and the hook
 * after each test takes it down through the shared variable. The silent cases last about a second,
 * until the probe's own timeout.
 */
import { createServer, type RequestListener, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { afterEach, expect, it } from "vitest";
import { createCoreHealth } from "./core-health";

let server: Server | undefined;
afterEach(() => {
  // A listener that never answers may leave its connection open, and close alone does not cut off
  // a request in progress.
  server?.closeAllConnections();
  server?.close();
});

async function healthOf(listener: RequestListener) {
  const listening = createServer(listener);
  server = listening;
  // Port 0 lets the system choose a free port, which is known only once listening has begun.
  await new Promise<void>((resolve) => listening.listen(0, "127.0.0.1", resolve));
  const { port } = listening.address() as AddressInfo;
  // The trailing slash is deliberate: the probe has to drop it, or it would ask for "//health" and
  // miss the path the listeners compare with.
  return createCoreHealth({ baseUrl: `http://127.0.0.1:${port}/`, localApiToken: "token" });
}

const healthy = JSON.stringify({ service: "Trovel Core", status: "ok" });

// Padding with spaces keeps the JSON valid, so length alone separates 8192 from 8193. The redirect
// leads to a healthy answer, so following it would wrongly pass.
it.each<[string, boolean, RequestListener]>([
  ["the Core's answer", true, (request, response) => response.end(request.url === "/health" ? healthy : "")],
  ["the longest answer", true, (_, response) => response.end(healthy.padEnd(8192))],
  ["a longer answer", false, (_, response) => response.end(healthy.padEnd(8193))],
  ["another status", false, (_, response) => response.writeHead(503).end(healthy)],
  ["a redirect", false, (request, response) => (request.url === "/health" ? response.writeHead(302, { location: "/other" }).end() : response.end(healthy))],
  ["no JSON", false, (_, response) => response.end("ok")],
  ["silence", false, () => {}],
])("%s is healthy: %s", async (_name, expected, listener) => {
  const health = await healthOf(listener);
  expect(await health.isHealthy()).toBe(expected);
});

// The 404 counts as acceptance: just 401 and 403 mean a refused token. No answer gives undefined
// rather than false.
it.each<[string, boolean | undefined, RequestListener]>([
  ["the Core of this run", true, (request, response) => response.writeHead(request.headers["x-shein-local-token"] === "token" ? 404 : 401).end()],
  ["the Core of another run", false, (_, response) => response.writeHead(401).end()],
  ["a Core that says nothing", undefined, () => {}],
  ["a Core that hangs up", undefined, (request) => request.socket.destroy()],
])("%s accepts the token: %s", async (_name, expected, listener) => {
  const health = await healthOf(listener);
  expect(await health.acceptsToken()).toBe(expected);
});
