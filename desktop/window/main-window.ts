/*
 * Opens the workbench window where the member left it and connects its events to the log, the
 * health record and the host's callbacks. The frame is worked out first, from the saved state and
 * the display it belongs to; then the window is created, its listeners and close guard are
 * attached, and last the page starts to load. The window stays hidden until its first rendering.
 * After each completed load a separate script is read from the page's folder and run in the page.
 * Failures of loading, external links and that script are handled here and don't reach the caller.
 */
import { readFile } from "node:fs/promises";
import path from "node:path";
import type { HostLogger } from "../shared/configure-logging";
import type { HostWindow, Platform, ProcessGone, Rectangle, WindowFrame } from "../platform/types";
import type { RunValues } from "../run/run-values";
import { isAllowedExternalUrl, isAllowedRendererNavigation } from "../channels/security-policy";
import { installWindowCloseGuard } from "./window-close-guard";
import { MINIMUM_SIZE, normalizeWindowState, readWindowState, savedBounds, saveWindowState } from "./window-state";

interface FrameSources {
  platform: Pick<Platform, "displays">;
  run: Pick<RunValues, "userDataDir" | "windowTitle">;
}

/**
 * What the window needs from the host. `isQuitting` is passed on as a function, so the unload rule
 * and the close guard see its value at the moment of a close.
 */
export interface MainWindowOptions {
  platform: Pick<Platform, "createWindow" | "dialogs" | "displays" | "shell">;
  run: Pick<RunValues, "log" | "windowTitle" | "icon" | "startedAt" | "devServerUrl" | "indexPath" | "userDataDir">;
  isQuitting(): boolean;
  /** The quit that the member asks for, which may sync before. */
  requestQuit(): Promise<unknown>;
  onFirstShown(): void;
  onProcessGone(window: HostWindow, details: ProcessGone): void;
  recordHealth(event: "renderer_unresponsive" | "renderer_responsive"): void;
  onClosed(window: HostWindow): void;
}

/**
 * The same path serves reading at creation and saving on close, so both must go through this
 * function.
 */
const stateFileOf = (run: Pick<RunValues, "userDataDir">) => path.join(run.userDataDir, "window-state.json");

/** The frame as the member left it, fitted to the display on which it opens. */
export function mainWindowFrame({ platform, run }: FrameSources): { frame: WindowFrame; isMaximized: boolean; workArea: Rectangle } {
  const savedState = readWindowState(stateFileOf(run));
  const saved = savedBounds(savedState);
  // The display is chosen by the saved bounds; without them the primary display is used. The
  // choice comes before normalizing, because the bounds are fitted to this work area.
  const { workArea } = saved ? platform.displays.matching(saved) : platform.displays.primary();
  const { bounds, isMaximized } = normalizeWindowState(savedState, workArea);
  return { frame: { bounds, title: run.windowTitle, background: "#f5f7fb" }, isMaximized, workArea };
}

/** Creates the window of the workbench page and loads the page. */
export function createMainWindow(options: MainWindowOptions): HostWindow {
  const { platform, run, isQuitting } = options;
  const { log, devServerUrl, indexPath } = run;
  const elapsed = () => Date.now() - run.startedAt;
  const { frame, isMaximized, workArea } = mainWindowFrame(options);

  // The minimum size never exceeds the work area: if the work area is 900 wide and the usual
  // minimum 1000, the limit becomes 900, so the window can still fit on a small display.
  const window = platform.createWindow({
    ...frame,
    minimum: { width: Math.min(MINIMUM_SIZE.width, workArea.width), height: Math.min(MINIMUM_SIZE.height, workArea.height) },
    fixedTitle: true,
    icon: run.icon,
    bridge: "window-bridge",
    // Decides on navigation by the run's own values; a refused address is logged and the page
    // stays where it is.
    allowNavigation(url) {
      const allowed = isAllowedRendererNavigation(url, run);
      if (!allowed) log.warn(`[security] blocked renderer navigation to ${url}`);
      return allowed;
    },
    // Returns nothing in either case: an allowed address is handed to the system's shell, a
    // refused one is only logged. The call isn't awaited, so a failing shell is caught on the
    // promise.
    onNewWindow(url) {
      if (!isAllowedExternalUrl(url)) {
        log.warn(`[security] blocked external URL ${url}`);
        return;
      }
      platform.shell.openExternal(url).catch((error: unknown) => log.warn(`Unable to open external URL: ${url}`, error));
    },
    // A page with unsaved edits must not keep its window once everything behind it has been stopped.
    overrulesUnload: isQuitting,
  });
  const { page } = window;

  window.onFirstRendered(() => {
    // The window can be closed before its first rendering; maximizing or showing it then would act
    // on a window that no longer exists.
    if (!window.exists()) return;
    // Maximizing comes before showing, so the member doesn't first see the window at its smaller
    // size.
    if (isMaximized) window.maximize();
    window.show();
    options.onFirstShown();
    log.info(`[startup] window ready-to-show after ${elapsed()}ms`);
  });
  page.onLoaded(() => {
    log.info(`[startup] renderer did-finish-load after ${elapsed()}ms`);
    // Not awaited, which is fine because the function catches its own errors. The folder comes
    // from `indexPath` even when the page itself is loaded from a development server.
    void runStoreBindingBridge(window, path.dirname(indexPath), log);
  });
  page.onLoadFailed(({ errorCode, errorDescription, url }) =>
    log.error("[renderer] main frame failed to load", { errorCode, errorDescription, url }),
  );
  page.onConsoleError(({ line, message, source }) => log.error("[renderer:console]", { line, message, source }));
  page.onProcessGone((details) => options.onProcessGone(window, details));
  window.onUnresponsive(() => {
    options.recordHealth("renderer_unresponsive");
    log.warn("[renderer] window became unresponsive");
  });
  window.onResponsive(() => {
    options.recordHealth("renderer_responsive");
    log.info("[renderer] window became responsive again");
  });
  window.onClosed(() => options.onClosed(window));
  installWindowCloseGuard({
    window,
    dialog: platform.dialogs,
    isQuitting,
    quit: options.requestQuit,
    // The guard calls this when it lets a close through during a quit, while the window can still
    // be asked for its frame.
    saveWindowState: () => saveWindowState(stateFileOf(run), window),
    onError: (message) => log.error(`[window-close] ${message}`),
  });

  // A failed load is reported by the page itself.
  page.load(devServerUrl ? { url: devServerUrl } : { file: indexPath }).catch(() => {});
  // Returned while the page is still loading. The listeners above were attached before the load
  // began, so they catch its early events as well.
  return window;
}

/** Runs the store-binding add-on in the page; the add-on itself ignores a second run in one document. */
async function runStoreBindingBridge({ page }: HostWindow, pageFolder: string, log: HostLogger): Promise<void> {
  let script: string;
  try {
    // Reading and running are caught separately, so the log tells a missing script from one that
    // failed in the page. Either way the page goes on without the add-on.
    script = await readFile(path.join(pageFolder, "assets", "ai-store-binding-bridge.js"), "utf8");
  } catch (error) {
    log.error("[store-binding] unable to read renderer bridge", error);
    return;
  }
  try {
    await page.run(script);
  } catch (error) {
    log.error("[store-binding] renderer bridge injection failed", error);
  }
}
