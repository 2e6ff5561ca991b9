// @vitest-environment jsdom
import { act, renderHook } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { useToday } from "./clock";

test("a screen that stays on takes the new day at midnight in Beijing", () => {
  // 23:59:59.400 in Beijing, 600 ms before midnight.
  vi.useFakeTimers({ now: new Date("2026-05-01T15:59:59.400Z") });
  const { result } = renderHook(useToday);
  expect(result.current).toBe("2026-05-01");
  // Reaches midnight exactly; `act` lets the hook's state update settle before the next check.
  act(() => vi.advanceTimersByTime(600));
  expect(result.current).toBe("2026-05-02");
  vi.useRealTimers();
});
