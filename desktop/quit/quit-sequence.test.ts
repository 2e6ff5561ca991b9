/*
 * Runs the quit sequence against a fake application and records relaunch, stop and exit in one
 * ordered list. The fake's quit asks the registered reaction first, so the list shows whether the
 * services stopped before the exit.
 */
import { describe, expect, it, vi } from "vitest";
import { createQuitSequence } from "./quit-sequence";

function quitting({ relocating = false } = {}) {
  const state = { relocating };
  const events: string[] = [];
  // Replaced while createQuitSequence runs, when it registers its own reaction.
  let requested = () => true;
  const quit = createQuitSequence({
    app: {
      onQuitRequested: (reaction) => void (requested = reaction),
      relaunch: () => void events.push("relaunch"),
      quit: () => void events.push(requested() ? "exit" : "refused"),
    },
    isRelocating: () => state.relocating,
    stopServices: vi.fn(() => void events.push("stop")),
  });
  return { quit, state, events, systemQuit: () => requested() };
}

describe("quit sequence", () => {
  it("refuses during a relocation before anything has stopped, and quits normally afterwards", () => {
    const { quit, state, events, systemQuit } = quitting({ relocating: true });
    expect(quit.quit("windows-closed")).toBe(false);
    expect(systemQuit()).toBe(false);
    expect(quit.isQuitting()).toBe(false);
    expect(events).toEqual([]);
    state.relocating = false;
    expect(quit.quit("member")).toBe(true);
    expect(events).toEqual(["stop", "exit"]);
  });

  it.each(["logout", "session-end", "data-relocated"] as const)("%s passes a relocation and may relaunch", (reason) => {
    const { quit, events } = quitting({ relocating: true });
    expect(quit.accept(reason)).toBe(true);
    // Accepting only commits the host; the services keep running until the application asks
    // whether it may quit.
    expect(events).toEqual([]);
    expect(quit.quit(reason, { relaunch: true })).toBe(true);
    expect(events).toEqual(["relaunch", "stop", "exit"]);
  });

  it("stops the services once, and nothing refuses an accepted quit", () => {
    const { quit, state, events, systemQuit } = quitting();
    expect(systemQuit()).toBe(true);
    // A relocation that begins after the acceptance cannot take it back, and the second pass
    // through the reaction adds no second "stop".
    state.relocating = true;
    expect(quit.quit("member")).toBe(true);
    expect(events).toEqual(["stop", "exit"]);
  });
});
