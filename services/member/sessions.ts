/*
 * Keeps the accounts and their sign-in sessions. Signing in and refreshing both end in
 * issueTokens, which hands the raw tokens to the caller and stores only digests; later calls find
 * the session by hashing the token they bring. Members and sessions belong to the "accounts"
 * section of the state and are changed in place, while saving is left to the caller. Failure
 * counts and the access lifetime live in memory and start afresh with the process. A sign-in
 * replaces the member's earlier session, so one at most is active.
 */
import { createHash, randomBytes, randomUUID, scryptSync, timingSafeEqual } from "node:crypto";
import { DEVELOPMENT_ACCOUNTS } from "./accounts";
import { refuse } from "./errors";
import type { MemberState } from "./state";

export interface Member {
  username: string;
  dataId: string;
  passwordSalt: string;
  passwordHash: string;
  mustChangePassword: boolean;
  blocked: boolean;
}

export interface Session {
  id: string;
  username: string;
  deviceName: string;
  /**
   * "replaced" follows a newer sign-in, "ended" a sign-out. Such sessions stay in the list, so
   * their tokens can still be answered with the fitting refusal.
   */
  status: "active" | "replaced" | "ended";
  /** Tokens are kept as digests; a refreshed access token stays good until it expires, for calls on their way. */
  access: { digest: string; expiresAt: number }[];
  refresh: { digest: string; expiresAt: number };
  /**
   * Digests of refresh tokens already used, newest last, at most 100.
   */
  consumedRefresh: string[];
}

export interface TokenPair {
  accessToken: string;
  accessExpiresAt: string;
  refreshToken: string;
  refreshExpiresAt: string;
}

export interface Sessions {
  signIn(username: string, password: string, deviceName: string): { member: Member; tokens: TokenPair };
  refresh(refreshToken: string): { member: Member; tokens: TokenPair };
  /** The member and session of a bearer token, or the refusal that says why not. */
  authenticate(accessToken: string): { member: Member; session: Session };
  changePassword(member: Member, current: string, next: string): void;
  signOut(session: Session): void;
  isActive(sessionId: string): boolean;
  setAccessLifetime(seconds: number): void;
}

const REFRESH_LIFETIME = 30 * 86_400_000;
const LOCK_AFTER_FAILURES = 8;
const LOCK_SECONDS = 60;
/**
 * Counted over all members together, not for each.
 */
const KEPT_SESSIONS = 50;

export function createSessions(state: MemberState, now: () => number): Sessions {
  const data = state.section("accounts", () => ({ members: DEVELOPMENT_ACCOUNTS.map(newMember), sessions: [] as Session[] }));
  const failures = new Map<string, { count: number; until: number }>();
  let accessLifetime = 15 * 60_000;

  const memberOf = (username: string) => data.members.find((member) => member.username === username);

  function issueTokens(session: Session): TokenPair {
    const accessToken = randomBytes(32).toString("base64url");
    const refreshToken = randomBytes(32).toString("base64url");
    const accessExpiresAt = now() + accessLifetime;
    const refreshExpiresAt = now() + REFRESH_LIFETIME;
    // Expired entries are dropped here, so the list does not grow with each refresh.
    session.access = [...session.access.filter((token) => token.expiresAt > now()), { digest: digest(accessToken), expiresAt: accessExpiresAt }];
    // Overwrites the former digest. refresh must have put it into consumedRefresh before this, or
    // a reused token would look like an unknown one.
    session.refresh = { digest: digest(refreshToken), expiresAt: refreshExpiresAt };
    return {
      accessToken,
      accessExpiresAt: new Date(accessExpiresAt).toISOString(),
      refreshToken,
      refreshExpiresAt: new Date(refreshExpiresAt).toISOString(),
    };
  }

  // Refuses while a lock runs and clears it once it is over, so counting starts again from zero.
  // With 500 ms left the wait is given as 1 second.
  function checkLock(username: string) {
    const failure = failures.get(username);
    // Failures below the limit do not lapse with time; a successful sign-in clears them.
    if (!failure || failure.count < LOCK_AFTER_FAILURES) return;
    if (failure.until > now()) refuse("ACCOUNT_LOCKED", Math.ceil((failure.until - now()) / 1000));
    failures.delete(username);
  }

  return {
    signIn(username, password, deviceName) {
      checkLock(username);
      const member = memberOf(username);
      if (!member || !passwordFits(member, password)) {
        const count = (failures.get(username)?.count ?? 0) + 1;
        // Only existing usernames are counted, which keeps the map no larger than the member list.
        // The refusal is the same either way.
        if (member) failures.set(username, { count, until: now() + LOCK_SECONDS * 1000 });
        refuse("INVALID_CREDENTIALS");
      }
      // Told only after the password has fitted, so a wrong password does not reveal the block.
      if (member.blocked) refuse("ACCOUNT_BLOCKED");
      failures.delete(username);
      for (const session of data.sessions) {
        if (session.username === username && session.status === "active") session.status = "replaced";
      }
      // The refresh entry is a placeholder that issueTokens fills before the session joins the
      // list.
      const session: Session = { id: randomUUID(), username, deviceName, status: "active", access: [], refresh: { digest: "", expiresAt: 0 }, consumedRefresh: [] };
      const tokens = issueTokens(session);
      data.sessions.push(session);
      // Removes the oldest from the front: with 51 sessions, one goes. Tokens of a removed session
      // then count as unknown.
      data.sessions.splice(0, Math.max(0, data.sessions.length - KEPT_SESSIONS));
      return { member, tokens };
    },

    refresh(refreshToken) {
      const key = digest(refreshToken);
      // Must come first: a consumed digest is no longer any session's current one, so the search
      // below would call it invalid. All sessions are searched, whatever their status.
      if (data.sessions.some((session) => session.consumedRefresh.includes(key))) refuse("REFRESH_TOKEN_REUSE");
      const session = data.sessions.find((candidate) => candidate.refresh.digest === key);
      if (!session || session.status === "ended" || session.refresh.expiresAt <= now()) refuse("REFRESH_TOKEN_INVALID");
      if (session.status === "replaced") refuse("SESSION_REPLACED");
      const member = memberOf(session.username);
      if (!member || member.blocked) refuse("ACCOUNT_BLOCKED");
      // Done before issueTokens replaces the current digest.
      session.consumedRefresh = [...session.consumedRefresh, key].slice(-100);
      return { member, tokens: issueTokens(session) };
    },

    authenticate(accessToken) {
      const key = digest(accessToken);
      // Expiry is part of the search, so an expired token finds no session and asks for a new
      // sign-in, even where the session was replaced.
      const session = data.sessions.find((candidate) => candidate.access.some((token) => token.digest === key && token.expiresAt > now()));
      const member = session && memberOf(session.username);
      if (!session || !member || session.status === "ended") refuse("AUTHENTICATION_REQUIRED");
      if (session.status === "replaced") refuse("SESSION_REPLACED");
      if (member.blocked) refuse("ACCOUNT_BLOCKED");
      return { member, session };
    },

    changePassword(member, current, next) {
      if (!passwordFits(member, current)) refuse("INVALID_CREDENTIALS");
      // The sign-in admits 128 characters: a longer password could never be typed again.
      const length = [...next].length;
      if (length < 8 || length > 128 || next === current) refuse("INVALID_NEW_PASSWORD");
      // The member is the stored object itself, so the change is in the state at once. The new
      // hash gets a new salt, and the session in use stays active.
      Object.assign(member, hashed(next), { mustChangePassword: false });
    },

    signOut(session) {
      session.status = "ended";
    },

    isActive: (sessionId) => data.sessions.some((session) => session.id === sessionId && session.status === "active"),

    setAccessLifetime(seconds) {
      // Applies to tokens issued from now on; those already out keep their expiry.
      accessLifetime = seconds * 1000;
    },
  };
}

function newMember(account: (typeof DEVELOPMENT_ACCOUNTS)[number]): Member {
  const { username, dataId, mustChangePassword, blocked } = account;
  return { username, dataId, mustChangePassword, blocked, ...hashed(account.password) };
}

function hashed(password: string) {
  const passwordSalt = randomBytes(16).toString("hex");
  return { passwordSalt, passwordHash: scryptSync(password, passwordSalt, 32).toString("hex") };
}

function passwordFits(member: Member, password: string): boolean {
  // timingSafeEqual throws on unequal lengths, so the 32 here must match the key length in hashed.
  // The salt is used as its hex text in both places.
  return timingSafeEqual(Buffer.from(member.passwordHash, "hex"), scryptSync(password, member.passwordSalt, 32));
}

function digest(token: string): string {
  // Unsalted, so that the same token gives the same digest each time and can be looked up by it.
  return createHash("sha256").update(token).digest("hex");
}
