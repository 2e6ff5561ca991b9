import { spawn } from "node:child_process";
import { existsSync } from "node:fs";
import { join } from "node:path";
import { findBrowser } from "./browser.mjs";
import { inRepository, root } from "./repository.mjs";

/** The host ends with this code when it wants to be started again. */
const RELAUNCH = 75;

/** Runs the desktop host until it ends for good; resolves with its exit code. */
export async function runHost({ folder, instance, member }) {
  const caFile = join(folder, "member-service.crt");
  // The host reads it when it starts. Only the first start has to wait for it.
  if (!existsSync(caFile)) await member;

  const headless = process.env.WORKBENCH_HEADLESS === "1" || !hasDisplay();
  const env = {
    ...process.env,
    NODE_EXTRA_CA_CERTS: caFile,
    WORKBENCH_DEV_DIR: folder,
    WORKBENCH_BROWSER: findBrowser(),
    WORKBENCH_HEADLESS: headless ? "1" : "0",
  };
  const start = () => {
    const program = ["--enable-source-maps", inRepository("dist", "desktop", "chromium-main.js")];
    const child = spawn(process.execPath, program, { cwd: root, env, stdio: ["inherit", "inherit", "inherit", "ipc"] });
    return { child, exited: new Promise((resolve) => child.on("exit", (code) => resolve(code ?? 1))) };
  };

  let host = start();
  let isEnding = false;
  // The terminal sends Ctrl+C to the host as well; a plain SIGTERM has to be passed on.
  process.on("SIGINT", () => (isEnding = true));
  process.on("SIGTERM", () => {
    isEnding = true;
    host.child.kill("SIGTERM");
  });

  const { baseUrl, certificateKeyHash, account } = await member;
  console.log(`开发账号：${account.username}　密码：${account.password}`);
  if (headless) console.log("没有可用的显示器，以无界面方式运行。");
  // One that has ended says so by its code.
  const tell = (message) => host.child.send(message, () => {});
  instance.on("connection", () => tell("further start"));
  for (;;) {
    // The host has loaded while the member service started, and goes on with this.
    tell({ key: certificateKeyHash, baseUrl });
    const code = await host.exited;
    if (code !== RELAUNCH) return code;
    if (isEnding) return 0;
    host = start();
  }
}

function hasDisplay() {
  return process.platform !== "linux" || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);
}
