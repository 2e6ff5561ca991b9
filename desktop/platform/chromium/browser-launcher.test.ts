/*
 * Puts a shell script in the place of the browser and counts its starts in a file, to show which
 * exit codes the launcher answers with another attempt.
 */
import { chmodSync, mkdtempSync, readFileSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it, vi } from "vitest";
import { createBrowserLauncher } from "./browser-launcher";

it("tries again while the browser of a killed host holds the profile, and no other failure", async () => {
  const folder = mkdtempSync(join(tmpdir(), "launcher-"));
  const browserFile = join(folder, "browser");
  // The first run finds one line in the file and exits with 21, which means a held profile; the
  // second exits with 1, so launch rejects after two starts.
  writeFileSync(browserFile, `#!/bin/sh\necho start >> "${folder}/starts"\n[ $(wc -l < "${folder}/starts") = 1 ] && exit 21\nexit 1\n`);
  chmodSync(browserFile, 0o755);
  const complaint = vi.spyOn(console, "error").mockImplementation(() => {});
  const launcher = createBrowserLauncher({ browserFile, headless: true, remoteDebugging: false, profilesFolder: () => folder });
  const bounds = { width: 1, height: 1 };
  await expect(launcher.launch({ profile: "default", keepProfile: true, bounds, title: "", background: "" })).rejects.toThrow();
  expect(readFileSync(join(folder, "starts"), "utf8").trim().split("\n")).toHaveLength(2);
  expect(complaint).toHaveBeenCalledOnce();
});
