/*
 * Feeds one connection a byte stream cut without regard to message ends, and expects each event's
 * params back complete and in order.
 */
import { PassThrough } from "node:stream";
import { expect, test } from "vitest";
import { connectToBrowser } from "./browser-connection";

test("messages arrive whole however they were cut, and a long one as fast as it comes", async () => {
  const fromBrowser = new PassThrough();
  const { browser } = connectToBrowser(new PassThrough(), fromBrowser);
  const received: unknown[] = [];
  browser.on("Fetch.requestPaused", (event) => received.push(event));
  // The long body spans nearly 40,000 pieces of 1001 bytes, while the first piece holds a whole
  // message and the start of the next.
  const bodies = ["图片", "x".repeat(40_000_000), "", "末"];
  const bytes = Buffer.from(bodies.map((body) => `${JSON.stringify({ method: "Fetch.requestPaused", params: { body } })}\0`).join(""));
  for (let start = 0; start < bytes.length; start += 1001) fromBrowser.write(bytes.subarray(start, start + 1001));
  await expect.poll(() => received.length).toBe(bodies.length);
  expect(received).toEqual(bodies.map((body) => ({ body })));
});
