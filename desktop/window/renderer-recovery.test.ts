/*
 * Steps a hand-set clock through a series of exits to check when the controller reloads, asks or
 * ignores.
 */
import { expect, it } from "vitest";
import { RendererRecoveryController } from "./renderer-recovery";

it("reloads once, asks when the page fails again within the window measured from the previous exit", () => {
  let now = 0;
  const recovery = new RendererRecoveryController({ now: () => now });
  const actionAt = (seconds: number, reason?: string, canRecover?: boolean) => {
    now = seconds * 1000;
    return recovery.decide({ reason }, { canRecover }).action;
  };
  expect(actionAt(0, "crashed")).toBe("reload");
  // Neither this exit nor the next one, which can't be recovered, may use up or renew the
  // automatic reload.
  expect(actionAt(20, "clean-exit")).toBe("ignore");
  expect(actionAt(30, "crashed", false)).toBe("ignore");
  expect(actionAt(50, "oom")).toBe("prompt");
  // Exactly 60 seconds after the exit at 50, which still counts as within the window.
  expect(actionAt(110, "crashed")).toBe("prompt");
  // 90 seconds after the previous exit, so a reload is granted again; the missing reason becomes
  // "unknown".
  expect(actionAt(200)).toBe("reload");
  expect(recovery.decide({})).toEqual({ action: "prompt", reason: "unknown" });
});
