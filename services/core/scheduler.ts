import { randomUUID } from "node:crypto";
import type { Store } from "./store";

interface PlannedStep {
  id: string;
  kind: string;
  subject: string;
  due: number;
  planned_at: number;
}

export interface Scheduler {
  /** Names what happens at a step of this kind. The handler reads the subject's state anew: it may have gone on. */
  on(kind: string, handler: (subject: string) => void): void;
  /** The same for steps that wait, as for SHEIN's answer: one at a time for each subject. `busy` while any is under way. */
  work(kind: string, handler: (subject: string) => Promise<void>): { busy(): boolean };
  /** Plans a step; it survives a restart. A second plan of the same kind and subject replaces the first. */
  plan(kind: string, subject: string, delayMs: number): void;
  /** Takes up what a stop of the Core cut off: at once, and on a full disk again until it succeeds. */
  resume(action: () => void): void;
  /** Runs what is due. */
  tick(): void;
  /** While paused, nothing that is due runs. */
  pause(paused: boolean): void;
  start(): void;
  stop(): void;
}

const TICK_MS = 100;
const PAUSE_AFTER_FAILURE_MS = 5000;

export function createScheduler(store: Store, now: () => number, report: (error: unknown) => void): Scheduler {
  const steps = store.collection<PlannedStep>("planned-steps");
  const handlers = new Map<string, (subject: string) => void>();
  let timer: NodeJS.Timeout | undefined;
  let paused = false;
  const unfinished: (() => void)[] = [];

  /** A clock that was set back would hold a step up for as long: it waits the time it was given, from now. */
  const afterClockChange = (step: PlannedStep) =>
    step.planned_at > now() ? steps.put({ ...step, planned_at: now(), due: now() + step.due - step.planned_at }) : step;

  function tick(): void {
    if (paused) return;
    for (let next = unfinished[0]; next; next = unfinished[0]) {
      next();
      unfinished.shift();
    }
    const due = steps.all().map(afterClockChange).filter((step) => step.due <= now() && handlers.has(step.kind));
    for (const step of due.sort((a, b) => a.due - b.due)) {
      try {
        store.transaction(() => {
          steps.remove(step.id);
          handlers.get(step.kind)?.(step.subject);
        });
      } catch (error) {
        // Without its next step a task would stand still for good.
        report(error);
        steps.put({ ...step, planned_at: now(), due: now() + PAUSE_AFTER_FAILURE_MS });
      }
    }
  }

  function run(): void {
    let pause = TICK_MS;
    try {
      tick();
    } catch (error) {
      // The steps themselves can't be written, as on a full disk.
      report(error);
      pause = PAUSE_AFTER_FAILURE_MS;
    }
    timer = setTimeout(run, pause).unref();
  }

  function plan(kind: string, subject: string, delayMs: number): void {
    const earlier = steps.all().find((step) => step.kind === kind && step.subject === subject);
    steps.put({ id: earlier?.id ?? randomUUID(), kind, subject, planned_at: now(), due: now() + delayMs });
  }

  function resume(action: () => void): void {
    try {
      action();
    } catch (error) {
      report(error);
      unfinished.push(action);
    }
  }

  return {
    on(kind, handler) {
      handlers.set(kind, handler);
    },
    work(kind, handler) {
      const atWork = new Set<string>();
      const perform = async (subject: string) => {
        try {
          await handler(subject);
        } catch (error) {
          report(error);
          resume(() => plan(kind, subject, PAUSE_AFTER_FAILURE_MS));
        } finally {
          atWork.delete(subject);
        }
      };
      handlers.set(kind, (subject) => {
        if (atWork.has(subject)) return plan(kind, subject, TICK_MS);
        atWork.add(subject);
        // After the transaction that ends the plan: a step may talk to SHEIN at once.
        queueMicrotask(() => void perform(subject));
      });
      return { busy: () => atWork.size > 0 };
    },
    plan,
    resume,
    tick,
    pause(value) {
      paused = value;
    },
    start: run,
    stop() {
      clearTimeout(timer);
    },
  };
}
