/*
 * Joins the update controller to its surroundings in the host: the platform's update client, the
 * preferences file, the window and the page's channels. Requests from the page arrive through
 * registered handlers that are the controller's own methods, and state travels back through
 * `send`, which also drives the window's progress display. The client gets its request filter and
 * its configuration before the controller receives it. Window and quit state are read afresh at
 * each use, because both can change while an update runs.
 */
import { join } from "node:path";
import type { SoftwareUpdateState } from "../../contracts/bridge";
import { registerHandlers, type SenderCheck } from "../channels/channel-registry";
import type { HostLogger } from "../shared/configure-logging";
import { ensureDirectSession } from "../shared/direct-network";
import type { HostWindow, Platform } from "../platform/types";
import { createWorkbenchUpdates } from "./update-controller";
import { validateRelease } from "./release-metadata";
import { allowedUpdateUrl, FEED_URL } from "./update-feed";

/**
 * What the host supplies; `getWindow` may return undefined, and `system` can replace `process` in
 * the platform check.
 */
export interface UpdateInstallation {
  platform: Pick<Platform, "app" | "channels" | "dialogs" | "updateClient">;
  userDataDir: string;
  assertTrustedIpcSender: SenderCheck;
  getWindow(): HostWindow | undefined;
  log: HostLogger;
  /** True while the host quits, and while it would refuse to: an installer must not meet a running application. */
  isQuitting(): boolean;
  system?: { platform: string; arch: string };
}

export type InstalledUpdates = ReturnType<typeof installWorkbenchUpdates>;

/** Connects the update controller with the update client, the page's channels and the install question. */
export function installWorkbenchUpdates(host: UpdateInstallation) {
  const { platform, log, isQuitting, system = process } = host;
  const { app, channels, dialogs } = platform;
  // Other systems, and builds that are not packaged, get no updater. The controller and the
  // handlers are still created, so the page's update calls find a handler there too.
  const canUpdate = app.isPackaged && system.platform === "win32" && system.arch === "x64";
  const updater = canUpdate ? platform.updateClient?.() : undefined;
  updater?.session.setRequestFilter(allowedUpdateUrl);
  updater?.configure({
    feedUrl: FEED_URL,
    isSupported: validateRelease,
    // Without details: addresses and server texts stay out of the log.
    onError: () => log.warn("[updates] update operation failed"),
  });

  // Yields a window only if it still exists and no quit is under way, so a question is never
  // attached to a window that is going away.
  const usableWindow = () => {
    const window = host.getWindow();
    return window?.exists() && !isQuitting() ? window : undefined;
  };

  function send(state: SoftwareUpdateState): void {
    const window = host.getWindow();
    // Without a window the state is dropped, not queued; a page can ask for it later through
    // "app:get-software-update-status".
    if (!window?.exists()) return;
    window.page.send("app:software-update-status", state);
    // A percent of 42 becomes 0.42, a missing percent counts as 0, and every status other than
    // "downloading" passes -1.
    window.setProgress(state.status === "downloading" ? (state.percent ?? 0) / 100 : -1);
  }

  async function confirmInstall(version: string): Promise<boolean> {
    const parent = usableWindow();
    if (!parent) return false;
    const choice = await dialogs.messageBox({
      parent,
      type: "question",
      title: "安装软件更新",
      message: `安装 V${version} 并重启软件？`,
      detail:
        "安装时将退出工作台，请先等待采集、AI 生成和商品发布任务完成，并保存正在编辑的内容。商品资料、发布历史和设置会保留。",
      buttons: ["稍后安装", "退出并安装"],
      defaultId: 0,
      cancelId: 0,
    });
    // The question can stay open for long, so the window and the quit state are checked again:
    // answer 1 during a quit still gives false. Dismissing the dialog gives 0, the same as
    // postponing.
    return choice === 1 && usableWindow() !== undefined;
  }

  const updates = createWorkbenchUpdates({
    updater,
    currentVersion: app.version,
    preferencesPath: join(host.userDataDir, "software-update-preferences.json"),
    send,
    confirmInstall,
    mayQuit: () => !isQuitting(),
    prepareNetwork: () => ensureDirectSession(updater?.session),
  });

  const handlers = registerHandlers(channels, host.assertTrustedIpcSender, {
    "app:get-software-update-status": updates.getState,
    "app:check-software-update": updates.check,
    "app:download-software-update": updates.download,
    "app:cancel-software-update": updates.cancel,
    "app:install-software-update": updates.install,
    "app:set-software-update-auto-check": updates.setAutoCheck,
  });
  return { ...updates, handlers };
}
