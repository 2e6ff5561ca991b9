import { CloudClientError } from "./cloud-client-error";
import { SAFE_ERROR_MESSAGES } from "./error-messages";
import type { AccountPhase, AccountState } from "./types";

export type StateChange = Pick<AccountState, "phase" | "message"> & Partial<Omit<AccountState, "title">>;

/** The phase that the member sees after a failure; every other code counts as an unavailable service. */
const PHASES: Readonly<Record<string, AccountPhase>> = {
  INVALID_REQUEST: "logged_out",
  INVALID_CREDENTIALS: "logged_out",
  ACCOUNT_LOCKED: "logged_out",
  IP_RATE_LIMITED: "logged_out",
  ACCOUNT_BLOCKED: "blocked",
  SESSION_REPLACED: "logged_out",
  REFRESH_TOKEN_INVALID: "logged_out",
  REFRESH_TOKEN_REUSE: "logged_out",
  AUTHENTICATION_REQUIRED: "logged_out",
  AUTHORIZATION_INVALID: "logged_out",
  INVALID_NEW_PASSWORD: "password_change_required",
};

const DISK = "登录信息无法保存在本机，请检查磁盘空间和文件夹权限后重试";

/** What goes wrong on this computer is not the service's doing: the member can mend it himself. */
const LOCAL_CAUSES: Readonly<Record<string, string>> = {
  CLOCK_AHEAD: "本机时间不准确，请校准系统日期和时间后重试",
  STORAGE_READ_FAILED: DISK,
  STORAGE_WRITE_FAILED: DISK,
  WRITE_VERIFICATION_FAILED: DISK,
  SECURE_STORAGE_UNAVAILABLE: "系统的加密存储不可用，登录信息无法保存，请重启电脑后重试",
  STORAGE_DECRYPT_FAILED: "保存的登录信息无法读取，请重新登录",
};

/** The state after a failure: the member may sign in again, or has to correct the new password. */
export function stateFromError(error: unknown, form: "login" | "password-change"): StateChange {
  const cause = LOCAL_CAUSES[(error as { code?: string } | undefined)?.code ?? ""];
  if (cause && form === "login") return { phase: "service_unavailable", message: cause, canLogin: true };
  const reported = error instanceof CloudClientError ? error.code : "";
  const code = Object.hasOwn(PHASES, reported) ? reported : "SERVICE_UNAVAILABLE";
  const message = SAFE_ERROR_MESSAGES[code] as string;
  return form === "login"
    ? { phase: PHASES[code] ?? "service_unavailable", message, canLogin: true }
    : { phase: "password_change_required", message, requiresPasswordChange: true };
}
