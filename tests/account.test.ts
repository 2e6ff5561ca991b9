/*
 * Drives the running application through its sign-in window and main window to check the life of a
 * member's session. Each test gets a state folder and an application of its own, so no session
 * passes from one test to the next. Within a test the folder outlives a restart, which is what
 * lets a session be found again. The checks read the visible status texts, the profile from the
 * page's bridge and the written logs.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { WindowBridge } from "../contracts/bridge";
import { DEMO_ACCOUNT, FIRST_SIGN_IN_ACCOUNT } from "../services/member/accounts";
import { createStateFolder, startApplication, type RunningApplication } from "./support/application";
import { clickLast } from "./support/host-windows";
import { signIn, signInElsewhere } from "./support/member-account";

/**
 * Exists only inside the application's pages. Use it in callbacks that are evaluated there; in the
 * test process this line gives just the type.
 */
declare const zarorEzudiro: WindowBridge;

let folder: ReturnType<typeof createStateFolder>;
/**
 * Replaced when a test restarts the application, so the clean-up stops whichever one was started
 * last.
 */
let application: RunningApplication;

beforeEach(() => {
  folder = createStateFolder();
  application = startApplication(folder.path);
});

afterEach(async () => {
  // Stops before the folder goes, because the application keeps its state and logs in there.
  await application.stop();
  folder.remove();
});

const shows = (page: Page, text: string) => page.getByRole("status").filter({ hasText: text }).waitFor();
async function profile(page: Page) {
  // A window can be found before its bridge is in place, and a call made then would fail with a
  // ReferenceError.
  await page.waitForFunction(() => "zarorEzudiro" in window);
  return page.evaluate(() => zarorEzudiro.getAuthorizationProfile());
}

/** Everything that the application has written about itself, the encrypted session aside. */
function writtenLines(): string {
  const logs = readdirSync(folder.path, { recursive: true, encoding: "utf8" }).filter((name) => /\.(log|json)$/.test(name) && name.includes("app-data"));
  // Leaves out the browser engine's own files. The paths are relative to the state folder, so the
  // place of that folder on the disk cannot affect the match.
  const own = logs.filter((name) => !name.includes("browser"));
  return own
    .map((name) => readFileSync(join(folder.path, name), "utf8"))
    .concat(application.output())
    .join("\n");
}

test("signs in after a wrong password, stays signed in over a restart, and logs out", async () => {
  const signInPage = await application.signInWindow();
  await shows(signInPage, "请登录会员账号后继续使用");
  await signIn(signInPage, { ...DEMO_ACCOUNT, password: "wrong-word-1" });
  await shows(signInPage, "账号或密码错误");
  expect(await signInPage.getByLabel("登录密码").inputValue()).toBe("");
  await signIn(signInPage, DEMO_ACCOUNT);
  expect(await profile(await application.mainWindow())).toMatchObject({ authorized: true, username: "demo", dataId: DEMO_ACCOUNT.dataId });
  await application.stop();

  // Starts on the same folder and without a sign-in, so the profile below can only come from the
  // stored session.
  application = startApplication(folder.path);
  const restarted = await application.mainWindow();
  expect(await profile(restarted)).toMatchObject({ authorized: true, username: "demo" });
  // The window may be gone before the answer comes.
  await restarted.evaluate(() => zarorEzudiro.logoutAuthorization()).catch(() => undefined);
  await shows(await application.signInWindow(), "请登录会员账号后继续使用");
  // The start script names the development account's password on the terminal; the application itself never does.
  expect(writtenLines().replaceAll(/^开发账号：.*$/gm, "")).not.toMatch(/wrong-word-1|demo-2025|Bearer |refreshToken/);
});

test("has the initial password changed before the workbench opens", async () => {
  const signInPage = await application.signInWindow();
  await signIn(signInPage, FIRST_SIGN_IN_ACCOUNT);
  await shows(signInPage, "首次登录需要修改初始密码");
  const change = async (next: string) => {
    await signInPage.getByLabel("当前密码").fill(FIRST_SIGN_IN_ACCOUNT.password);
    await signInPage.getByLabel("新密码", { exact: true }).fill(next);
    await signInPage.getByLabel("确认新密码").fill(next);
    await clickLast(signInPage.getByRole("button", { name: "修改密码并进入" }));
  };
  // The refusal must leave the form open, since the second attempt fills in the same fields.
  await change(FIRST_SIGN_IN_ACCOUNT.password);
  await shows(signInPage, "新密码不能与当前密码相同");
  await change("second-2026");
  expect(await profile(await application.mainWindow())).toMatchObject({ authorized: true, username: "first" });
});

test("ends the session when the account signs in elsewhere", async () => {
  // The answer is prepared before the session ends, so that the dialog finds it when it opens.
  application.answer("需要重新登录", "重启并重新登录");
  await signIn(await application.signInWindow(), DEMO_ACCOUNT);
  const main = await application.mainWindow();
  // Read while the session still holds, because the call that is to notice its end has to name the
  // account it expects.
  const { dataId } = await profile(main);
  await signInElsewhere(folder.path);
  // The next call notices it, and its window goes.
  await main.evaluate((expectedDataId) => zarorEzudiro.listMemberMessages({ payload: { before: "0", limit: 20 }, expectedDataId }), dataId).catch(() => undefined);
  await vi.waitFor(() => expect(application.dialogs()).toMatchObject([{ detail: "当前电脑的登录已被新的登录替换，请重新登录" }]));
  await shows(await application.signInWindow(), "请登录会员账号后继续使用");
});
