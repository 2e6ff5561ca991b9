/*
 * Exercises the close guard on a stub window whose close request a test can trigger by hand.
 * Answers to the question are held back until the test gives them, which makes it possible to
 * close again or start a quit while the dialog is open. The return value of `close` tells whether
 * the window may go.
 */
import { describe, expect, it, vi } from "vitest";
import type { HostWindow } from "../platform/types";
import { installWindowCloseGuard } from "./window-close-guard";

function guardedWindow() {
  let close = () => true;
  // The guard registers its reaction here, which replaces the initial `close`, so later calls run
  // the guard's own code.
  const window = { exists: () => true, minimize: vi.fn(), onCloseRequested: (reaction: () => boolean) => (close = reaction) };
  const state = { quitting: false };
  // Holds one resolver per question shown, in order; `answers[0]` settles the first.
  const answers: ((choice: number) => void)[] = [];
  const messageBox = vi.fn(() => new Promise<number>((resolve) => answers.push(resolve)));
  // Never settles, so a chosen quit stays under way for the rest of the test.
  const quit = vi.fn(() => new Promise<boolean>(() => {}));
  const saveWindowState = vi.fn();
  const onError = vi.fn();
  installWindowCloseGuard({
    window: window as unknown as HostWindow,
    dialog: { messageBox },
    isQuitting: () => state.quitting,
    quit,
    saveWindowState,
    onError,
  });
  // `setImmediate` runs after the waiting promise callbacks, so the guard has dealt with an answer
  // or a rejection by then.
  const settle = () => new Promise((resolve) => setImmediate(resolve));
  return { close: () => close(), window, state, answers, messageBox, quit, saveWindowState, onError, settle };
}

describe("window close guard", () => {
  it("asks once, minimises, and is ready for the next close", async () => {
    const guard = guardedWindow();
    // Both closes are refused at once, the second while the question is open, and it must not open
    // another.
    expect([guard.close(), guard.close()]).toEqual([false, false]);
    expect(guard.messageBox).toHaveBeenCalledTimes(1);
    guard.answers[0]!(0);
    await guard.settle();
    expect(guard.window.minimize).toHaveBeenCalledTimes(1);
    guard.close();
    expect(guard.messageBox).toHaveBeenCalledTimes(2);
  });

  it("stays silent while the quit it started is under way", async () => {
    const guard = guardedWindow();
    guard.close();
    guard.answers[0]!(1);
    await guard.settle();
    // The guard still awaits the quit and so counts as asking: the close is refused without a new
    // question.
    guard.close();
    expect(guard.quit).toHaveBeenCalledTimes(1);
    expect(guard.messageBox).toHaveBeenCalledTimes(1);
  });

  it("lets the window go during a quit and drops an answer that comes too late", async () => {
    const guard = guardedWindow();
    guard.close();
    guard.state.quitting = true;
    // Chooses quitting, but a quit has begun meanwhile, so the guard must not request a second
    // one.
    guard.answers[0]!(1);
    await guard.settle();
    expect(guard.quit).not.toHaveBeenCalled();
    // During a quit the close is allowed, and only then is the window state saved.
    expect(guard.close()).toBe(true);
    expect(guard.saveWindowState).toHaveBeenCalledTimes(1);
  });

  it("keeps the application running when the question cannot be shown", async () => {
    const guard = guardedWindow();
    guard.messageBox.mockRejectedValueOnce(new Error("no display"));
    // The refusal is returned before the dialog's rejection is handled, so the window stays
    // whether or not the question appears.
    expect(guard.close()).toBe(false);
    await guard.settle();
    expect(guard.onError).toHaveBeenCalledWith("关闭确认窗口打开失败，已保留软件运行状态");
  });
});
