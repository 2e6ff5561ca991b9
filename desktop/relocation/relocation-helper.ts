/*
 * Runs the Python relocation script as a child process and turns its JSON lines into progress
 * calls and one final result. Progress is passed on while the script works; the verdict comes
 * after it has ended, from the last parsed line together with the process outcome.
 */
import { join } from "node:path";
import type { DataLocationProgress } from "../../contracts/bridge";
import type { PythonConfig } from "../shared/python-runtime";
import { runLineProcess } from "../shared/json-line-process";

const SCRIPT_NAME = "data_relocation.py";
const OUTPUT_LIMIT = 16 * 1024 * 1024;

export interface HelperRun {
  mode: "preview" | "migrate";
  source: string;
  target: string;
  dataId: string;
  coreDir: string;
  python: PythonConfig;
  signal: AbortSignal;
  onProgress(progress: DataLocationProgress): void;
}

interface HelperLine {
  progress?: DataLocationProgress;
  result?: Record<string, unknown>;
  error?: string;
}

/** Runs the Core's relocation script: JSON lines, of which the last one decides. */
export async function runHelper(run: HelperRun): Promise<Record<string, unknown>> {
  let last: HelperLine | null = null;
  // One unparsable line spoils the whole run, even if a valid result follows and the process
  // succeeds.
  let isReadable = true;
  const script = join(run.coreDir, SCRIPT_NAME);
  const outcome = await runLineProcess({
    command: run.python.binary,
    args: ["-B", "-X", "utf8", script, "--mode", run.mode, "--source", run.source, "--target", run.target, "--data-id", run.dataId],
    cwd: run.coreDir,
    env: { ...process.env, ...run.python.env },
    signal: run.signal,
    maxOutput: OUTPUT_LIMIT,
    onLine(line) {
      if (!line.trim()) return;
      try {
        last = JSON.parse(line) as HelperLine | null;
        if (last?.progress) run.onProgress(last.progress);
      } catch {
        isReadable = false;
      }
    },
  });
  if (!isReadable) throw new Error("迁移工具未返回有效结果；原目录已保留");
  const { result, error } = (last ?? {}) as HelperLine;
  // A result counts only if the process succeeded too. When the last line holds just progress,
  // there is no result and the run fails.
  if (outcome !== "succeeded" || !result) throw new Error(error || "迁移未完成；原目录及副本已保留");
  return result;
}
