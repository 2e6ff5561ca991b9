/*
 * Drives one browser page over its debugging session and presents it as a host page. Calls from
 * the page arrive through a binding, are matched to the frame they came from, and are answered by
 * evaluating a call to the receiver in the page. Browser events keep the loading, failure and
 * crash state and run the registered reactions. Everything that needs the session waits for the
 * attachment first, so methods may be called before the browser is up.
 */
import { pathToFileURL } from "node:url";
import type { ChannelSender, HostPage } from "../types";
import type { BrowserSession } from "./browser-connection";
import type { AnswerChannel } from "./channels";
import { trackFrames } from "./frames";
import type { HostMessage, PageMessage } from "./page-messages";
import { createReactions } from "./reactions";

/**
 * The binding is the name the page calls to reach the host, and the receiver is the name of the
 * function in the page that takes the host's messages.
 */
export interface PageAttachment {
  session: BrowserSession;
  binding: string;
  receiver: string;
}

export interface PageCollaborators {
  ready: Promise<PageAttachment>;
  answer: AnswerChannel;
  allowNavigation: (url: string) => boolean;
  onNewWindow: (url: string) => void;
  onMenu: (index: number) => void;
}

export interface ChromiumPage extends HostPage {
  /** True while the host itself unloads the page, so that an unload question is the page's own. */
  isAskedByHost(): boolean;
  agreesToClose(): Promise<boolean>;
  destroyed(): void;
}

/** The document may be gone or on its way: then nobody is left who could want the answer. */
const ignoreLost = (): void => {};

export function createHostPage({ ready, answer, allowNavigation, onNewWindow, onMenu }: PageCollaborators): ChromiumPage {
  const loaded = createReactions();
  const loadFailed = createReactions<Parameters<Parameters<HostPage["onLoadFailed"]>[0]>>();
  const consoleError = createReactions<Parameters<Parameters<HostPage["onConsoleError"]>[0]>>();
  const processGone = createReactions<Parameters<Parameters<HostPage["onProcessGone"]>[0]>>();
  const destroyed = createReactions();
  // Until the attachment is there no address is known, and the empty one stands for that.
  let topUrl = (): string => "";
  let isLoading = true;
  let isDestroyed = false;
  let isAskedByHost = false;
  let isGone = false;
  let failedUrl: string | undefined;

  // Awaits a promise the expression returns and gives back its value as plain data. An exception
  // in the page becomes a rejection here with the page's own description.
  const evaluate = async (expression: string, userGesture = false): Promise<unknown> => {
    const { session } = await ready;
    if (isGone) throw new Error("The page's process is gone"); // the browser would never answer
    const { result, exceptionDetails } = await session.send("Runtime.evaluate", { expression, userGesture, awaitPromise: true, returnByValue: true });
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result.value;
  };
  // Both the name and the message are written as JSON into the expression. A document without the
  // receiver skips the call, and void drops what the receiver returns, so nothing is awaited or
  // sent back. Losing the page is no error.
  const deliver = async (message: HostMessage): Promise<void> => {
    const { receiver } = await ready;
    await evaluate(`void globalThis[${JSON.stringify(receiver)}]?.(${JSON.stringify(message)})`).catch(ignoreLost);
  };
  /** Unloads the page for the host: only the page's own guard may still ask. False when the page stays. */
  const unload = async (action: (session: BrowserSession) => Promise<unknown>): Promise<boolean> => {
    const { session } = await ready;
    // The flag lasts until the outcome is known, so the dialog handler of the window can tell the
    // host's unloading from a press of the close button.
    isAskedByHost = true;
    await deliver({ kind: "unload-question", asks: false });
    // The first event decides: a closed question gives the member's or host's answer, while a
    // navigation or the end of the window means that nothing held the page back. The listeners are
    // set before the action, or an early event would be missed.
    const left = new Promise<boolean>((resolve) => {
      const answered = ({ result }: { result: boolean }): void => resolve(result);
      session.once("Page.javascriptDialogClosed", answered);
      session.once("Page.frameNavigated", () => resolve(true));
      session.once("Page.navigatedWithinDocument", () => resolve(true));
      destroyed.add(() => resolve(true));
    });
    await action(session);
    const isLeaving = await left;
    isAskedByHost = false;
    // The page stays, so its question about unloading is switched on again.
    if (!isLeaving) await deliver({ kind: "unload-question", asks: true });
    return isLeaving;
  };

  const page: ChromiumPage = {
    async load(target) {
      const { session } = await ready;
      const url = "url" in target ? target.url : pathToFileURL(target.file).href;
      // Only after the navigation: the empty page of a new window may still be loading.
      const finished = new Promise<void>((resolve) => {
        // The load event counts only when it follows a navigation, hence the nested listeners.
        session.once("Page.frameNavigated", () => session.once("Page.loadEventFired", () => resolve()));
      });
      let errorText: string | undefined;
      const isLeaving = await unload(async () => {
        ({ errorText } = await session.send("Page.navigate", { url }));
      });
      // Either the browser could not fetch the address or the page's guard kept the old document.
      // Both reject, with the address in the message.
      if (errorText || !isLeaving) throw new Error(`${errorText ?? "The page keeps its document"}: ${url}`);
      await finished;
    },
    reload: () => void unload((session) => session.send("Page.reload")).catch(ignoreLost),
    url: () => topUrl(),
    isLoading: () => isLoading,
    isDestroyed: () => isDestroyed,
    // Scripts of the host run as if the member had just acted, which the browser demands for some
    // actions such as copying.
    run: (script) => evaluate(script, true),
    send: (channel, value) => void deliver({ kind: "push", channel, value }),
    onLoaded: loaded.add,
    onLoadFailed: loadFailed.add,
    onConsoleError: consoleError.add,
    onProcessGone: processGone.add,
    onDestroyed: destroyed.add,
    isAskedByHost: () => isAskedByHost,
    agreesToClose: () => unload((session) => session.send("Page.close").catch(ignoreLost)),
    destroyed() {
      isDestroyed = true;
      destroyed.run();
    },
  };

  // An invocation is accepted from every frame, and the sender tells the answering channel which
  // one it was. All other messages act on the whole window and are taken from the top frame alone.
  const receive = async (sender: ChannelSender, message: PageMessage): Promise<void> => {
    if (message.kind === "invoke") {
      const { id, channel, args } = message;
      // A failed answer is turned into a message of its own under the same id, so the page can
      // reject the matching call. Only the error's text crosses over.
      const reply = await answer(sender, channel, args.map(({ value }) => value)).then(
        (value): HostMessage => ({ kind: "result", id, value }),
        (error: unknown): HostMessage => ({ kind: "failure", id, message: error instanceof Error ? error.message : String(error) }),
      );
      await deliver(reply);
    } else if (!sender.isTopFrame) {
      return;
    } else if (message.kind === "reload") {
      page.reload();
    } else if (message.kind === "menu") {
      onMenu(message.index);
    } else if (message.kind === "new-window") {
      onNewWindow(message.url);
    } else if (allowNavigation(message.url)) {
      await page.load({ url: message.url }).catch(ignoreLost);
    }
  };

  ready.then(({ session, binding }) => {
    // Its listeners come before the ones below, so a reaction to a navigation already reads the
    // new address.
    const frames = trackFrames(session);
    topUrl = frames.topUrl;
    session.on("Runtime.bindingCalled", ({ name, payload, executionContextId }) => {
      const frame = frames.ofContext(executionContextId);
      // Calls of other bindings are dropped, and so are calls from a context whose frame is no
      // longer known.
      if (name !== binding || !frame) return;
      void receive({ page, frameUrl: frame.url, isTopFrame: frame.isTop }, JSON.parse(payload) as PageMessage);
    });
    session.on("Page.frameNavigated", ({ frame }) => {
      if (frame.parentId) return;
      // A change of the address within the page is no load, and would never be followed by its end.
      isLoading = true;
      // A new document has a living process again, so evaluating is allowed once more after a
      // crash.
      isGone = false;
      failedUrl = frame.unreachableUrl;
      if (failedUrl) loadFailed.run({ errorCode: -2, errorDescription: "ERR_FAILED", url: failedUrl });
    });
    session.on("Page.loadEventFired", () => {
      if (!topUrl()) return; // the empty page that a new window begins with
      isLoading = false;
      // The error page fires a load event too. The failure was already told at its navigation, so
      // it must not count as loaded.
      if (failedUrl) return;
      // Without a gesture since its load the browser closes a page unasked.
      void evaluate("0", true).catch(ignoreLost);
      loaded.run();
    });
    session.on("Runtime.consoleAPICalled", ({ type, args, stackTrace }) => {
      if (type !== "error" && type !== "assert") return;
      const place = stackTrace?.callFrames[0];
      const message = args.map(({ value, description }) => (value === undefined ? (description ?? "") : String(value))).join(" ");
      // The browser counts lines from 0 and the host from 1, so 0 becomes 1. Without a stack the
      // result is -1 + 1 = 0, meaning no known line.
      consoleError.run({ line: (place?.lineNumber ?? -1) + 1, message, source: place?.url ?? "" });
    });
    session.on("Runtime.exceptionThrown", ({ exceptionDetails }) => {
      const { lineNumber, url, text, exception } = exceptionDetails;
      consoleError.run({ line: lineNumber + 1, message: exception?.description ?? text, source: url ?? "" });
    });
    session.on("Log.entryAdded", ({ entry }) => {
      if (entry.level === "error") consoleError.run({ line: entry.lineNumber ?? 0, message: entry.text, source: entry.url ?? "" });
    });
    session.on("Inspector.targetCrashed", () => {
      isGone = true;
      processGone.run({ reason: "crashed", exitCode: 0 });
    });
  }, ignoreLost);
  return page;
}
