import { existsSync, readFileSync } from "node:fs";
import { isAbsolute, join, resolve } from "node:path";
import { CURRENT_BUSINESS_NAMESPACE, LEGACY_BUSINESS_NAMESPACE, requireDirectChild } from "./business-folders";
import type { PythonConfig } from "../shared/python-runtime";
import { runLineProcess } from "../shared/json-line-process";
import { samePath } from "../shared/paths";

export const COMPLETE_MARKER_NAME = "business-data-migration.v1.json";
export const MIGRATION_PROGRESS_MESSAGE = "正在迁移旧版业务数据，请勿关闭软件…";
export const MIGRATION_COMPLETE_MESSAGE = "业务数据迁移完成，正在启动本地服务…";

const SCRIPT_NAME = "business_data_migration.py";
const OUTPUT_LIMIT = 1024 * 1024;
const MIGRATION_STATUSES = new Set<unknown>(["migrated", "already-migrated", "no-source"]);
const COUNTS = ["copied_bytes", "copied_file_count", "rewritten_path_count"] as const;
const RESULT_KEYS = [...COUNTS, "status", "target_dir"].join();

export interface MigrationResult {
  copied_bytes: number;
  copied_file_count: number;
  rewritten_path_count: number;
  status: "migrated" | "already-migrated" | "no-source";
  target_dir: string;
}

const asRecord = (value: unknown): Record<string, unknown> | undefined =>
  typeof value === "object" && value !== null && !Array.isArray(value) ? (value as Record<string, unknown>) : undefined;

/** The script speaks in exactly one line; anything beside it makes the answer unusable. */
export function parseHelperPayload(output: string): Record<string, unknown> | undefined {
  const [line, ...others] = output.split(/\r?\n/).map((text) => text.trim()).filter(Boolean);
  if (!line || others.length > 0) return undefined;
  try {
    return asRecord(JSON.parse(line));
  } catch {
    return undefined;
  }
}

export interface MigrationRun {
  coreDir: string;
  pythonConfig: PythonConfig;
  env: NodeJS.ProcessEnv;
  sourceDir: string;
  targetDir: string;
  runProcess?: typeof runLineProcess;
}

export async function runBusinessDataMigration(run: MigrationRun): Promise<unknown> {
  const script = join(run.coreDir, SCRIPT_NAME);
  if (!existsSync(script)) throw new Error("业务数据迁移组件缺失，请重新安装Corvel ERP");
  const lines: string[] = [];
  const outcome = await (run.runProcess ?? runLineProcess)({
    command: run.pythonConfig.binary,
    args: [script, "--source-dir", run.sourceDir, "--target-dir", run.targetDir],
    cwd: run.coreDir,
    env: { ...run.env, ...run.pythonConfig.env },
    maxOutput: OUTPUT_LIMIT,
    onLine: (line) => lines.push(line),
  });
  const payload = parseHelperPayload(lines.join("\n"));
  if (outcome !== "succeeded") {
    const message = payload?.["status"] === "error" && typeof payload["message"] === "string" && payload["message"].trim();
    throw new Error(message || "业务数据迁移失败，请保留旧数据并联系软件提供方");
  }
  if (!payload) throw new Error("业务数据迁移组件未返回有效结果");
  return payload;
}

export function validateMigrationResult(value: unknown, targetDir: string): MigrationResult {
  const result = asRecord(value);
  if (!result) throw new Error("业务数据迁移结果无效");
  if (Object.keys(result).sort().join() !== RESULT_KEYS) throw new Error("业务数据迁移结果字段无效");
  if (!MIGRATION_STATUSES.has(result["status"])) throw new Error("业务数据迁移状态无效");
  const target = result["target_dir"];
  if (typeof target !== "string" || !samePath(target, targetDir)) throw new Error("业务数据迁移目标目录不匹配");
  if (!COUNTS.every((name) => Number.isSafeInteger(result[name]) && Number(result[name]) >= 0)) {
    throw new Error("业务数据迁移计数无效");
  }
  return { ...result, target_dir: resolve(target) } as MigrationResult;
}

export function validateCompleteMarker(targetDir: string): void {
  let marker: Record<string, unknown> | undefined;
  try {
    marker = asRecord(JSON.parse(readFileSync(join(targetDir, COMPLETE_MARKER_NAME), "utf8")));
  } catch (error) {
    throw new Error("业务数据迁移完成标记缺失或无效", { cause: error });
  }
  const files = marker?.["files"];
  const isValid =
    marker?.["schemaVersion"] === 1 &&
    marker["sourceName"] === LEGACY_BUSINESS_NAMESPACE &&
    marker["state"] === "complete" &&
    marker["targetName"] === CURRENT_BUSINESS_NAMESPACE &&
    Array.isArray(files) &&
    files.length > 0;
  if (!isValid) throw new Error("业务数据迁移完成标记与当前目录不匹配");
}

export interface LegacyMigrationOptions {
  appDataDir: string;
  authorizationUserDataDir: string;
  coreDir: string;
  pythonConfig: PythonConfig | undefined;
  env: NodeJS.ProcessEnv;
  onProgress(message: string): void;
  runMigration?: (run: MigrationRun) => Promise<unknown>;
}

/** Takes over the folder that all members shared before data belonged to an account. */
export async function migrateSharedBusinessData(
  options: LegacyMigrationOptions,
): Promise<{ sourceDir: string; targetDir: string; markerPath: string; migration: MigrationResult }> {
  const { appDataDir, authorizationUserDataDir, coreDir, onProgress, pythonConfig } = options;
  const sourceDir = join(appDataDir, LEGACY_BUSINESS_NAMESPACE);
  const targetDir = join(appDataDir, CURRENT_BUSINESS_NAMESPACE);
  requireDirectChild(sourceDir, appDataDir, "legacy business data root");
  requireDirectChild(targetDir, appDataDir, "current business data root");
  if (samePath(authorizationUserDataDir, sourceDir) || samePath(authorizationUserDataDir, targetDir)) {
    throw new Error("会员授权目录不能作为业务数据迁移源或目标");
  }
  if (existsSync(join(sourceDir, "db", "app.sqlite3"))) onProgress(MIGRATION_PROGRESS_MESSAGE);
  if (!isAbsolute(coreDir)) throw new Error("coreDir 必须是绝对路径");
  if (!pythonConfig || !isAbsolute(pythonConfig.binary)) throw new Error("业务数据迁移 Python 路径无效");

  const runMigration = options.runMigration ?? runBusinessDataMigration;
  const answer = await runMigration({ coreDir, pythonConfig, env: options.env, sourceDir, targetDir });
  const migration = validateMigrationResult(answer, targetDir);
  if (migration.status === "no-source") return { sourceDir, targetDir, markerPath: "", migration };
  validateCompleteMarker(targetDir);
  onProgress(MIGRATION_COMPLETE_MESSAGE);
  return { sourceDir, targetDir, markerPath: join(targetDir, COMPLETE_MARKER_NAME), migration };
}
