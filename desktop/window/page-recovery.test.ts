/*
 * Drives the recovery of a crashed page with fake timers and a stub window, using the real
 * decision controller. `crash` plays one process end and then lets the reload delay pass, so a
 * test can count reloads after each one. The cases cover the automatic reload, both answers to the
 * question, a refused quit and a quit that begins in between.
 */
import { expect, it, vi } from "vitest";
import { createPageRecovery } from "./page-recovery";
import type { HostWindow } from "../platform/types";

function recovery({ answer = 0, quitAccepted = true } = {}) {
  // Installed before the recovery is created, so the controller's clock is the fake one too and
  // two crashes in a test lie close together.
  vi.useFakeTimers();
  const reload = vi.fn();
  const window = { exists: () => true, page: { isDestroyed: () => false, reload } } as unknown as HostWindow;
  const host = { quitting: false };
  const messageBox = vi.fn(async () => answer);
  const quit = vi.fn(() => quitAccepted);
  const recordGone = vi.fn();
  const handle = createPageRecovery({
    dialogs: { messageBox },
    log: { info: () => {}, warn: () => {}, error: () => {} },
    title: "Corvel ERP V1.0.0",
    crashDumps: "/dumps",
    isQuitting: () => host.quitting,
    quit,
    recordGone,
  });
  const crash = async () => {
    await handle(window, { reason: "crashed", exitCode: 5 });
    // Matches the reload delay; with less, the automatic reload would still be waiting when a test
    // counts.
    await vi.advanceTimersByTimeAsync(150);
  };
  return { crash, reload, host, messageBox, quit, recordGone };
}

it("reloads once by itself, then as the member says", async () => {
  const { crash, reload, messageBox, recordGone } = recovery();
  await crash();
  expect(reload).toHaveBeenCalledTimes(1);
  expect(messageBox).not.toHaveBeenCalled();
  await crash();
  // The second crash comes 150 ms after the first, well inside the stability window, so the member
  // is asked.
  expect(messageBox).toHaveBeenCalledWith(expect.objectContaining({
    detail: "页面进程在短时间内连续异常退出。\n原因：crashed\n退出码：5\n\n崩溃记录已保存在：/dumps",
  }));
  expect(reload).toHaveBeenCalledTimes(2);
  expect(recordGone).toHaveBeenCalledTimes(2);
});

// The last column counts reloads: the automatic one after the first crash, plus one more if the
// refused quit falls back to reloading.
it.each([
  ["quits", true, 1],
  ["reloads the page after all when the quit is refused", false, 2],
])("%s", async (_name, quitAccepted, reloads) => {
  const { crash, reload, quit } = recovery({ answer: 1, quitAccepted });
  await crash();
  await crash();
  expect(quit).toHaveBeenCalledTimes(1);
  expect(reload).toHaveBeenCalledTimes(reloads);
});

it("leaves the page alone once the host quits, also between the crash and the reload", async () => {
  const { crash, reload, host, recordGone } = recovery();
  // Not awaited: the call has already decided on a reload and set the timer when the next line
  // starts the quit, so the check at the end of the delay must stop it.
  const crashed = crash();
  host.quitting = true;
  await crashed;
  await crash();
  expect(reload).not.toHaveBeenCalled();
  // The second crash is ignored because the host is quitting, and an ignored exit isn't recorded.
  expect(recordGone).toHaveBeenCalledTimes(1);
});
