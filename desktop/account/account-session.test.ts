/*
 * Exercises the life of a member session: resuming it at start, renewing its access token, and
 * ending it by refusal, logout or disposal. Each test starts a host whose service answers, stored
 * file and clock it controls, then compares the session's state with the calls sent and the file
 * left behind. Most tests after the start go through `resumed`, which uses up one renewal, so
 * their call counts begin at one. A session that needs a sign-in leaves `authorize` pending, which
 * is why such tests let it run and wait with `settle` instead of awaiting it.
 */
import { describe, expect, it, vi } from "vitest";
import { identity, inSeconds, MEMBER, startTestHost, storedSession, tokens, type Service } from "./account-test-host";
import { SessionStorageError } from "./session-storage";

/**
 * Gives pending promise chains a real 5 ms to run, for moments when there is no promise to await.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve, 5));

/** A member who was resumed at start; later renewals follow the given rule. */
async function resumed(service: Service = {}, lifetime = 900, more: Parameters<typeof startTestHost>[0] = {}) {
  let count = 0;
  // The default rule reads count when it is called, not here: the second renewal returns tokens(2,
  // 9_000), hence "access-2" and "refresh-2" in the tests.
  const { refresh: later = () => tokens(count, 9_000), ...rest } = service;
  const host = startTestHost({
    ...more,
    stored: storedSession,
    service: {
      logout: {},
      ...rest,
      // Placed after the spread so that it stays in charge of refresh. The first call always
      // succeeds with the given lifetime; a test's own rule, whether a function or a fixed answer,
      // applies from the second call on.
      refresh: (body) => {
        count += 1;
        if (count === 1) return tokens(1, lifetime);
        return typeof later === "function" ? later(body) : later;
      },
    },
  });
  // Fails here when the start itself goes wrong, before a test can draw conclusions from a session
  // that never began.
  expect(await host.session.authorize()).toMatchObject({ status: "authorized" });
  return host;
}

const cloudRead = { operation: "get_settings", payload: {}, expectedDataId: MEMBER };
const settings = { schemaVersion: 1, revision: 1, settings: null, updatedAt: null };

describe("start", () => {
  it("resumes the stored session without a window, its renewal marked on disk before it is sent", async () => {
    const seen: unknown[] = [];
    const host = startTestHost({
      stored: storedSession,
      service: {
        refresh: () => {
          // Captures the file at the moment the request arrives, which is what proves the order of
          // marking and sending.
          seen.push(host.file.content);
          return tokens(1);
        },
      },
    });
    const [first, second] = await Promise.all([host.session.authorize(), host.session.authorize()]);
    expect(first).toEqual({ status: "authorized", mode: "online", account: identity });
    // The same object, not just an equal one: both callers share one start. The single entry in
    // seen confirms that one renewal was sent for the two.
    expect(second).toBe(first);
    expect(host.session.getState()).toMatchObject({ phase: "authorized", account: identity });
    expect(seen).toEqual([{ ...storedSession, refreshPending: true }]);
    // The second save replaces the refresh token and drops the pending mark, so the next start may
    // renew again.
    expect(host.file.saves[1]).toEqual({ ...storedSession, refreshToken: "refresh-1" });
    expect(host.opened).toHaveLength(0);
    expect(host.session.focus()).toBe(false);
  });

  // The last two columns are the number of service calls and whether the file survives. A renewal
  // already marked as pending is not sent again, hence 0 calls. Without a network the file stays,
  // whereas a replaced session or a token with a lifetime of 0 removes it.
  it.each<[string, Parameters<typeof startTestHost>[0], object, number, boolean]>([
    ["no stored session", {}, { phase: "logged_out", message: "请登录会员账号后继续使用" }, 0, false],
    ["renewal that was cut off", { stored: { ...storedSession, refreshPending: true } }, { message: "登录已失效，请重新登录" }, 0, true],
    ["refresh token expired", { stored: { ...storedSession, refreshExpiresAt: inSeconds(0) } }, { message: "登录已失效，请重新登录" }, 0, true],
    ["no network", { stored: storedSession }, { phase: "service_unavailable" }, 1, true],
    ["signed in elsewhere", { stored: storedSession, service: { refresh: { status: 401, code: "SESSION_REPLACED" } } },
      { phase: "logged_out", message: "当前电脑的登录已被新的登录替换，请重新登录" }, 1, false],
    ["unusable renewal", { stored: storedSession, service: { refresh: tokens(1, 0) } }, { message: "登录状态更新失败，请重新登录" }, 1, false],
  ])("asks for a sign-in: %s", async (_name, options, state, renewals, keepsFile) => {
    const host = startTestHost(options);
    // Not awaited: the promise stays open until somebody signs in or, as here, the session is
    // disposed.
    const outcome = host.session.authorize();
    await settle();
    expect(host.session.getState()).toMatchObject({ canLogin: true, ...state });
    expect(host.calls).toHaveLength(renewals);
    expect(host.file.content !== undefined).toBe(keepsFile);
    expect(host.session.focus()).toBe(true);
    host.session.dispose();
    // Disposal resolves the waiting call with a reason instead of rejecting it, and takes the
    // window's handlers away.
    expect(await outcome).toEqual({ status: "cancelled", reason: "disposed" });
    expect(host.handlers.size).toBe(0);
    expect(host.session.focus()).toBe(false);
  });

  it("sends no renewal that it could not mark", async () => {
    const host = startTestHost({ stored: storedSession, service: { refresh: tokens(1) } });
    // The mark is the first thing to be saved, so this failure hits before anything is sent.
    vi.mocked(host.storage.saveSession).mockRejectedValue(new SessionStorageError("STORAGE_WRITE_FAILED"));
    void host.session.authorize();
    await settle();
    expect(host.calls).toHaveLength(0);
    // The stored session is removed as well, since its renewal could not be marked.
    expect(host.file.clears).toBe(1);
    expect(host.session.getState()).toMatchObject({ phase: "service_unavailable", canLogin: true });
  });

  it("says that the service is not configured, with the form disabled", async () => {
    const host = startTestHost({ config: { apiBaseUrl: "" } });
    void host.session.authorize();
    await settle();
    expect(host.session.getState()).toMatchObject({ phase: "not_configured", message: "授权服务尚未配置", canLogin: false });
    // The window opens even though nobody can sign in, because it has to show the message.
    expect(host.opened).toHaveLength(1);
  });
});

describe("access token", () => {
  it("is renewed once for all callers, shortly before it expires", async () => {
    const host = await resumed({ "cloud/settings": settings }, 900);
    await host.session.executeAccountCloud(cloudRead);
    expect(host.callsTo("refresh")).toHaveLength(1);
    // Leaves 59 of the 900 seconds. The token is still valid but already due, so the two calls
    // that follow trigger a renewal and share it.
    host.passSeconds(841);
    await Promise.all([host.session.executeAccountCloud(cloudRead), host.session.executeAccountCloud(cloudRead)]);
    expect(host.callsTo("refresh")).toHaveLength(2);
    // The first read used the token from the start; both later ones waited for the new token
    // instead of going out with the old one.
    expect(host.callsTo("cloud/settings").map((call) => call.authorization)).toEqual(["Bearer access-1", "Bearer access-2", "Bearer access-2"]);
    expect(host.file.content).toEqual({ ...storedSession, refreshToken: "refresh-2" });
  });

  // A refused or unusable renewal deletes the file. One that got no proper answer keeps it with
  // the mark set, so the next start asks for a sign-in without sending that refresh token again.
  it.each<[string, Service[string], object, object | undefined]>([
    ["refused", { status: 401, code: "REFRESH_TOKEN_INVALID" }, { phase: "logged_out", message: "登录已失效，请重新登录", canLogin: true }, undefined],
    ["unanswered", { status: 503, code: "SERVICE_UNAVAILABLE" }, { phase: "service_unavailable", canLogin: true }, { refreshPending: true }],
    ["unusable", { accessToken: "x y" }, { phase: "logged_out", message: "登录状态更新失败，请重新登录" }, undefined],
  ])("ends the session when its renewal is %s", async (_name, refresh, state, file) => {
    // With a lifetime of 30 seconds the token is due at once, so the first command renews without
    // moving the clock.
    const host = await resumed({ refresh }, 30);
    // allSettled, because both commands must fail; the loss is still reported a single time.
    const outcomes = await Promise.allSettled([host.session.executeSheinCommand({}), host.session.executeSheinCommand({})]);
    expect(outcomes).toMatchObject([{ reason: { code: "AUTHENTICATION_REQUIRED", statusCode: 401 } }, { reason: { code: "AUTHENTICATION_REQUIRED" } }]);
    expect(host.onAuthorizationLost).toHaveBeenCalledOnce();
    expect(host.onAuthorizationLost).toHaveBeenCalledWith(expect.objectContaining(state));
    if (file) expect(host.file.content).toMatchObject(file);
    else expect(host.file.content).toBeUndefined();
  });
});

describe("session end", () => {
  it("is noticed by the account cloud and reported once, with the member concerned", async () => {
    const host = await resumed({ "cloud/settings": { status: 401, code: "SESSION_REPLACED" } });
    // A handler that fails must not replace the error that the caller gets.
    host.onAuthorizationLost.mockRejectedValue(new Error("handler"));
    await expect(host.session.executeAccountCloud(cloudRead)).rejects.toMatchObject({ code: "SESSION_REPLACED", dataId: MEMBER });
    // The session is over by now, so the code changes from the service's own to the general one,
    // yet the member is still named.
    await expect(host.session.executeAccountCloud(cloudRead)).rejects.toMatchObject({ code: "AUTHENTICATION_REQUIRED", dataId: MEMBER });
    expect(host.onAuthorizationLost).toHaveBeenCalledOnce();
    expect(host.file.content).toBeUndefined();
  });

  it("never delivers an answer obtained for a member who has left", async () => {
    // A placeholder until the service receives the request; from then on calling it releases the
    // held answer.
    let answer = (_data: typeof settings): void => undefined;
    const host = await resumed({ "cloud/settings": () => new Promise<typeof settings>((resolve) => (answer = resolve)) });
    // The expectation is attached before the logout, so the rejection has a handler whenever it
    // comes.
    const reading = expect(host.session.executeAccountCloud(cloudRead)).rejects.toMatchObject({ code: "ACCOUNT_CHANGED", dataId: MEMBER });
    // Lets the request reach the service first; otherwise answer would still be the placeholder.
    await settle();
    expect(await host.session.logout()).toBe(true);
    answer(settings);
    await reading;
    // A different member id of the same form. The first host is logged out, so a second one shows
    // that a signed-in session refuses it too.
    const other = { ...cloudRead, expectedDataId: MEMBER.replace("6f", "7f") };
    const again = await resumed();
    await expect(again.session.executeAccountCloud(other)).rejects.toMatchObject({ code: "ACCOUNT_CHANGED", statusCode: 409 });
  });

  it("logs out here first, then at the service", async () => {
    const host = await resumed({ logout: { status: 503, code: "SERVICE_UNAVAILABLE" } });
    const [first, second] = await Promise.all([host.session.logout(), host.session.logout()]);
    // The first call counts as done despite the 503, because removing the session here decides the
    // result. The second finds nothing left to log out.
    expect([first, second]).toEqual([true, false]);
    expect(host.callsTo("logout")).toMatchObject([{ authorization: "Bearer access-1" }]);
    expect(host.session.getState()).toMatchObject({ phase: "logged_out", canLogin: true });
    expect(host.file.content).toBeUndefined();
    // A logout the member asked for is not reported as a lost authorization.
    expect(host.onAuthorizationLost).not.toHaveBeenCalled();
  });

  it("lets nobody sign in over a session that a logout could not remove", async () => {
    const host = await resumed();
    // Only the next removal fails. The session stays closed to sign-ins afterwards although a
    // later attempt would work.
    vi.mocked(host.storage.clearSession).mockRejectedValueOnce(new SessionStorageError("STORAGE_WRITE_FAILED"));
    await expect(host.session.logout()).rejects.toMatchObject({ code: "STORAGE_WRITE_FAILED" });
    expect(host.session.getState()).toMatchObject({ message: "无法安全清除本机登录状态，请退出软件后重试", canLogin: false });
    // Resolves at once instead of waiting for a sign-in.
    expect(await host.session.authorize()).toEqual({ status: "cancelled", reason: "local_session_clear_failed" });
  });

  it("answers who is signed in without asking the service", async () => {
    const host = await resumed();
    const identityCommand = { operation: "identity", payload: {} };
    expect(await host.session.executeAccountCloud(identityCommand)).toEqual({
      dataId: MEMBER,
      data: { dataId: MEMBER, accountId: MEMBER, authorized: true, online: true, username: "demo" },
    });
    // The one call is the renewal at start, so the identity came from memory.
    expect(host.calls).toHaveLength(1);
    host.session.dispose();
    await expect(host.session.executeAccountCloud(identityCommand)).rejects.toMatchObject({ code: "AUTHENTICATION_REQUIRED", dataId: null });
    expect(await host.session.logout()).toBe(false);
  });
});

it("writes no secret, password, address or server text to the log", async () => {
  // The lifetime of 30 seconds makes authorizeCore renew and meet the refusal.
  const host = await resumed({ refresh: { status: 401, code: "REFRESH_TOKEN_REUSE" }, logout: { status: 500, code: "secret-code" } }, 30);
  // Throws directly rather than rejecting, with tokens and a path in its text that must not reach
  // the log.
  host.onAuthorizationLost.mockImplementation(() => {
    throw new Error("access-1 refresh-1 /home/demo");
  });
  await host.session.authorizeCore({ instanceNonce: "n".repeat(43), requestNonce: "n".repeat(43) }).catch(() => undefined);
  const signedOut = startTestHost({ service: { login: () => Promise.reject(new Error("pass-word-1 server words")) } });
  vi.spyOn(signedOut.storage, "loadSession").mockRejectedValue(new Error("EACCES /home/demo/session.v1.json"));
  void signedOut.session.authorize();
  await settle();
  await signedOut.ask("signin:login", { username: "demo", password: "pass-word-1" });
  const lines = [host, signedOut].flatMap(({ logger }) => [...logger.warn.mock.calls, ...logger.error.mock.calls]);
  // Keeps the next check meaningful: an empty log would pass it without proving anything.
  expect(lines.length).toBeGreaterThanOrEqual(3);
  expect(JSON.stringify(lines)).not.toMatch(/access-|refresh-|pass-word|server words|secret-code|\/home|10\.0\.0\.1/);
  // The code and status do get logged, but the message is the application's own wording.
  expect(lines[0]).toEqual(["[account] runtime authorization rejected", { code: "REFRESH_TOKEN_REUSE", statusCode: 401, message: "登录状态异常，请重新登录" }]);
});
