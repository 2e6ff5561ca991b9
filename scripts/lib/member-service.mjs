import { spawn } from "node:child_process";
import { createInterface } from "node:readline";
import { inRepository, PlainFailure, root } from "./repository.mjs";

/** Starts the development member service; it also ends by itself when this process is gone. */
export function startMemberService(folder) {
  const child = spawn(process.execPath, ["--enable-source-maps", inRepository("dist", "services", "member", "main.js")], {
    cwd: root,
    env: { ...process.env, WORKBENCH_DEV_DIR: folder },
    stdio: ["pipe", "pipe", "pipe"],
    detached: process.platform !== "win32", // Ctrl+C reaches the host alone: it still needs the service to quit cleanly
  });
  let complaint = "";
  child.stderr.on("data", (text) => (complaint = `${complaint}${text}`.slice(-2000)));
  const ready = new Promise((resolve, reject) => {
    createInterface(child.stdout).on("line", (line) => line.startsWith("{") && resolve(JSON.parse(line)));
    child.on("error", reject);
    child.on("exit", () => {
      const taken = /EADDRINUSE.*?:(\d+)/.exec(complaint);
      reject(new PlainFailure(taken ? `开发会员服务的端口 ${taken[1]} 已被其他程序占用，请关闭该程序后重试。` : `开发会员服务没有启动：\n${complaint.trim()}`));
    });
  });
  return { ready, stop: () => child.kill() };
}
