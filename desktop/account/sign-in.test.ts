import { describe, expect, it, vi } from "vitest";
import { identity, MEMBER, startTestHost, storedSession, tokens, type Service } from "./account-test-host";
import { SessionStorageError } from "./session-storage";
import { normalizeCredentials, normalizePasswordChange } from "./sign-in";

const settle = () => new Promise((resolve) => setTimeout(resolve, 5));
const credentials = { username: " demo ", password: " pass-1 " };
const newPassword = { currentPassword: "pass-1", nextPassword: "pass-word-2" };

async function atSignIn(service: Service = {}) {
  const host = startTestHost({ service: { login: { ...tokens(1), ...identity }, ...service } });
  const outcome = host.session.authorize();
  await settle();
  return { ...host, outcome, window: host.opened[0]! };
}

const firstLogin = { login: { ...tokens(1), ...identity, mustChangePassword: true } };

describe("sign-in", () => {
  it("starts the session and leaves the window to the host", async () => {
    const host = await atSignIn();
    expect(host.window.options).toMatchObject({ bounds: { width: 868, height: 528 }, minimum: { width: 720, height: 520 }, partition: "account-signin" });
    expect(await host.ask("signin:login", credentials)).toMatchObject({ ok: true, state: { phase: "authorized" } });
    expect(await host.outcome).toMatchObject({ status: "authorized", account: identity });
    expect(host.callsTo("login")[0]?.body).toMatchObject({ username: "demo", password: " pass-1 ", pluginVersion: "1.2.3" });
    expect(host.file.saves).toEqual([{ ...storedSession, refreshToken: "refresh-1" }]);
    expect(host.window.sent.at(-1)).toMatchObject({ phase: "authorized" });

    expect(host.window.tryClose()).toBe(false);
    expect(await host.ask("signin:cancel")).toEqual({ ok: false });
    host.session.closeAuthorizationWindow();
    expect(host.session.focus()).toBe(false);
  });

  it.each<[string, Service[string], object]>([
    ["wrong password", { status: 401, code: "INVALID_CREDENTIALS" }, { phase: "logged_out", message: "账号或密码错误" }],
    ["blocked account", { status: 403, code: "ACCOUNT_BLOCKED" }, { phase: "blocked", message: "账号已被禁用，请联系管理员" }],
    ["unknown failure", { status: 400, code: "NEW_CODE" }, { phase: "service_unavailable" }],
    ["contradictory identity", { ...tokens(1), ...identity, dataId: MEMBER.replace("6f", "7f") }, { phase: "service_unavailable" }],
  ])("may be tried again after: %s", async (_name, login, state) => {
    const host = await atSignIn({ login });
    expect(await host.ask("signin:login", credentials)).toMatchObject({ ok: false, state: { canLogin: true, ...state } });
    expect(host.file.saves).toHaveLength(0);
  });

  it("names the clock or the disk of this computer, and logs the cause", async () => {
    const host = await atSignIn({ login: { ...tokens(1, -60), ...identity } });
    expect(await host.ask("signin:login", credentials)).toMatchObject({ state: { canLogin: true, message: expect.stringContaining("本机时间") } });
    const full = await atSignIn();
    vi.mocked(full.storage.saveSession).mockRejectedValue(new SessionStorageError("STORAGE_WRITE_FAILED"));
    expect(await full.ask("signin:login", credentials)).toMatchObject({ state: { canLogin: true, message: expect.stringContaining("磁盘空间") } });
    const logged = [host, full].map(({ logger }) => logger.warn.mock.calls.map(([, cause]) => cause.code));
    expect(logged).toEqual([["CLOCK_AHEAD"], ["STORAGE_WRITE_FAILED"]]);
  });

  it("runs once at a time and is dropped when the member gives up", async () => {
    let answer = (_data: object): void => undefined;
    const host = await atSignIn({ login: () => new Promise((resolve) => (answer = resolve as typeof answer)) });
    const first = host.ask("signin:login", credentials);
    await settle();
    expect(await host.ask("signin:login", credentials)).toMatchObject({ ok: false, state: { phase: "authenticating" } });
    expect(host.callsTo("login")).toHaveLength(1);
    expect(await host.ask("signin:cancel")).toEqual({ ok: true });
    answer({ ...tokens(1), ...identity });
    expect(await first).toMatchObject({ ok: false });
    expect(await host.outcome).toEqual({ status: "cancelled", reason: "user_cancelled" });
    expect(host.file.saves).toHaveLength(0);
  });

  it("replaces a session file whose key is lost for good", async () => {
    const host = await atSignIn();
    vi.mocked(host.storage.saveSession).mockRejectedValueOnce(new SessionStorageError("STORAGE_DECRYPT_FAILED"));
    expect(await host.ask("signin:login", credentials)).toMatchObject({ ok: true });
    expect(host.file).toMatchObject({ clears: 1, content: { refreshToken: "refresh-1" } });
  });

  it("ends with its window", async () => {
    const host = await atSignIn();
    expect(host.window.tryClose()).toBe(true);
    expect(await host.outcome).toEqual({ status: "cancelled", reason: "window_closed" });
  });

  it("listens to its own page alone", async () => {
    const host = await atSignIn();
    for (const sender of [{ page: {} }, { isTopFrame: false }, { frameUrl: "https://elsewhere.test/" }]) {
      await expect(host.ask("signin:get-state", undefined, sender)).rejects.toThrow("Untrusted authorization IPC sender.");
    }
    const { allowNavigation } = host.window.options;
    expect([allowNavigation("file:///app/sign-in-page/index.html"), allowNavigation("file:///app/other.html")]).toEqual([true, false]);
  });
});

describe("first-login password change", () => {
  it("comes before anything is stored", async () => {
    const host = await atSignIn({ ...firstLogin, "password/change": { passwordChanged: true, ...tokens(2) } });
    const reply = await host.ask("signin:login", credentials);
    expect(reply).toMatchObject({ ok: false, requiresPasswordChange: true, state: { phase: "password_change_required", username: "demo" } });
    expect(host.file.saves).toHaveLength(0);
    expect(await host.ask("signin:change-password", newPassword)).toMatchObject({ ok: true });
    expect(host.callsTo("password/change")).toMatchObject([{ authorization: "Bearer access-1", body: newPassword }]);
    expect(host.file.saves).toEqual([{ ...storedSession, refreshToken: "refresh-2" }]);
    expect(await host.outcome).toMatchObject({ status: "authorized" });
  });

  it.each<[string, Service[string], object]>([
    ["refused", { status: 400, code: "INVALID_NEW_PASSWORD" }, { phase: "password_change_required", message: "新密码不符合安全要求", canLogin: false }],
    ["unconfirmed", {}, { phase: "password_change_required", requiresPasswordChange: true }],
    ["followed by a new sign-in", { passwordChanged: true, requiresReauthentication: true }, { phase: "logged_out", message: "密码已修改，请用新密码重新登录" }],
    ["kept without a usable session", { passwordChanged: true, accessToken: "x y" }, { phase: "logged_out", canLogin: true }],
  ])("stores nothing when it is %s", async (_name, change, state) => {
    const host = await atSignIn({ ...firstLogin, "password/change": change });
    await host.ask("signin:login", credentials);
    expect(await host.ask("signin:change-password", newPassword)).toMatchObject({ ok: false, state });
    expect(host.file.saves).toHaveLength(0);
  });

  it("is forgotten once a later sign-in succeeds", async () => {
    const replies = [firstLogin.login, { ...tokens(2), ...identity }];
    const host = await atSignIn({ ...firstLogin, login: () => replies.shift()! });
    await host.ask("signin:login", credentials);
    expect(await host.ask("signin:login", credentials)).toMatchObject({ ok: true });
    await host.ask("signin:change-password", newPassword);
    expect(host.callsTo("password/change")).toHaveLength(0);
  });
});

it("checks the forms by characters, not by code units", () => {
  const wide = "𠮷".repeat(128);
  expect(normalizeCredentials({ username: " a ", password: wide })).toEqual({ username: "a", password: wide });
  for (const form of [{ username: "a", password: "" }, { username: "a".repeat(129), password: "b" }, { username: "a", password: "b", more: 1 }, null]) {
    expect(normalizeCredentials(form)).toBeUndefined();
  }
  expect(normalizePasswordChange({ currentPassword: "a", nextPassword: "b".repeat(4_096) })).toBeDefined();
  for (const nextPassword of ["b".repeat(4_097), "1234567", "same-word"]) {
    expect(normalizePasswordChange({ currentPassword: "same-word", nextPassword })).toBeUndefined();
  }
});
