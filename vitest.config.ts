import react from "@vitejs/plugin-react";
import { defineConfig } from "vitest/config";

// The time limits only end what hangs: a busy machine may take many times as long as a free one.
// Unit tests stand beside their source; a file that needs a document names jsdom in its first line.
// The tests of `tests/` run the built application in a real browser window, one file at a time.
export default defineConfig({
  test: {
    projects: [
      {
        plugins: [react()],
        test: {
          name: "unit",
          environment: "node",
          include: ["{contracts,desktop,workbench,services,scripts}/**/*.test.{ts,tsx}"],
          globalSetup: "tests/support/each-run.ts",
          setupFiles: "tests/support/each-file.ts",
          clearMocks: true,
          testTimeout: 120_000,
          hookTimeout: 120_000,
        },
      },
      {
        test: {
          name: "browser",
          environment: "node",
          include: ["tests/**/*.test.ts"],
          globalSetup: "tests/support/each-run.ts",
          setupFiles: "tests/support/each-file.ts",
          expect: { poll: { timeout: 60_000, interval: 100 } },
          fileParallelism: false,
          testTimeout: 240_000,
          hookTimeout: 240_000,
        },
      },
    ],
  },
});
