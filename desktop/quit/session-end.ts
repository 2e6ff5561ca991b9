import type { AccountState } from "../account/types";
import type { Dialogs } from "../platform/types";
import type { QuitSequence } from "./quit-sequence";

export interface SessionEndOptions {
  dialogs: Pick<Dialogs, "messageBox">;
  quit: QuitSequence;
  /** Stops what must not go on without the member, and hides the window. */
  suspend(): void;
}

const QUIT_BUTTON = "退出应用";
const RESTARTS: Partial<Record<AccountState["phase"], { title: string; button: string }>> = {
  service_unavailable: { title: "联网验证中断", button: "重启并重新验证" },
  logged_out: { title: "需要重新登录", button: "重启并重新登录" },
};

/** Reacts when the member service has ended the session: there is no way back into the same run. */
export function createSessionEnd({ dialogs, quit, suspend }: SessionEndOptions) {
  return async function handleAuthorizationLost({ phase, message }: Pick<AccountState, "phase" | "message">): Promise<void> {
    if (quit.isQuitting()) return;
    quit.accept("session-end");
    suspend();
    const restart = RESTARTS[phase];
    const title = restart?.title ?? "暂时无法继续使用";
    const buttons = restart ? [restart.button, QUIT_BUTTON] : [QUIT_BUTTON];
    let relaunch = false;
    try {
      const choice = await dialogs.messageBox({
        type: "warning",
        title,
        message: title,
        detail: message || "会员授权已失效，请重新登录后继续使用。",
        buttons,
        defaultId: 0,
        cancelId: buttons.length - 1,
      });
      relaunch = restart !== undefined && choice === 0;
    } finally {
      quit.quit("session-end", { relaunch });
    }
  };
}
