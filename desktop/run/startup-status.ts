/*
 * Keeps the latest start-up status and announces each change, both to the log with the time since
 * startedAt and to the given push callback. The first status is set without either, so a reader
 * has to ask current() for it.
 */
import type { StartupStatus } from "../../contracts/bridge";
import type { HostLogger } from "../shared/configure-logging";

export function createStartupStatus(phase: StartupStatus["phase"], message: string): StartupStatus {
  return { phase, message, timestamp: new Date().toISOString() };
}

export interface StartupStatusHolder {
  current(): StartupStatus;
  set(phase: StartupStatus["phase"], message: string): StartupStatus;
}

export interface StartupStatusOptions {
  startedAt: number;
  log: HostLogger;
  push(status: StartupStatus): void;
}

/** Holds the status that the page's start-up screen follows. */
export function holdStartupStatus({ startedAt, log, push }: StartupStatusOptions): StartupStatusHolder {
  let current = createStartupStatus("starting", "正在启动本地服务…");
  return {
    current: () => current,
    set(phase, message) {
      // Replaced before push, so a receiver that calls current() already sees the new status.
      current = createStartupStatus(phase, message);
      log.info(`[startup] ${phase} after ${Date.now() - startedAt}ms: ${message}`);
      push(current);
      return current;
    },
  };
}
