import type { AddressInfo } from "node:net";
import { expect, onTestFinished, test, vi } from "vitest";
import type { OutgoingAnswer } from "./app";
import { FileAnswer } from "./router";
import { createCoreServer } from "./server";

/**
 * By default the answer is the length of the address, which shows whether it arrived whole.
 */
async function listen(token: string, valueOf: (url: string) => unknown = (url) => url.length, status = 200): Promise<string> {
  const answer = async ({ url }: { url: string }): Promise<OutgoingAnswer> => ({ status, value: valueOf(url) });
  const server = createCoreServer({ token, accessLog: false, answer });
  // Port 0 lets the system pick a free one, so servers of different tests don't collide.
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  onTestFinished(() => void server.close());
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
}

test("only the host's token opens the endpoints; health and pre-flight requests need none", async () => {
  const base = await listen("secret");
  const status = async (path: string, init?: RequestInit) => (await fetch(base + path, init)).status;
  expect(await status("/health")).toBe(200);
  expect(await status("/api/products")).toBe(401);
  // The same length in another letter case, so the bytes themselves have to be compared.
  expect(await status("/api/products", { headers: { "X-Shein-Local-Token": "Secret" } })).toBe(401);
  expect(await status("/api/products", { headers: { "X-Shein-Local-Token": "secret" } })).toBe(200);
  expect(await status("/api/products", { method: "OPTIONS" })).toBe(204);
  expect(await status("/api/shein/auth/callback?code=1")).toBe(200);
});

test.each([
  ["null", "null"],
  ["http://localhost:5173", "http://localhost:5173"],
  ["https://example.com", null],
  ["http://127.0.0.1.example.com", null],
])("a page from %s may read answers, errors included: %s", async (origin, allowed) => {
  const base = await listen("secret");
  // No token is sent, so this is the 401 answer. The page can read it only because the headers are
  // set before the token is checked.
  const answer = await fetch(`${base}/api/products`, { headers: { Origin: origin } });
  expect(answer.headers.get("access-control-allow-origin")).toBe(allowed);
});

test("a refusal reaches the seller's own browser as a page, and the workbench as data", async () => {
  // With an empty token the server asks for none, so both paths reach the same refusal.
  const base = await listen("", () => ({ detail: "授权链接已失效" }), 400);
  const answerOf = async (path: string) => {
    const answer = await fetch(base + path);
    return [answer.status, answer.headers.get("content-type"), await answer.text()];
  };
  expect(await answerOf("/api/shein/auth/callback?state=x")).toEqual([400, "text/html; charset=utf-8", expect.stringContaining("<p>授权链接已失效</p>")]);
  expect(await answerOf("/api/products")).toEqual([400, "application/json; charset=utf-8", '{"detail":"授权链接已失效"}']);
});

test("an address that names a thousand products passes", async () => {
  const base = await listen("");
  // The address has 56,025 characters: 25 for the path and 56 for each product. Node's usual
  // header limit of 16 KB would turn it away.
  const path = `/api/products/thumbnails?${"product_id=product-11111111-2222-4333-8444-555555555555&".repeat(1000)}`;
  expect(await (await fetch(base + path)).json()).toBe(path.length);
});

test("a file name with half an emoji is sent without it, and an answer that can't be sent ends only its own request", async () => {
  // `JSON.stringify` throws on an object that contains itself, which makes the answer impossible
  // to send.
  const circle: { self?: unknown } = {};
  circle.self = circle;
  const base = await listen("", (url) => (url === "/file" ? new FileAnswer(new Uint8Array(1), "text/plain", "裙\ud83d.zip") : url === "/bad" ? circle : "还在"));
  const report = vi.spyOn(console, "error").mockReturnValue();
  const file = await fetch(`${base}/file`);
  expect(file.headers.get("content-disposition")).toBe(`attachment; filename*=UTF-8''${encodeURIComponent("裙.zip")}`);
  await expect(fetch(`${base}/bad`)).rejects.toThrow();
  // Exactly one report: the broken answer caused it, and the file before it went out without an
  // error.
  expect(report).toHaveBeenCalledOnce();
  const next = await fetch(`${base}/next`);
  expect([await next.json(), next.headers.get("cache-control")]).toEqual(["还在", "no-store"]);
});
