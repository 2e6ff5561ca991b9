/*
 * Builds an Electron window and returns it behind the host's window interface. Creation fixes the
 * page's limits first: the sandbox, the navigation rules and the refusal of new windows and
 * embedded views. The page's alert and confirm calls then arrive on a synchronous channel and are
 * answered by a native box. Closing ties the two together, because an accepted close also ends a
 * box that is still open.
 */
import { join } from "node:path";
import { BrowserWindow, dialog } from "electron";
import { pageQuestion } from "../page-question";
import type { HostWindow, WindowOptions } from "../types";
import { hostPageOf } from "./host-page";

/**
 * Lets other units of this runtime get from the interface back to the real window, for instance as
 * the parent of a dialog, without exposing it in the interface.
 */
const browserWindows = new WeakMap<HostWindow, BrowserWindow>();

/** The runtime's own window behind a host window, while it exists. */
export function browserWindowOf(window: HostWindow | undefined): BrowserWindow | undefined {
  return window?.exists() ? browserWindows.get(window) : undefined;
}

export function createHostWindow(options: WindowOptions, bridgeFolder: string): HostWindow {
  const { bounds, minimum, title, icon, background, bridge, partition, restricted = false } = options;
  // Bounds without an x centre the window. It starts hidden, and nothing in this function shows
  // it: the caller does that with show(), for example from onFirstRendered, so that no empty frame
  // flashes up.
  const browserWindow = new BrowserWindow({
    ...bounds,
    center: bounds.x === undefined,
    minWidth: minimum.width,
    minHeight: minimum.height,
    title,
    ...(icon ? { icon } : {}),
    backgroundColor: background,
    show: false,
    autoHideMenuBar: process.platform === "win32",
    maximizable: !restricted,
    fullscreenable: !restricted,
    webPreferences: {
      preload: join(bridgeFolder, `${bridge}.cjs`),
      sandbox: true,
      contextIsolation: true,
      nodeIntegration: false,
      webviewTag: false,
      devTools: !restricted,
      ...(partition ? { partition } : {}),
    },
  });
  const contents = browserWindow.webContents;
  if (restricted) {
    browserWindow.removeMenu();
    // Requests and silent checks are separate paths in Electron, so both are refused. The handlers
    // belong to the session and therefore hold for every page that shares it.
    contents.session.setPermissionRequestHandler((_contents, _permission, decide) => decide(false));
    contents.session.setPermissionCheckHandler(() => false);
  }
  if (options.fixedTitle) browserWindow.on("page-title-updated", (event) => event.preventDefault());
  contents.on("will-navigate", (event) => {
    if (!options.allowNavigation(event.url)) event.preventDefault();
  });
  contents.on("will-attach-webview", (event) => event.preventDefault());
  // Here preventDefault works the other way round: it overrules the page's wish to stay and lets
  // the unload go on.
  contents.on("will-prevent-unload", (event) => {
    if (options.overrulesUnload()) event.preventDefault();
  });
  contents.setWindowOpenHandler(({ url }) => {
    options.onNewWindow(url);
    return { action: "deny" };
  });

  const questions = new AbortController();
  // The page's script stands still until returnValue is set, so a box that fails must answer too,
  // with false. Button 0 is "确定", so a confirm gives true for response 0 and false for response 1,
  // which is also what an aborted box reports.
  contents.ipc.on("page:question", (event, message: string, isQuestion: boolean) => {
    const box = { ...pageQuestion(isQuestion, options.title, message), noLink: true, signal: questions.signal };
    const answer = (isAgreed: boolean) => (event.returnValue = isAgreed);
    dialog.showMessageBox(browserWindow, box).then(({ response }) => answer(response === 0), () => answer(false));
  });

  const window: HostWindow = {
    page: hostPageOf(contents),
    exists: () => !browserWindow.isDestroyed(),
    show() {
      if (browserWindow.isMinimized()) browserWindow.restore();
      browserWindow.show();
      browserWindow.focus();
    },
    hide: () => browserWindow.hide(),
    minimize: () => browserWindow.minimize(),
    maximize: () => browserWindow.maximize(),
    close: () => browserWindow.close(),
    state: () => ({
      bounds: browserWindow.getBounds(),
      normalBounds: browserWindow.getNormalBounds(),
      isMaximized: browserWindow.isMaximized(),
    }),
    setProgress: (value) => browserWindow.setProgressBar(value),
    onFirstRendered: (reaction) => void browserWindow.once("ready-to-show", () => reaction()),
    onCloseRequested: (reaction) =>
      void browserWindow.on("close", (event) => {
        if (!reaction()) event.preventDefault();
        else questions.abort(); // a page that waits for an answer cannot be unloaded
      }),
    onClosed: (reaction) => void browserWindow.once("closed", () => reaction()),
    onUnresponsive: (reaction) => void browserWindow.on("unresponsive", () => reaction()),
    onResponsive: (reaction) => void browserWindow.on("responsive", () => reaction()),
  };
  browserWindows.set(window, browserWindow);
  return window;
}
