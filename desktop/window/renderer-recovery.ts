/**
 * Decides what follows when the page's process ends, from the time of the previous counted exit
 * and whether a reload was already granted. It only keeps this state and answers; the caller
 * carries out the action.
 */
export const DEFAULT_STABILITY_WINDOW_MS = 60_000;

export interface RecoveryDecision {
  action: "ignore" | "reload" | "prompt";
  reason: string;
}

/** Grants one automatic reload of the page; an exit soon after the previous one asks the member instead. */
export class RendererRecoveryController {
  automaticReloads = 0;
  lastUnexpectedExitAt: number | undefined;
  readonly now: () => number;
  readonly stabilityWindowMs: number;

  constructor({ now = Date.now, stabilityWindowMs = DEFAULT_STABILITY_WINDOW_MS } = {}) {
    this.now = now;
    this.stabilityWindowMs = stabilityWindowMs;
  }

  decide(exit: { reason?: string }, { canRecover = true } = {}): RecoveryDecision {
    const reason = exit.reason || "unknown";
    // Returns before any state changes, so an ignored exit doesn't move the time of the last exit.
    if (!canRecover || reason === "clean-exit") return { action: "ignore", reason };
    const now = this.now();
    if (this.lastUnexpectedExitAt === undefined || now - this.lastUnexpectedExitAt > this.stabilityWindowMs) {
      this.automaticReloads = 0;
    }
    // Updated on a prompt too, so the quiet time starts over with each failure: exits at 0, 50 and
    // 110 seconds give one reload and then two prompts, as no gap exceeds 60 seconds.
    this.lastUnexpectedExitAt = now;
    if (this.automaticReloads > 0) return { action: "prompt", reason };
    this.automaticReloads = 1;
    return { action: "reload", reason };
  }
}
