/*
 * Takes the application through its ways of starting and ending: two starts at once, sign-in,
 * close, resume, and starts that must fail with one sentence. Each test puts its running instance
 * into the shared application variable, and afterEach stops it. The tests depend on their order,
 * because the resume without a sign-in uses the session that the second test left in the shared
 * state folder.
 */
import { createServer } from "node:http";
import { afterAll, afterEach, expect, onTestFinished, test, vi } from "vitest";
import { createStateFolder, portIsFree, startApplication, type RunningApplication } from "./support/application";
import { signIn } from "./support/member-account";

const state = createStateFolder();
let application: RunningApplication;

afterEach(() => application.stop());
afterAll(() => state.remove());

const workbench = async () => {
  const page = await application.mainWindow();
  await page.locator(".app-header").waitFor();
  return page;
};

test("two starts at once are one application, and the member can sign in", async () => {
  const fresh = createStateFolder();
  // Vitest runs this after the afterEach hooks, so the application has stopped before its folder
  // is removed.
  onTestFinished(fresh.remove);
  const both = [startApplication(fresh.path), startApplication(fresh.path)];
  // Either start may win, so each exit is mapped back to its own start; the first to end is the
  // one that gave way.
  const further = await Promise.race(both.map((started) => started.exited.then(() => started)));
  application = both.find((started) => started !== further)!;
  expect(further.output()).toBe("工作台已在运行，已切换到它的窗口。\n");
  await signIn(await application.signInWindow());
  await workbench();
});

test("from the sign-in window to the workbench; closing asks how to close", async () => {
  application = startApplication(state.path);
  await signIn(await application.signInWindow());
  const page = await workbench();

  application.answer("关闭Corvel ERP", "取消");
  await page.close({ runBeforeUnload: true }); // what the close button does
  // A close with runBeforeUnload returns without waiting for the outcome, so the dialog has to be
  // polled for.
  await vi.waitFor(() => expect(application.dialogs()).toMatchObject([{ title: "关闭Corvel ERP" }]));
  expect(await page.locator(".app-header").count()).toBe(1);

  application.answer("关闭Corvel ERP", "完全退出软件");
  application.answer("关闭前同步会员数据", "本次不同步");
  await page.close({ runBeforeUnload: true });
  expect(await application.exited).toBe(0);
  await portIsFree();
});

test("a second start resumes without a sign-in, and a third one only shows the running window", async () => {
  application = startApplication(state.path);
  await workbench();
  const further = startApplication(state.path);
  expect(await further.exited).toBe(0);
  expect(further.output()).toBe("工作台已在运行，已切换到它的窗口。\n");
});

// Without the m flag, ^ and $ enclose the whole output, and a dot matches no line break, so a
// second line or a stack trace fails the test.
test.each([
  ["a missing Python", { TROVEL_PYTHON: "/missing/python3" }, /^没有找到 Python 3\.9 或更新版本.*\n$/],
  ["a missing browser", { WORKBENCH_BROWSER: "/missing/browser" }, /^环境变量 WORKBENCH_BROWSER 指定的浏览器不存在：\/missing\/browser\n$/],
])("%s ends the start with one sentence", async (_name, environment, sentence) => {
  application = startApplication(state.path, environment);
  expect(await application.exited).toBe(1);
  expect(application.output()).toMatch(sentence);
});

test("a port held by another program ends the start with one sentence", async () => {
  // Holds the application's port on the same loopback address and answers each request with text
  // that is not the application's.
  const other = createServer((_request, response) => response.end("other")).listen(17891, "127.0.0.1");
  try {
    application = startApplication(state.path);
    expect(await application.exited).toBe(1);
    expect(application.output()).toBe("本地服务端口 17891 已被其他程序占用，请关闭占用该端口的程序后重试。\n");
  } finally {
    // close alone waits for open connections to end, so kept-alive ones are cut first.
    other.closeAllConnections();
    other.close();
  }
});
