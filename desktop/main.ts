/*
 * Builds the services of the desktop host and connects them, then hands the rest of the start to
 * runStartSequence as a set of callbacks. RunState is what they share: the account session,
 * whether the member is authorized, and the main window. Many services get functions such as
 * state.openWindow and not values, because session and window change while the host runs. The ways
 * to quit lead to one quit sequence, except for a second instance, which leaves early.
 */
import { mkdir } from "node:fs/promises";
import { createAccountSession } from "./account/account-session";
import { createAuthorizationFetch } from "./account/authorization-fetch";
import { installMemberMessageIpc } from "./account/member-message-ipc";
import { createOrderAlerts, type OrderAlerts } from "./alerts/order-alerts";
import { describeApp } from "./app-info";
import { applicationMenu } from "./application-menu";
import { type PageHandlers, registerIpcHandlers } from "./channels/channel-registry";
import { createCloseSync } from "./quit/close-sync-dialogs";
import { createHostCore } from "./core/core-wiring";
import type { DataRelocation } from "./relocation/data-relocation";
import { installExportChannels } from "./exports/export-channels";
import { copySheinAuthorizationUrl } from "./gateway/member/shein-authorization-clipboard";
import { createCoreSheinOAuthAuthorization } from "./gateway/member/shein-core-oauth-authorization";
import { installPublishReviewIpc } from "./gateway/publish-review-ipc";
import { createGatewayWiring } from "./core/gateway-wiring";
import { createLogout } from "./quit/logout";
import { createMainWindow, mainWindowFrame } from "./window/main-window";
import { createPageRecovery } from "./window/page-recovery";
import type { HostWindow, Platform } from "./platform/types";
import { createQuitRequest } from "./quit/quit-request";
import { createQuitSequence } from "./quit/quit-sequence";
import { createHostRelocation } from "./relocation/relocation-wiring";
import { RunState } from "./run/run-state";
import { LOCAL_API_BASE_URL, loadRunValues } from "./run/run-values";
import { isAllowedRendererNavigation } from "./channels/security-policy";
import { createSessionEnd } from "./quit/session-end";
import { runStartSequence } from "./start-sequence";
import { holdStartupStatus } from "./run/startup-status";
import { createStoreChannels } from "./channels/store-channels";
import { createEmbeddedTenantBranding, readTenantLogo } from "./run/tenant-branding";
import { createSenderCheck } from "./channels/trusted-sender";
import { type InstalledUpdates, installWorkbenchUpdates } from "./updates/workbench-updates";

/**
 * Starts the desktop host on the given runtime and resolves when its start sequence has ended. Fails with a finished
 * sentence when the host must not run at all, for instance under an invalid tenant manifest. A development run names
 * its own member service.
 */
export async function startHost(platform: Platform, { memberServiceUrl }: { memberServiceUrl?: string } = {}): Promise<void> {
  const { app } = platform;
  const run = loadRunValues(platform);
  const { log, manifest } = run;
  app.setName(manifest.productName);
  app.setUserDataFolder(run.userDataDir);
  // Crash capture is a help and not a condition: if it cannot start, the host goes on and leaves a
  // warning.
  try {
    platform.startCrashCapture(manifest.productName, { distribution: manifest.distributionCode, tenant: manifest.tenantCode });
  } catch (error) {
    log.warn("[crash-reporter] unable to initialize local crash capture", error);
  }

  const logo = readTenantLogo({ manifest, resourcesPath: app.folders.resources, appDir: run.appDir, log });
  const state = new RunState(createEmbeddedTenantBranding(manifest, logo));
  const status = holdStartupStatus({ startedAt: run.startedAt, log, push: (value) => state.push("app:startup-status", value) });
  // Filled in by registerChannels during the start sequence. A quit can come before that, so
  // stopServices and isRelocating allow for undefined.
  let relocation: DataRelocation | undefined;
  let updates: InstalledUpdates | undefined;
  // Set by createMemberServices and read by registerChannels, which therefore has to run second.
  // The compiler does not check this order, since both use it inside closures.
  let orderAlerts: OrderAlerts;
  const isRelocating = () => relocation?.isBusy() ?? false;

  const quit = createQuitSequence({
    app,
    isRelocating,
    // core and gateway are declared further down, so this must not run before both exist. The
    // Core, which calls the gateway, is stopped first; the account session is disposed after both
    // have been told to stop.
    stopServices() {
      updates?.dispose();
      relocation?.dispose();
      state.disposeMemberServices();
      core.stop();
      // Not awaited: the next service is disposed at once, and a failure here ends as a warning.
      gateway.stop().catch((error: unknown) => log.warn("[shein-gateway] broker did not stop", error));
      state.accountSession?.dispose();
    },
  });

  // watchWorkbench is a function declaration and thus usable above its place in the code.
  const gateway = createGatewayWiring({ log, signedInSession: state.signedInSession, watchWorkbench });
  const core = createHostCore({ run, state, status, quit, gateway, isRelocating });

  const closeSync = createCloseSync({
    dialogs: platform.dialogs,
    log,
    userDataDir: run.userDataDir,
    localToken: run.localApiToken,
    dataId: () => state.member()?.dataId,
    mainWindow: state.openWindow,
    isQuitting: quit.isQuitting,
    quit: () => void quit.quit("member"),
  });
  const requestQuit = createQuitRequest({
    log,
    quit,
    isRelocating,
    isSignedIn: () => state.authorizationGranted,
    quitAfterSync: closeSync.requestQuit,
  });
  const handleProcessGone = createPageRecovery({
    dialogs: platform.dialogs,
    log,
    title: run.windowTitle,
    crashDumps: app.folders.crashDumps,
    isQuitting: quit.isQuitting,
    quit: () => quit.quit("page-crash"),
    recordGone: () => void state.health?.record("renderer_gone"),
  });

  // Gives undefined when the member is not authorized or the host is quitting. A window that is
  // still open is used again, so a repeated call makes no second one.
  function openMainWindow(): HostWindow | undefined {
    if (!state.authorizationGranted || quit.isQuitting()) return undefined;
    state.mainWindow = state.openWindow() ?? createMainWindow({
      platform,
      run,
      isQuitting: quit.isQuitting,
      requestQuit,
      // The sign-in window closes only once this one has been shown. Closed earlier, it could
      // leave the host without a window, which outside macOS means quitting.
      onFirstShown: () => state.accountSession?.closeAuthorizationWindow(),
      onProcessGone: (window, details) => void handleProcessGone(window, details),
      recordHealth: (event) => void state.health?.record(event),
      onClosed(window) {
        // A late close event of an old window must not clear the reference to its successor.
        if (state.mainWindow === window) state.mainWindow = undefined;
      },
    });
    return state.mainWindow;
  }

  /** The page that shows the stores learns of a new one, unless the member, the window or its page has changed since. */
  function watchWorkbench() {
    // Taken when the watch begins and compared when the store arrives. If another member has
    // signed in by then, signedInSession no longer gives this session, and nothing is pushed.
    const { accountSession, mainWindow } = state;
    return (externalStoreId: string) => {
      const isUnchanged = !quit.isQuitting() && state.signedInSession() === accountSession && state.openWindow() === mainWindow;
      if (isUnchanged && isAllowedRendererNavigation(mainWindow?.page.url(), run)) {
        state.push("app:shein-oauth-result", { externalStoreId });
      }
    };
  }

  // Authorization is withdrawn first, so that openMainWindow already refuses while the services
  // are being disposed.
  function leaveMember(): void {
    state.authorizationGranted = false;
    state.disposeMemberServices();
  }

  const openLogs = async (): Promise<true> => {
    // The folder may not exist yet; with recursive, an existing one is no error.
    await mkdir(run.logsDir, { recursive: true });
    const failure = await platform.shell.openFolder(run.logsDir);
    // openFolder reports a failure as its result, which becomes an error here so that both the
    // menu and the channel see a rejection.
    if (failure) throw new Error(failure);
    return true;
  };

  // A second instance ends here: startHost resolves and no start sequence runs.
  if (!(await app.takeSingleInstanceLock())) {
    app.quit();
    return;
  }
  // Before authorization the sign-in window comes to the front, if there is one to focus;
  // otherwise an open main window is shown. Registered before whenReady, so that a launch during
  // the start finds its handler.
  app.onSecondLaunch(() => {
    if (quit.isQuitting()) return;
    if (!state.authorizationGranted && state.accountSession?.focus()) return;
    state.openWindow()?.show();
  });
  app.onAllWindowsClosed(() => {
    if (process.platform !== "darwin") quit.quit("windows-closed");
  });
  app.onExiting(() => {
    state.health?.stopLagMonitor();
    state.health?.markCleanExit();
  });
  await app.whenReady();

  await runStartSequence({
    platform,
    run,
    state,
    quit,
    gateway,
    // Without memberServiceUrl the spread adds nothing, and the session gets no configOverride.
    createAccountSession: () =>
      createAccountSession({
        platform,
        fetchImpl: createAuthorizationFetch(platform),
        ...(memberServiceUrl && { configOverride: { apiBaseUrl: memberServiceUrl } }),
        appVersion: run.signInVersion,
        userDataDir: run.userDataDir,
        title: run.signInTitle,
        iconPath: run.icon,
        logger: log,
        onResuming: () => platform.prepareWindow?.(mainWindowFrame({ platform, run }).frame),
        onAuthorizationLost: createSessionEnd({
          dialogs: platform.dialogs,
          quit,
          // The window is hidden, not closed, so it can be shown again and its closing does not
          // set off the all-windows-closed handler.
          suspend() {
            leaveMember();
            core.stop();
            state.openWindow()?.hide();
          },
        }),
      }),
    createMemberServices() {
      orderAlerts = createOrderAlerts({ platform, run, state, status, quit, openMainWindow });
      return [orderAlerts];
    },
    // The handler groups are merged by spreading, so under a channel name used twice the later one
    // would win.
    registerChannels(): PageHandlers {
      const { channels } = platform;
      const assertTrustedIpcSender = createSenderCheck(state.openWindow, log);
      // Until this assignment isRelocating answers false.
      relocation = createHostRelocation({ platform, run, state, status, quit, core, openMainWindow });
      updates = installWorkbenchUpdates({
        platform,
        userDataDir: run.userDataDir,
        assertTrustedIpcSender,
        getWindow: state.openWindow,
        log,
        // For the updates, a relocation in progress counts as quitting.
        isQuitting: () => quit.isQuitting() || isRelocating(),
      });
      updates.start();
      return {
        ...relocation.register(channels, assertTrustedIpcSender),
        ...orderAlerts.register(channels, assertTrustedIpcSender),
        ...updates.handlers,
        ...installExportChannels({
          channels,
          assertTrustedIpcSender,
          dialogs: platform.dialogs,
          getWindow: state.openWindow,
          coreDir: run.coreDir,
          apiBaseUrl: run.apiBaseUrl,
          localApiToken: run.localApiToken,
          isRelocating,
          counter: state,
        }),
        ...installMemberMessageIpc({
          channels,
          assertTrustedIpcSender,
          getAccountSession: () => state.accountSession,
          getAuthorizationProfile: state.authorizationProfile,
        }),
        ...installPublishReviewIpc({ channels, assertTrustedIpcSender, getGate: state.signedInSession }),
        ...registerIpcHandlers({
          channels,
          assertTrustedIpcSender,
          appInfo: () => describeApp(run, state.branding),
          getAuthorizationProfile: state.authorizationProfile,
          startupStatus: status.current,
          signedInSession: state.signedInSession,
          closeSyncPreference: closeSync.preference,
          stores: createStoreChannels({
            signedInSession: state.signedInSession,
            startApiService: core.startApiService,
            createAuthorization: (businessMode) =>
              createCoreSheinOAuthAuthorization({ businessMode, coreBaseUrl: LOCAL_API_BASE_URL, localApiToken: run.localApiToken }),
          }),
          copyAuthorizationUrl: (url) => copySheinAuthorizationUrl(platform.clipboard, url),
          logout: createLogout({
            quit,
            isRelocating,
            leaveMember,
            accountSession: () => state.accountSession,
          }),
          startApiService: core.startApiService,
          openLogs,
        }),
      };
    },
    setMenu: () =>
      platform.setMenu(
        applicationMenu({
          productName: manifest.productName,
          isMac: process.platform === "darwin",
          // Goes through requestQuit like the main window, not straight to the quit sequence.
          quit: () => void requestQuit(),
          openLogs: () => {
            // Nobody waits for the result of a menu item, so a failure is caught and logged here.
            openLogs().catch((error: unknown) => log.warn("[health] unable to open diagnostics directory", error));
          },
        }),
      ),
    openMainWindow,
    // Returns without waiting, so this callback does not hold up the start sequence. A failed
    // start of the Core is logged and does not end the host.
    startCore: () => {
      core.startApiService().catch((error: unknown) => log.warn("[startup] Core not started", error));
    },
  });
}
