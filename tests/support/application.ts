import { spawn } from "node:child_process";
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from "node:fs";
import { connect } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { vi } from "vitest";
import { connect as connectToBrowser, type ConnectedWindow } from "./host-windows";

export interface AskedDialog {
  title: string;
  message?: string;
  detail?: string;
  buttons?: string[];
}

export interface RunningApplication {
  /** Resolves with the page of the window once the host has opened it. */
  signInWindow(): Promise<Page>;
  mainWindow(): Promise<Page>;
  /** Answers one dialog, open already or still to come: the label of a button or a path, null to cancel. */
  answer(title: string, answer: string | null): void;
  dialogs(): AskedDialog[];
  /** Error lines of the pages' consoles. */
  consoleErrors: string[];
  output(): string;
  exited: Promise<number | null>;
  /** Ends the application as Ctrl+C does. */
  stop(): Promise<void>;
  /** Ends the host and its start script on the spot, without any clean-up of theirs. */
  kill(): Promise<void>;
}

/** State folder of one test; give it to two runs to see what survives a restart. */
export function createStateFolder(): { path: string; remove: () => void } {
  const path = mkdtempSync(join(tmpdir(), "workbench-test-"));
  return { path, remove: () => rmSync(path, { recursive: true, force: true, maxRetries: 10, retryDelay: 200 }) };
}

/** Runs the whole application as `npm start` does, with its windows open to the test. */
export function startApplication(folder: string, environment: Record<string, string> = {}): RunningApplication {
  const answersFolder = join(folder, "dialogs");
  const logFile = join(answersFolder, "asked.log");
  rmSync(answersFolder, { recursive: true, force: true });
  mkdirSync(answersFolder, { recursive: true });
  // Left by a host that was killed, it leads to the window of the run before.
  for (const userData of userDataFolders(folder)) rmSync(join(userData, "browser", "default", "DevToolsActivePort"), { force: true });
  let answers = 0;
  // The runner's NODE_ENV would make the page a development build, in which the kit behaves differently.
  const { NODE_ENV: _runner, ...inherited } = process.env;
  const child = spawn(process.execPath, ["scripts/start.mjs"], {
    detached: true, // a process group of its own, so that `kill` reaches the host as well
    stdio: ["ignore", "pipe", "pipe"],
    env: { ...inherited, WORKBENCH_DEV_DIR: folder, WORKBENCH_DIALOG_ANSWERS: answersFolder, WORKBENCH_REMOTE_DEBUGGING: "1", ...environment },
  });
  let output = "";
  child.stdout.on("data", (text) => (output += String(text)));
  child.stderr.on("data", (text) => (output += String(text)));
  const exited = new Promise<number | null>((resolve) => void child.once("exit", resolve));
  const consoleErrors: string[] = [];
  const connections: ConnectedWindow[] = [];

  const openWindow = async (profile: string): Promise<Page> => {
    const connected = vi.waitFor(
      () => {
        const found = userDataFolders(folder).map((userData) => join(userData, "browser", profile)).find(existsSync);
        if (!found) throw new Error(`The window "${profile}" has not opened.\n${output}`);
        return connectToBrowser(found);
      },
      { interval: 100 },
    );
    const ended = exited.then((code) => {
      throw new Error(`The application ended with code ${code} before its window opened.\n${output}`);
    });
    ended.catch(() => {});
    const window = await Promise.race([connected, ended]);
    connections.push(window);
    window.page.on("console", (message) => {
      if (message.type() === "error") consoleErrors.push(`${message.text()} (${message.location().url})`);
    });
    window.page.on("pageerror", (error) => consoleErrors.push(String(error)));
    return window.page;
  };
  const end = async (signal: NodeJS.Signals): Promise<void> => {
    await Promise.all(connections.splice(0).map((connection) => connection.disconnect().catch(() => {})));
    if (child.pid && child.exitCode === null && child.signalCode === null) process.kill(-child.pid, signal);
    await exited;
    await portIsFree();
  };

  return {
    signInWindow: () => openWindow("account-signin"),
    mainWindow: () => openWindow("default"),
    answer(title, answer) {
      const file = join(answersFolder, String(++answers).padStart(4, "0"));
      writeFileSync(file, JSON.stringify({ title, answer }));
      renameSync(file, `${file}.json`);
    },
    dialogs: () => (existsSync(logFile) ? readFileSync(logFile, "utf8").trim().split("\n").map((line) => JSON.parse(line) as AskedDialog) : []),
    consoleErrors,
    output: () => output,
    exited,
    stop: () => end("SIGINT"),
    kill: () => end("SIGKILL"),
  };
}

function userDataFolders(folder: string): string[] {
  const appData = join(folder, "app-data");
  return existsSync(appData) ? readdirSync(appData).map((name) => join(appData, name)).filter((path) => statSync(path).isDirectory()) : [];
}

/** Fails when the local service still listens some seconds after its host has ended. */
export async function portIsFree(port = 17891): Promise<void> {
  await vi.waitFor(
    () =>
      new Promise<void>((resolve, reject) => {
        const socket = connect(port, "127.0.0.1");
        socket.once("connect", () => {
          socket.destroy();
          reject(new Error(`Something still listens on port ${port}`));
        });
        socket.once("error", () => resolve());
      }),
    { interval: 200 },
  );
}
