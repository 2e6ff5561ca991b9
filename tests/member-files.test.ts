/*
 * Exercises the bridge calls that write to disk: a download, two exports, and the move of the
 * account's data to a new parent folder, which relaunches the application. One state folder
 * belongs to the application, the other plays the member's disk. The steps run in a fixed order:
 * the exact listing of the disk comes before the move adds a folder there, and each dialog's
 * answer is queued before the call that opens it.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, rmdirSync } from "node:fs";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { afterAll, expect, test, vi } from "vitest";
import type { PublishRecordExportRow, WindowBridge } from "../contracts/bridge";
import { createStateFolder, startApplication } from "./support/application";
import { signIn } from "./support/member-account";

// What the host writes to the member's disk: exports, downloads, and the data itself when it moves.
const folder = createStateFolder();
const disk = createStateFolder();
const application = startApplication(folder.path);

declare const window: { zarorEzudiro: WindowBridge };

afterAll(async () => {
  await application.stop();
  folder.remove();
  disk.remove();
});

/**
 * Polls, because the Core needs time after a start and again after a failed move; an evaluate that
 * throws is retried as well.
 */
const coreIsReady = (page: Page) =>
  vi.waitFor(
    async () => expect((await page.evaluate(() => window.zarorEzudiro.getStartupStatus())).phase).toBe("ready"),
    { interval: 200 },
  );

test("saves exports and downloads, and moves the data to another disk", async () => {
  await signIn(await application.signInWindow());
  const page = await application.mainWindow();
  await coreIsReady(page);

  // The chosen name has no extension and the host must add it: logs becomes logs.zip.
  application.answer("保存文件", join(disk.path, "logs"));
  const download = () => window.zarorEzudiro.downloadFile({ url: "http://127.0.0.1:17891/api/logs/export", defaultFilename: "logs.zip" });
  expect(await page.evaluate(download)).toEqual({ canceled: false, filePath: join(disk.path, "logs.zip") });

  application.answer("导出发布记录", join(disk.path, "records"));
  // Passed to evaluate as an argument, because the callback runs in the page and cannot see
  // variables of the test.
  const row = { title: "商品", status: "发布成功", publishMode: "普通发布" } as PublishRecordExportRow;
  expect(await page.evaluate((rows) => window.zarorEzudiro.exportPublishedRecords({ rows }), [row])).toMatchObject({ count: 1 });

  application.answer("导出妙手素材包（含已生成热图）", join(disk.path, "pack"));
  const pack = await page.evaluate(() => window.zarorEzudiro.exportMiaoshou({ selection: [], filters: { target_market: "US" } }));
  expect(pack).toMatchObject({ canceled: false, filePath: join(disk.path, "pack.zip") });
  expect(pack.canceled ? 0 : pack.productCount).toBeGreaterThan(0);
  expect(readdirSync(disk.path).sort()).toEqual(["logs.zip", "pack.zip", "records.xlsx"]);

  const { source } = await page.evaluate(() => window.zarorEzudiro.getDataLocation());
  application.answer("选择新的数据父目录（软件会创建独立账号子目录）", disk.path);
  const choice = await page.evaluate(() => window.zarorEzudiro.chooseDataLocation());
  if (!("planId" in choice)) throw new Error("The folder was not chosen");
  // One attempt at the move, made to be repeated by waitFor. It queues its own answer each time
  // and turns a rejection into text. Only the refusal over running tasks throws and so leads to
  // another try; other failures are returned.
  const execute = async (): Promise<string> => {
    application.answer("安全迁移当前账号数据", "备份、迁移并重启");
    // The answer may be lost with the window, which the relaunch closes.
    const outcome = String(await page.evaluate((planId) => window.zarorEzudiro.executeDataLocation(planId), choice.planId).catch(String));
    expect(outcome).not.toContain("请先完成或取消采集、发布及 AI 任务");
    return outcome;
  };

  // A folder that appears after the preview makes the copy fail when the Core has stopped already. Before that the
  // Core refuses while the sample data has tasks under way; the plan stays valid all the time.
  mkdirSync(choice.target);
  expect(await vi.waitFor(execute, { interval: 1_000 })).toContain("Error");
  await coreIsReady(page);
  expect(await page.evaluate(() => window.zarorEzudiro.getDataLocation())).toEqual({ source, busy: false });
  // rmdir removes only an empty folder, so this also proves that the failed move left nothing
  // behind in it.
  rmdirSync(choice.target);
  await vi.waitFor(execute, { interval: 1_000 });

  // The relaunch replaces the window, so each try asks for the main window anew instead of keeping
  // the old page.
  const restarted = await vi.waitFor(
    async () => {
      const next = await application.mainWindow();
      expect((await next.evaluate(() => window.zarorEzudiro.getDataLocation())).source).toBe(choice.target);
      return next;
    },
    { interval: 500 },
  );
  await coreIsReady(restarted);
  expect(existsSync(join(choice.target, "db", "app.sqlite3"))).toBe(true);
  // The move copies: the database stays at the old place too, and both places carry the same data
  // id.
  expect(existsSync(join(source, "db", "app.sqlite3"))).toBe(true);
  expect(readFileSync(join(choice.target, "member-data-id.v1.json"), "utf8")).toBe(readFileSync(join(source, "member-data-id.v1.json"), "utf8"));
});
