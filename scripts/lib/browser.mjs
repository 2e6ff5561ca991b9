/*
 * Finds a Chromium-type browser on this machine. The WORKBENCH_BROWSER variable decides when it is
 * set; otherwise the search path is tried before the usual install folders.
 */
import { existsSync } from "node:fs";
import { join } from "node:path";
import { onPath } from "./on-path.mjs";

const NAMES = ["chromium", "chromium-browser", "google-chrome", "google-chrome-stable", "microsoft-edge", "msedge"];

/** The program file of an installed browser of the Chromium family. */
export function findBrowser() {
  const chosen = process.env.WORKBENCH_BROWSER;
  // A chosen file that does not exist gives undefined instead of falling back to another browser.
  if (chosen) return existsSync(chosen) ? chosen : undefined;
  // onPath goes name by name, so chromium in any folder comes before google-chrome.
  return [...onPath(...NAMES), ...usualPlaces()].find((file) => existsSync(file));
}

function usualPlaces() {
  if (process.platform === "darwin") {
    return ["Google Chrome", "Microsoft Edge", "Chromium"].map((name) => `/Applications/${name}.app/Contents/MacOS/${name}`);
  }
  if (process.platform !== "win32") return [];
  const folders = [process.env.PROGRAMFILES, process.env["PROGRAMFILES(X86)"], process.env.LOCALAPPDATA].filter(Boolean);
  return folders.flatMap((folder) => [
    join(folder, "Google", "Chrome", "Application", "chrome.exe"),
    join(folder, "Microsoft", "Edge", "Application", "msedge.exe"),
    join(folder, "Chromium", "Application", "chrome.exe"),
  ]);
}
