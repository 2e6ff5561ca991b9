import type { ApplicationFacilities } from "../platform/types";

export type QuitReason =
  | "member"
  | "windows-closed"
  | "page-crash"
  | "sign-in-abandoned"
  | "start-failed"
  | "logout"
  | "session-end"
  | "data-relocated"
  /** Asked for by the runtime itself: the system's shutdown, an installer, a signal. */
  | "runtime";

/** The member is gone or the copy is done: nothing is left that a running relocation could protect. */
const PASSES_RELOCATION: ReadonlySet<QuitReason> = new Set(["logout", "session-end", "data-relocated"]);

export interface QuitSequenceOptions {
  app: Pick<ApplicationFacilities, "quit" | "relaunch" | "onQuitRequested">;
  isRelocating(): boolean;
  /** Stops what runs, in order; called once, before the windows close. */
  stopServices(): void;
}

export interface QuitSequence {
  isQuitting(): boolean;
  /** Commits the host to quitting, or refuses; once accepted, nothing refuses it any more. */
  accept(reason: QuitReason): boolean;
  /** Accepts and quits; false when refused. */
  quit(reason: QuitReason, options?: { relaunch: boolean }): boolean;
}

/** The one owner of quitting: a quit is accepted or refused before anything has been stopped. */
export function createQuitSequence({ app, isRelocating, stopServices }: QuitSequenceOptions): QuitSequence {
  let accepted = false;
  let stopped = false;

  function accept(reason: QuitReason): boolean {
    accepted ||= PASSES_RELOCATION.has(reason) || !isRelocating();
    return accepted;
  }

  app.onQuitRequested(() => {
    if (!accept("runtime")) return false;
    if (!stopped) {
      stopped = true;
      stopServices();
    }
    return true;
  });

  return {
    isQuitting: () => accepted,
    accept,
    quit(reason, { relaunch } = { relaunch: false }) {
      if (!accept(reason)) return false;
      if (relaunch) app.relaunch();
      app.quit();
      return true;
    },
  };
}
