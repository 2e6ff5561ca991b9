/*
 * Connects the relocation controller to the running host by handing it one object of callbacks
 * over the dialogs, the Core, the run state and the quit sequence. The controller decides when
 * they are called; the context is built anew from the live state at each request. On the way down
 * the member services pause before the Core stops, and on the way back they start after it.
 */
import path from "node:path";
import type { HostCore } from "../core/core-wiring";
import { createController, type DataRelocation } from "./data-relocation";
import type { Platform } from "../platform/types";
import { resolvePythonConfig } from "../shared/python-runtime";
import type { QuitSequence } from "../quit/quit-sequence";
import { requestCorePause, stopCoreForCopy } from "./relocation-core";
import { createRelocationDialogs } from "./relocation-dialogs";
import type { RunState } from "../run/run-state";
import type { RunValues } from "../run/run-values";
import type { StartupStatusHolder } from "../run/startup-status";

export interface RelocationWiringOptions {
  platform: Pick<Platform, "app" | "dialogs">;
  run: RunValues;
  state: RunState;
  status: StartupStatusHolder;
  quit: QuitSequence;
  core: HostCore;
  openMainWindow(): unknown;
}

/** Gives the data relocation what it needs of the running host. */
export function createHostRelocation(options: RelocationWiringOptions): DataRelocation {
  const { platform, run, state, status, quit, core } = options;
  const { env } = process;
  // A variable that is not set gives undefined here and is filtered out of the forbidden folders
  // below.
  const protectedFolders = [env["SystemRoot"], env["ProgramFiles"], env["ProgramFiles(x86)"]];

  return createController({
    ...createRelocationDialogs(platform.dialogs, state.openWindow),
    context() {
      // Throws before a context exists, so a single counted operation is enough to hold up the
      // relocation.
      if (state.runningDataOperations > 0) throw new Error("仍有本机导出或下载正在进行，请完成后再迁移");
      const source = core.activeRoot()?.dataDir;
      // Without an active root, source is undefined: authorized then turns false, and the empty
      // string merely fills the field.
      return {
        authorized: state.authorizationGranted && !quit.isQuitting() && source !== undefined,
        dataId: state.member()?.dataId ?? "",
        source: source ?? "",
        authDir: run.userDataDir,
        coreDir: run.coreDir,
        python: resolvePythonConfig(run.coreDir, { isPackaged: run.isPackaged }),
        configured: Boolean(env["TROVEL_BUSINESS_DATA_DIR"]),
        ready: status.current().phase === "ready",
        forbidden: [path.dirname(platform.app.folders.executable), ...protectedFolders.filter((folder) => folder !== undefined)],
      };
    },
    api: (request) => requestCorePause({ baseUrl: run.apiBaseUrl, localApiToken: run.localApiToken }, request),
    stopCore: () =>
      stopCoreForCopy(core, () => {
        // stop() rather than dispose() keeps the services in the list, from which restartOld
        // starts them again.
        state.stopMemberServices();
        status.set("starting", "正在安全迁移数据，请勿退出…");
      }),
    async restartOld() {
      // Awaited first, so the services find the Core started; if this rejects, none of them is
      // started.
      await core.startApiService({ migrationRecovery: true });
      for (const service of state.memberServices) service.start();
    },
    progress(progress) {
      state.push("app:data-location-progress", progress);
      // A window lost during the copy could not end the application; without one nobody could.
      if (progress.phase === "failed") options.openMainWindow();
    },
    relaunch: () => void quit.quit("data-relocated", { relaunch: true }),
  });
}
