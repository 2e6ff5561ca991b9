/*
 * Builds a host window from a launched browser and keeps its state, dialogs, downloads and closing
 * in step with it. Launching comes first, then attaching prepares the session, and commands given
 * earlier wait for that. Closing runs through one path that asks the host and then the page, and
 * every way to the end meets in a single shared ending. A heartbeat finds out whether the page
 * still answers.
 */
import { randomBytes } from "node:crypto";
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { pageQuestion } from "../page-question";
import type { Dialogs, HostWindow, Rectangle, WindowOptions, WindowState } from "../types";
import type { BrowserSession } from "./browser-connection";
import type { LaunchBrowser, LaunchedWindow } from "./browser-launcher";
import type { AnswerChannel } from "./channels";
import type { MeasuredDisplays } from "./displays";
import { placeDownloads } from "./downloads";
import { applyHeaderRules, type HeaderRule } from "./header-rules";
import { createHostPage, type PageAttachment } from "./host-page";
import type { PageSettings } from "./page-messages";
import { createReactions } from "./reactions";

export interface ChromiumWindow extends HostWindow {
  /** Closes the window as its close button does; resolves with false when it stays. */
  requestClose(): Promise<boolean>;
  copyText(text: string): Promise<void>;
}

/** The browser profile of windows without a session of their own. */
export const DEFAULT_PROFILE = "default";

const HEARTBEAT_MS = 10_000;

/** An item of the application menu that is the host's own. */
export interface MenuAction {
  label: string;
  action: () => void;
}

interface WindowCollaborators {
  options: WindowOptions;
  launch: LaunchBrowser;
  bridgeFolder: string;
  answer: AnswerChannel;
  headerRules: readonly HeaderRule[];
  menu: readonly MenuAction[];
  dialogs: Dialogs;
  displays: MeasuredDisplays;
}

/** The window was closed in the middle of it, or never opened; `load` reports the latter. */
const ignoreLost = (): void => {};

export function createHostWindow(collaborators: WindowCollaborators): ChromiumWindow {
  const { options, dialogs } = collaborators;
  const firstRendered = createReactions();
  const closeRequested = createReactions<[], boolean>();
  const closed = createReactions();
  const unresponsive = createReactions();
  const responsive = createReactions();
  let exists = true;
  // Callers read the state without waiting, so this copy is filled from the options and renewed
  // after window commands and before closing.
  let state: WindowState = {
    bounds: { x: 0, y: 0, ...options.bounds },
    normalBounds: { x: 0, y: 0, ...options.bounds },
    isMaximized: false,
  };

  const launched = collaborators.launch({
    profile: options.partition ?? DEFAULT_PROFILE,
    keepProfile: options.partition === undefined,
    bounds: options.bounds,
    title: options.title,
    background: options.background,
  });
  const attached = launched.then((window) => attach(window, collaborators));
  const page = createHostPage({
    ready: attached,
    answer: collaborators.answer,
    allowNavigation: options.allowNavigation,
    onNewWindow: options.onNewWindow,
    // The page knows the items by the position of their labels alone. An index without an item
    // does nothing.
    onMenu: (index) => collaborators.menu[index]?.action(),
  });

  const command = (run: (session: BrowserSession) => Promise<unknown>): void => {
    // A window that closes meanwhile has nothing left to be arranged.
    attached.then(({ session }) => run(session)).catch(() => {});
  };
  const refreshState = async (session: BrowserSession): Promise<void> => {
    const { bounds } = await session.send("Browser.getWindowForTarget");
    const isMaximized = bounds.windowState === "maximized";
    const current: Rectangle = { x: bounds.left ?? 0, y: bounds.top ?? 0, width: bounds.width ?? 0, height: bounds.height ?? 0 };
    // A minimized window keeps its last known state, so its place is not lost.
    if (bounds.windowState === "minimized") return;
    // A window of 800 by 600 that is maximized to 1440 by 900 gets the large size as bounds and
    // keeps 800 by 600 as normal bounds.
    state = { bounds: current, normalBounds: isMaximized ? state.normalBounds : current, isMaximized };
  };
  const setWindowState = (windowState: "normal" | "minimized" | "maximized") => async (session: BrowserSession) => {
    const { windowId } = await session.send("Browser.getWindowForTarget");
    await session.send("Browser.setWindowBounds", { windowId, bounds: { windowState } });
    await refreshState(session);
  };
  let ending: Promise<void> | undefined;
  // The first call starts the ending and later ones get the same promise, so the closed reactions
  // run once even when the browser's exit and a close request coincide.
  const end = (): Promise<void> =>
    (ending ??= (async () => {
      // This is set before the first wait, so a pending close request or heartbeat sees at once
      // that the window is over.
      exists = false;
      clearInterval(heartbeat);
      await launched.then((window) => window.end()).catch(ignoreLost);
      page.destroyed();
      closed.run();
    })());

  const requestClose = async (): Promise<boolean> => {
    // Asking for the bounds serves twice: it records the last place of the window for the closed
    // reactions, and it shows whether the browser still answers.
    const arrangement = attached.then(({ session }) => refreshState(session));
    const isUsable = await arrangement.then(() => true, () => false);
    if (!exists) return true;
    if (!isUsable) {
      await end(); // its browser never came up, or is gone
      return true;
    }
    // The host is asked before the page, and a single false keeps the window open.
    if (closeRequested.run().includes(false)) return false;
    // If the host overrules unloading, the page is not asked at all.
    if (!options.overrulesUnload() && !(await page.agreesToClose())) return false;
    await end();
    return true;
  };

  const answerDialog = async (session: BrowserSession, { type, message }: { type: string; message: string }): Promise<void> => {
    const answer = (accept: boolean) => session.send("Page.handleJavaScriptDialog", { accept });
    if (type === "beforeunload") {
      const isCloseButton = !page.isAskedByHost();
      // A press of the close button is first refused, so that closing goes through the host's own
      // path. The refusal must come before the request, because that path evaluates in the page,
      // which stands still while its dialog is open. When the host itself is unloading, the page
      // may leave only if the host overrules its guard.
      await answer(!isCloseButton && options.overrulesUnload());
      if (isCloseButton) await requestClose();
      return;
    }
    const isQuestion = type === "confirm";
    const choice = await dialogs.messageBox({ parent: window, ...pageQuestion(isQuestion, options.title, message) });
    // The first button accepts. The message box returns only an index and no text, so a prompt is
    // dismissed whatever was pressed.
    await answer(choice === 0 && type !== "prompt");
  };

  const downloads = {
    choosePath: (name: string) => dialogs.chooseSavePath({ parent: window, title: "保存文件", defaultPath: name }),
    tellFailure: (name: string) => dialogs.errorBox("文件没有保存", `${name}\n请检查所选文件夹能否写入、磁盘空间是否足够，然后重试。`),
  };

  launched.then(({ browser, session, targetId, closed: lost, folder }) => {
    // The browser can also go by itself, and then the window ends without any question.
    void lost.then(end);
    session.on("Page.javascriptDialogOpening", (dialog) => {
      isAsking = true;
      void answerDialog(session, dialog).catch(ignoreLost);
    });
    session.on("Page.javascriptDialogClosed", () => (isAsking = false));
    placeDownloads(browser, join(folder, "downloads"), downloads).catch(ignoreLost);
    // What the bridge script did not catch: no window of the page's own stays open.
    browser.on("Target.targetCreated", ({ targetInfo }) => {
      // The window's own page and targets such as workers are left alone. Any other page is handed
      // to the host as an address and closed.
      if (targetInfo.type !== "page" || targetInfo.targetId === targetId) return;
      options.onNewWindow(targetInfo.url);
      void browser.send("Target.closeTarget", { targetId: targetInfo.targetId }).catch(ignoreLost);
    });
  }, end); // without its browser there is no window

  let isResponsive = true;
  let isAsking = false; // the page stands still until its question is answered, which is no hang
  const heartbeat = setInterval(() => {
    void (async () => {
      const { session } = await attached;
      const answer = session.send("Runtime.evaluate", { expression: "0" });
      // A beat waits 5 of its 10 seconds, so it is decided before the next one starts. If the
      // session rejects, the beat is dropped without a verdict.
      const answered = await Promise.race([answer.then(() => true), wait(HEARTBEAT_MS / 2, false, { ref: false })]);
      // Only a change is told: with a responsive page, a hundred good answers tell nothing and the
      // first missed one runs the unresponsive reactions.
      if (answered === isResponsive || isAsking || !exists) return;
      isResponsive = answered;
      (answered ? responsive : unresponsive).run();
    })().catch(ignoreLost);
  }, HEARTBEAT_MS);
  // The timer alone must not keep the process running.
  heartbeat.unref();

  let isFirstLoad = true;
  page.onLoaded(() => {
    // Reloads and later pages do not count as a first rendering.
    if (!isFirstLoad) return;
    isFirstLoad = false;
    // A covered window paints nothing, so the wait has an end.
    const painted = page.run("new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))");
    void Promise.race([painted, wait(500)]).then(() => exists && firstRendered.run(), ignoreLost);
  });

  const window: ChromiumWindow = {
    page,
    exists: () => exists,
    show: () => command(async (session) => {
      const { bounds } = await session.send("Browser.getWindowForTarget");
      // Only a minimized window is restored. Setting a maximized one to normal would shrink it.
      if (bounds.windowState === "minimized") await setWindowState("normal")(session);
      await session.send("Page.bringToFront");
    }),
    hide: () => command(setWindowState("minimized")), // the browser cannot hide a window
    minimize: () => command(setWindowState("minimized")),
    maximize: () => command(setWindowState("maximized")),
    close: () => void requestClose().catch(ignoreLost),
    state: () => state,
    setProgress: () => {},
    onFirstRendered: firstRendered.add,
    onCloseRequested: closeRequested.add,
    onClosed: closed.add,
    onUnresponsive: unresponsive.add,
    onResponsive: responsive.add,
    requestClose,
    // Running with a user gesture matters here, since the browser may refuse the copy command
    // without one. A refusal rejects the promise.
    copyText: (text) => page.run(copyExpression(text)).then(() => {}),
  };
  return window;
}

/**
 * Readies the session before the host loads anything: loading waits for the returned attachment,
 * so the bridge, the binding and the header rules are in place for the first document.
 */
async function attach({ browser, session }: LaunchedWindow, collaborators: WindowCollaborators): Promise<PageAttachment> {
  const { options, bridgeFolder, headerRules, displays, menu } = collaborators;
  // The names are random for each window, 24 hexadecimal digits after the prefix, and the bridge
  // learns them from these settings.
  const settings: PageSettings = {
    binding: `host${randomBytes(12).toString("hex")}`,
    receiver: `page${randomBytes(12).toString("hex")}`,
    fixedTitle: options.fixedTitle ? options.title : null,
    restricted: options.restricted ?? false,
    menu: options.restricted ? [] : menu.map(({ label }) => label),
  };
  const bridge = readFileSync(join(bridgeFolder, `${options.bridge}.js`), "utf8");
  if (options.restricted) await browser.send("Browser.grantPermissions", { permissions: [] }); // refuses every permission that is not in the list
  // The settings and the bridge share one block in the injected script, so the constant does not
  // become a global of the page. If any command fails, attaching fails as a whole.
  await Promise.all([
    displays.measure(session),
    session.send("Runtime.enable"),
    session.send("Log.enable"),
    session.send("Inspector.enable"),
    session.send("Runtime.addBinding", { name: settings.binding }),
    session.send("Page.addScriptToEvaluateOnNewDocument", { source: `{ const hostSettings = ${JSON.stringify(settings)};\n${bridge}\n}` }),
    applyHeaderRules(session, headerRules),
  ]);
  return { session, binding: settings.binding, receiver: settings.receiver };
}

/** Copies without touching the page's document, selection or focus. */
function copyExpression(text: string): string {
  // The listener puts the text on the clipboard in place of the selection. Capturing at the window
  // lets it act before the document's handlers, which then do not see the event, and it serves for
  // one copy only. JSON turns the text into a string literal, so quotes and line breaks in it
  // cannot end the script early.
  return `addEventListener("copy", (event) => {
    event.clipboardData.setData("text/plain", ${JSON.stringify(text)});
    event.preventDefault();
    event.stopImmediatePropagation();
  }, { capture: true, once: true });
  if (!document.execCommand("copy")) throw new Error("The clipboard is not available");`;
}
