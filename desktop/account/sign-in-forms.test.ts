// @vitest-environment jsdom
import { readFileSync } from "node:fs";
import { beforeEach, expect, it, vi } from "vitest";
import type { SignInState } from "../../contracts/bridge";
import { initialize } from "./sign-in-forms";

const html = readFileSync(`${import.meta.dirname}/sign-in-page/index.html`, "utf8");
const loggedOut: SignInState = { phase: "logged_out", message: "请登录会员账号后继续使用", canLogin: true };

const field = (id: string) => document.getElementById(id) as HTMLInputElement;
const status = () => document.getElementById("status")?.textContent;
const isShown = (id: string) => !field(id).hidden;

let push: (state: SignInState) => void;
const bridge = {
  getState: vi.fn(async () => loggedOut),
  login: vi.fn(async () => ({ ok: true, state: loggedOut })),
  changePassword: vi.fn(async () => ({ ok: true, state: loggedOut })),
  cancel: vi.fn(async () => ({ ok: true })),
  onState: (listener: typeof push) => {
    push = listener;
    return () => undefined;
  },
};

async function submit(form: string, values: Record<string, string>) {
  for (const [id, value] of Object.entries(values)) field(id).value = value;
  document.getElementById(form)?.dispatchEvent(new Event("submit", { cancelable: true }));
  await new Promise((resolve) => setTimeout(resolve));
}

beforeEach(async () => {
  document.documentElement.innerHTML = html.replace(/^[^]*?<html[^>]*>/, "").replace("</html>", "");
  await initialize(document, bridge);
});

it("sends the credentials and keeps no password in the page", async () => {
  await submit("login-form", { "login-username": " demo ", "login-password": " secret " });
  expect(bridge.login).toHaveBeenCalledWith({ username: "demo", password: " secret " });
  expect(field("login-password").value).toBe("");

  await submit("login-form", { "login-username": "  ", "login-password": "secret" });
  expect(bridge.login).toHaveBeenCalledTimes(1);
  expect([status(), field("login-password").value]).toEqual(["请输入账号和密码", ""]);
});

it("never shows a text that is not our own", async () => {
  bridge.login.mockRejectedValueOnce(new Error("connect ECONNREFUSED"));
  await submit("login-form", { "login-username": "demo", "login-password": "secret" });
  expect([status(), field("login-submit").disabled]).toEqual(["登录失败，请重试", false]);
});

it.each([
  ["", "new-word-1", "new-word-1", "请完整填写密码"],
  ["old-word", "1234567", "1234567", "新密码至少需要 8 位"],
  ["old-word", "new-word-1", "new-word-2", "两次输入的新密码不一致"],
  ["old-word", "old-word", "old-word", "新密码不能与当前密码相同"],
])("refuses the new password %j, %j, %j", async (current, next, confirmation, message) => {
  await submit("password-form", { "current-password": current, "new-password": next, "confirm-password": confirmation });
  expect(status()).toBe(message);
  expect(bridge.changePassword).not.toHaveBeenCalled();
  expect(["current-password", "new-password", "confirm-password"].map((id) => field(id).value)).toEqual(["", "", ""]);
  expect(document.getElementById("status")?.className).toBe("refused");
});

it("shows the form that fits the state", () => {
  push({ phase: "password_change_required", message: "首次登录需要修改初始密码", canLogin: false, username: "first" });
  expect(["login-form", "password-form", "cancel"].map(isShown)).toEqual([false, true, true]);
  expect([field("login-username").value, document.activeElement?.id]).toEqual(["first", "current-password"]);
  push({ phase: "authorized", message: "授权验证成功", canLogin: false });
  expect(["login-form", "password-form", "cancel"].map(isShown)).toEqual([false, false, false]);
  push({ phase: "authenticating", message: "", canLogin: false });
  expect([isShown("login-form"), field("login-submit").disabled, status()]).toEqual([true, true, "授权状态不可用"]);
});
