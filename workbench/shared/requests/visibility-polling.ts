/*
 * Repeats a task on a timer for as long as the component is mounted and the document visible. The
 * interval and the visibility event both go through one tick, which a shared flag keeps from
 * overlapping.
 */
import { useEffect, useRef } from "react";

interface PollingOptions {
  enabled?: boolean;
  intervalMs: number;
  runImmediately?: boolean;
  runWhenVisible?: boolean;
}

/** Runs the task at an interval while the page is visible; a run in flight makes the next tick pass. */
export function useVisibilityPolling(
  task: () => unknown,
  { enabled = true, intervalMs, runImmediately = false, runWhenVisible = true }: PollingOptions,
): void {
  // Holds the task of the latest render, so an inline function doesn't restart the interval each
  // time.
  const latestTask = useRef(task);
  const running = useRef(false);
  useEffect(() => {
    latestTask.current = task;
  });

  useEffect(() => {
    if (!enabled) return undefined;
    const tick = async () => {
      // A skipped tick isn't queued; the work waits for the next tick or visibility change.
      if (running.current || document.visibilityState !== "visible") return;
      running.current = true;
      try {
        await latestTask.current();
      } catch (error) {
        // Catching here keeps a failed run from becoming an unhandled rejection.
        console.error("Background polling failed", error);
      } finally {
        running.current = false;
      }
    };
    const onVisibilityChange = () => {
      if (runWhenVisible && document.visibilityState === "visible") void tick();
    };
    if (runImmediately) void tick();
    const timer = setInterval(() => void tick(), intervalMs);
    document.addEventListener("visibilitychange", onVisibilityChange);
    return () => {
      clearInterval(timer);
      document.removeEventListener("visibilitychange", onVisibilityChange);
    };
  }, [enabled, intervalMs, runImmediately, runWhenVisible]);
}
