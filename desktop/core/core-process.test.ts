/*
 * Launches real child processes, with the running Node binary as interpreter, and checks what
 * createCoreProcess makes of their output, their end and a stop. Each test builds its own instance
 * over a fresh temp folder, starts a script through run and compares the awaited exit record with
 * the log file, the mocks or the record that exit() still holds.
 */
import { mkdtempSync, readFileSync } from "node:fs";
import { tmpdir } from "node:os";
import path from "node:path";
import { expect, it, vi } from "vitest";
import { createCoreProcess } from "./core-process";

/**
 * The platform is fixed to linux so that stop() goes through child.kill wherever the tests run;
 * options are spread last and can override it. The logs folder is not created here, so launch has
 * to make it.
 */
function coreProcess(options: { platform?: NodeJS.Platform; terminateTree?(pid: number): void } = {}) {
  const logsDir = path.join(mkdtempSync(path.join(tmpdir(), "core-")), "logs");
  const log = { info: vi.fn(), warn: vi.fn(), error: vi.fn() };
  const onEnded = vi.fn();
  const core = createCoreProcess({ logsDir, log, platform: "linux", ...options });
  core.onEnded(onEnded);
  const run = (script: string, command = process.execPath) =>
    core.launch({ command, args: ["-e", script], cwd: tmpdir(), env: process.env });
  return { core, run, log, onEnded, output: () => readFileSync(path.join(logsDir, "api.log"), "utf8") };
}

const forever = "setInterval(() => {}, 1000)";

it("writes the output to the log and reports the exit", async () => {
  const { core, run, onEnded, output } = coreProcess();
  expect(await run("console.log('out'); console.error('err'); process.exitCode = 3")).toEqual({ code: 3, signal: null, spawnError: "" });
  expect(output()).toBe("out\nerr\n");
  expect(core.exit()).toBeUndefined();
  expect(onEnded).toHaveBeenCalledTimes(1);
});

it("reports an interpreter that does not exist, also in the log file", async () => {
  const { core, run, log, output } = coreProcess();
  const exit = await run("", "/nowhere/python3");
  expect(exit).toEqual({ code: null, signal: null, spawnError: "spawn /nowhere/python3 ENOENT" });
  expect(output()).toBe("[host] Core process failed to start: spawn /nowhere/python3 ENOENT\n");
  expect(log.error).toHaveBeenCalledTimes(1);
  // The record resolves in the error handler, but the process is forgotten in the close handler,
  // so this check polls instead of counting on both having run.
  await vi.waitFor(() => expect(core.exit()).toBeUndefined());
});

it("forgets a stopped process at once; its late end leaves the next one alone", async () => {
  const { core, run } = coreProcess();
  const first = run(forever);
  core.stop();
  expect(core.exit()).toBeUndefined();
  const second = run(forever);
  expect(await first).toMatchObject({ signal: "SIGTERM" });
  // The first child's close event has fired by now. Its handler compares children before clearing,
  // otherwise the second process would be forgotten here.
  expect(core.exit()).toBe(second);
  core.stop();
  core.stop();
  expect(await second).toMatchObject({ signal: "SIGTERM" });
});

it("ends the process tree on Windows, and the process alone when that fails", async () => {
  // The throw sends terminate on to child.kill, which is why the exit below still shows SIGTERM.
  const terminateTree = vi.fn(() => {
    throw new Error("no taskkill");
  });
  const { core, run, log } = coreProcess({ platform: "win32", terminateTree });
  const exit = run(forever);
  core.stop();
  expect(await exit).toMatchObject({ signal: "SIGTERM" });
  expect(terminateTree).toHaveBeenCalledTimes(1);
  expect(log.warn).toHaveBeenCalledWith("Failed to terminate Core process tree", expect.any(Error));
});
