/*
 * Checks the wait for the Core, the sentences that describe its exit, and the test of its health
 * answer. The timing cases replace both the time source and the pause, so 45 seconds of polling
 * take no real time.
 */
import { describe, expect, it, vi } from "vitest";
import { type ApiProcessExit, describeApiProcessExit, isExpectedApiHealthPayload, waitForApiStartup } from "./api-startup";

/**
 * Never settles, which stands for a process that keeps running: in the race against a pause, the
 * pause then wins.
 */
const running = new Promise<ApiProcessExit>(() => {});

/** A clock that only the pauses move. */
function clock() {
  // A pause adds its length and returns at once, so elapsed time is exactly the sum of the pauses.
  let time = 0;
  return { now: () => time, pause: async (milliseconds: number) => void (time += milliseconds) };
}

describe("waiting for the Core", () => {
  it("is ready with the first healthy answer, the one right after the limit included", async () => {
    const time = clock();
    const isHealthy = vi.fn(async () => time.now() >= 45_000);
    expect(await waitForApiStartup({ isHealthy, exit: running, ...time })).toEqual({ status: "ready" });
    // Probes run at 0, 500, … 44,500 ms, which makes 90, and one more follows at 45,000 ms after
    // the loop has ended.
    expect(isHealthy).toHaveBeenCalledTimes(91);
  });

  it("gives up after the limit without passing it", async () => {
    const time = clock();
    const result = await waitForApiStartup({ isHealthy: async () => false, exit: running, timeoutMs: 1200, ...time });
    expect(result).toEqual({ status: "timeout" });
    // The pauses are 500, 500 and 200 ms: the last is shortened to what is left of the 1200.
    expect(time.now()).toBe(1200);
  });

  it("ends at once with the process", async () => {
    const exit = { code: 1, signal: null, spawnError: "" };
    // Uses the real clock, yet needs no wait, because the settled exit wins against the first
    // pause.
    const result = await waitForApiStartup({ isHealthy: async () => false, exit: Promise.resolve(exit) });
    expect(result).toEqual({ status: "exited", exit });
  });
});

// Negative codes are shown as unsigned 32-bit numbers, so -1 reads 4294967295. A code, even 0,
// takes precedence over a signal, and a launch error over both.
it.each([
  [{ code: null, signal: null, spawnError: "spawn python3 ENOENT" }, "本地服务进程无法启动：spawn python3 ENOENT。请打开日志查看详情。"],
  [{ code: -1073741515, signal: null, spawnError: "" }, "本地服务进程已退出：可能缺少 Windows 运行库或 DLL（退出码 0xC0000135）。请打开日志查看详情。"],
  [{ code: -1, signal: null, spawnError: "" }, "本地服务进程已退出（退出码 4294967295）。请打开日志查看详情。"],
  [{ code: 0, signal: "SIGTERM", spawnError: "" }, "本地服务进程已退出（退出码 0）。请打开日志查看详情。"],
  [{ code: null, signal: "SIGTERM", spawnError: "" }, "本地服务进程已退出（信号 SIGTERM）。请打开日志查看详情。"],
  [{ code: null, signal: null, spawnError: "" }, "本地服务进程已退出。请打开日志查看详情。"],
])("describes the exit %o", (exit, sentence) => {
  expect(describeApiProcessExit(exit)).toBe(sentence);
});

it("accepts only the Core's own health answer", () => {
  expect(isExpectedApiHealthPayload({ service: "Trovel Core", status: "ok", more: 1 })).toBe(true);
  for (const other of [null, "ok", { service: "Trovel Core" }, { service: "other", status: "ok" }]) {
    expect(isExpectedApiHealthPayload(other)).toBe(false);
  }
});
