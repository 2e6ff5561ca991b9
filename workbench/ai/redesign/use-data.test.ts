// @vitest-environment jsdom
import { act, cleanup, renderHook } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { notify } from "./redesign-signals";
import { useData } from "./use-data";

/**
 * One entry for each call of load, the newest last, so a test decides when and how each request
 * ends.
 */
const answers: { signal: AbortSignal; resolve: (value: string) => void; reject: (error: Error) => void }[] = [];
const load = (signal: AbortSignal) =>
  new Promise<string>((resolve, reject) => void answers.push({ signal, resolve, reject }));
/**
 * Settles the newest request. The async act lets the hook's follow-up work and state updates
 * finish before the test goes on.
 */
const answer = (value: string | Error) =>
  act(async () => (typeof value === "string" ? answers.at(-1)?.resolve(value) : answers.at(-1)?.reject(value)));
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));

// The list is shared by the tests, so it is emptied in place. The fake clock must be set before a
// hook starts its timer.
beforeEach(() => {
  answers.length = 0;
  vi.useFakeTimers();
});
// Unmounting comes first, so the hook clears its timer on the same fake clock that set it.
afterEach(() => {
  cleanup();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it("makes one further run of all requests during a flight", async () => {
  const { result } = renderHook(() => useData(load, "a"));
  // The first request is still open, so this notice and the refresh below only mark that another
  // run is due: two calls, one further load.
  notify();
  result.current.refresh();
  expect(answers).toHaveLength(1);
  await answer("first");
  expect(answers).toHaveLength(2);
  await answer("second");
  expect(answers).toHaveLength(2);
  expect(result.current).toMatchObject({ data: "second", error: "", loading: false });
});

it("keeps the last data beside an error, and drops both with the key", async () => {
  const { result, rerender } = renderHook(({ key }) => useData(load, key), { initialProps: { key: "a" } });
  await answer("data");
  act(() => result.current.refresh());
  await answer(new Error("offline"));
  expect(result.current).toMatchObject({ data: "data", error: "offline" });
  act(() => result.current.refresh());
  // The new key starts its own load, which makes the aborted request of "a" the last but one.
  rerender({ key: "b" });
  expect(answers.at(-2)?.signal.aborted).toBe(true);
  expect(result.current).toMatchObject({ data: undefined, error: "", loading: true });
  // This load answers although it was aborted, so the reader itself has to drop the late value.
  await act(async () => answers.at(-2)?.resolve("late"));
  expect(result.current.data).toBeUndefined();
});

it("reads at half the rate while the page is hidden", async () => {
  const visibility = vi.spyOn(document, "visibilityState", "get").mockReturnValue("hidden");
  renderHook(() => useData(load, "a", 1000));
  await answer("1");
  // The tick at 1000 ms finds the page hidden and waits 1000 ms more, so the second load comes at
  // 2000, not before.
  await pass(1999);
  expect(answers).toHaveLength(1);
  await pass(1);
  expect(answers).toHaveLength(2);
  visibility.mockReturnValue("visible");
  await answer("2");
  await pass(1000);
  expect(answers).toHaveLength(3);
});
