/*
 * Checks the batching of loadProductStatus with fake timers and a fetch whose answers the test
 * releases by hand.
 */
import { expect, it, vi } from "vitest";
import { loadProductStatus } from "./product-status";

it("asks again only after the answer, and not for rows that have gone", async () => {
  vi.useFakeTimers();
  const answers: (() => void)[] = [];
  const asked: (string | null)[] = [];
  vi.stubGlobal("fetch", (address: string) => {
    asked.push(new URL(address).searchParams.get("product_ids"));
    return new Promise((resolve) => answers.push(() => resolve(Response.json({ items: {} }))));
  });
  const gone = new AbortController();
  const first = loadProductStatus("a", new AbortController().signal);
  // 20 ms is more than the 12 ms batch window, so the request for "a" is out before "b" and "c"
  // ask.
  await vi.advanceTimersByTimeAsync(20);
  // Not awaited: a waiter whose signal is aborted is neither resolved nor rejected.
  void loadProductStatus("b", gone.signal);
  const last = loadProductStatus("c", new AbortController().signal);
  gone.abort();
  await vi.advanceTimersByTimeAsync(500);
  expect(asked).toEqual(["a"]);
  answers[0]?.();
  await first;
  await vi.advanceTimersByTimeAsync(20);
  expect(asked).toEqual(["a", "c"]);
  answers[1]?.();
  await expect(last).resolves.toBeUndefined();
});
