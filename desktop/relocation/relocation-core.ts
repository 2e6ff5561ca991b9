import { messageOf } from "../shared/errors";

const REQUEST_TIMEOUT_MS = 20_000;
const EXIT_TIMEOUT_MS = 15_000;

export type CorePauseRequest = "quiesce" | "release";

/** Asks the Core to get ready for a stop, or to go on. */
export async function requestCorePause(
  core: { baseUrl: string; localApiToken: string },
  request: CorePauseRequest,
): Promise<{ quiesced?: unknown }> {
  const response = await fetch(`${core.baseUrl.replace(/\/$/, "")}/api/settings/data-relocation/${request}`, {
    method: "POST",
    headers: { "X-Shein-Local-Token": core.localApiToken },
    redirect: "error",
    signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS),
  });
  const answer = (await response.json()) as { quiesced?: unknown; detail?: unknown } | null;
  if (!response.ok) throw new Error(messageOf(answer?.detail) || "无法安全暂停本地服务");
  return answer ?? {};
}

export interface StoppableCore {
  /** Settles when the process of this run has ended; nothing when there is none. */
  exit(): Promise<unknown> | undefined;
  stop(): void;
  isHealthy(): Promise<boolean>;
}

/** Makes sure that nothing writes to the data any more; `beforeStop` runs once the process is known to be ours. */
export async function stopCoreForCopy(core: StoppableCore, beforeStop: () => void): Promise<void> {
  // Taken before the stop, which forgets the process.
  const exit = core.exit();
  if (!exit) throw new Error("无法确认本软件的本地服务进程，停止迁移");
  beforeStop();
  core.stop();

  let timer: NodeJS.Timeout | undefined;
  const timeout = new Promise<false>((resolve) => {
    timer = setTimeout(() => resolve(false), EXIT_TIMEOUT_MS);
  });
  const hasEnded = await Promise.race([exit.then(() => true), timeout]);
  clearTimeout(timer);
  if (!hasEnded) throw new Error("本地服务未能完全停止，未开始复制");
  if (await core.isHealthy()) throw new Error("本地服务仍可访问，未开始复制");
}
