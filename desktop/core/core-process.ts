import { type ChildProcess, spawn } from "node:child_process";
import { appendFileSync, closeSync, mkdirSync, openSync } from "node:fs";
import path from "node:path";
import type { ApiProcessExit } from "./api-startup";
import type { HostLogger } from "../shared/configure-logging";
import { terminateWindowsProcessTree } from "./windows-core-process";

export interface CoreCommand {
  command: string;
  args: string[];
  cwd: string;
  env: NodeJS.ProcessEnv;
}

export interface CoreProcessOptions {
  logsDir: string;
  log: HostLogger;
  platform?: NodeJS.Platform;
  terminateTree?(pid: number): void;
}

/** The one Core process of this run. */
export interface CoreProcess {
  /** The exit record of the running process; nothing when there is none. */
  exit(): Promise<ApiProcessExit> | undefined;
  /** Launches the process and returns its exit record. */
  launch(command: CoreCommand): Promise<ApiProcessExit>;
  /** Ends the process with its children and forgets it at once; nothing happens without one. */
  stop(): void;
  /** Runs whenever a process has ended, by itself or after a stop. */
  onEnded(reaction: () => void): void;
}

export function createCoreProcess({
  logsDir,
  log,
  platform = process.platform,
  terminateTree = terminateWindowsProcessTree,
}: CoreProcessOptions): CoreProcess {
  let reactToEnd = () => {};
  let running: { child: ChildProcess; exit: Promise<ApiProcessExit> } | undefined;

  function terminate(child: ChildProcess): void {
    if (platform === "win32" && child.pid) {
      try {
        terminateTree(child.pid);
        return;
      } catch (error) {
        log.warn("Failed to terminate Core process tree", error);
      }
    }
    child.kill();
  }

  return {
    exit: () => running?.exit,

    launch({ command, args, cwd, env }) {
      mkdirSync(logsDir, { recursive: true });
      const logFile = path.join(logsDir, "api.log");
      const output = openSync(logFile, "a");
      let child: ChildProcess;
      try {
        child = spawn(command, args, { cwd, env, stdio: ["ignore", output, output], windowsHide: true });
      } finally {
        // The child holds its own copy.
        closeSync(output);
      }
      child.unref();

      const exit = new Promise<ApiProcessExit>((resolve) => {
        child.on("error", (error) => {
          // A failed termination is reported here too; only a process that never ran has no id.
          if (child.pid) return;
          log.error("Core process failed to start", error);
          try {
            appendFileSync(logFile, `[host] Core process failed to start: ${error.message}\n`);
          } catch {
            // The host's own log has the error.
          }
          resolve({ code: null, signal: null, spawnError: error.message });
        });
        child.on("close", (code, signal) => {
          if (running?.child === child) running = undefined;
          resolve({ code, signal, spawnError: "" });
          reactToEnd();
        });
      });
      running = { child, exit };
      return exit;
    },

    stop() {
      if (!running) return;
      const { child } = running;
      running = undefined;
      terminate(child);
    },

    onEnded(reaction) {
      reactToEnd = reaction;
    },
  };
}
