/** One-shot timers, replaced in tests. */
export interface Timers {
  schedule(action: () => void, delayMs: number): unknown;
  cancel(timer: unknown): void;
}

/** None of them keeps the host alive. */
export const systemTimers: Timers = {
  schedule: (action, delayMs) => setTimeout(action, delayMs).unref(),
  cancel: (timer) => clearTimeout(timer as NodeJS.Timeout | undefined),
};
