// @vitest-environment jsdom
import { act, renderHook } from "@testing-library/react";
import { afterEach, describe, expect, it, vi } from "vitest";
import { errorMessageOr } from "./error-message";
import { LatestRequestController } from "./latest-request";
import { useGuardedOperation } from "./use-guarded-operation";
import { useVisibilityPolling } from "./visibility-polling";

afterEach(() => {
  // A fake clock left running would stall the timers of the tests that follow.
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it.each([
  [new Error("店铺已停用"), "店铺已停用"],
  [new Error("API request failed: 500"), "加载失败"],
  [new TypeError("Cannot read properties of null"), "加载失败"],
])("tells a seller of %s", (error, text) => expect(errorMessageOr(error, "加载失败")).toBe(text));

it("keeps only the latest request current", () => {
  const requests = new LatestRequestController();
  const first = requests.begin();
  const second = requests.begin();
  // Beginning the second request aborts the first with its own reason, which tells it apart from a
  // cancel on disposal.
  expect([first.isCurrent(), first.signal.reason, second.isCurrent()]).toEqual([false, "superseded", true]);
  requests.cancel();
  expect([second.isCurrent(), second.signal.reason]).toEqual([false, "disposed"]);
});

describe("useVisibilityPolling", () => {
  it("never overlaps itself, rests while hidden and catches up when visible", async () => {
    vi.useFakeTimers();
    const visibility = vi.spyOn(document, "visibilityState", "get").mockReturnValue("visible");
    // Each run stays pending until its resolver is called here, so the test decides how long it
    // lasts.
    const finish: (() => void)[] = [];
    const task = vi.fn(() => new Promise<void>((resolve) => finish.push(resolve)));
    const { unmount } = renderHook(() => useVisibilityPolling(task, { intervalMs: 100 }));

    // Ticks fall at 100, 200 and 300 ms; the first starts the task, and the other two find it
    // still running and pass.
    await vi.advanceTimersByTimeAsync(350);
    expect(task).toHaveBeenCalledTimes(1);
    finish[0]?.();
    // Finishing at 350 ms starts nothing by itself; the tick at 400 ms does.
    await vi.advanceTimersByTimeAsync(100);
    expect(task).toHaveBeenCalledTimes(2);
    finish[1]?.();

    visibility.mockReturnValue("hidden");
    // The interval keeps firing while hidden, but each tick returns before it calls the task.
    await vi.advanceTimersByTimeAsync(500);
    expect(task).toHaveBeenCalledTimes(2);
    visibility.mockReturnValue("visible");
    document.dispatchEvent(new Event("visibilitychange"));
    // No time has to pass: the event handler runs the tick synchronously up to the task call.
    expect(task).toHaveBeenCalledTimes(3);

    unmount();
    finish[2]?.();
    // With the interval cleared and the listener gone, the late finish can only reset the running
    // flag.
    await vi.advanceTimersByTimeAsync(500);
    expect(task).toHaveBeenCalledTimes(3);
  });

  it("goes on after a failed run", async () => {
    vi.useFakeTimers();
    const log = vi.spyOn(console, "error").mockImplementation(() => undefined);
    const task = vi.fn().mockRejectedValue(new Error("down"));
    renderHook(() => useVisibilityPolling(task, { intervalMs: 100 }));
    await vi.advanceTimersByTimeAsync(200);
    // The rejection is caught inside the tick and the flag is cleared, so the tick at 200 ms runs
    // as well.
    expect(task).toHaveBeenCalledTimes(2);
    expect(log).toHaveBeenCalledWith("Background polling failed", expect.any(Error));
  });
});

it("runs one guarded operation at a time and drops an invalidated answer", async () => {
  const { result } = renderHook(() => useGuardedOperation());
  const answers: string[] = [];
  const finish: (() => void)[] = [];
  const start = (name: string) =>
    act(async () => {
      // Not awaited, because the operation hangs until its resolver is called and act would never
      // return.
      void result.current.run(async (isCurrent) => {
        await new Promise<void>((resolve) => finish.push(resolve));
        if (isCurrent()) answers.push(name);
      });
    });
  await start("first");
  await start("double click");
  // The double click returned at the lock, so its operation never started and only one resolver
  // exists.
  expect([finish.length, result.current.busy]).toEqual([1, true]);
  // Frees the lock while the first operation is still pending, so "second" may start beside it.
  act(() => result.current.invalidate());
  await start("second");
  // Both end together, but the first belongs to an older generation: it neither adds its answer
  // nor touches busy, which the second clears.
  await act(async () => finish.forEach((done) => done()));
  expect([answers, result.current.busy]).toEqual([["second"], false]);
});
