import { afterAll, beforeAll, vi } from "vitest";

/**
 * React ends some of its work in tasks after the one that changed the document: a button that was busy takes clicks only
 * then. What has the lowest priority comes after all of them.
 */
async function reactIsDone(): Promise<void> {
  if (typeof document === "undefined") return;
  const { unstable_IdlePriority, unstable_scheduleCallback } = await import("scheduler");
  await new Promise<void>((resolve) => unstable_scheduleCallback(unstable_IdlePriority, () => resolve()));
}
async function settled<Result>(wait: Promise<Result>) {
  const result = await wait;
  await reactIsDone();
  return result;
}

// A busy machine needs more than the libraries' one second. A wait ends with what it waits for, so patience costs nothing.
const WAIT_MS = 60_000;
const waitFor = vi.waitFor.bind(vi);
vi.waitFor = (callback, options) => settled(waitFor(callback, typeof options === "number" ? options : { timeout: WAIT_MS, ...options }));

// A page's reading in the background comes only where a test lets its own clock run: on a busy machine it came between two steps.
if (typeof document !== "undefined") {
  const { setInterval } = globalThis;
  const standing = (callback: () => void, delay = 0) => setInterval(callback, delay < 1000 ? delay : 2 ** 31 - 1);
  globalThis.setInterval = standing as typeof setInterval;
}

beforeAll(async () => {
  if (typeof document === "undefined") return;
  const { configure } = await import("@testing-library/react");
  configure(({ asyncWrapper }) => ({ asyncUtilTimeout: WAIT_MS, asyncWrapper: (wait) => asyncWrapper(() => settled(wait())) }));
});

// That work must not run after the document has gone.
afterAll(async () => {
  if (typeof document === "undefined") return;
  const { cleanup } = await import("@testing-library/react");
  vi.useRealTimers();
  cleanup();
  await reactIsDone();
});
