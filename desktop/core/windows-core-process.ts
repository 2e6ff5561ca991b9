/*
 * Finds out who holds the Core's port on Windows and ends that process if it is a Core left over
 * from this installation. The recovery goes through fixed stages: probe the port, ask PowerShell
 * for the owner, compare the owner with the installation, end its process tree, then wait until
 * the port is free. A stage that fails ends the run with a status instead of an exception.
 */
import { execFileSync } from "node:child_process";
import { connect } from "node:net";
import { win32 } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { messageOf } from "../shared/errors";

export interface WindowsProcessDetails {
  pid: number;
  executablePath: string;
  commandLine: string;
}

/**
 * "occupied" has no pid when the owner could not be determined, and has one when the owner is
 * known but is not this installation's Core. "recovery-failed" means that the process was ours but
 * could not be ended, or that the port stayed taken.
 */
export type StaleCoreRecovery =
  | { status: "free" }
  | { status: "occupied"; pid?: number }
  | { status: "recovered"; pid: number }
  | { status: "recovery-failed"; pid: number; error: string };

const HOST = "127.0.0.1";
const RELEASE_INTERVAL_MS = 200;
const RELEASE_LIMIT_MS = 5_000;

export function isPortListening(port: number, timeoutMs = 500): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect({ host: HOST, port });
    // Destroying the socket on each outcome keeps a probe from leaving a connection open. Should a
    // second event still arrive, its resolve has no effect, as a promise settles once.
    const answer = (listening: boolean) => {
      socket.destroy();
      resolve(listening);
    };
    // No reply within the limit counts as not listening, just like a refused connection.
    socket.setTimeout(timeoutMs, () => answer(false));
    socket.once("connect", () => answer(true));
    socket.once("error", () => answer(false));
  });
}

export async function waitForPortRelease(port: number): Promise<boolean> {
  const end = Date.now() + RELEASE_LIMIT_MS;
  while (await isPortListening(port)) {
    // The limit is checked after a probe, so the wait can run a little over it: a probe that
    // succeeds at 4,900 ms is followed by a pause and one more probe at about 5,100 ms before the
    // answer is false.
    if (Date.now() >= end) return false;
    await pause(RELEASE_INTERVAL_MS);
  }
  return true;
}

/**
 * Empty output means that the query found no listener or no process. Invalid JSON throws, which
 * the recovery reports as "occupied". A path or command line that is null becomes an empty string,
 * so the ownership check refuses it instead of failing on it.
 */
export function parseWindowsProcessDetails(output: string): WindowsProcessDetails | undefined {
  const text = output.trim();
  if (!text) return undefined;
  const record = JSON.parse(text) as { ProcessId?: unknown; ExecutablePath?: unknown; CommandLine?: unknown } | null;
  const pid = Number(record?.ProcessId ?? 0);
  if (!Number.isSafeInteger(pid) || pid <= 0) return undefined;
  return {
    pid,
    executablePath: typeof record?.ExecutablePath === "string" ? record.ExecutablePath : "",
    commandLine: typeof record?.CommandLine === "string" ? record.CommandLine : "",
  };
}

/**
 * The output encoding is set to UTF-8 because the caller decodes it as such; paths with other than
 * ASCII letters would not match otherwise. Without a listener the script prints nothing.
 */
const ownerScript = (port: number) => `
[Console]::OutputEncoding = [System.Text.Encoding]::UTF8
$entry = Get-NetTCPConnection -LocalAddress ${HOST} -LocalPort ${port} -State Listen -ErrorAction SilentlyContinue | Select-Object -First 1
if ($entry) {
  $process = Get-CimInstance Win32_Process -Filter "ProcessId = $($entry.OwningProcess)"
  if ($process) { $process | Select-Object ProcessId, ExecutablePath, CommandLine | ConvertTo-Json -Compress }
}`;

export function inspectWindowsPortOwner(port: number): WindowsProcessDetails | undefined {
  // The port is written into the script's text, so it has to be a whole number in range before
  // that happens.
  if (!Number.isInteger(port) || port < 1 || port > 65_535) throw new Error(`Invalid TCP port: ${port}`);
  const args = ["-NoLogo", "-NoProfile", "-NonInteractive", "-Command", ownerScript(port)];
  return parseWindowsProcessDetails(execFileSync("powershell.exe", args, { encoding: "utf8", windowsHide: true }));
}

export function terminateWindowsProcessTree(pid: number): void {
  if (!Number.isSafeInteger(pid) || pid <= 0) throw new Error(`Invalid process ID: ${pid}`);
  // /T includes the child processes and /F forces the end. A failing taskkill throws here, and the
  // callers depend on it: stopping the Core then falls back to child.kill, and the recovery
  // reports the error.
  execFileSync("taskkill.exe", ["/PID", String(pid), "/T", "/F"], { stdio: "ignore", windowsHide: true });
}

export function normalizeWindowsPath(path: string): string {
  const trimmed = path.trim();
  // For example, " C:/Apps/Core/ " becomes "c:\apps\core". Empty input is handled apart because
  // win32.normalize would turn it into ".".
  return trimmed ? win32.normalize(trimmed).replace(/\\+$/, "").toLowerCase() : "";
}

/**
 * Escapes pattern characters: without it the backslashes and a part such as "(x64)" in the folder
 * would be read as regular expression syntax.
 */
const literal = (text: string) => text.replace(/[\\^$.*+?()[\]{}|]/g, "\\$&");

/** Whether a process is a Core of this installation: only such a one may be ended. */
export function isOwnedCoreProcess(
  details: WindowsProcessDetails | undefined,
  installation: { coreDir: string; port: number; pythonBinary: string },
): boolean {
  if (!details) return false;
  if (normalizeWindowsPath(details.executablePath) !== normalizeWindowsPath(installation.pythonBinary)) return false;
  // Brought to the same slashes and letter case as the normalised folder; the patterns below are
  // therefore written in lower case.
  const commandLine = details.commandLine.replaceAll("/", "\\").toLowerCase();
  const folder = literal(normalizeWindowsPath(installation.coreDir));
  // All four must match. Each ends in whitespace or the end of the line, so --port 178910 does not
  // pass for 17891, nor a subfolder for the folder itself.
  return [
    `--app-dir(?:=|\\s+)(?:${folder}|"${folder}")(?:\\s|$)`,
    "(?:^|\\s)-m\\s+uvicorn(?:\\s|$)",
    "(?:^|\\s)(?:app\\.main|compat_entry):app(?:\\s|$)",
    `--port(?:=|\\s+)${installation.port}(?:\\s|$)`,
  ].every((pattern) => new RegExp(pattern).test(commandLine));
}

const builtInSteps = {
  inspectOwner: inspectWindowsPortOwner,
  isListening: (port: number) => isPortListening(port),
  terminate: terminateWindowsProcessTree,
  waitForRelease: waitForPortRelease,
};

/** Ends a Core that an earlier run of this installation left on the port; any other listener is only reported. */
export async function recoverStaleWindowsCore(
  installation: { coreDir: string; port: number; pythonBinary: string },
  steps: Partial<typeof builtInSteps> = {},
): Promise<StaleCoreRecovery> {
  const { inspectOwner, isListening, terminate, waitForRelease } = { ...builtInSteps, ...steps };
  const { port } = installation;
  // The cheap probe comes first, so PowerShell is not started when the port is free.
  if (!(await isListening(port))) return { status: "free" };

  let owner: WindowsProcessDetails | undefined;
  try {
    owner = inspectOwner(port);
  } catch {
    // A process that cannot be identified is never ended.
    return { status: "occupied" };
  }
  if (!owner) return { status: "occupied" };
  const { pid } = owner;
  if (!isOwnedCoreProcess(owner, installation)) return { status: "occupied", pid };

  try {
    terminate(pid);
  } catch (error) {
    return { status: "recovery-failed", pid, error: messageOf(error) };
  }
  // The end of the process is not taken as success by itself: the next launch needs the port, so
  // that is what is waited for.
  if (await waitForRelease(port)) return { status: "recovered", pid };
  return { status: "recovery-failed", pid, error: "端口在结束遗留进程后仍未释放" };
}
