import react from "@vitejs/plugin-react";
import { defineConfig } from "vitest/config";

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
          globalSetup: "services/core/test-setup.ts",
          setupFiles: "tests/support/each-file.ts",
          testTimeout: 30_000,
        },
      },
      {
        test: {
          name: "browser",
          environment: "node",
          include: ["tests/**/*.test.ts"],
          setupFiles: "tests/support/each-file.ts",
          expect: { poll: { timeout: 20_000, interval: 100 } },
          fileParallelism: false,
          testTimeout: 90_000,
          hookTimeout: 120_000,
        },
      },
    ],
  },
});
