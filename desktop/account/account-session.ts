/*
 * Ties live state, token renewal, the sign-in window and storage into the one account object that
 * the host uses. An authorize call first waits out a running logout, then tries the saved session
 * if there is a client, and failing that opens the window. The window's outcome comes back through
 * finishWait, which settles the promise that authorize is waiting on. Work that spans an await
 * keeps the epoch it began with and gives up once that epoch has moved.
 */
import { hostname } from "node:os";
import { createCloudClient, type CloudClient } from "./cloud-client";
import { loadCloudConfig, normalizeCloudConfig } from "./cloud-config";
import { authenticationRequired } from "./error-messages";
import { createLiveSession } from "./live-session";
import { createMemberOperations } from "./member-operations";
import { createSessionRefresh } from "./session-refresh";
import { createSessionStorage, type SessionStorage } from "./session-storage";
import { shippedFile } from "./shipped-file";
import { createSignIn } from "./sign-in";
import { IPC_CHANNELS } from "./sign-in-channels";
import { createSignInWindow } from "./sign-in-window";
import type {
  AccountFetch, AccountLogger, AccountPlatform, AccountSession, AccountState, AuthorizationResult, AuthorizedResult, CancelledResult,
  CancelReason,
} from "./types";

export interface AccountSessionOptions {
  platform: AccountPlatform;
  fetchImpl?: AccountFetch;
  /** The version that the member service is told. */
  appVersion: string;
  userDataDir: string;
  title?: string;
  iconPath?: string;
  logger?: AccountLogger;
  /** A saved session is about to be renewed, so the workbench will most likely open next. */
  onResuming?(): void;
  /** Called once for each loss of the session, with the state that explains it. */
  onAuthorizationLost?(state: AccountState): unknown;
  clock?(): number;
  /** Replaces the configuration that ships with the application. */
  config?: unknown;
  configPath?: string;
  /** Keys laid over those of the file. */
  configOverride?: Record<string, unknown>;
  storage?: SessionStorage;
  client?: CloudClient;
  uiPath?: string;
  deviceName?: string;
}

const cancelled = (reason: CancelReason): CancelledResult => Object.freeze({ status: "cancelled", reason });

/** The one owner of the member's sign-in, from the start of the host to its end. */
export function createAccountSession(options: AccountSessionOptions): AccountSession {
  const { platform, title = "Corvel ERP 授权" } = options;
  const live = createLiveSession({
    client: options.client ?? configuredClient(options),
    storage: options.storage ?? createSessionStorage({ encryption: platform.encryption, userDataDir: options.userDataDir }),
    appVersion: options.appVersion.trim(),
    title,
    logger: options.logger ?? console,
    now: options.clock ?? Date.now,
    // The arrow looks up window only when a state arrives, since window is declared further down;
    // a state pushed before that declaration has run would throw.
    onState: (state) => window.push(state),
  });
  const refresh = createSessionRefresh(live, options.onAuthorizationLost ?? (() => undefined));

  // The run that concurrent authorize calls share, so that they wait on one renewal and one
  // window.
  let starting: Promise<AuthorizationResult> | undefined;
  let finishWait: ((result: AuthorizationResult) => void) | undefined;
  let channelsServed = false;
  // Set while logout removes the stored session; it makes authorize wait and a second logout
  // return false.
  let clearing: Promise<boolean> | undefined;
  // Stays true after a failed removal until the next logout begins. Meanwhile authorize refuses,
  // so the session that the member left is not resumed.
  let clearFailed = false;

  const window = createSignInWindow({
    platform,
    title,
    iconPath: options.iconPath?.trim() ?? "",
    uiPath: options.uiPath ?? shippedFile("sign-in-page", "index.html"),
    isSignedIn: () => live.authorized !== undefined,
    getState: live.copyState,
    // A window that closes after a successful sign-in must not cancel: onSignedIn delivers the
    // result then.
    onClosed() {
      if (!live.authorized) settleWait(cancelled("window_closed"));
    },
    onLoadFailed(error) {
      live.log("error", "login window failed to load", error);
      finishInteractive(cancelled("window_load_failed"));
    },
  });

  const signIn = createSignIn({
    live,
    deviceName: deviceNameOf(options.deviceName),
    storedSessionIsCleared,
    onSignedIn: settleWait,
  });

  /** Waits for a running logout; false when the stored session could not be removed. */
  async function storedSessionIsCleared(): Promise<boolean> {
    await clearing;
    return !clearFailed;
  }

  // Clears finishWait before calling it, so the first result wins and a later one finds nobody
  // waiting.
  function settleWait(result: AuthorizationResult): void {
    const settle = finishWait;
    finishWait = undefined;
    settle?.(result);
  }

  // Settles before closing: were the window closed first, onClosed could answer with window_closed
  // and the real reason would be lost.
  function finishInteractive(result: CancelledResult): void {
    settleWait(result);
    window.close();
  }

  async function authorize(): Promise<AuthorizationResult> {
    if (!(await storedSessionIsCleared())) return cancelled("local_session_clear_failed");
    if (live.authorized) return live.authorized;
    if (live.disposed) return cancelled("disposed");
    if (!starting) {
      const run = runAuthorization().finally(() => {
        // A logout may have dropped this run and a newer one taken its place, which must stay.
        if (starting === run) starting = undefined;
      });
      starting = run;
    }
    return starting;
  }

  async function runAuthorization(): Promise<AuthorizationResult> {
    const { epoch } = live;
    if (!live.client) {
      live.setState({ phase: "not_configured", message: "授权服务尚未配置" });
      return waitForInteractiveAuthorization();
    }
    live.setState({ phase: "checking", message: "正在验证已保存的登录状态…" });
    try {
      const resumed = await resumeSavedAuthorization(epoch);
      // The object must still be the current one, since a logout or dispose during the wait leaves
      // a result that no longer holds.
      if (resumed && resumed === live.authorized && !live.disposed) return resumed;
    } catch (error) {
      if (!live.hasMoved(epoch)) {
        live.log("warn", "unable to resume authorization", error);
        live.setStateFromError(error);
      }
    }
    return live.hasMoved(epoch) ? cancelled("superseded") : waitForInteractiveAuthorization();
  }

  async function resumeSavedAuthorization(epoch: number): Promise<AuthorizedResult | undefined> {
    const record = await live.storage.loadSession();
    if (live.hasMoved(epoch)) return undefined;
    if (!record) {
      setLoggedOutState();
      return undefined;
    }
    // An expiry equal to the present counts as past: at 08:00:00.000, a token valid until
    // 08:00:00.000 is not sent.
    if (record.refreshPending || Date.parse(record.refreshExpiresAt) <= live.now()) {
      live.setStateFromError(authenticationRequired());
      return undefined;
    }
    options.onResuming?.();
    const renewal = await refresh.renew(record, epoch);
    if (renewal.outcome === "renewed") return live.activate(renewal.record, renewal.access);
    if (renewal.outcome === "uncommitted") await refresh.invalidateConsumedRefresh(renewal.error);
    // A refused token is of no further use, so its record goes; after unavailable, nothing is
    // cleared here.
    if (renewal.outcome === "refused") await live.storage.clearSession();
    if (renewal.outcome === "refused" || renewal.outcome === "unavailable") live.setStateFromError(renewal.error);
    return undefined;
  }

  function waitForInteractiveAuthorization(): Promise<AuthorizationResult> {
    serveChannels();
    return new Promise((resolve) => {
      // Stored before the window opens, so that a load failure during open already has a promise
      // to settle.
      finishWait = resolve;
      window.open();
    });
  }

  function serveChannels(): void {
    if (channelsServed) return;
    channelsServed = true;
    const { channels } = platform;
    channels.handle(IPC_CHANNELS.GET_STATE, window.guarded(live.copyState));
    channels.handle(IPC_CHANNELS.LOGIN, window.guarded(signIn.handleLogin));
    channels.handle(IPC_CHANNELS.CHANGE_PASSWORD, window.guarded(signIn.handlePasswordChange));
    channels.handle(IPC_CHANNELS.CANCEL, window.guarded(cancelSignIn));
  }

  function cancelSignIn(): { ok: boolean } {
    // A sign-in still under way is dropped when its answer arrives.
    live.epoch += 1;
    if (live.authorized) return { ok: false };
    finishInteractive(cancelled("user_cancelled"));
    return { ok: true };
  }

  function setLoggedOutState(): void {
    live.setState({ phase: "logged_out", message: "请登录会员账号后继续使用", canLogin: true });
  }

  // Forgets the session on this computer first and tells the service last. Returns false when
  // disposed or when another logout is still removing the record, and rejects with the storage
  // error when the removal fails.
  async function logout(): Promise<boolean> {
    if (live.disposed || clearing) return false;
    clearFailed = false;
    // Read before drop, because the remote logout still needs the token.
    const accessToken = live.access?.token;
    live.drop();
    live.lossReported = false;
    signIn.forgetPendingPasswordChange();
    // The next authorize must begin anew instead of joining the run that this logout ended.
    starting = undefined;
    setLoggedOutState();
    if (finishWait) finishInteractive(cancelled("user_logout"));

    let failure: unknown;
    // No await comes before this assignment, so an authorize call made right after logout already
    // finds it. Both handlers return a value, hence awaiting clearing does not reject.
    clearing = live.storage.clearSession().then(
      () => true,
      (error: unknown) => {
        failure = error;
        clearFailed = true;
        live.setState({ phase: "service_unavailable", message: "无法安全清除本机登录状态，请退出软件后重试" });
        return false;
      },
    );
    await clearing;
    clearing = undefined;

    if (live.client && accessToken) {
      await live.client.logout({ accessToken }).catch((error: unknown) => live.log("warn", "remote logout failed", error));
    }
    // Thrown last, so the service is told even when the local removal failed.
    if (clearFailed) throw failure;
    return true;
  }

  // Ends the session for this run of the host but, unlike logout, does not clear the stored
  // record.
  function dispose(): void {
    if (live.disposed) return;
    live.epoch += 1;
    live.disposed = true;
    live.record = undefined;
    live.access = undefined;
    signIn.forgetPendingPasswordChange();
    finishInteractive(cancelled("disposed"));
    if (!channelsServed) return;
    channelsServed = false;
    const { GET_STATE, LOGIN, CHANGE_PASSWORD, CANCEL } = IPC_CHANNELS;
    for (const channel of [GET_STATE, LOGIN, CHANGE_PASSWORD, CANCEL]) platform.channels.remove(channel);
  }

  return Object.freeze({
    authorize,
    logout,
    ...createMemberOperations(live, refresh),
    closeAuthorizationWindow: window.close,
    focus: window.focus,
    getState: live.copyState,
    dispose,
  });
}

/** Nothing when the configuration is missing or invalid: the sign-in window then says so. */
function configuredClient({ config, configPath, configOverride, fetchImpl }: AccountSessionOptions): CloudClient | undefined {
  try {
    // A given config is used alone; configPath and configOverride count only when it is undefined.
    const checked = config === undefined ? loadCloudConfig({ configPath, override: configOverride }) : normalizeCloudConfig(config);
    return createCloudClient({ config: checked, fetchImpl });
  } catch {
    return undefined;
  }
}

/**
 * Counts code points, so the cut at 255 does not split a surrogate pair. A name of blanks trims to
 * nothing and becomes "Current device"; hostname stands in only for undefined.
 */
function deviceNameOf(name = hostname()): string {
  return Array.from(name.trim()).slice(0, 255).join("") || "Current device";
}
