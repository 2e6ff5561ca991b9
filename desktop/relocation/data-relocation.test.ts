/*
 * Drives the relocation controller with real folders and a real Python process, while the dialogs,
 * the Core's pause and stop, and the relaunch are fakes that write to one events list. A small
 * script takes the place of the Core's copy tool, and each test can insert a line of Python into
 * it to make it fail or hang. The order of events and the presence of the pointer file show how
 * far a run got and whether the Core was put back to work.
 */
import { existsSync, mkdirSync, mkdtempSync, readFileSync, symlinkSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { basename, dirname, join } from "node:path";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { resolveBusinessDataRoot } from "../business-data/business-data-root";
import { createController, type RelocationCollaborators, type RelocationContext } from "./data-relocation";

const dataId = "11111111-2222-4333-8444-555555555555";

// Stands for the Core's script: the same command line, JSON lines and exit status.
const SCRIPT = `
import json, shutil, sys, time
options = dict(zip(sys.argv[1::2], sys.argv[2::2]))
source, target = options["--source"], options["--target"]
if options["--mode"] == "preview":
    print(json.dumps({"result": {"bytes": 3 * 1024 * 1024, "files": 3, "warnings": [{"message": "第一条"}]}}))
    sys.exit()
print(json.dumps({"progress": {"phase": "copying", "completed": 1, "total": 3}}), flush=True)
HOOK
shutil.copytree(source, target)
print(json.dumps({"result": {"status": "verified", "source": source, "target": target, "data_id": options["--data-id"]}}))
`;

let context: RelocationContext;
let disk: string;
let events: string[];

/**
 * The hook runs after the first progress line and before the copy, in migrate mode only, because a
 * preview has already exited by then.
 */
const setScript = (hook = "") => writeFileSync(join(context.coreDir, "data_relocation.py"), SCRIPT.replace("HOOK", hook));

// Builds a state that passes the controller's checks, so that a test changes only the part it is
// about. The script is written last, as its place depends on context.coreDir.
beforeEach(async () => {
  const appDataDir = mkdtempSync(join(tmpdir(), "app-data-"));
  const authDir = join(appDataDir, "host");
  const root = await resolveBusinessDataRoot({ env: {}, dataId, appDataDir, authorizationUserDataDir: authDir, coreDir: "/" });
  mkdirSync(dirname(root.databasePath));
  writeFileSync(root.databasePath, "data");
  context = {
    authorized: true,
    dataId,
    source: root.dataDir,
    authDir,
    coreDir: mkdtempSync(join(tmpdir(), "core-")),
    python: { binary: "python3", env: {} },
    configured: false,
    ready: true,
    forbidden: [join(appDataDir, "program")],
  };
  setScript();
  disk = mkdtempSync(join(tmpdir(), "disk-"));
  events = [];
});
// Restores the real clock even when the test that faked it fails halfway.
afterEach(() => vi.useRealTimers());

function create(changes: Partial<RelocationCollaborators> = {}) {
  const note = (event: string) => async () => {
    events.push(event);
  };
  return createController({
    // Hands out a copy each time, as the controller keeps the context of its plan. With a shared
    // object, a change made during a test would alter the kept one too and go unnoticed.
    context: () => ({ ...context }),
    chooseDirectory: async () => disk,
    confirm: async () => true,
    api: async (request) => {
      events.push(request);
      return { quiesced: true };
    },
    stopCore: note("stop"),
    restartOld: note("restart"),
    progress: ({ phase, message }) => events.push(phase === "failed" ? `failed: ${message}` : phase),
    relaunch: () => events.push("relaunch"),
    ...changes,
  });
}

async function relocate(changes?: Partial<RelocationCollaborators>) {
  const controller = create(changes);
  const choice = await controller.choose();
  // A cancelled choice has no plan, and the empty id then matches none.
  return { controller, choice, planId: "planId" in choice ? choice.planId : "" };
}

/**
 * The file that a successful switch leaves behind for this data id; as long as it is absent, no
 * switch has taken place.
 */
const pointer = () => join(context.authDir, "data-locations", `${dataId}.json`);

it("copies the data, switches to the copy and relaunches", async () => {
  const { controller, choice, planId } = await relocate();
  const target = join(disk, basename(context.source));
  expect(choice).toMatchObject({ bytes: 3 * 1024 * 1024, files: 3, target });
  expect(await controller.execute(planId)).toEqual({ migrated: true, target, originalRetained: true });
  // The preview reports no progress, so "waiting" comes first. "copying" comes from the script's
  // own progress line, after the Core has stopped.
  expect(events).toEqual(["waiting", "quiesce", "stop", "copying", "complete", "relaunch"]);
  expect(JSON.parse(readFileSync(pointer(), "utf8"))).toMatchObject({ activeRoot: target, previousRoot: context.source });
  expect(existsSync(context.source)).toBe(true);
  // Success discards the plan, so the same id cannot start a second copy.
  await expect(controller.execute(planId)).rejects.toThrow("迁移预览已过期，请重新选择目录");
});

// In the first case push returns the new length of the list, here 2, so "> 99" records the request
// and answers false at once. In the second, the replaced stopCore records no "stop", yet a restart
// must follow because the stop had been attempted. The third fails after the copy, at the switch.
it.each<[string, Partial<RelocationCollaborators>, string, string[]]>([
  ["the Core refuses the pause", { api: async (request) => ({ quiesced: events.push(request) > 99 }) }, "未能安全暂停本地服务", ["quiesce", "release"]],
  [
    "the Core cannot be stopped",
    { stopCore: () => Promise.reject(new Error("无法确认本软件的本地服务进程，停止迁移")) },
    "无法确认本软件的本地服务进程，停止迁移",
    ["quiesce", "restart", "release"],
  ],
  [
    "the copy does not hold the data",
    { activate: () => Promise.reject(new Error("迁移目录缺少数据库")) },
    "迁移目录缺少数据库",
    ["quiesce", "stop", "copying", "restart", "release"],
  ],
])("puts the Core back to work when %s", async (_, changes, message, steps) => {
  const { controller, planId } = await relocate(changes);
  await expect(controller.execute(planId)).rejects.toThrow(message);
  expect(events).toEqual(["waiting", ...steps, `failed: ${message}`]);
  expect(existsSync(pointer())).toBe(false);
  expect(controller.isBusy()).toBe(false);
});

it.each([
  ["its own sentence", `print(json.dumps({"error": "空间不足"}))\nsys.exit(1)`, "空间不足"],
  ["a crash", "sys.exit(3)", "迁移未完成；原目录及副本已保留"],
  ["an unreadable line", `print("Traceback")`, "迁移工具未返回有效结果；原目录已保留"],
  ["another target", "target = target.upper()", "迁移返回内容与已确认目标不一致"],
])("reports a script that ends with %s", async (_, hook, message) => {
  setScript(hook);
  const { controller, planId } = await relocate();
  // An Error object demands the exact message, where a string would accept any message that
  // contains it.
  await expect(controller.execute(planId)).rejects.toThrow(new Error(message));
  expect(events.slice(-3)).toEqual(["restart", "release", `failed: ${message}`]);
});

it("ends the copy when the host quits, and starts nothing again", async () => {
  // Holds the script after its flushed progress line, so the test can see "copying" and act while
  // the process still runs.
  setScript("time.sleep(60)");
  const { controller, planId } = await relocate();
  const execution = controller.execute(planId);
  await vi.waitFor(() => expect(events).toContain("copying"));
  expect(controller.isBusy()).toBe(true);
  await expect(controller.choose()).rejects.toThrow("迁移操作正在进行");
  controller.dispose();
  await expect(execution).rejects.toThrow();
  // After dispose the controller must not bring the Core back, since the host is going down.
  expect(events).not.toContain("restart");
  expect(existsSync(pointer())).toBe(false);
});

it("stops when the member changes during a wait", async () => {
  const { controller, planId } = await relocate({
    confirm: async () => {
      // Changes only the first digit, which leaves a well-formed id. The run therefore stops at
      // the comparison of accounts and not at the sign-in check.
      context.dataId = dataId.replace("1", "2");
      return true;
    },
  });
  await expect(controller.execute(planId)).rejects.toThrow("账号或数据目录已变化，已停止迁移");
  // The change is found before the pause is requested, so there is nothing to release or restart.
  expect(events).toEqual(["failed: 账号或数据目录已变化，已停止迁移"]);
});

it("keeps a plan that was not confirmed, for five minutes", async () => {
  const { controller, planId } = await relocate({ confirm: async () => false });
  expect(await controller.execute(planId)).toEqual({ cancelled: true });
  expect(await controller.execute(planId)).toEqual({ cancelled: true });
  // The plan was made a moment earlier, so five minutes from now lies at or beyond its expiry.
  vi.useFakeTimers({ now: Date.now() + 5 * 60_000 });
  await expect(controller.execute(planId)).rejects.toThrow("迁移预览已过期，请重新选择目录");
  expect(events).toEqual([]);
});

// The chosen folder is the parent of the copy. Choosing the parent of the old data therefore
// yields the old directory itself, and choosing the old directory yields a folder inside it.
it("refuses folders that overlap with the old data, the host or the program", async () => {
  const link = join(disk, "link");
  symlinkSync(tmpdir(), link);
  const overlap = "不能选择原目录、程序目录或系统授权目录及其父子目录";
  const cases: [string, string][] = [
    [dirname(context.source), overlap],
    [context.source, overlap],
    [context.authDir, overlap],
    [context.coreDir, overlap],
    [context.forbidden[0]!, overlap],
    ["//server/share", "请选择本机磁盘目录"],
    [link, "目录不能经过链接或重解析点"],
  ];
  for (const [folder, message] of cases) {
    await expect(create({ chooseDirectory: async () => folder }).choose()).rejects.toThrow(message);
  }
  expect(await create({ chooseDirectory: async () => undefined }).choose()).toEqual({ cancelled: true });
});

it.each<[Partial<RelocationContext>, string]>([
  [{ authorized: false }, "请先登录当前会员账号"],
  [{ configured: true }, "当前通过启动参数指定数据目录，暂不支持界面迁移"],
  [{ ready: false }, "请等待本地服务就绪后再迁移"],
])("offers no choice with %o", async (changes, message) => {
  Object.assign(context, changes);
  await expect(create().choose()).rejects.toThrow(message);
});
