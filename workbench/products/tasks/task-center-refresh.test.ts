// @vitest-environment jsdom
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { createTaskCenterRefresh } from "./task-center-refresh";

/**
 * The loop looks only at the counts, and of these only active and queued set its pace.
 */
const answer = (active: number, queued: number) => ({ counts: { active, queued, review: 0, attention: 0 } });
/**
 * Feeds the mocked document.hidden. Changing it fires no event, so the test dispatches
 * visibilitychange itself.
 */
let hidden = false;

beforeEach(() => {
  vi.useFakeTimers();
  hidden = false;
  vi.spyOn(document, "hidden", "get").mockImplementation(() => hidden);
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it.each([
  ["a failure", () => Promise.reject(new Error("offline")), 5_000],
  ["waiting images", async () => answer(0, 4), 2_500],
  ["nothing to do", async () => answer(0, 0), 30_000],
])("after %s", async (_name, load, delay) => {
  const loads = vi.fn(load);
  const loop = createTaskCenterRefresh(loads, window);
  loop.start();
  // Stopping 1 ms short of the delay and then adding that 1 ms pins the delay from both sides.
  await vi.advanceTimersByTimeAsync(delay - 1);
  expect(loads).toHaveBeenCalledOnce();
  await vi.advanceTimersByTimeAsync(1);
  expect(loads).toHaveBeenCalledTimes(2);
  loop.stop();
  // A minute is longer than each delay in the table, so a timer that outlived stop would show as a
  // third load.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(loads).toHaveBeenCalledTimes(2);
});

it("several wishes during a load give one more; a hidden page rests and catches up when it shows again", async () => {
  // Each load puts its own resolver here, so finish() answers the latest load.
  let finish = () => undefined as void;
  const load = vi.fn(() => new Promise<ReturnType<typeof answer>>((resolve) => (finish = () => resolve(answer(1, 0)))));
  const loop = createTaskCenterRefresh(load, window);
  loop.start();
  // The loop waits one microtask before it calls `load`; until then `finish` is still the empty
  // function.
  await vi.advanceTimersByTimeAsync(0);
  for (let wish = 0; wish < 3; wish += 1) void loop.refresh();
  finish();
  await vi.advanceTimersByTimeAsync(0);
  expect(load).toHaveBeenCalledTimes(2);
  finish();
  await vi.advanceTimersByTimeAsync(0);

  hidden = true;
  document.dispatchEvent(new Event("visibilitychange"));
  // Hiding the page clears the 2.5 s timer left by the second load, so even a minute brings no
  // third.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(load).toHaveBeenCalledTimes(2);
  hidden = false;
  document.dispatchEvent(new Event("visibilitychange"));
  await vi.advanceTimersByTimeAsync(0);
  expect(load).toHaveBeenCalledTimes(3);
  loop.stop();
});
