/*
 * Keeps the member's access token usable by trading the stored refresh token for a new one, and
 * turns each failure into a state of the shared live session. A call asks for a bearer and gets
 * the current one or waits for the single renewal in progress. The renewal itself only reports an
 * outcome; its caller then updates, clears or drops the session. The session can end during any
 * wait, so its epoch is noted beforehand and compared afterwards.
 */
import { CloudClientError } from "./cloud-client-error";
import { authenticationRequired } from "./error-messages";
import type { LiveSession } from "./live-session";
import { type AccessToken, buildPersistedSession, readAccessToken } from "./session-reply";
import type { StoredSession } from "./stored-session";
import type { AccountState } from "./types";

/** A token that expires sooner is renewed before it is used. */
const ACCESS_REFRESH_AHEAD_MS = 60_000;

/**
 * Outcomes are values, not thrown errors, because each leaves the stored token in a different
 * condition and calls for a different reaction.
 */
type Renewal =
  | { outcome: "renewed"; record: StoredSession; access: AccessToken }
  /** The session ended meanwhile: nothing may follow. */
  | { outcome: "superseded" }
  /** No answer. The stored session keeps its mark, since the service may have used up the refresh token. */
  | { outcome: "unavailable"; error: unknown }
  | { outcome: "refused"; error: unknown }
  /** The refresh token is used up, but its successor is not on disk. */
  | { outcome: "uncommitted"; error: unknown };

export type SessionRefresh = ReturnType<typeof createSessionRefresh>;

export function createSessionRefresh(live: LiveSession, onAuthorizationLost: (state: AccountState) => unknown) {
  // The renewal in progress, or undefined. It is shared so that one refresh token isn't sent twice
  // by parallel calls.
  let running: Promise<void> | undefined;

  /** Sends the refresh token only once its mark is on disk, and hands out the new access token only after its record is. */
  async function renew(record: StoredSession, epoch: number): Promise<Renewal> {
    // If the program stops before the reply is saved, the mark on disk tells the next run that
    // this token may already be spent.
    const marked: StoredSession = { ...record, refreshPending: true };
    let reply;
    try {
      await live.storage.saveSession(marked);
    } catch (error) {
      return live.hasMoved(epoch) ? { outcome: "superseded" } : { outcome: "refused", error };
    }
    // The session may have ended while the mark was being written; the token is then not sent.
    if (live.hasMoved(epoch) || !live.client) return { outcome: "superseded" };
    // Compared by identity, so a record that has since taken this one's place isn't overwritten.
    if (live.record === record) live.record = marked;
    try {
      reply = await live.client.refresh({ refreshToken: record.refreshToken, appVersion: live.appVersion });
    } catch (error) {
      if (live.hasMoved(epoch)) return { outcome: "superseded" };
      // Only this code counts as no answer. Any other error is a refusal, for which the session is
      // cleared.
      const unavailable = error instanceof CloudClientError && error.code === "SERVICE_UNAVAILABLE";
      return { outcome: unavailable ? "unavailable" : "refused", error };
    }
    if (live.hasMoved(epoch)) return { outcome: "superseded" };
    try {
      // The old token is spent from here on. An unreadable reply, a token already expired on
      // arrival and a failed write therefore all end as "uncommitted".
      const access = readAccessToken(reply, live.now());
      const rotated = buildPersistedSession(reply, record);
      await live.storage.saveSession(rotated);
      return live.hasMoved(epoch) ? { outcome: "superseded" } : { outcome: "renewed", record: rotated, access };
    } catch (error) {
      return live.hasMoved(epoch) ? { outcome: "superseded" } : { outcome: "uncommitted", error };
    }
  }

  // Removes a refresh token that can't be used again. Login is offered only once the file is
  // cleared; if that fails too, the state asks for a restart. Dropping the live session is left to
  // the caller.
  async function invalidateConsumedRefresh(error: unknown): Promise<void> {
    live.log("error", "rotated session could not be committed", error);
    try {
      await live.storage.clearSession();
      live.setState({ phase: "logged_out", message: "登录状态更新失败，请重新登录", canLogin: true });
    } catch (clearError) {
      live.log("error", "consumed session could not be invalidated", clearError);
      live.setState({ phase: "service_unavailable", message: "无法安全更新登录状态，请退出软件后重试" });
    }
  }

  /** Ends the session because the member service refused it. */
  async function rejectRuntimeAuthorization(error: unknown): Promise<void> {
    live.log("warn", "runtime authorization rejected", error);
    try {
      await live.storage.clearSession();
      live.setStateFromError(error);
    } catch (clearError) {
      live.log("error", "runtime session could not be invalidated", clearError);
      live.setState({ phase: "service_unavailable", message: "无法安全更新登录状态，请退出软件后重试" });
    }
    // Runs whether or not the file could be cleared, and after the state is set, because the
    // callback receives a copy of that state.
    finishRuntimeAuthorizationLoss();
  }

  /** Comes after the state that explains the loss. */
  function finishRuntimeAuthorizationLoss(): void {
    // Dropped before the checks below, so the session goes even when the loss has already been
    // reported.
    live.drop();
    if (live.lossReported || live.disposed) return;
    live.lossReported = true;
    const failed = (error: unknown) => live.log("error", "authorization-loss callback failed", error);
    try {
      // Promise.resolve catches a callback that rejects later, and the surrounding try one that
      // throws at once. Neither can disturb the caller.
      Promise.resolve(onAuthorizationLost(live.copyState())).catch(failed);
    } catch (error) {
      failed(error);
    }
  }

  async function refreshRuntimeAuthorization(record: StoredSession, now: number): Promise<void> {
    // With now at 1_000_000, a token that expires at 1_060_001 is kept and one that expires at
    // 1_060_000 is renewed.
    if (live.access && live.access.expiresAt > now + ACCESS_REFRESH_AHEAD_MS) return;
    // A marked token may be spent and an expired one is useless, so neither is sent. The loss is
    // reported without a request.
    if (record.refreshPending || Date.parse(record.refreshExpiresAt) <= now) {
      live.setStateFromError(authenticationRequired());
      finishRuntimeAuthorizationLoss();
      return;
    }
    const renewal = await renew(record, live.epoch);
    // A superseded renewal matches no branch: the session it belonged to is gone, and its
    // successor must stay untouched.
    if (renewal.outcome === "renewed") {
      live.record = renewal.record;
      live.access = renewal.access;
    } else if (renewal.outcome === "refused") {
      await rejectRuntimeAuthorization(renewal.error);
    } else if (renewal.outcome === "unavailable") {
      live.setStateFromError(renewal.error);
      finishRuntimeAuthorizationLoss();
    } else if (renewal.outcome === "uncommitted") {
      await invalidateConsumedRefresh(renewal.error);
      finishRuntimeAuthorizationLoss();
    }
  }

  function onlineAccessIsUsable(now = live.now(), margin = 0): boolean {
    const { access } = live;
    const signedIn = !live.disposed && live.client && live.authorized && live.record && live.state.phase === "authorized";
    return Boolean(signedIn && access && access.expiresAt > now + margin);
  }

  /** The bearer for one call. Callers that find it about to expire share one renewal. */
  async function ensureOnlineAccessToken(): Promise<string> {
    const { epoch, record } = live;
    const now = live.now();
    if (live.access && onlineAccessIsUsable(now, ACCESS_REFRESH_AHEAD_MS)) return live.access.token;
    if (live.disposed || !live.client || !live.authorized || !record) throw authenticationRequired();
    // Later callers join the first one's renewal, with its record and time. An unexpected error is
    // treated as a refusal, and the slot is emptied either way so that the next renewal can start.
    running ??= refreshRuntimeAuthorization(record, now)
      .catch(rejectRuntimeAuthorization)
      .finally(() => (running = undefined));
    await running;
    // Checked without the margin: a new token that lasts 45 seconds is still handed out, though it
    // would fail the one-minute test above.
    if (live.hasMoved(epoch) || !live.access || !onlineAccessIsUsable()) throw authenticationRequired();
    return live.access.token;
  }

  return { renew, invalidateConsumedRefresh, rejectRuntimeAuthorization, onlineAccessIsUsable, ensureOnlineAccessToken };
}
