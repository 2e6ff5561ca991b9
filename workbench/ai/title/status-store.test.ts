// @vitest-environment jsdom
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { onTitleResults, refreshTitleStatuses, subscribeToTitleStatus, titleStatusOf } from "./status-store";

/**
 * The ids of each request in the order sent; cleared midway to leave out earlier reads.
 */
const asked: string[][] = [];
/**
 * What the stubbed server reports for every product.
 */
let state = "running";

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("fetch", async (_url: string, init: RequestInit) => {
    const { product_ids } = JSON.parse(String(init.body)) as { product_ids: string[] };
    asked.push(product_ids);
    return Response.json({ items: product_ids.map((product_id) => ({ product_id, state })) });
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it("reads all badges of the page together and tells once about results that changed", async () => {
  const onResults = vi.fn();
  onTitleResults(onResults);
  // The first subscription starts a read at once, knowing only p0; the other 249 find it under
  // way.
  const leave = Array.from({ length: 250 }, (_, index) => subscribeToTitleStatus(`p${index}`, () => undefined));
  // Lets that read finish, as a refresh during it would return without asking.
  await vi.advanceTimersByTimeAsync(0);
  asked.length = 0;
  await refreshTitleStatuses();
  expect(asked.map((ids) => [ids.length, ids[0]])).toEqual([[100, "p0"], [100, "p100"], [50, "p200"]]);
  expect(onResults).not.toHaveBeenCalled();

  state = "done";
  await vi.advanceTimersByTimeAsync(2_500);
  // The second tick brings the same statuses again, which must not call the listener a second
  // time.
  await vi.advanceTimersByTimeAsync(2_500);
  expect(onResults).toHaveBeenCalledOnce();

  for (const unsubscribe of leave) unsubscribe();
  asked.length = 0;
  // Long enough for four polls if the timer were still running.
  await vi.advanceTimersByTimeAsync(10_000);
  expect(asked).toEqual([]);
  expect(titleStatusOf("p7")?.state).toBe("done");
});
