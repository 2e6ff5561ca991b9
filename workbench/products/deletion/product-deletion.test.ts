/*
 * Checks how a deletion settles when the service answers, refuses, fails or stays silent. `remove`
 * and `read` are mocks, so each test decides how the request and the confirming read end, and fake
 * timers let the time limit pass at once. The last two tests cover calls that overlap and a screen
 * that goes away and returns.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { ApiRequestError } from "../../core-api/client";
import { createProductDeletion } from "./product-deletion";

const http = (status: number) => new ApiRequestError("来自服务的说明", "http", status);
const remove = vi.fn<(id: string) => Promise<unknown>>();
const read = vi.fn<(id: string, signal: AbortSignal) => Promise<unknown>>();

beforeEach(() => {
  vi.useFakeTimers();
  remove.mockReset().mockResolvedValue(undefined);
  read.mockReset().mockResolvedValue({});
});
afterEach(() => vi.useRealTimers());

// Each row gives a name, the failure of the removal, the failure of the read and the expected
// outcome; undefined leaves the mock succeeding. A 404 from the read confirms that the record is
// gone, while a successful read shows that it is still there.
it.each([
  ["answered", undefined, undefined, { cleanupConfirmed: true }],
  ["timed out, record gone", new ApiRequestError("", "timeout"), http(404), { cleanupConfirmed: false }],
  ["404, record gone", http(404), http(404), { cleanupConfirmed: false }],
  ["500, record still there", http(500), undefined, { code: "delete_not_completed", status: 500 }],
  ["no connection, read fails too", new ApiRequestError("", "network"), new ApiRequestError("", "network"), { code: "delete_unconfirmed" }],
  ["refused", http(409), undefined, { message: "来自服务的说明", status: 409 }],
])("%s", async (_case, deleteFailure, readFailure, expected) => {
  if (deleteFailure) remove.mockRejectedValue(deleteFailure);
  if (readFailure) read.mockRejectedValue(readFailure);
  // The catch turns a rejection into a value, so one expectation serves results and errors alike.
  expect(await createProductDeletion({ remove, read }).remove("product-1").catch((error: unknown) => error)).toMatchObject(expected);
  // The read is needed only when the outcome is in doubt: an answered removal and a 409 are both
  // final.
  expect(read).toHaveBeenCalledTimes(deleteFailure && deleteFailure.status !== 409 ? 1 : 0);
});

it("gives up a confirmation that takes too long", async () => {
  remove.mockRejectedValue(http(502));
  // Never settles, so only the time limit can end the confirmation.
  read.mockReturnValue(new Promise(() => {}));
  const result = createProductDeletion({ remove, read }).remove("product-1").catch((error: unknown) => error);
  await vi.advanceTimersByTimeAsync(3000);
  expect(await result).toMatchObject({ code: "delete_unconfirmed" });
  // Giving up also aborts the signal handed to the read.
  expect(read.mock.calls[0]?.[1].aborted).toBe(true);
});

it("shares a running deletion and never sends a malformed id", async () => {
  const deletion = createProductDeletion({ remove, read });
  // The second call comes before the first has settled and joins it, hence one request.
  await Promise.all([deletion.remove("product-1"), deletion.remove("product-1")]);
  expect(remove).toHaveBeenCalledTimes(1);
  // A slash or a space is rejected before anything is sent, so the count below stays at 1.
  await expect(deletion.remove("a/b")).rejects.toMatchObject({ code: "invalid_product" });
  await expect(deletion.remove("a b")).rejects.toMatchObject({ code: "invalid_product" });
  expect(remove).toHaveBeenCalledTimes(1);
});

it("reports nothing to a screen that has gone, and works again for the next one", async () => {
  // Collects the resolvers, so the removals stay open until the test answers them.
  const answers: ((value: unknown) => void)[] = [];
  remove.mockImplementation(() => new Promise((resolve) => answers.push(resolve)));
  const deletion = createProductDeletion({ remove, read });
  const old = deletion.remove("product-1").catch((error: unknown) => error);
  deletion.dispose();
  // Between `dispose` and `activate` even a new call is rejected.
  await expect(deletion.remove("product-1")).rejects.toMatchObject({ code: "delete_scope_changed" });
  deletion.activate();
  const next = deletion.remove("product-1");
  // Both screens' requests now succeed, yet the old call still rejects: activating again does not
  // revive what was started before `dispose`.
  for (const answer of answers) answer(undefined);
  expect(await old).toMatchObject({ code: "delete_scope_changed" });
  expect(await next).toMatchObject({ cleanupConfirmed: true });
});
