/*
 * Tests sign-in, refresh, password change and logout by calling a running service and reading its
 * status and refusal codes. Each test starts a service of its own and closes it afterwards, so
 * locks and replaced sessions do not carry over. Expiry is reached by advancing the client's
 * clock, not by waiting.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { BLOCKED_ACCOUNT, DEMO_ACCOUNT, FIRST_SIGN_IN_ACCOUNT, type DevelopmentAccount } from "./accounts";
import { startTestService, type TestClient } from "./test-client";

let client: TestClient;
beforeEach(async () => {
  client = await startTestService();
});
afterEach(() => client.close());

const login = ({ username, password }: Pick<DevelopmentAccount, "username" | "password">) =>
  client.call("POST", "login", { username, password, deviceName: "pc", pluginVersion: "1" }, "");
const refresh = (refreshToken: unknown) => client.call("POST", "refresh", { refreshToken, pluginVersion: "1" }, "");

test("a refresh consumes its token, also across a restart of the service", async () => {
  const first = await login(DEMO_ACCOUNT);
  expect(first.data).toMatchObject({ username: "demo", dataId: DEMO_ACCOUNT.dataId, accountId: DEMO_ACCOUNT.dataId, mustChangePassword: false });
  // The restart shows that the session is found again from saved state and not from memory.
  await client.restart();
  const second = await refresh(first.data.refreshToken);
  expect(second.status).toBe(200);
  // The first token is now among the consumed ones, so it is told apart from "unknown" below,
  // which matches no session at all.
  expect((await refresh(first.data.refreshToken)).code).toBe("REFRESH_TOKEN_REUSE");
  expect((await refresh(second.data.refreshToken)).status).toBe(200);
  expect((await refresh("unknown")).code).toBe("REFRESH_TOKEN_INVALID");
});

test("a newer sign-in replaces the earlier session", async () => {
  const first = await login(DEMO_ACCOUNT);
  const second = await login(DEMO_ACCOUNT);
  // The replaced session is kept with its tokens, so its access token and its refresh token both
  // get this precise refusal.
  expect((await client.call("POST", "logout", {}, first.data.accessToken as string)).code).toBe("SESSION_REPLACED");
  expect((await refresh(first.data.refreshToken)).code).toBe("SESSION_REPLACED");
  // Sixteen minutes pass the access lifetime of fifteen, so even the session still active is
  // refused.
  client.advance(16 * 60_000);
  expect((await client.call("POST", "logout", {}, second.data.accessToken as string)).code).toBe("AUTHENTICATION_REQUIRED");
});

test("the initial password must be changed before anything else", async () => {
  const { data } = await login(FIRST_SIGN_IN_ACCOUNT);
  const token = data.accessToken as string;
  expect(data.mustChangePassword).toBe(true);
  const change = (currentPassword: string, nextPassword: string) =>
    client.call("POST", "password/change", { currentPassword, nextPassword, pluginVersion: "1" }, token);
  // The current password is checked before the new one is looked at.
  expect((await change("wrong", "new-password")).code).toBe("INVALID_CREDENTIALS");
  // Five characters, below the minimum of eight.
  expect((await change(FIRST_SIGN_IN_ACCOUNT.password, "short")).code).toBe("INVALID_NEW_PASSWORD");
  expect((await change(FIRST_SIGN_IN_ACCOUNT.password, "new-password")).data).toEqual({ passwordChanged: true });
  expect((await login(FIRST_SIGN_IN_ACCOUNT)).code).toBe("INVALID_CREDENTIALS");
  expect((await login({ username: "first", password: "new-password" })).data.mustChangePassword).toBe(false);
});

test("refused sign-ins", async () => {
  expect((await login(BLOCKED_ACCOUNT)).code).toBe("ACCOUNT_BLOCKED");
  // The eighth failure sets the lock but is itself still answered as wrong credentials; only the
  // next attempt meets the lock.
  for (let attempt = 0; attempt < 8; attempt += 1) expect((await login({ username: "demo", password: "wrong" })).code).toBe("INVALID_CREDENTIALS");
  // Even the right password is refused while locked. The wait is rounded up to whole seconds, so a
  // few milliseconds gone still give 60.
  expect(await login(DEMO_ACCOUNT)).toMatchObject({ status: 429, code: "ACCOUNT_LOCKED", retryAfter: "60" });
  client.advance(61_000);
  expect((await login(DEMO_ACCOUNT)).status).toBe(200);
});

test("a lost answer still leaves its effect", async () => {
  const first = await login(DEMO_ACCOUNT);
  // With no status given, the service performs the refresh and then drops the connection. The
  // client's call rejects, yet the token is spent, as the second try shows.
  await client.call("POST", "__dev/fault", { path: "refresh", afterEffect: true });
  await expect(refresh(first.data.refreshToken)).rejects.toThrow();
  expect((await refresh(first.data.refreshToken)).code).toBe("REFRESH_TOKEN_REUSE");
});
