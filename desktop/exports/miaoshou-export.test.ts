/*
 * Tests the Miaoshou export from its channel handlers down to a real Python process. Each test
 * gets a new target folder and a new core folder, into which create writes a small script at the
 * path that the export runs. The tests then look at the handler's answer, the progress sent to the
 * page and what is left in the target folder. The last test calls validateRequest directly.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { beforeEach, expect, it, vi } from "vitest";
import type { ChannelHandler, ChannelSender, Dialogs, HostPage } from "../platform/types";
import { installExportChannels } from "./export-channels";
import { validateRequest } from "./miaoshou-request";

const filters = { target_market: "US" };
const COUNTS = `"product_count": 2, "sku_count": 3, "heat_image_count": 0, "image_count": 5, "warnings": ["缺图"], "bytes": 7`;

let folder: string;
let coreDir: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "miaoshou-"));
  coreDir = mkdtempSync(join(tmpdir(), "core-"));
});

/**
 * Installs the handlers over an in-memory registrar and page, and returns a job that can be
 * started, cancelled or have its page destroyed. The given script runs after a prelude that reads
 * the one request line and sets archive to the expected path in work_dir.
 */
function create(script: string, changes: { isRelocating?: boolean; chooseSavePath?: () => Promise<string> } = {}) {
  mkdirSync(join(coreDir, "app", "services"), { recursive: true });
  writeFileSync(
    join(coreDir, "app", "services", "miaoshou_export.py"),
    `import json, os, sys, time\nrequest = json.loads(sys.stdin.readline())\narchive = os.path.join(request["work_dir"], "妙手素材包.zip")\n${script}`,
  );
  const handlers = new Map<string, ChannelHandler>();
  const counter = { runningDataOperations: 0 };
  const sent: unknown[] = [];
  // Does nothing until the export registers its reaction, which happens at the first valid start
  // for the page.
  let destroy = () => undefined as void;
  const page = {
    isDestroyed: () => false,
    send: (_: string, progress: unknown) => sent.push(progress),
    onDestroyed: (reaction: () => void) => (destroy = reaction),
  } as unknown as HostPage;
  const chooseSavePath = changes.chooseSavePath ?? (async () => join(folder, "pack"));
  installExportChannels({
    dialogs: { chooseSavePath } as unknown as Dialogs,
    getWindow: () => undefined,
    coreDir,
    apiBaseUrl: "http://127.0.0.1:1",
    localApiToken: "token",
    isRelocating: () => changes.isRelocating ?? false,
    counter,
    channels: { handle: (name, handler) => handlers.set(name, handler), remove: () => undefined },
    assertTrustedIpcSender: () => undefined,
  });
  // Being async, it turns an error that a handler throws directly into a rejection, so tests can
  // treat both alike.
  const call = async (channel: string, value?: unknown) => handlers.get(channel)!({ page } as ChannelSender, value);
  return {
    counter,
    sent,
    destroyPage: () => destroy(),
    start: (selection = ["product-1"]) => call("app:export-miaoshou", { selection, filters }),
    cancel: () => call("app:cancel-miaoshou-export"),
  };
}

/**
 * Writes the received selection into the archive, so a test can read back what reached the script.
 */
const FINISH = `
open(archive, "w").write(json.dumps(request["selection"]))
print(json.dumps({"type": "result", "archive": archive, ${COUNTS}}))`;

// The plain first line is not JSON and must be ignored. The repeated product-1 reaches the script
// once, and the chosen name "pack" becomes "pack.zip".
it("moves the finished archive to its place and reports the progress", async () => {
  const job = create(`print("a library's own line")\nprint('{"type":"progress","phase":"读取商品","current":1,"total":2}')${FINISH}`);
  expect(await job.start(["product-1", "product-1", "product-2"])).toEqual({
    canceled: false,
    filePath: join(folder, "pack.zip"),
    productCount: 2,
    skuCount: 3,
    heatImageCount: 0,
    imageCount: 5,
    warnings: ["缺图"],
    bytes: 7,
  });
  expect(job.sent).toEqual([{ phase: "读取商品", current: 1, total: 2 }]);
  expect(readdirSync(folder)).toEqual(["pack.zip"]);
  expect(readFileSync(join(folder, "pack.zip"), "utf8")).toBe('["product-1", "product-2"]');
  expect(job.counter.runningDataOperations).toBe(0);
});

// With two error lines the later message wins. The endless line has 3,000,000 characters without a
// line break, above the limit of 2 * 1024 * 1024 = 2,097,152, and the script then sleeps, so the
// test passes in time only if the host does not wait for it to exit.
it.each([
  ["its last sentence", `print('{"type":"error","message":"一"}')\nprint('{"type":"error","message":"二"}')\nsys.exit(1)`, "二"],
  ["no result", "", "妙手素材包生成失败，请检查商品资料后重试"],
  ["another archive", `archive = "/etc/hostname"\nprint(json.dumps({"type": "result", "archive": archive, ${COUNTS}}))`, "素材包输出路径不匹配"],
  ["an endless line", `sys.stdout.write("a" * 3_000_000)\nsys.stdout.flush()\ntime.sleep(60)`, "导出任务响应异常"],
])("leaves nothing behind after a script with %s", async (_, script, message) => {
  await expect(create(script).start()).rejects.toThrow(new Error(message));
  // The work folder is created inside this same folder, so an empty listing also shows that it was
  // removed.
  expect(readdirSync(folder)).toEqual([]);
});

it.each(["cancel", "destroyPage"] as const)("ends a running script on %s", async (way) => {
  // Output to a pipe is buffered, so without flush the progress line would not arrive during the
  // sleep and the wait below would time out.
  const job = create(`print('{"type":"progress","phase":"a","current":1,"total":2}', flush=True)\ntime.sleep(60)`);
  const result = job.start();
  await vi.waitFor(() => expect(job.sent).toHaveLength(1));
  expect(job.counter.runningDataOperations).toBe(1);
  // The refused second start must leave the first job registered, or the cancel that follows would
  // find nothing to end.
  await expect(job.start()).rejects.toThrow("已有妙手导出任务正在进行");
  await job[way]();
  expect(await result).toEqual({ canceled: true });
  expect(readdirSync(folder)).toEqual([]);
  // The job is no longer registered once its result is settled, so there is nothing left to
  // cancel.
  expect(await job.cancel()).toBe(false);
});

it("heeds a cancel during the dialog, and refuses during a relocation", async () => {
  // Cancels and still returns a path, so only the check of the signal after the dialog can stop
  // the export. The closure may name job before its declaration because it runs only after start.
  const chooseSavePath = async () => {
    await job.cancel();
    return join(folder, "pack");
  };
  const job = create(FINISH, { chooseSavePath });
  expect(await job.start()).toEqual({ canceled: true });
  await expect(create(FINISH, { isRelocating: true }).start()).rejects.toThrow("正在迁移数据，暂不能导出");
  expect(readdirSync(folder)).toEqual([]);
});

// Tests both sides of the selection limit: 5,000 ids pass and 5,001 fail. An empty request passes
// the selection and filter checks and fails only for want of a market.
it("accepts only products and filters that it knows", () => {
  const ids = (count: number) => Array.from({ length: count }, (_, index) => `product-${index}`);
  expect(validateRequest({ selection: ids(5_000), filters }).selection).toHaveLength(5_000);
  expect(validateRequest({ filters })).toEqual({ selection: [], filters });
  const cases: [object, string][] = [
    [{ selection: ids(5_001), filters }, "导出商品选择无效"],
    [{ selection: ["../product-1"], filters }, "导出商品选择无效"],
    [{ filters: { ...filters, store: "x" } }, "导出筛选条件无效"],
    [{ filters: { ...filters, search: "a".repeat(501) } }, "导出筛选条件无效"],
    [{ filters: { target_market: "JP" } }, "请选择有效的目标市场"],
    [{}, "请选择有效的目标市场"],
  ];
  for (const [request, message] of cases) expect(() => validateRequest(request)).toThrow(message);
});
