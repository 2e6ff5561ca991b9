/*
 * Runs a Python script of the Core that packs products into a zip, and puts that zip where the
 * dialog's answer points. start validates the request, registers the job and calls runJob, which
 * asks for the target and hands over to exportTo. That makes a work folder, lets runScript read
 * the script's JSON lines, and renames the archive. One abort signal runs through all these steps,
 * and an export that fails after an abort is reported as cancelled.
 */
import { mkdtemp, realpath, rename, rm } from "node:fs/promises";
import { basename, dirname, join, resolve } from "node:path";
import type { MiaoshouExportProgress, MiaoshouExportRequest, MiaoshouExportResult } from "../../contracts/bridge";
import { beijingClock } from "../../contracts/checks/beijing-clock";
import type { Dialogs, HostPage, HostWindow } from "../platform/types";
import { resolvePythonConfig } from "../shared/python-runtime";
import { runLineProcess } from "../shared/json-line-process";
import { validateRequest } from "./miaoshou-request";
import { chooseSaveTarget, withExtension } from "./save-target";

const ARCHIVE_NAME = "妙手素材包.zip";
const FOLDER_PREFIX = ".miaoshou-export-";
const MAX_LINE_LENGTH = 2 * 1024 * 1024;

export interface MiaoshouHost {
  dialogs: Dialogs;
  getWindow(): HostWindow | undefined;
  coreDir: string;
  apiBaseUrl: string;
  localApiToken: string;
}

interface ScriptResult {
  archive: string;
  product_count: number;
  sku_count: number;
  heat_image_count: number;
  image_count: number;
  warnings: string[];
  bytes: number;
}

type ScriptLine =
  | ({ type: "progress" } & MiaoshouExportProgress)
  | { type: "error"; message?: unknown }
  | ({ type: "result" } & ScriptResult);

/**
 * Valid JSON that is no object, such as 5, passes through and is ignored later because it has no
 * type. A bare null becomes undefined.
 */
function parseLine(line: string): ScriptLine | undefined {
  try {
    return (JSON.parse(line) as ScriptLine | null) ?? undefined;
  } catch {
    // Libraries of the script may write lines of their own.
    return undefined;
  }
}

/** A new folder beside the target, so that the finished archive only has to be renamed. */
async function createWorkFolder(parent: string): Promise<string> {
  // Resolved so that the comparisons below and in exportTo work on real paths. The parent must
  // already be resolved, or a symbolic link in it would make the next check fail.
  const folder = await realpath(await mkdtemp(join(parent, FOLDER_PREFIX)));
  if (dirname(folder) !== parent || !basename(folder).startsWith(FOLDER_PREFIX)) throw new Error("导出临时目录校验失败");
  return folder;
}

async function runScript(
  host: MiaoshouHost,
  request: MiaoshouExportRequest,
  workDir: string,
  signal: AbortSignal,
  onProgress: (progress: MiaoshouExportProgress) => void,
): Promise<ScriptResult> {
  const { coreDir, apiBaseUrl, localApiToken } = host;
  const python = resolvePythonConfig(coreDir, { isPackaged: true });
  // The token travels in the input line and not in the arguments, which process listings show. The
  // host's fields come after the spread, so they win over fields of the same name.
  const input = { ...request, api_base_url: apiBaseUrl, local_api_token: localApiToken, work_dir: workDir };
  let result: ScriptResult | undefined;
  let message = "";
  const outcome = await runLineProcess({
    command: python.binary,
    args: ["-B", "-X", "utf8", join(coreDir, "app", "services", "miaoshou_export.py")],
    cwd: coreDir,
    env: { ...process.env, ...python.env, PYTHONDONTWRITEBYTECODE: "1" },
    input: `${JSON.stringify(input)}\n`,
    signal,
    maxLineLength: MAX_LINE_LENGTH,
    onLine(text) {
      const line = parseLine(text);
      if (line?.type === "progress") onProgress({ phase: line.phase, current: line.current, total: line.total });
      // A later message replaces an earlier one; it is used only if the run fails or yields no
      // result.
      if (line?.type === "error" && typeof line.message === "string" && line.message) message = line.message;
      if (line?.type === "result") result = line;
    },
  });
  if (outcome === "not-started") throw new Error("无法启动素材包导出，请重新安装完整工作台");
  if (outcome === "too-much-output") throw new Error("导出任务响应异常");
  // A script that exits normally without a result line counts as failed too.
  if (outcome === "failed" || !result) throw new Error(message || "妙手素材包生成失败，请检查商品资料后重试");
  return result;
}

/** Exports products as an archive for the Miaoshou ERP; each page has at most one job. */
export function createMiaoshouExport(host: MiaoshouHost) {
  // An entry lives from start until its finally block, which covers the time the dialog is open.
  const jobs = new Map<HostPage, AbortController>();
  // Remembers which pages have a destroy listener, so repeated exports do not add more. Being
  // weak, it does not keep a page alive.
  const watched = new WeakSet<HostPage>();

  // Tells whether the page has a job, not whether this call stopped it: the entry stays until the
  // job has wound down, so a second cancel in that time also returns true.
  function cancel(page: HostPage): boolean {
    jobs.get(page)?.abort();
    return jobs.has(page);
  }

  async function exportTo(target: string, request: MiaoshouExportRequest, page: HostPage, signal: AbortSignal) {
    const workDir = await createWorkFolder(await realpath(dirname(target)));
    try {
      const result = await runScript(host, request, workDir, signal, (progress) => {
        // The page can go away while the script still reports.
        if (!page.isDestroyed()) page.send("app:miaoshou-export-progress", progress);
      });
      // The last point at which a cancel can still leave the target untouched, since the rename
      // below replaces it.
      signal.throwIfAborted();
      const archive = join(workDir, ARCHIVE_NAME);
      // The script's path is only compared; the path that gets renamed is the one built here.
      if (resolve(String(result.archive)) !== archive) throw new Error("素材包输出路径不匹配");
      await rename(archive, target);
      return result;
    } finally {
      // Runs after success as well, when the archive has already left the folder. The retries help
      // where a file is still held for a moment, as happens on Windows.
      await rm(workDir, { recursive: true, force: true, maxRetries: 6, retryDelay: 150 });
    }
  }

  async function runJob(request: MiaoshouExportRequest, page: HostPage, signal: AbortSignal): Promise<MiaoshouExportResult> {
    // Keeps the first 19 characters and drops dashes and colons: "2026-03-02T01:30:05" becomes
    // "20260302T013005".
    const stamp = beijingClock(Date.now()).slice(0, 19).replace(/[-:]/g, "");
    const filePath = await chooseSaveTarget(host, {
      title: "导出妙手素材包（含已生成热图）",
      defaultPath: `妙手素材包-${request.filters.target_market}-${stamp}.zip`,
      filters: [{ name: "妙手素材包", extensions: ["zip"] }],
      complete: withExtension(".zip"),
    });
    // A cancel while the dialog is open cannot close it, so the signal is checked once it returns.
    if (!filePath || signal.aborted) return { canceled: true };
    try {
      const result = await exportTo(filePath, request, page, signal);
      return {
        canceled: false,
        filePath,
        productCount: result.product_count,
        skuCount: result.sku_count,
        heatImageCount: result.heat_image_count,
        imageCount: result.image_count,
        warnings: result.warnings,
        bytes: result.bytes,
      };
    } catch (error) {
      // Ending the script can surface as an ordinary failure, so the signal decides whether the
      // page sees a cancellation or an error.
      if (signal.aborted) return { canceled: true };
      throw error;
    }
  }

  async function start(page: HostPage, value: unknown): Promise<MiaoshouExportResult> {
    const request = validateRequest(value);
    // No await stands between this check and the set below, so two calls for one page cannot both
    // get through.
    if (jobs.has(page)) throw new Error("已有妙手导出任务正在进行");
    const job = new AbortController();
    jobs.set(page, job);
    if (!watched.has(page)) {
      watched.add(page);
      page.onDestroyed(() => cancel(page));
    }
    try {
      return await runJob(request, page, job.signal);
    } finally {
      jobs.delete(page);
    }
  }

  return { start, cancel };
}
