/*
 * Follows the desktop host and its local Core service through crashes, restarts, a data move and
 * the ways of quitting. The tests share one state folder and must run in order: the first signs
 * in, and the later ones rely on that stored session. Each test starts a new application, finds
 * the real processes through ps and kills the host or the Core by signal. What is left afterwards,
 * in processes, port, journal and dialogs, shows whether the host kept its rules.
 */
import { execFileSync } from "node:child_process";
import { mkdirSync, readdirSync, readFileSync } from "node:fs";
import { createServer } from "node:http";
import { join, resolve } from "node:path";
import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeEach, expect, test, vi } from "vitest";
import type { AppInfo, StartupStatus, WindowBridge } from "../contracts/bridge";
import { createStateFolder, portIsFree, type RunningApplication, startApplication } from "./support/application";
import { signIn, signInElsewhere } from "./support/member-account";

declare const zarorEzudiro: WindowBridge;

// One member's computer through its restarts: every test goes on with what the one before has left.
const folder = createStateFolder();
const userData = join(folder.path, "app-data", "SHEIN Lumora");
let application: RunningApplication;

beforeEach(() => {
  // The folder is not new, so the application meets the session and the data of the test before.
  application = startApplication(folder.path);
});
afterEach(async ({ task }) => {
  // Printed before the stop, so that it shows the state in which the test failed and not the
  // shutdown.
  if (task.result?.state === "fail") console.log(application.output(), application.dialogs());
  await application.stop();
});
// Only after the last test, since removing the folder earlier would sign the member out.
afterAll(folder.remove);

const startupStatus = (page: Page): Promise<StartupStatus> => page.evaluate(() => zarorEzudiro.getStartupStatus());
/**
 * Polls, because the Core is started in the background and the window can be there before it is
 * ready.
 */
const coreIsReady = (page: Page) => vi.waitFor(async () => expect((await startupStatus(page)).phase).toBe("ready"));
/** The running Cores of this copy of the application, each with the host that started it. */
const cores = () =>
  execFileSync("ps", ["-eo", "pid=,ppid=,args="], { encoding: "utf8" })
    .split("\n")
    .filter((line) => line.includes(`compat_entry:app --app-dir ${resolve("services/core")}`))
    .map((line) => {
      // Only the first two columns are wanted. A line such as "412 398 python" gives pid 412 and
      // host 398, and the words after them become NaN and are dropped.
      const [pid, host] = line.trim().split(/\s+/).map(Number);
      return { pid: pid!, host: host! };
    });

/** The application has ended by itself and left nothing behind. */
async function expectCleanEnd(): Promise<void> {
  // Waits for the process to end before the journal is read, as the clean exit is recorded on the
  // way out.
  expect(await application.exited).toBe(0);
  await portIsFree();
  expect(cores()).toEqual([]);
  const journal = JSON.parse(readFileSync(join(userData, "logs", "health-diagnostics.json"), "utf8")) as { cleanExit: boolean };
  expect(journal.cleanExit).toBe(true);
}

/** What the host gives the Core in confidence stands in no log. */
function expectNoSecretInLogs(corePid: number): void {
  const secrets = readFileSync(`/proc/${corePid}/environ`, "utf8").match(/(?<=_(TOKEN|NONCE|CAPABILITY)=)[\w-]{43}/g);
  // Guards the loop below: if the variables were renamed or their length changed, it would
  // otherwise check fewer secrets and still pass.
  expect(secrets).toHaveLength(4);
  const logs = join(userData, "logs");
  const written = [application.output(), ...readdirSync(logs).map((name) => readFileSync(join(logs, name), "utf8"))].join("\n");
  // Compares a boolean, so a failure prints true or false and neither the secret nor the whole
  // log.
  for (const secret of secrets!) expect(written.includes(secret)).toBe(false);
}

test("signs in, says that the Core has ended, and starts it again", async () => {
  await signIn(await application.signInWindow());
  const page = await application.mainWindow();
  await coreIsReady(page);
  const info: AppInfo = await page.evaluate(() => zarorEzudiro.getAppInfo());
  expect(info.tenant.productName).toBe("Corvel ERP");

  const [first] = cores();
  // Kills the Core alone. The host lives on and has to notice the loss and tell the member.
  process.kill(first!.pid, "SIGKILL");
  await page.getByText("本地服务已停止，请重试；如仍失败请打开日志查看详情。").waitFor();

  // Something that answers as a Core, but of another run: it must never be taken for this run's.
  const stranger = createServer((request, response) =>
    request.url === "/health" ? response.end('{"service":"Trovel Core","status":"ok"}') : response.writeHead(401).end(),
  );
  // The port can be taken only because the Core was killed above. It must be the Core's own, or
  // the retry would not meet the stranger.
  await new Promise<void>((resolve) => stranger.listen(17891, "127.0.0.1", resolve));
  const retry = page.getByRole("button", { name: "重试启动" });
  await retry.click();
  await page.getByText("本地服务端口 17891 已被其他程序占用，请关闭占用程序或重启电脑后重试。").waitFor();
  // The server's close waits for open connections, so one that the host keeps alive would hold up
  // the test.
  stranger.closeAllConnections();
  await new Promise((resolve) => stranger.close(resolve));
  await retry.click();
  await coreIsReady(page);
  expect(cores()).toHaveLength(1);
});

test("goes on without a sign-in after its host was killed, and quits in spite of unsaved edits", async () => {
  await coreIsReady(await application.mainWindow());
  const [leftover] = cores();
  // Kills the host without giving it a chance to clean up, which may leave its Core running.
  process.kill(leftover!.host, "SIGKILL");
  await application.exited;
  application = startApplication(folder.path);
  const page = await application.mainWindow();
  await coreIsReady(page);
  expect(cores()).toHaveLength(1);
  // One Core with a new pid shows that the leftover was replaced and not taken over.
  expect(cores()[0]!.pid).not.toBe(leftover!.pid);
  if (process.platform === "linux") expectNoSecretInLogs(cores()[0]!.pid);

  // Stands in for a page with unsaved edits, which in a plain browser would hold up the closing.
  await page.evaluate(() => addEventListener("beforeunload", (event) => event.preventDefault()));
  // With runBeforeUnload the call does not wait for the page to close, so the questions can be
  // answered afterwards.
  await page.close({ runBeforeUnload: true });
  application.answer("关闭Corvel ERP", "完全退出软件");
  application.answer("关闭前同步会员数据", "本次不同步");
  await expectCleanEnd();
});

test("takes the Core along when it is killed before the Core has loaded", async () => {
  // Looks every 5 milliseconds to catch the Core just after its process appears. With a slower
  // poll it might have loaded already, and the test would check the ordinary case.
  const [starting] = await vi.waitFor(() => {
    const found = cores();
    expect(found).toHaveLength(1);
    return found;
  }, { interval: 5 });
  process.kill(starting!.host, "SIGKILL");
  await application.exited;
  await vi.waitFor(() => expect(cores()).toEqual([]));
});

test("neither quits nor logs out while the member's data is being moved", async () => {
  const page = await application.mainWindow();
  await coreIsReady(page);
  const disk = join(folder.path, "data-disk");
  mkdirSync(disk);
  application.answer("选择新的数据父目录（软件会创建独立账号子目录）", disk);
  const choice = await page.evaluate(() => zarorEzudiro.chooseDataLocation());
  if ("cancelled" in choice) throw new Error("The folder was not taken");
  // Not awaited on purpose: the promise stays open until the question is answered, and waiting
  // here would block the test for good.
  const move = page.evaluate((planId) => zarorEzudiro.executeDataLocation(planId), choice.planId);
  // The open question is part of the move.
  await vi.waitFor(() => expect(application.dialogs().at(-1)?.title).toBe("安全迁移当前账号数据"));

  await expect(page.evaluate(() => zarorEzudiro.logoutAuthorization())).rejects.toThrow("正在迁移数据，请完成后再退出账号");
  // Asks the host to quit in the middle of the move. That the next call is still answered, with a
  // refusal, shows that the host has stayed.
  process.kill(cores()[0]!.host, "SIGTERM");
  await expect(page.evaluate(() => zarorEzudiro.retryApi())).rejects.toThrow("正在迁移数据，暂不能启动第二个本地服务");
  application.answer("安全迁移当前账号数据", "取消");
  expect(await move).toEqual({ cancelled: true });
  expect((await startupStatus(page)).phase).toBe("ready");
  expect(await page.evaluate(() => zarorEzudiro.getAuthorizationProfile())).toMatchObject({ authorized: true });
  // The same signal as during the move, now with nothing in its way, has to end the application
  // cleanly.
  process.kill(cores()[0]!.host, "SIGTERM");
  await expectCleanEnd();
});

test("syncs before it quits when the member wants it always, and stays when that fails", async () => {
  const page = await application.mainWindow();
  await coreIsReady(page);
  await page.evaluate(() => zarorEzudiro.setCloudCloseSyncPreference("always"));
  const close = () => {
    application.answer("关闭Corvel ERP", "完全退出软件");
    return page.close({ runBeforeUnload: true });
  };
  // Without its Core the application cannot finish the sync, which brings about the failure this
  // test needs.
  process.kill(cores()[0]!.pid, "SIGKILL");
  const retry = page.getByRole("button", { name: "重试启动" });
  await retry.waitFor();
  await close();
  application.answer("会员数据尚未同步完成", "返回软件处理");
  // Two dialogs are the question on closing and the notice of the failed sync. Waiting for both
  // makes sure that the first close is over before the Core is started again.
  await vi.waitFor(() => expect(application.dialogs()).toHaveLength(2));
  await retry.click();
  await coreIsReady(page);
  await close();
  await expectCleanEnd();
  // No further question after the second close: the sync ran without asking, and this time it
  // succeeded.
  expect(application.dialogs().map(({ title }) => title)).toEqual(["关闭Corvel ERP", "会员数据尚未同步完成", "关闭Corvel ERP"]);
});

test("has stopped the services when it says that the session has ended", async () => {
  const page = await application.mainWindow();
  await coreIsReady(page);
  await signInElsewhere(folder.path);
  // Any error is ignored, since the call serves only to make the host notice that the session was
  // replaced.
  await page.evaluate(() => zarorEzudiro.getSheinOAuthCapabilities()).catch(() => {});
  await vi.waitFor(() => expect(application.dialogs().at(-1)?.title).toBe("需要重新登录"));
  // Checked while the dialog is still unanswered, so the services must have stopped before the
  // member chooses anything.
  await portIsFree();
  application.answer("需要重新登录", "退出应用");
  await expectCleanEnd();
});
