import { randomUUID } from "node:crypto";
import type { Store } from "./store";

interface PlannedStep {
  id: string;
  kind: string;
  subject: string;
  due: number;
}

export interface Scheduler {
  /** Names what happens at a step of this kind. The handler reads the subject's state anew: it may have gone on. */
  on(kind: string, handler: (subject: string) => void): void;
  /** Plans a step; it survives a restart. A second plan of the same kind and subject replaces the first. */
  plan(kind: string, subject: string, delayMs: number): void;
  /** Runs what is due. */
  tick(): void;
  /** While paused, nothing that is due runs. */
  pause(paused: boolean): void;
  start(): void;
  stop(): void;
}

const TICK_MS = 100;

export function createScheduler(store: Store, now: () => number, report: (error: unknown) => void): Scheduler {
  const steps = store.collection<PlannedStep>("planned-steps");
  const handlers = new Map<string, (subject: string) => void>();
  let timer: NodeJS.Timeout | undefined;
  let paused = false;

  function tick(): void {
    if (paused) return;
    const due = steps.all().filter((step) => step.due <= now() && handlers.has(step.kind));
    for (const step of due.sort((a, b) => a.due - b.due)) {
      steps.remove(step.id);
      try {
        store.transaction(() => handlers.get(step.kind)?.(step.subject));
      } catch (error) {
        report(error);
      }
    }
  }

  return {
    on(kind, handler) {
      handlers.set(kind, handler);
    },
    plan(kind, subject, delayMs) {
      const earlier = steps.all().find((step) => step.kind === kind && step.subject === subject);
      steps.put({ id: earlier?.id ?? randomUUID(), kind, subject, due: now() + delayMs });
    },
    tick,
    pause(value) {
      paused = value;
    },
    start() {
      timer = setInterval(tick, TICK_MS);
      timer.unref();
    },
    stop() {
      clearInterval(timer);
    },
  };
}
