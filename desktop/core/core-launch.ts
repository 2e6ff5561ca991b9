import type { StartupStatus } from "../../contracts/bridge";
import { API_STARTUP_TIMEOUT_MS, describeApiProcessExit, waitForApiStartup } from "./api-startup";
import type { BusinessDataRoot } from "../business-data/business-data-root";
import type { HostLogger } from "../shared/configure-logging";
import type { CoreHealth } from "./core-health";
import type { CoreProcess } from "./core-process";
import type { PythonConfig } from "../shared/python-runtime";
import { CORE_PORT } from "../run/run-values";
import type { StartupStatusHolder } from "../run/startup-status";
import type { StaleCoreRecovery } from "./windows-core-process";

/** A Core whose host is gone ends by itself soon afterwards. */
const LEFTOVER_LIMIT_MS = 5000;
const LEFTOVER_INTERVAL_MS = 250;

export interface CoreLaunchOptions {
  log: HostLogger;
  status: StartupStatusHolder;
  health: CoreHealth;
  process: CoreProcess;
  /** False when a developer runs the Core by hand. */
  isManaged: boolean;
  isPackaged: boolean;
  coreDir: string;
  userDataDir: string;
  isQuitting(): boolean;
  isSignedIn(): boolean;
  isRelocating(): boolean;
  startBroker(): Promise<unknown>;
  resolvePython(): PythonConfig;
  /** Present where a Core left on the port can be told apart and ended. */
  recoverStaleCore?(python: PythonConfig): Promise<StaleCoreRecovery>;
  resolveDataRoot(python: PythonConfig, onProgress: (sentence: string) => void): Promise<BusinessDataRoot>;
  environment(python: PythonConfig, root: BusinessDataRoot): NodeJS.ProcessEnv;
  /** For the health journal: the Core ended while the host goes on. */
  recordExit(): void;
}

export interface CoreLaunch {
  /** Starts the Core, or joins the start under way; the outcome is the status at its end. */
  startApiService(options?: { migrationRecovery: boolean }): Promise<StartupStatus>;
  /** The data root of the last start that got as far as resolving it. */
  activeRoot(): BusinessDataRoot | undefined;
}

export function createCoreLaunch(options: CoreLaunchOptions): CoreLaunch {
  const { log, status, health, process: core } = options;
  let activeRoot: BusinessDataRoot | undefined;
  let startInFlight: Promise<StartupStatus> | undefined;

  core.onEnded(() => {
    if (options.isQuitting()) return;
    options.recordExit();
    // During a start the wait reports the end.
    if (status.current().phase === "ready") status.set("error", "本地服务已停止，请重试；如仍失败请打开日志查看详情。");
  });

  // Without a member no data directory is known, and the Core would open somebody else's.
  function requireMember(): void {
    if (options.isQuitting() || !options.isSignedIn()) throw new Error("会员授权暂不可用，请重新登录后重试");
  }

  async function freePort(python: PythonConfig): Promise<void> {
    if (!options.recoverStaleCore || core.exit()) return;
    const recovery = await options.recoverStaleCore(python);
    if (recovery.status === "occupied") throw new Error(portOccupied(recovery.pid));
    if (recovery.status === "recovery-failed") {
      throw new Error(`无法结束上次遗留的本地服务进程（PID ${recovery.pid}）：${recovery.error}。请重启电脑后重试。`);
    }
    if (recovery.status === "recovered") {
      log.warn(`[startup] terminated stale Core process ${recovery.pid} on port ${CORE_PORT}`);
    }
  }

  /** Whether a Core that this run may use answers already. */
  async function hasUsableCore(): Promise<boolean> {
    const end = Date.now() + LEFTOVER_LIMIT_MS;
    while (await health.isHealthy()) {
      // Our own may be too busy to answer more than that.
      if (core.exit() || (await health.acceptsToken())) return true;
      if (Date.now() >= end) throw new Error(portOccupied());
      await new Promise((resolve) => setTimeout(resolve, LEFTOVER_INTERVAL_MS));
    }
    return false;
  }

  function launch(python: PythonConfig, root: BusinessDataRoot) {
    const { coreDir } = options;
    const args = ["-m", "uvicorn", "compat_entry:app", "--app-dir", coreDir, "--host", "127.0.0.1", "--port", String(CORE_PORT)];
    if (options.isPackaged) args.push("--no-access-log");
    return core.launch({ command: python.binary, args, cwd: coreDir, env: options.environment(python, root) });
  }

  async function ensureApiService(): Promise<void> {
    if (!options.isManaged) return;
    await options.startBroker();
    const python = options.resolvePython();
    await freePort(python);
    const root = await options.resolveDataRoot(python, (sentence) => status.set("starting", sentence));
    activeRoot = root;
    if (await hasUsableCore()) return;

    log.info(`[startup] authorization data directory: ${options.userDataDir}`);
    log.info(`[startup] business data directory: ${root.dataDir}`);
    requireMember();
    // A Core that still runs but did not answer in time is waited for again, never doubled.
    const exit = core.exit() ?? launch(python, root);
    const result = await waitForApiStartup({ isHealthy: health.isHealthy, exit });
    if (result.status === "exited") throw new Error(describeApiProcessExit(result.exit));
    if (result.status === "timeout") {
      throw new Error(`本地服务启动超过 ${API_STARTUP_TIMEOUT_MS / 1000} 秒，请重试；如仍失败请打开日志查看详情。`);
    }
  }

  async function start(): Promise<StartupStatus> {
    status.set("starting", "正在启动本地服务…");
    try {
      await ensureApiService();
      return status.set("ready", "本地服务已就绪");
    } catch (error) {
      return status.set("error", (error instanceof Error && error.message) || "本地服务启动失败，请重试。");
    }
  }

  return {
    activeRoot: () => activeRoot,
    async startApiService({ migrationRecovery } = { migrationRecovery: false }) {
      if (options.isRelocating() && !migrationRecovery) throw new Error("正在迁移数据，暂不能启动第二个本地服务");
      requireMember();
      startInFlight ??= start().finally(() => {
        startInFlight = undefined;
      });
      return startInFlight;
    },
  };
}

function portOccupied(pid?: number): string {
  const owner = pid ? `（PID ${pid}）` : "";
  return `本地服务端口 ${CORE_PORT} 已被其他程序占用${owner}，请关闭占用程序或重启电脑后重试。`;
}
