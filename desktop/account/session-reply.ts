import { isCanonicalTime } from "../shared/canonical-time";
import { isAccessToken } from "../../contracts/checks/access-token";
import { sanitizeSession, type StoredSession } from "./stored-session";
import type { AccountIdentity, AuthorizedResult } from "./types";

/** The member's short-lived bearer. It never leaves the memory of the host. */
export interface AccessToken {
  readonly token: string;
  /** Milliseconds since the epoch. */
  readonly expiresAt: number;
}

type Reply = Record<string, unknown>;

function refuse(): never {
  throw new Error("The member service sent an unusable session.");
}

/** A token that has just been issued can't have expired: this computer's clock runs ahead. */
class ClockError extends Error {
  readonly code = "CLOCK_AHEAD";
}

export function readAccessToken(reply: Reply, now: number): AccessToken {
  const { accessToken, accessExpiresAt } = reply;
  if (!isAccessToken(accessToken) || !isCanonicalTime(accessExpiresAt)) refuse();
  if (Date.parse(accessExpiresAt) <= now) throw new ClockError("The access token has expired on arrival.");
  return { token: accessToken, expiresAt: Date.parse(accessExpiresAt) };
}

/** The record to store for a reply; what the reply leaves out of the member's identity comes from the earlier record. */
export function buildPersistedSession(reply: Reply, earlier: Partial<StoredSession> = {}): StoredSession {
  const session = sanitizeSession({
    username: reply.username || earlier.username,
    refreshToken: reply.refreshToken,
    refreshExpiresAt: reply.refreshExpiresAt,
    ...accountDataIdentity(reply, earlier),
  });
  return session ?? refuse();
}

function accountDataIdentity(reply: Reply, earlier: Partial<StoredSession>): Reply {
  if (reply.dataId && reply.accountId && reply.dataId !== reply.accountId) refuse();
  const accountId = reply.dataId || reply.accountId || earlier.dataId || earlier.accountId;
  const dataUsername = reply.dataUsername || earlier.dataUsername;
  return accountId || dataUsername ? { accountId, dataUsername, dataId: accountId } : {};
}

export function authorizationResult({ username, accountId, dataUsername }: StoredSession): AuthorizedResult {
  const account: AccountIdentity = accountId && dataUsername ? { username, accountId, dataId: accountId, dataUsername } : { username };
  return Object.freeze({ status: "authorized", mode: "online", account: Object.freeze(account) });
}
