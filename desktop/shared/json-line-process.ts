import { spawn } from "node:child_process";
import { StringDecoder } from "node:string_decoder";

export interface LineProcess {
  command: string;
  args: string[];
  cwd: string;
  env: NodeJS.ProcessEnv;
  /** Written to standard input, which is then closed. */
  input?: string;
  /** Kills the process. */
  signal?: AbortSignal;
  /** Characters in one line; a longer one ends the process. */
  maxLineLength?: number;
  /** Bytes on each output stream; more ends the process. */
  maxOutput?: number;
  onLine(line: string): void;
}

/** "failed" covers a cancelled process and every exit code but 0. */
export type LineProcessOutcome = "succeeded" | "failed" | "not-started" | "too-much-output";

/** Runs a helper script without a window and hands over each line of its output, also a last one without a line end. */
export function runLineProcess(options: LineProcess): Promise<LineProcessOutcome> {
  return new Promise((resolve) => {
    const { maxLineLength = Infinity, maxOutput = Infinity } = options;
    const child = spawn(options.command, options.args, {
      cwd: options.cwd,
      env: options.env,
      windowsHide: true,
      signal: options.signal,
      killSignal: "SIGKILL",
    });
    const decoder = new StringDecoder("utf8");
    const received = { stdout: 0, stderr: 0 };
    let rest = "";
    let failure: LineProcessOutcome | undefined;

    const stop = (reason: LineProcessOutcome) => {
      failure ??= reason;
      child.kill("SIGKILL");
      // A process that the script started itself may hold the output open.
      child.stdout.destroy();
      child.stderr.destroy();
    };
    const count = (stream: "stdout" | "stderr", chunk: Buffer) => {
      received[stream] += chunk.length;
      if (received[stream] > maxOutput) stop("too-much-output");
    };
    const take = (text: string) => {
      const lines = (rest + text).split(/\r?\n/);
      rest = lines.pop() ?? "";
      if (rest.length > maxLineLength || lines.some((line) => line.length > maxLineLength)) return stop("too-much-output");
      lines.forEach(options.onLine);
    };

    child.stdout.on("data", (chunk: Buffer) => {
      count("stdout", chunk);
      if (!failure) take(decoder.write(chunk));
    });
    child.stderr.on("data", (chunk: Buffer) => count("stderr", chunk));
    // A program that cannot be started, or is cancelled, reports "error" and still ends with "close".
    child.on("error", () => stop(child.pid ? "failed" : "not-started"));
    // The script may end before it has read its input.
    child.stdin.on("error", () => undefined);
    child.stdin.end(options.input);
    child.on("close", (code) => {
      if (!failure) take(decoder.end());
      if (!failure && rest) options.onLine(rest);
      resolve(failure ?? (code === 0 ? "succeeded" : "failed"));
    });
  });
}
