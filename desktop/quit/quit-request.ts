import type { HostLogger } from "../shared/configure-logging";
import type { QuitSequence } from "./quit-sequence";

export interface QuitRequestOptions {
  log: HostLogger;
  quit: QuitSequence;
  isRelocating(): boolean;
  isSignedIn(): boolean;
  /** Syncs the member's data as the member wishes, then quits; false when the application stays. */
  quitAfterSync(): Promise<boolean>;
}

/** The quit that the member asks for, in the close box or the menu. Never fails; false when the application stays. */
export const createQuitRequest = ({ log, quit, isRelocating, isSignedIn, quitAfterSync }: QuitRequestOptions) =>
  async function requestQuitWithSync(): Promise<boolean> {
    if (isRelocating() || quit.isQuitting()) return false;
    if (!isSignedIn()) return quit.quit("member");
    try {
      return await quitAfterSync();
    } catch {
      log.warn("[cloud-close] 关闭前确认未完成，软件继续运行");
      return false;
    }
  };
