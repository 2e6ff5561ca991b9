import type { BridgeTransport } from "../../../contracts/bridge";
import { showMenuOnAlt } from "./page-menu";
import type { HostMessage, PageMessage, PageSettings } from "./page-messages";

/** Put in front of this script by the host; never visible to the page. */
declare const hostSettings: PageSettings;

type Globals = Record<string, unknown>;

// This script runs in the page's own script world, before the page's first script. What the page may reach is
// the frozen bridge object alone: the way to the host stays in this closure, and its global is removed.
export function provide(expose: (transport: BridgeTransport) => { name: string; object: object }): void {
  const globals = globalThis as unknown as Globals;
  const post = globals[hostSettings.binding] as ((payload: string) => void) | undefined;
  delete globals[hostSettings.binding];
  if (!post || window.top !== window) return;

  const send = (message: PageMessage): void => post(JSON.stringify(message));
  const waiting = new Map<number, { resolve: (value: unknown) => void; reject: (error: Error) => void }>();
  const listeners = new Map<string, Set<{ listener: (value: unknown) => void }>>();
  let calls = 0;
  let asksBeforeUnload = true;

  const receive = (message: HostMessage): void => {
    if (message.kind === "push") {
      for (const { listener } of listeners.get(message.channel) ?? []) listener(message.value);
    } else if (message.kind === "unload-question") {
      asksBeforeUnload = message.asks;
    } else {
      const call = waiting.get(message.id);
      waiting.delete(message.id);
      if (message.kind === "result") call?.resolve(message.value);
      else call?.reject(new Error(message.message));
    }
  };
  Object.defineProperty(globals, hostSettings.receiver, { value: receive });

  const { name, object } = expose({
    invoke: (channel, ...args) =>
      new Promise((resolve, reject) => {
        const id = ++calls;
        // An omitted argument has to arrive as one, which a JSON list alone would turn into null.
        send({ kind: "invoke", id, channel, args: args.map((value) => ({ value })) });
        waiting.set(id, { resolve, reject });
      }),
    subscribe: (channel, listener) => {
      const entry = { listener };
      const entries = listeners.get(channel) ?? new Set();
      listeners.set(channel, entries.add(entry));
      return () => void entries.delete(entry);
    },
  });
  Object.defineProperty(globals, name, { value: Object.freeze(object), enumerable: true });

  // Makes the browser ask the host on every attempt to close the window.
  addEventListener("beforeunload", (event) => {
    if (asksBeforeUnload) event.preventDefault();
  });
  sendNavigationToHost(send);
  sendKeysToHost(send);
  if (hostSettings.menu.length > 0) showMenuOnAlt(hostSettings.menu, (index) => send({ kind: "menu", index }));
  if (hostSettings.fixedTitle) keepTitle(hostSettings.fixedTitle);
}

/** The page never leaves its document by itself: the host decides and navigates. */
function sendNavigationToHost(send: (message: PageMessage) => void): void {
  window.navigation.addEventListener("navigate", (event) => {
    if (event.hashChange || event.destination.sameDocument || event.downloadRequest !== null || !event.cancelable) return;
    event.preventDefault();
    send(event.navigationType === "reload" ? { kind: "reload" } : { kind: "navigate", url: event.destination.url });
  });
  window.open = (url) => {
    if (url) send({ kind: "new-window", url: new URL(url, document.baseURI).href });
    return null;
  };
  addEventListener("click", (event) => {
    const link = event.target instanceof Element ? event.target.closest<HTMLAnchorElement>("a[href][target]") : null;
    if (!link || event.defaultPrevented || link.download || link.target === "_self") return;
    event.preventDefault();
    send({ kind: "new-window", url: link.href });
  });
}

/** A reload by key would raise the same question as the close button, so the host does it. */
function sendKeysToHost(send: (message: PageMessage) => void): void {
  addEventListener(
    "keydown",
    (event) => {
      const command = event.ctrlKey || event.metaKey;
      const key = event.key.toLowerCase();
      const developerTools = key === "f12" || (command && event.shiftKey && ["i", "j", "c"].includes(key));
      if (key === "f5" || (command && key === "r")) send({ kind: "reload" });
      else if (!(developerTools && hostSettings.restricted)) return;
      event.preventDefault();
    },
    { capture: true },
  );
}

/** The page keeps the title that it gives itself, and the window the host's. */
function keepTitle(title: string): void {
  let own = "";
  addEventListener("DOMContentLoaded", () => {
    own = document.title;
    document.title = title;
    Object.defineProperty(document, "title", {
      get: () => own,
      set(value: unknown) {
        own = String(value);
      },
    });
  });
}
