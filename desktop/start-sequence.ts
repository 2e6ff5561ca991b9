/*
 * Takes the application from prepared network sessions through sign-in and the local gateway to an
 * open window. The steps pass their results along in the shared run state: sign-in stores the
 * account session, the services store the pairing token and branding, and the workbench stores the
 * member services. Each stage is awaited before the next, and a quit that begins meanwhile ends
 * the sequence without a further message. Any other failure is logged, shown and followed by a
 * quit.
 */
import { join } from "node:path";
import { ensureDirectSession } from "./shared/direct-network";
import { loadOrCreateExtensionPairing } from "./core/extension-pairing";
import type { AccountSession } from "./account/types";
import type { GatewayWiring } from "./core/gateway-wiring";
import { createHealthDiagnostics } from "./run/health-diagnostics";
import type { Platform } from "./platform/types";
import type { QuitSequence } from "./quit/quit-sequence";
import type { RunState } from "./run/run-state";
import { LOCAL_API_BASE_URL, type RunValues } from "./run/run-values";
import { resolveTenantBrandingOnStartup } from "./run/tenant-branding";
import { messageOf } from "./shared/errors";

export interface StartSequenceOptions {
  platform: Platform;
  run: RunValues;
  state: RunState;
  quit: QuitSequence;
  gateway: GatewayWiring;
  createAccountSession(): AccountSession;
  /** What runs beside the Core for the member who has just signed in. */
  createMemberServices(): RunState["memberServices"];
  registerChannels(): void;
  setMenu(): void;
  openMainWindow(): unknown;
  startCore(): void;
}

/** From the ready runtime to the open window; nothing of the run starts before the member has signed in. */
export async function runStartSequence(options: StartSequenceOptions): Promise<void> {
  const { quit, platform, run } = options;
  try {
    await ensureDirectSession(platform.session());
    await ensureDirectSession(platform.session("account-signin"));
    openHealthJournal(options);
    if (process.platform === "win32") platform.app.setUserModelId(run.manifest.appId);
    // A member who gives up signing in is not an error, so this path quits without a message box.
    if (!(await signIn(options))) {
      quit.quit("sign-in-abandoned");
      return;
    }
    await prepareServices(options);
    // The session may have ended meanwhile, which has its own words for the member.
    if (!quit.isQuitting()) openWorkbench(options);
  } catch (error) {
    // A failure during a quit is neither logged nor shown, and no second quit is requested.
    if (quit.isQuitting()) return;
    run.log.error("[authorization] start failed", error);
    // Awaited, so the quit is requested only after the message box has settled.
    await platform.dialogs.errorBox("授权启动失败", messageOf(error));
    quit.quit("start-failed");
  }
}

/**
 * A journal that cannot be opened costs a warning, not the start. If only the lag monitor fails,
 * `state.health` stays set, because it is assigned first.
 */
function openHealthJournal({ run, state }: StartSequenceOptions): void {
  try {
    state.health = createHealthDiagnostics({ directory: run.logsDir, version: run.version });
    state.health.startLagMonitor();
  } catch (error) {
    run.log.warn("[health] local diagnostics unavailable", error);
  }
}

async function signIn({ state, createAccountSession }: StartSequenceOptions): Promise<boolean> {
  const session = createAccountSession();
  // Stored before authorization begins, so the session can be reached through the run state while
  // the member is still signing in.
  state.accountSession = session;
  const { status } = await session.authorize();
  // The result and the session's own phase must agree: a status of "authorized" with a phase of
  // "logged_out" yields false, and the sequence quits.
  state.authorizationGranted = status === "authorized" && session.getState().phase === "authorized";
  return state.authorizationGranted;
}

/**
 * Must follow the sign-in, because the pairing is loaded for the member that the state then knows.
 * The header rule is set only once the gateway has started; if an earlier step rejects, the later
 * ones do not run.
 */
async function prepareServices({ platform, run, state, gateway }: StartSequenceOptions): Promise<void> {
  state.extensionPairingToken = await loadOrCreateExtensionPairing({
    encryption: platform.encryption,
    userDataDir: run.userDataDir,
    accountId: state.member()?.dataId ?? "",
  });
  await gateway.start();
  platform.session().setHeaderRule(`${LOCAL_API_BASE_URL}/*`, "X-Shein-Local-Token", run.localApiToken);
  // Awaited before any window opens, so the first window already finds the resolved branding in
  // the state.
  if (run.isPackaged) await refreshBranding(platform, run, state);
}

async function refreshBranding(platform: Platform, run: RunValues, state: RunState): Promise<void> {
  const { branding, source, warning } = await resolveTenantBrandingOnStartup({
    embeddedManifest: run.manifest,
    embeddedLogoDataUrl: state.branding.logoDataUrl,
    cachePath: join(run.userDataDir, "tenant-branding-cache.json"),
    opsApiBaseUrl: run.opsApiBaseUrl,
    fetchImpl: platform.session().fetch,
  });
  state.branding = branding;
  run.log.info(`[tenant-branding] startup source=${source}`);
  if (warning) run.log.warn(`[tenant-branding] ${warning}`);
}

/**
 * Contains no `await`, so no other event can come between the caller's quit check and the last
 * step here.
 */
function openWorkbench(options: StartSequenceOptions): void {
  const { platform, run, state, quit } = options;
  const { app, displays } = platform;
  state.memberServices = options.createMemberServices();
  run.log.info(`[crash-reporter] local dumps: ${app.folders.crashDumps}`);
  options.registerChannels();
  options.setMenu();
  const { scaleFactor, workArea } = displays.primary();
  run.log.info("[startup] app ready", {
    elapsedMs: Date.now() - run.startedAt,
    gpu: app.gpuStatus,
    platform: process.platform,
    scaleFactor,
    workAreaSize: { width: workArea.width, height: workArea.height },
  });
  options.openMainWindow();
  options.startCore();
  // The services are created and stored before the channels are registered, but started only after
  // the window and the Core.
  for (const service of state.memberServices) service.start();
  app.onActivated(() => {
    // Activation can come long after the start, so the quit state is asked again each time.
    if (!quit.isQuitting()) options.openMainWindow();
  });
}
