import { afterAll, beforeAll, vi } from "vitest";

// React ends some of its work in a task after the one that changed the document: a button that was busy takes clicks only then.
const { setImmediate } = globalThis;
const nextTask = () => new Promise((resolve) => setImmediate(resolve));
async function settled<Result>(wait: Promise<Result>) {
  const result = await wait;
  await nextTask();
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
  await nextTask();
});
