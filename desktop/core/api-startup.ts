/**
 * Polls the Core until it is healthy, its process ends or the time is up, and turns an exit into a
 * sentence for the user. The outcome is returned as a tagged result, so a timeout or exit is not
 * an exception. The clock and the pause can be passed in, which lets a caller run the wait without
 * real time.
 */
export const API_STARTUP_TIMEOUT_MS = 45_000;
export const API_HEALTH_POLL_INTERVAL_MS = 500;
export const WINDOWS_STATUS_DLL_NOT_FOUND = 0xc0000135;

/** How the Core process ended, or why it could not be launched. */
export interface ApiProcessExit {
  code: number | null;
  signal: string | null;
  spawnError: string;
}

export type ApiStartupResult = { status: "ready" } | { status: "exited"; exit: ApiProcessExit } | { status: "timeout" };

export interface ApiStartupOptions {
  isHealthy(): Promise<boolean>;
  exit: Promise<ApiProcessExit>;
  timeoutMs?: number;
  pollIntervalMs?: number;
  now?(): number;
  pause?(milliseconds: number): Promise<void>;
}

const sleep = (milliseconds: number) => new Promise<void>((resolve) => setTimeout(resolve, milliseconds));

/** Waits for a healthy Core; an exit of the process ends the wait at once. */
export async function waitForApiStartup({
  isHealthy,
  exit,
  timeoutMs = API_STARTUP_TIMEOUT_MS,
  pollIntervalMs = API_HEALTH_POLL_INTERVAL_MS,
  now = Date.now,
  pause = sleep,
}: ApiStartupOptions): Promise<ApiStartupResult> {
  const startedAt = now();
  for (let elapsed = 0; elapsed < timeoutMs; elapsed = now() - startedAt) {
    // Health is asked before the exit is looked at, so a healthy answer wins even if the process
    // has ended meanwhile.
    if (await isHealthy()) return { status: "ready" };
    // Measured again because the probe itself takes time; clamped at 0 for a probe that overran
    // the limit.
    const left = Math.max(0, timeoutMs - (now() - startedAt));
    // The pause resolves to undefined and the exit to an object, so a truthy value means the
    // process ended.
    const ended = await Promise.race([exit, pause(Math.min(pollIntervalMs, left))]);
    if (ended) return { status: "exited", exit: ended };
  }
  // One last probe catches a Core that became healthy during the final pause. With a timeout of 0
  // it is the sole probe.
  return { status: (await isHealthy()) ? "ready" : "timeout" };
}

export function describeApiProcessExit({ code, signal, spawnError }: ApiProcessExit): string {
  if (spawnError) return `本地服务进程无法启动：${spawnError}。请打开日志查看详情。`;
  if (code !== null) {
    // Reinterprets a negative code as unsigned 32-bit: -1073741515 becomes 0xC0000135, which the
    // constant can match.
    const status = code >>> 0;
    return status === WINDOWS_STATUS_DLL_NOT_FOUND
      ? "本地服务进程已退出：可能缺少 Windows 运行库或 DLL（退出码 0xC0000135）。请打开日志查看详情。"
      : `本地服务进程已退出（退出码 ${status}）。请打开日志查看详情。`;
  }
  return signal ? `本地服务进程已退出（信号 ${signal}）。请打开日志查看详情。` : "本地服务进程已退出。请打开日志查看详情。";
}

export function isExpectedApiHealthPayload(payload: unknown): boolean {
  const { service, status } = (payload ?? {}) as { service?: unknown; status?: unknown };
  return service === "Trovel Core" && status === "ok";
}
