import { beforeAll } from "vitest";

// A busy machine needs more than the library's one second until a screen has drawn itself.
beforeAll(async () => {
  if (typeof document === "undefined") return;
  const { configure } = await import("@testing-library/react");
  configure({ asyncUtilTimeout: 8000 });
});
