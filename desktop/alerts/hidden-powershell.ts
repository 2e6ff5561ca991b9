import { type ChildProcess, spawn, type SpawnOptions } from "node:child_process";
import { win32 } from "node:path";
import type { AudioError } from "./audio-error";
import { systemTimers, type Timers } from "./timers";

export interface PowerShellTools extends Timers {
  spawnImpl(command: string, args: string[], options: SpawnOptions): ChildProcess;
  platform: NodeJS.Platform;
}

export const systemTools: PowerShellTools = { ...systemTimers, spawnImpl: spawn, platform: process.platform };

export interface HiddenScript {
  /** Fixed text: whatever varies travels in the environment. */
  script: string;
  switches?: string[];
  environment: Record<string, string>;
  timeLimitMs: number;
  /** Characters of output that are read; without it the output goes nowhere. */
  maxOutput?: number;
  errors: {
    notStarted: string;
    failed: string;
    timedOut: string;
    tooMuchOutput?: string;
    stillRunning: () => AudioError;
  };
}

export interface HiddenProcess {
  /** The output of a script that ended well. */
  result: Promise<string>;
  /** True until the process is gone, even when `result` has long failed. */
  exists(): boolean;
  /** Kills the process; `result` then fails with the reason, or as still running when the process does not go. */
  end(reason: Error): void;
}

const GRACE_MS = 1000;

/** Runs a script in a Windows PowerShell without a window. */
export function startHiddenPowerShell(options: HiddenScript, tools: PowerShellTools): HiddenProcess {
  const { maxOutput, errors } = options;
  let exists = true;
  let output = "";
  let ending: Error | undefined;
  let child: ChildProcess | undefined;
  let limit: unknown;
  let grace: unknown;
  let succeed!: (output: string) => void;
  let fail!: (error: Error) => void;
  const result = new Promise<string>((resolve, reject) => {
    succeed = resolve;
    fail = reject;
  });

  const finish = (settle: () => void) => {
    exists = false;
    tools.cancel(limit);
    tools.cancel(grace);
    settle();
  };
  const end = (reason: Error) => {
    if (!exists) return;
    if (!ending) {
      ending = reason;
      tools.cancel(limit);
      grace = tools.schedule(() => fail(errors.stillRunning()), GRACE_MS);
    }
    child?.kill();
  };

  try {
    child = tools.spawnImpl(
      win32.join(process.env["SystemRoot"] || String.raw`C:\Windows`, "System32", "WindowsPowerShell", "v1.0", "powershell.exe"),
      [
        "-NoProfile", "-NonInteractive", ...(options.switches ?? []), "-WindowStyle", "Hidden",
        "-EncodedCommand", Buffer.from(options.script, "utf16le").toString("base64"),
      ],
      {
        env: { ...process.env, ...options.environment },
        shell: false,
        stdio: ["ignore", maxOutput ? "pipe" : "ignore", "ignore"],
        windowsHide: true,
      },
    );
  } catch {
    finish(() => fail(new Error(errors.notStarted)));
    return { result, exists: () => exists, end };
  }

  limit = tools.schedule(() => end(new Error(errors.timedOut)), options.timeLimitMs);
  child.stdout?.setEncoding("utf8").on("data", (text: string) => {
    if (ending) return;
    output += text;
    if (output.length > (maxOutput ?? 0)) end(new Error(errors.tooMuchOutput));
  });
  // A process that refuses to be killed reports an error too; the grace period judges that one.
  child.on("error", () => {
    if (!ending) finish(() => fail(new Error(errors.notStarted)));
  });
  child.on("close", (code) =>
    finish(() => {
      if (ending) fail(ending);
      else if (code === 0) succeed(output);
      else fail(new Error(errors.failed));
    }),
  );
  return { result, exists: () => exists, end };
}
