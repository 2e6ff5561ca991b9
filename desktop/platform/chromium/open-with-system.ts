import { spawn } from "node:child_process";

const OPENERS: Partial<Record<NodeJS.Platform, string>> = { win32: "explorer.exe", darwin: "open" };

/** Opens a folder or an address with the system's own program for it. */
export function openWithSystem(target: string): Promise<void> {
  return new Promise((resolve, reject) => {
    const child = spawn(OPENERS[process.platform] ?? "xdg-open", [target], { stdio: "ignore", detached: true });
    child.once("error", () => reject(new Error(`系统无法打开：${target}`)));
    child.once("spawn", () => {
      child.unref();
      resolve();
    });
  });
}
