// @vitest-environment jsdom
import { act, cleanup, renderHook } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { usePoll } from "./use-poll";

/**
 * Each load adds an entry, so answers[0] is the first run, and the test decides when and how it
 * settles.
 */
const answers: { resolve: (value: string) => void; reject: (error: Error) => void; signal: AbortSignal }[] = [];
const load = vi.fn<(signal: AbortSignal) => Promise<string>>(
  (signal) => new Promise((resolve, reject) => answers.push({ resolve, reject, signal })),
);
/**
 * Read through the mocked getter, so changing it fires no event by itself.
 */
let hidden = false;

beforeEach(() => {
  vi.useFakeTimers();
  answers.length = 0;
  hidden = false;
  vi.spyOn(document, "hidden", "get").mockImplementation(() => hidden);
});
afterEach(() => {
  // Unmounting comes first, so the hook clears its timer while the fake clock is still in place.
  cleanup();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const start = () => renderHook(({ ids }) => usePoll(load, ids), { initialProps: { ids: "a" } });
/**
 * The async act also lets the promise continuations run, so the new state is in before the
 * expectations.
 */
const settle = (work: () => void) => act(async () => work());
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));

// The third run is still open when the key turns to "b": its signal is aborted and its late answer
// ignored. The run for "b" is answers[3], which stays open, so the value remains null.
it("keeps the value through a failure, and drops it with its key", async () => {
  const { result, rerender } = start();
  await settle(() => answers[0]?.resolve("first"));
  expect(result.current).toMatchObject({ value: "first", error: "" });
  await pass(4000);
  await settle(() => answers[1]?.reject(new Error("断开")));
  expect(result.current).toMatchObject({ value: "first", error: "断开" });
  await pass(4000);
  rerender({ ids: "b" });
  expect(result.current).toMatchObject({ value: null, error: "" });
  expect(answers[2]?.signal.aborted).toBe(true);
  await settle(() => answers[2]?.resolve("late"));
  expect(result.current.value).toBeNull();
});

// In 60 seconds the 4000 ms timer fires 15 times, each time only setting the next one.
it("rests while the page is hidden and loads at once when it is shown", async () => {
  start();
  await settle(() => answers[0]?.resolve("first"));
  hidden = true;
  await pass(60_000);
  expect(load).toHaveBeenCalledTimes(1);
  hidden = false;
  await settle(() => document.dispatchEvent(new Event("visibilitychange")));
  expect(load).toHaveBeenCalledTimes(2);
});

// Both refreshes set the same flag during the first run, so they add one run, not two.
it("follows refreshes during a run with exactly one more run", async () => {
  const { result } = start();
  await settle(() => void [result.current.refresh(), result.current.refresh()]);
  expect(load).toHaveBeenCalledTimes(1);
  await settle(() => answers[0]?.resolve("first"));
  expect(load).toHaveBeenCalledTimes(2);
  await settle(() => answers[1]?.resolve("second"));
  expect(load).toHaveBeenCalledTimes(2);
  expect(result.current.value).toBe("second");
});
