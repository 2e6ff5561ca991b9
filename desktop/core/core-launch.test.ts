/*
 * Drives the Core launch with a fake process, fake health and switchable host flags, so no Python
 * or port is involved. The launcher helper wires these together: launching makes the Core healthy,
 * and endProcess plays its end. Tests then compare the returned status, the number of launches and
 * the sequence of pushed status lines.
 */
import { describe, expect, it, vi } from "vitest";
import type { ApiProcessExit } from "./api-startup";
import type { BusinessDataRoot } from "../business-data/business-data-root";
import { type CoreLaunchOptions, createCoreLaunch } from "./core-launch";
import type { CoreCommand } from "./core-process";
import { holdStartupStatus } from "../run/startup-status";

const log = { info: () => {}, warn: vi.fn(), error: () => {} };
const occupied = "本地服务端口 17891 已被其他程序占用，请关闭占用程序或重启电脑后重试。";

/**
 * Builds a launch whose defaults lead to a successful start; a test overrides single options or
 * flips a flag on host. The overrides are spread last, so they replace a default whole, as with
 * health, where both probes must then be given.
 */
function launcher(overrides: Partial<CoreLaunchOptions> = {}) {
  // Read through closures at the time of each call, so a change made after creation, even in the
  // middle of a start, takes effect.
  const host = { quitting: false, signedIn: true, relocating: false, healthy: false };
  const pushed: string[] = [];
  let exit: Promise<ApiProcessExit> | undefined;
  let end = (_exit: ApiProcessExit) => {};
  let ended = () => {};
  // Turns healthy at once, so the first probe of the wait succeeds and no poll interval passes.
  // The stored promise is what exit() returns until the process ends.
  const launch = vi.fn((_command: CoreCommand) => {
    host.healthy = true;
    return (exit = new Promise((resolve) => (end = resolve)));
  });
  const options: CoreLaunchOptions = {
    log,
    status: holdStartupStatus({ startedAt: 0, log, push: ({ phase, message }) => pushed.push(`${phase}: ${message}`) }),
    health: { isHealthy: async () => host.healthy, acceptsToken: async () => true },
    process: { exit: () => exit, launch, stop: () => {}, onEnded: (reaction) => (ended = reaction) },
    isManaged: true,
    isPackaged: false,
    coreDir: "/app/services/core",
    userDataDir: "/data/host",
    isQuitting: () => host.quitting,
    isSignedIn: () => host.signedIn,
    isRelocating: () => host.relocating,
    startBroker: async () => {},
    resolvePython: () => ({ binary: "python3", env: {} }),
    // A partial root is enough here, since the launch itself reads just dataDir, for a log line,
    // and the environment is faked.
    resolveDataRoot: async () => ({ dataDir: "/data/member" }) as BusinessDataRoot,
    environment: () => ({}),
    recordExit: vi.fn(),
    ...overrides,
  };
  const core = createCoreLaunch(options);
  // Exit and health are cleared before the reaction runs, so a later start sees neither a running
  // process nor an answering Core and launches again.
  const endProcess = () => {
    exit = undefined;
    host.healthy = false;
    end({ code: 1, signal: null, spawnError: "" });
    // Calls the reaction that createCoreLaunch registered through onEnded.
    ended();
  };
  return { core, options, host, pushed, launch, endProcess };
}

describe("Core launch", () => {
  it("launches once for two callers and follows the process until it ends", async () => {
    const { core, options, pushed, launch, endProcess } = launcher();
    const [first, second] = await Promise.all([core.startApiService(), core.startApiService()]);
    // The very same status object comes back because the second call joins the start in flight.
    expect(first).toBe(second);
    expect(launch.mock.calls[0]![0].args).toEqual(
      ["-m", "uvicorn", "compat_entry:app", "--app-dir", "/app/services/core", "--host", "127.0.0.1", "--port", "17891"],
    );
    endProcess();
    expect(options.recordExit).toHaveBeenCalledTimes(1);
    // The finished start was forgotten when it settled, so this call begins a new one instead of
    // returning the old result.
    await core.startApiService();
    expect(launch).toHaveBeenCalledTimes(2);
    expect(pushed).toEqual([
      "starting: 正在启动本地服务…",
      "ready: 本地服务已就绪",
      "error: 本地服务已停止，请重试；如仍失败请打开日志查看详情。",
      "starting: 正在启动本地服务…",
      "ready: 本地服务已就绪",
    ]);
  });

  it("says nothing about a Core that ended because the host quits", async () => {
    const { core, host, pushed, endProcess } = launcher();
    await core.startApiService();
    host.quitting = true;
    endProcess();
    // Just "starting" and "ready" from the start: the reaction returns before it records or
    // reports anything.
    expect(pushed).toHaveLength(2);
  });

  it("uses a Core that accepts the token, and waits for one of an ended host to go", async () => {
    const used = launcher();
    used.host.healthy = true;
    await used.core.startApiService();
    expect(used.launch).not.toHaveBeenCalled();

    // The call being made is already counted, so the Core stays healthy on the first call and is
    // gone after the second. The launch follows two pauses of 250 ms.
    const acceptsToken = vi.fn(async () => {
      leftover.host.healthy = acceptsToken.mock.calls.length < 2;
      return false;
    });
    const leftover = launcher();
    // Works after creation because the launch holds the same health object and looks the method up
    // at each call.
    leftover.options.health.acceptsToken = acceptsToken;
    leftover.host.healthy = true;
    expect((await leftover.core.startApiService()).phase).toBe("ready");
    expect(leftover.launch).toHaveBeenCalledTimes(1);
  });

  // Both a refusal and no answer to the token keep the loop waiting, until it reports the port as
  // occupied.
  it.each([false, undefined])("never adopts a Core whose answer to the token is %s", async (answer) => {
    const { core, launch } = launcher({ health: { isHealthy: async () => true, acceptsToken: async () => answer } });
    // Must come before the start, so that its deadline and pauses use the fake clock. The 6000 ms
    // below go past the 5000 ms limit for a leftover Core.
    vi.useFakeTimers();
    const start = core.startApiService();
    await vi.advanceTimersByTimeAsync(6000);
    vi.useRealTimers();
    expect(await start).toMatchObject({ phase: "error", message: occupied });
    expect(launch).not.toHaveBeenCalled();
  });

  it("refuses without a member, while quitting and during a relocation", async () => {
    const { core, host, pushed, launch } = launcher();
    host.relocating = true;
    // The relocation check comes before the one for a member. Migration recovery skips the first
    // but not the second, which is why the next call fails with the other message.
    await expect(core.startApiService()).rejects.toThrow("正在迁移数据，暂不能启动第二个本地服务");
    host.signedIn = false;
    await expect(core.startApiService({ migrationRecovery: true })).rejects.toThrow("会员授权暂不可用");
    // These refusals reject the call before any status is set, unlike failures during a start,
    // which become an "error" status.
    expect(pushed).toEqual([]);
    host.signedIn = true;
    expect((await core.startApiService({ migrationRecovery: true })).phase).toBe("ready");
    expect(launch).toHaveBeenCalledTimes(1);
  });

  // Membership was confirmed when the start began; this covers the second check, made after the
  // data root is resolved and just before launching.
  it("does not launch when the member's session ends while the data root is looked up", async () => {
    const { core, host, launch } = launcher({
      resolveDataRoot: async () => {
        host.signedIn = false;
        return { dataDir: "/data/member" } as BusinessDataRoot;
      },
    });
    expect((await core.startApiService()).phase).toBe("error");
    expect(launch).not.toHaveBeenCalled();
  });

  // The PID is inserted into the sentence only when known, so the first row expects the plain
  // text.
  it.each([
    [{ status: "occupied" } as const, occupied],
    [{ status: "occupied", pid: 7 } as const, occupied.replace("占用，", "占用（PID 7），")],
    [{ status: "recovery-failed", pid: 7, error: "拒绝访问" } as const, "无法结束上次遗留的本地服务进程（PID 7）：拒绝访问。请重启电脑后重试。"],
  ])("reports the port's owner: %o", async (recovery, message) => {
    const { core } = launcher({ recoverStaleCore: async () => recovery });
    expect(await core.startApiService()).toMatchObject({ phase: "error", message });
  });

  it("gives a failure without text a sentence", async () => {
    // An empty message is falsy, so the general sentence takes its place and the user never sees a
    // blank error.
    const { core } = launcher({ startBroker: () => Promise.reject(new Error("")) });
    expect(await core.startApiService()).toMatchObject({ phase: "error", message: "本地服务启动失败，请重试。" });
  });
});
