import type { Dialogs, HostWindow } from "../platform/types";

export interface WindowCloseGuardOptions {
  window: HostWindow;
  dialog: Pick<Dialogs, "messageBox">;
  isQuitting(): boolean;
  /** Settles when the quit request has ended, in a quit or not. */
  quit(): Promise<unknown>;
  saveWindowState(window: HostWindow): void;
  onError?(message: string): void;
}

const MINIMIZE = 0;
const QUIT = 1;
const CANCEL = 2;

/** Turns every close of the window outside a quit into a question; at most one is open at a time. */
export function installWindowCloseGuard({ window, dialog, isQuitting, quit, saveWindowState, onError }: WindowCloseGuardOptions): void {
  let isAsking = false;

  async function ask(): Promise<void> {
    let choice: number;
    try {
      choice = await dialog.messageBox({
        parent: window,
        type: "question",
        title: "关闭Corvel ERP",
        message: "请选择关闭方式",
        detail: "最小化后软件继续运行；完全退出将关闭本地服务。",
        buttons: ["最小化到任务栏", "完全退出软件", "取消"],
        defaultId: MINIMIZE,
        cancelId: CANCEL,
      });
    } catch {
      onError?.("关闭确认窗口打开失败，已保留软件运行状态");
      return;
    }
    if (!window.exists() || isQuitting()) return;
    if (choice === MINIMIZE) window.minimize();
    if (choice === QUIT) await quit();
  }

  window.onCloseRequested(() => {
    if (isQuitting()) {
      saveWindowState(window);
      return true;
    }
    if (!isAsking) {
      isAsking = true;
      void ask().finally(() => {
        isAsking = false;
      });
    }
    return false;
  });
}
