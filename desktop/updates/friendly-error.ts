import { UpdateError } from "./release-metadata";

type ErrorFields = Partial<Record<"code" | "message" | "status" | "statusCode", unknown>>;

/** Turns whatever an update operation failed with into a sentence that tells the member what to do. */
export function friendlyError(error: unknown): string {
  if (error instanceof UpdateError) return error.message;
  const { code, message, status, statusCode } = (error ?? {}) as ErrorFields;
  if (/\b429\b/.test(`${String(statusCode)} ${String(status)} ${String(message)}`)) return "下载服务暂时繁忙，请稍后重试。";
  if (/sha512|checksum|signature/i.test(`${String(code)} ${String(message)}`)) return "安装包完整性校验失败，请重新下载。";
  if (String(code).includes("ENOSPC")) return "磁盘空间不足，请清理空间后重试下载。";
  if (String(message).includes("404")) return "更新版本暂未发布，请稍后重新检查。";
  return "连接更新服务器失败，请检查网络或代理后重试。";
}
