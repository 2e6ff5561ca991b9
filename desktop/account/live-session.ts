import { type StateChange, stateFromError } from "./account-state";
import type { CloudClient } from "./cloud-client";
import { safeErrorForLog } from "./error-messages";
import { type AccessToken, authorizationResult } from "./session-reply";
import type { SessionStorage } from "./session-storage";
import type { StoredSession } from "./stored-session";
import type { AccountLogger, AccountState, AuthorizedResult } from "./types";

export interface LiveSessionOptions {
  /** Absent when the member service is not configured. */
  client: CloudClient | undefined;
  storage: SessionStorage;
  appVersion: string;
  title: string;
  logger: AccountLogger;
  now(): number;
  onState(state: AccountState): void;
}

export type LiveSession = ReturnType<typeof createLiveSession>;

/**
 * What the host holds of the member's session while it runs, shared by the units that sign in, renew and end it.
 * The epoch rises whenever the session ends or another begins: whoever waited compares it and drops what is outdated.
 */
export function createLiveSession(options: LiveSessionOptions) {
  const { logger, title } = options;
  const initial: AccountState = { phase: "checking", message: "正在验证授权…", canLogin: false, requiresPasswordChange: false, title };

  const live = {
    client: options.client,
    storage: options.storage,
    appVersion: options.appVersion,
    now: options.now,

    state: initial,
    epoch: 0,
    disposed: false,
    record: undefined as StoredSession | undefined,
    access: undefined as AccessToken | undefined,
    authorized: undefined as AuthorizedResult | undefined,
    lossReported: false,

    /** True when the session that began with this epoch is gone. */
    hasMoved: (epoch: number): boolean => live.disposed || live.epoch !== epoch,

    copyState: (): AccountState => structuredClone(live.state),

    setState(change: StateChange): void {
      live.state = Object.freeze({ canLogin: false, requiresPasswordChange: false, ...change, title });
      options.onState(live.copyState());
    },

    setStateFromError(error: unknown, form: "login" | "password-change" = "login"): void {
      live.setState(stateFromError(error, form));
    },

    activate(record: StoredSession, access: AccessToken): AuthorizedResult {
      if (live.record?.username !== record.username) live.epoch += 1;
      const result = authorizationResult(record);
      Object.assign(live, { record, access, authorized: result, lossReported: false });
      live.setState({ phase: "authorized", message: "授权验证成功", account: result.account });
      return result;
    },

    /** Forgets the member without touching the stored session. */
    drop(): void {
      live.epoch += 1;
      live.record = undefined;
      live.access = undefined;
      live.authorized = undefined;
    },

    log(level: "warn" | "error", text: string, error: unknown): void {
      logger[level](`[account] ${text}`, safeErrorForLog(error));
    },
  };
  return live;
}
