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

/** The state after a failure: the member may sign in again, or has to correct the new password. */
export function stateFromError(error: unknown, form: "login" | "password-change"): StateChange {
  const reported = error instanceof CloudClientError ? error.code : "";
  const code = Object.hasOwn(PHASES, reported) ? reported : "SERVICE_UNAVAILABLE";
  const message = SAFE_ERROR_MESSAGES[code] as string;
  return form === "login"
    ? { phase: PHASES[code] ?? "service_unavailable", message, canLogin: true }
    : { phase: "password_change_required", message, requiresPasswordChange: true };
}
