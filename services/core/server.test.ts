import type { AddressInfo } from "node:net";
import { expect, onTestFinished, test } from "vitest";
import { createCoreServer } from "./server";

async function listen(token: string): Promise<string> {
  const server = createCoreServer({ token, accessLog: false, answer: async ({ url }) => ({ status: 200, value: url.length }) });
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  onTestFinished(() => void server.close());
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
}

test("only the host's token opens the endpoints; health and pre-flight requests need none", async () => {
  const base = await listen("secret");
  const status = async (path: string, init?: RequestInit) => (await fetch(base + path, init)).status;
  expect(await status("/health")).toBe(200);
  expect(await status("/api/products")).toBe(401);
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
  const answer = await fetch(`${base}/api/products`, { headers: { Origin: origin } });
  expect(answer.headers.get("access-control-allow-origin")).toBe(allowed);
});

test("an address that names a thousand products passes", async () => {
  const base = await listen("");
  const path = `/api/products/thumbnails?${"product_id=product-11111111-2222-4333-8444-555555555555&".repeat(1000)}`;
  expect(await (await fetch(base + path)).json()).toBe(path.length);
});
