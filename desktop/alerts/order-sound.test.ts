/*
 * Runs the real controller, with its vault, queue and speaker, against a temporary folder and
 * simulated processes. `controllerOf` replaces process start and timers, so a test decides when a
 * sound ends and when a time limit expires. Tests set `pick` to choose a file, take processes from
 * `started` through `next`, and look at the vault folder for what was stored. Probes answer by
 * themselves from `measured`; speech and playback wait for the test to call `end`.
 */
import type { ChildProcess, SpawnOptions } from "node:child_process";
import { EventEmitter } from "node:events";
import { mkdtempSync, readdirSync, readFileSync, symlinkSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { PassThrough } from "node:stream";
import { beforeEach, expect, it, vi } from "vitest";
import { createOrderAudioController } from "./order-sound";
import { wav } from "./test-sounds";

const accountId = "11111111-2222-4333-8444-555555555555";
/**
 * A function because `directory` is set before each test. The folder name belongs to `accountId`
 * above, so the two constants change together.
 */
const vault = () => join(directory, "order-sounds", "cf4c4732fd3b8f8a55b60871");

let directory: string;
/**
 * Not reset between tests: one that opens the chooser sets it first.
 */
let pick: string | undefined;
beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), "sounds-"));
});

/** A process as the host sees it; `end` answers as Windows would. */
interface Started {
  kind: string;
  count: string | undefined;
  killed: boolean;
  end(code?: number, output?: string): void;
}

function controllerOf({ ignoresKill = false } = {}) {
  const started: Started[] = [];
  const host = { active: true };
  /** What ends by itself, and how: measurements take no part in these tests. */
  const measured = { output: '{"durationMs":1234}', code: 0 };
  const fallbacks: string[] = [];
  // Nothing here runs by the clock; an action fires only through `runTimers`.
  const timers = new Set<{ action: () => void; delayMs: number }>();
  const controller = createOrderAudioController({
    directory,
    accountId,
    platform: "win32",
    chooseFile: async () => pick,
    canConfigure: () => host.active,
    onChange: () => {},
    onFallback: (message) => void fallbacks.push(message),
    schedule(action, delayMs) {
      const timer = { action, delayMs };
      timers.add(timer);
      return timer;
    },
    cancel: (timer) => void timers.delete(timer as never),
    spawnImpl(_command: string, _args: string[], { env }: SpawnOptions) {
      const stdout = new PassThrough();
      const child = Object.assign(new EventEmitter(), { stdout, kill });
      // The mode in the environment tells the processes apart. Speech sets none, hence the
      // default.
      const process: Started = {
        kind: env?.["CORVEL_ORDER_AUDIO_MODE"] ?? "speech",
        count: env?.["CORVEL_ORDER_ALERT_COUNT"],
        killed: false,
        end(code = 0, output = "") {
          // `close` follows the end of the output, as with a real child process. The stream ends
          // only when its data is read, so the code under test must consume stdout.
          stdout.once("end", () => child.emit("close", code));
          stdout.end(output);
        },
      };
      function kill() {
        // Ends the process at the first kill only. With `ignoresKill` the request is recorded but
        // nothing closes.
        if (!process.killed && !ignoresKill) process.end(1);
        process.killed = true;
        return true;
      }
      started.push(process);
      // Deferred so that the caller has the child and its listeners in place before the answer
      // arrives.
      if (process.kind === "probe") setImmediate(() => process.end(measured.code, measured.output));
      return child as unknown as ChildProcess;
    },
  });
  /** The process that starts next or has just started. */
  const next = async (kind: string) => {
    await vi.waitFor(() => expect(started.some((process) => process.kind === kind)).toBe(true));
    // Taking the process out of the list lets a test prove with an empty `started` that nothing
    // else was launched.
    return started.splice(started.findIndex((process) => process.kind === kind), 1)[0]!;
  };
  // Works on a copy, since an action may add or cancel timers while the loop runs.
  const runTimers = (delayMs: number) => [...timers].filter((timer) => timer.delayMs === delayMs).forEach(({ action }) => action());
  return { controller, host, started, measured, fallbacks, next, runTimers };
}

function choose(name: string, bytes = wav()) {
  pick = join(directory, name);
  writeFileSync(pick, bytes);
}

const copies = () => readdirSync(vault()).filter((name) => name.startsWith("sound-"));

it("keeps the chosen sound and the one before it, also for the next run", async () => {
  const { controller } = controllerOf();
  // The upper-case extension must give the format `wav` too, and 1234 ms must show as 1.23 s.
  for (const name of ["a.wav", "b.WAV", "c.wav"]) {
    choose(name);
    expect(await controller.select()).toMatchObject({ canceled: false, audio: { mode: "file", fileName: name, format: "wav", durationSeconds: 1.23 } });
  }
  expect(copies()).toHaveLength(2);
  // A second controller on the same folder stands for the next run: it knows the selection only
  // from the disk.
  expect(controllerOf().controller.state().fileName).toBe("c.wav");
  expect(controller.reset().mode).toBe("system");
  pick = undefined;
  expect(await controller.select()).toMatchObject({ canceled: true, audio: { mode: "system" } });
  // The reset moved c.wav to `previous`, and the cancelled choice afterwards changed nothing.
  expect(JSON.parse(readFileSync(join(vault(), "selection.json"), "utf8"))).toMatchObject({ current: null, previous: { fileName: "c.wav" } });
});

it("leaves the sound as it was when a choice fails", async () => {
  const { controller, host, measured } = controllerOf();
  choose("old.wav");
  await controller.select();
  // Checks the message, the selection and the folder: a copy stored before the failure must be
  // gone again.
  const refused = async (message: string) => {
    await expect(controller.select()).rejects.toThrow(message);
    expect(controller.state().fileName).toBe("old.wav");
    expect(copies()).toHaveLength(1);
  };
  pick = join(directory, "missing.wav");
  await refused("无法读取或保存提示音，请重新选择本地文件");
  pick = "//server/share/a.wav";
  await refused("请选择本机WAV或MP3文件");
  choose("a.ogg");
  await refused("仅支持WAV和MP3提示音");
  choose("long.wav");
  measured.code = 1;
  await refused("无法读取或播放此音频，请使用有效的WAV或MP3文件");
  // The probe succeeds this time, so the refusal rests on the reported duration alone.
  Object.assign(measured, { code: 0, output: '{"durationMs":30001}' });
  await refused("无法确认音频时长");
  host.active = false;
  await refused("请在当前账号登录完成后设置提示音");
});

it("never writes through a link in place of its folder", async () => {
  symlinkSync(mkdtempSync(join(tmpdir(), "elsewhere-")), join(directory, "order-sounds"));
  choose("a.wav");
  await expect(controllerOf().controller.select()).rejects.toThrow("账号提示音目录不可用");
});

it("speaks when the sound was changed on the disk", async () => {
  const { controller, next, fallbacks } = controllerOf();
  choose("a.wav");
  await controller.select();
  const preview = controller.preview();
  (await next("play")).end(0, '{"durationMs":1234}');
  expect(await preview).toEqual({ played: true, mode: "file", fallback: false });

  const bytes = wav();
  // Changes the content but not the length, so comparing sizes would not reveal it.
  bytes.writeUInt8(1, bytes.length - 1);
  writeFileSync(join(vault(), copies()[0]!), bytes);
  // No playback process is expected: the altered copy is rejected before the driver gets it, and
  // speech follows.
  const alert = controller.speak(3);
  (await next("speech")).end();
  expect(await alert).toEqual({ played: true, mode: "system", fallback: true });
  expect(fallbacks).toEqual(["自定义提示音不可用，已回退系统语音。"]);
});

it("merges what arrives during a sound, and speaks large numbers in parts", async () => {
  const { controller, next, started } = controllerOf();
  const first = controller.speak(1);
  const merged = [controller.speak(500), controller.speak(500), controller.speak(200)];
  // A preview is refused during a sound instead of joining the merged orders, which would make
  // 1201 of 1200.
  await expect(controller.preview()).rejects.toThrow("提示音正在播放，请稍后试听");
  (await next("speech")).end();
  await first;
  // The three waiting calls add up to 1200, spoken as 500, 500 and 200.
  for (const count of ["500", "500", "200"]) {
    const speech = await next("speech");
    expect(speech.count).toBe(count);
    speech.end();
  }
  await Promise.all(merged);
  expect(started).toEqual([]);
});

it("stops a sound with everything that waits for it, and stays silent", async () => {
  const { controller, next, started } = controllerOf();
  choose("a.wav");
  await controller.select();
  // The expectations are attached before `dispose`, so that no rejection goes unhandled.
  const results = [controller.speak(1), controller.speak(2)].map((result) => expect(result).rejects.toThrow("提示音播放已停止"));
  const playing = await next("play");
  controller.dispose();
  await Promise.all(results);
  expect(playing.killed).toBe(true);
  // The waiting announcement was not started, nor did speech step in for the stopped file. The
  // probe left over from `select` is set aside.
  expect(started.filter(({ kind }) => kind !== "probe")).toEqual([]);
  await expect(controller.speak(1)).rejects.toThrow("请在当前账号登录完成后设置提示音");
});

it("plays nothing more over a process that does not end", async () => {
  const { controller, next, runTimers } = controllerOf({ ignoresKill: true });
  const result = expect(controller.speak(1)).rejects.toMatchObject({ code: "AUDIO_STILL_RUNNING" });
  const speech = await next("speech");
  // Reaches the time limit for speech; the process ignores the kill, and the second timer then
  // gives up waiting for it.
  runTimers(20_000);
  runTimers(1000);
  await result;
  // Even when the process ends later, the queue stays blocked for this controller.
  speech.end();
  await expect(controller.preview()).rejects.toThrow("音频组件尚未退出，请重新启动软件后再试听");
});
