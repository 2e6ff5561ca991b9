/*
 * Checks the two forms of the sign-in window, sends them to the service through `live.client` and
 * turns a good reply into a running session. A reply is first written to storage and only then
 * activated, so a session that could not be saved never becomes live. When the service demands a
 * new password, the login reply waits in `pending` until the second form completes it. Both paths
 * report through `live.setState`, and their answers carry a copy of that state. `live.epoch` ties
 * a login to its moment, so a reply that arrives after the epoch has moved is dropped.
 */
import { hasOnlyOwnKeys, isBoundedText, isRecord, type JsonRecord } from "../../contracts/checks/contract-values";
import { authenticationRequired } from "./error-messages";
import type { LiveSession } from "./live-session";
import { buildPersistedSession, readAccessToken } from "./session-reply";
import { SessionStorageError } from "./session-storage";
import type { StoredSession } from "./stored-session";
import type { AccountState, AuthorizedResult } from "./types";

export interface SignInAnswer {
  ok: boolean;
  state: AccountState;
  requiresPasswordChange?: true;
}

export interface SignInOptions {
  live: LiveSession;
  deviceName: string;
  /** False when a logout could not remove the stored session: nobody may sign in over it. */
  storedSessionIsCleared(): Promise<boolean>;
  /** Ends the wait of the start; the window stays until the main window is ready. */
  onSignedIn(result: AuthorizedResult): void;
}

/**
 * Anything but a string becomes empty text, so a malformed field fails the length checks instead
 * of throwing.
 */
const textOf = (value: unknown) => (typeof value === "string" ? value : "");

export function normalizeCredentials(value: unknown): { username: string; password: string } | undefined {
  if (!isRecord(value) || !hasOnlyOwnKeys(value, ["username", "password"])) return undefined;
  // Only the name is trimmed: " anna " signs in as "anna", while spaces around a password are part
  // of it and stay.
  const username = textOf(value.username).trim();
  const password = textOf(value.password);
  return isBoundedText(username, 1, 128) && isBoundedText(password, 1, 128) ? { username, password } : undefined;
}

export function normalizePasswordChange(value: unknown): { currentPassword: string; nextPassword: string } | undefined {
  if (!isRecord(value) || !hasOnlyOwnKeys(value, ["currentPassword", "nextPassword"])) return undefined;
  const currentPassword = textOf(value.currentPassword);
  const nextPassword = textOf(value.nextPassword);
  // Resubmitting the current password is refused here, before any request, as is a new one of 7
  // characters.
  const valid = isBoundedText(currentPassword, 1, 128) && isBoundedText(nextPassword, 8, 4_096) && currentPassword !== nextPassword;
  return valid ? { currentPassword, nextPassword } : undefined;
}

/** The two forms of the sign-in window. A password goes into its request and is kept nowhere. */
export function createSignIn({ live, deviceName, storedSessionIsCleared, onSignedIn }: SignInOptions) {
  let signingIn = false;
  let changingPassword = false;
  // Set only when a login reply demands a password change. It survives a change that the service
  // did not confirm, so the member can try the form again without a new login.
  let pending: { username: string; reply: JsonRecord } | undefined;

  const answer = (ok: boolean): SignInAnswer => ({ ok, state: live.copyState() });

  async function persistOnlineAuthorization(reply: JsonRecord): Promise<AuthorizedResult> {
    // Taken before the save, because the save is awaited: if the epoch moves meanwhile, the check
    // below throws instead of activating a session nobody waits for.
    const { epoch } = live;
    const access = readAccessToken(reply, live.now());
    const record = buildPersistedSession(reply);
    await saveOverUnreadableSession(record);
    if (live.hasMoved(epoch)) throw authenticationRequired();
    return live.activate(record, access);
  }

  /** A file whose key is lost for good would refuse every save: a correct sign-in replaces it. */
  async function saveOverUnreadableSession(record: StoredSession): Promise<void> {
    try {
      await live.storage.saveSession(record);
    } catch (error) {
      // Only the decrypt failure justifies deleting the stored file. Any other storage error is
      // passed on with the file left alone, and so is a failure of the second save.
      if (!(error instanceof SessionStorageError) || error.code !== "STORAGE_DECRYPT_FAILED") throw error;
      await live.storage.clearSession();
      await live.storage.saveSession(record);
    }
  }

  async function login({ username, password }: { username: string; password: string }): Promise<SignInAnswer> {
    // Raising the epoch marks work begun under an earlier number as outdated, and the new number
    // lets this login notice the same about itself.
    const epoch = (live.epoch += 1);
    live.setState({ phase: "authenticating", message: "正在验证账号…" });
    try {
      const reply = await live.client!.login({ username, password, deviceName, appVersion: live.appVersion });
      // An outdated reply leaves both the state and `pending` untouched, since they may already
      // belong to something newer.
      if (live.hasMoved(epoch)) return answer(false);
      if (reply.mustChangePassword === true) {
        pending = { username, reply };
        live.setState({ phase: "password_change_required", message: "首次登录需要修改初始密码", requiresPasswordChange: true, username });
        // `ok` is false although the credentials were right: nothing is saved or activated yet,
        // and the flag tells the form to ask for a new password.
        return { ...answer(false), requiresPasswordChange: true };
      }
      // `||` also replaces an empty name in the reply with the one typed.
      const result = await persistOnlineAuthorization({ ...reply, username: reply.username || username });
      pending = undefined;
      onSignedIn(result);
      return answer(true);
    } catch (error) {
      pending = undefined;
      live.log("warn", "sign-in failed", error);
      // When the epoch moved during the save, the error ends here too: it is logged, but must not
      // overwrite the newer state.
      if (!live.hasMoved(epoch)) live.setStateFromError(error);
      return answer(false);
    }
  }

  async function changePassword(
    { username, reply }: { username: string; reply: JsonRecord },
    passwords: { currentPassword: string; nextPassword: string },
  ): Promise<SignInAnswer> {
    live.setState({ phase: "authenticating", message: "正在更新密码…", requiresPasswordChange: true });
    // Marks the point of no return. Before it a failure leads back to the form; after it the old
    // password is void, so even a failed save must end in a fresh sign-in.
    let changed = false;
    try {
      const accessToken = textOf(reply.accessToken);
      const change = await live.client!.changePassword({ accessToken, ...passwords, appVersion: live.appVersion });
      if (change.passwordChanged !== true) throw new Error("The member service did not confirm the new password.");
      changed = true;
      if (change.requiresReauthentication === true) return await askForNewSignIn();
      // Later spreads win: a token renewed by the change replaces the one from the login, fields
      // the change omits are kept, and the name is the one used to log in.
      const result = await persistOnlineAuthorization({ ...reply, ...change, username });
      pending = undefined;
      onSignedIn(result);
      return answer(true);
    } catch (error) {
      live.log("warn", "password change failed", error);
      if (changed) return askForNewSignIn();
      live.setStateFromError(error, "password-change");
      return answer(false);
    }
  }

  /** The new password holds at the service, but no session goes with it. */
  async function askForNewSignIn(): Promise<SignInAnswer> {
    pending = undefined;
    try {
      await live.storage.clearSession();
      live.setState({ phase: "logged_out", message: "密码已修改，请用新密码重新登录", canLogin: true });
    } catch (error) {
      live.log("error", "changed-password session could not be invalidated", error);
      live.setState({ phase: "service_unavailable", message: "密码已修改，但本地登录状态无法清除，请退出软件后重试" });
    }
    return answer(false);
  }

  return {
    async handleLogin(form: unknown): Promise<SignInAnswer> {
      // The flags are read after the await, and nothing else is awaited before `signingIn` is set,
      // so of two quick submissions only one gets through.
      if (!(await storedSessionIsCleared()) || live.disposed || signingIn) return answer(false);
      const credentials = normalizeCredentials(form);
      // Checked before the credentials, so an unconfigured service is reported even for an empty
      // form; `login` relies on the client being there.
      if (!live.client) {
        live.setState({ phase: "not_configured", message: "授权服务尚未配置" });
        return answer(false);
      }
      if (!credentials) {
        live.setState({ phase: "logged_out", message: "请输入账号和密码", canLogin: true });
        return answer(false);
      }
      signingIn = true;
      return login(credentials).finally(() => (signingIn = false));
    },

    async handlePasswordChange(form: unknown): Promise<SignInAnswer> {
      if (changingPassword) return answer(false);
      const passwords = normalizePasswordChange(form);
      if (!passwords || !pending) {
        const message = "请输入当前密码和符合要求的新密码";
        live.setState({ phase: "password_change_required", message, requiresPasswordChange: true });
        return answer(false);
      }
      changingPassword = true;
      return changePassword(pending, passwords).finally(() => (changingPassword = false));
    },

    forgetPendingPasswordChange(): void {
      pending = undefined;
    },
  };
}
