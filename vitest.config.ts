import react from "@vitejs/plugin-react";
import { defineConfig } from "vitest/config";

// Unit tests stand beside their source; a file that needs a document names jsdom in its first line.
export default defineConfig({
  plugins: [react()],
  test: {
    environment: "node",
    include: ["{contracts,desktop,workbench,services,scripts}/**/*.test.{ts,tsx}"],
    testTimeout: 10_000,
  },
});
