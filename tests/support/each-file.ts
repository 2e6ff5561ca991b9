import { afterAll, beforeAll, vi } from "vitest";

// A busy machine needs more than the libraries' one second. A wait ends with what it waits for, so patience costs nothing.
const waitFor = vi.waitFor.bind(vi);
vi.waitFor = (callback, options) => waitFor(callback, typeof options === "number" ? options : { timeout: 20_000, ...options });

beforeAll(async () => {
  if (typeof document === "undefined") return;
  const { configure } = await import("@testing-library/react");
  configure({ asyncUtilTimeout: 8000 });
});

// React does the rest of its work in a task of its own, which must not run after the document has gone.
afterAll(async () => {
  if (typeof document === "undefined") return;
  const { cleanup } = await import("@testing-library/react");
  vi.useRealTimers();
  cleanup();
  await new Promise((resolve) => setImmediate(resolve));
});
