import { spawn } from "node:child_process";
import { mkdirSync, writeFileSync } from "node:fs";
import { findBrowser } from "./browser.mjs";
import { instanceSocket } from "./instance.mjs";
import { inRepository, root } from "./repository.mjs";

/** The host ends with this code when it wants to be started again. */
const RELAUNCH = 75;

/** Runs the desktop host until it ends for good; resolves with its exit code. */
export async function runHost({ folder, member }) {
  const accountFolder = inRepository("dist", "desktop", "account");
  mkdirSync(accountFolder, { recursive: true });
  writeFileSync(`${accountFolder}/cloud-service.json`, JSON.stringify({ apiBaseUrl: member.baseUrl, requestTimeoutMs: 25_000 }));

  const headless = process.env.WORKBENCH_HEADLESS === "1" || !hasDisplay();
  if (headless) console.log("没有可用的显示器，以无界面方式运行。");
  const env = {
    ...process.env,
    NODE_EXTRA_CA_CERTS: member.caFile,
    WORKBENCH_TRUSTED_KEY: member.certificateKeyHash,
    WORKBENCH_DEV_DIR: folder,
    WORKBENCH_BROWSER: findBrowser(),
    WORKBENCH_HEADLESS: headless ? "1" : "0",
    WORKBENCH_INSTANCE_SOCKET: instanceSocket(folder),
  };

  let host;
  let isEnding = false;
  // The terminal sends Ctrl+C to the host as well; a plain SIGTERM has to be passed on.
  process.on("SIGINT", () => (isEnding = true));
  process.on("SIGTERM", () => {
    isEnding = true;
    host.kill("SIGTERM");
  });
  for (;;) {
    host = spawn(process.execPath, ["--enable-source-maps", inRepository("dist", "desktop", "chromium-main.js")], { cwd: root, env, stdio: "inherit" });
    const code = await new Promise((resolve) => host.on("exit", (exitCode) => resolve(exitCode ?? 1)));
    if (code !== RELAUNCH) return code;
    if (isEnding) return 0;
  }
}

function hasDisplay() {
  return process.platform !== "linux" || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);
}
