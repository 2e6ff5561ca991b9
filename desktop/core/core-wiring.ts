/*
 * Joins the parts that run the Core into one object: the child process, its health check and the
 * launch that receives both. Plain values of the run are handed over once, while member, sign-in
 * and broker endpoint are read inside functions at the moment of the call, because they can change
 * while the host runs.
 */
import { cloudSyncAutostart } from "./cloud-sync-policy";
import { resolveBusinessDataRoot } from "../business-data/business-data-root";
import { coreEnvironment } from "./core-environment";
import { type CoreHealth, createCoreHealth } from "./core-health";
import { type CoreLaunch, createCoreLaunch } from "./core-launch";
import { type CoreProcess, createCoreProcess } from "./core-process";
import type { GatewayWiring } from "./gateway-wiring";
import { resolvePythonConfig } from "../shared/python-runtime";
import type { QuitSequence } from "../quit/quit-sequence";
import type { RunState } from "../run/run-state";
import { CORE_PORT, type RunValues } from "../run/run-values";
import type { StartupStatusHolder } from "../run/startup-status";
import { recoverStaleWindowsCore } from "./windows-core-process";

export type HostCore = CoreLaunch & Pick<CoreProcess, "exit" | "stop"> & Pick<CoreHealth, "isHealthy">;

export interface CoreWiringOptions {
  run: RunValues;
  state: RunState;
  status: StartupStatusHolder;
  quit: QuitSequence;
  gateway: GatewayWiring;
  isRelocating(): boolean;
}

/** Gives the Core launch the values of this run and its member. */
export function createHostCore({ run, state, status, quit, gateway, isRelocating }: CoreWiringOptions): HostCore {
  const { log, coreDir, isPackaged } = run;
  const child = createCoreProcess({ log, logsDir: run.logsDir });
  const health = createCoreHealth({ baseUrl: run.apiBaseUrl, localApiToken: run.localApiToken });

  const launch = createCoreLaunch({
    log,
    status,
    health,
    process: child,
    isManaged: run.managesCore,
    isPackaged,
    coreDir,
    userDataDir: run.userDataDir,
    isQuitting: quit.isQuitting,
    isSignedIn: () => state.authorizationGranted,
    isRelocating,
    startBroker: gateway.start,
    resolvePython: () => resolvePythonConfig(coreDir, { isPackaged }),
    ...(isPackaged &&
      process.platform === "win32" && {
        // This key exists just in a packaged build on Windows; elsewhere false is spread, which
        // adds nothing. Folder, port and interpreter are what the ownership check compares before
        // it lets a process be ended.
        recoverStaleCore: (python) => recoverStaleWindowsCore({ coreDir, port: CORE_PORT, pythonBinary: python.binary }),
      }),
    resolveDataRoot(pythonConfig, onProgress) {
      // Read once per call, so that id and name belong to the same member. The name falls back to
      // username when dataUsername is null or undefined.
      const member = state.member();
      return resolveBusinessDataRoot({
        dataId: member?.dataId,
        accountUsername: member?.dataUsername ?? member?.username,
        appDataDir: run.appDataDir,
        authorizationUserDataDir: run.userDataDir,
        coreDir,
        pythonConfig,
        onProgress,
      });
    },
    environment(python, root) {
      // The gateway must have been started before: its endpoint is undefined until a start has
      // finished and again after a stop, and no environment is built without it.
      const broker = gateway.endpoint();
      if (!broker) throw new Error("SHEIN gateway authorization is unavailable.");
      return coreEnvironment({
        hostEnv: process.env,
        python,
        root,
        isPackaged,
        cloudSyncAutostart: cloudSyncAutostart(isPackaged, process.env),
        appVersion: run.version,
        localApiToken: run.localApiToken,
        instanceNonce: run.coreInstanceNonce,
        pairingToken: state.extensionPairingToken,
        accountId: state.member()?.dataId ?? "",
        broker,
        distributionCode: run.manifest.distributionCode,
        opsApiBaseUrl: run.opsApiBaseUrl,
      });
    },
    recordExit: () => void state.health?.record("core_exit"),
  });
  // The keys after the spread win over launch members of the same name. exit and stop can be
  // detached from child because they work on variables of its closure, not on this.
  return { ...launch, exit: child.exit, stop: child.stop, isHealthy: health.isHealthy };
}
