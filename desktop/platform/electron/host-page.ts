/*
 * Presents an Electron WebContents as the host's own page interface. Commands pass straight
 * through to the contents, while event callbacks hand on plain values in the interface's terms
 * instead of Electron's event objects. A wrapper is made on the first request and held weakly
 * under its contents, so it does not keep a page alive.
 */
import { pathToFileURL } from "node:url";
import type { WebContents } from "electron";
import type { HostPage } from "../types";

const pages = new WeakMap<WebContents, HostPage>();

/** The same object for the same page, so that senders can be compared with it. */
export function hostPageOf(contents: WebContents): HostPage {
  const known = pages.get(contents);
  if (known) return known;
  const page: HostPage = {
    // A path needs escaping to become an address: a "#" in a folder name turns into "%23" instead
    // of starting a fragment.
    load: (target) => contents.loadURL("file" in target ? pathToFileURL(target.file).href : target.url),
    reload: () => contents.reload(),
    url: () => contents.getURL(),
    isLoading: () => contents.isLoadingMainFrame(),
    isDestroyed: () => contents.isDestroyed(),
    run: (script) => contents.executeJavaScript(script),
    send: (channel, value) => contents.send(channel, value),
    onLoaded: (reaction) => void contents.on("did-finish-load", () => reaction()),
    onLoadFailed: (reaction) =>
      void contents.on("did-fail-load", (_event, errorCode, errorDescription, url, isMainFrame) => {
        // A frame inside the page may fail while the page itself is fine, so such failures are
        // dropped.
        if (isMainFrame) reaction({ errorCode, errorDescription, url });
      }),
    onConsoleError: (reaction) =>
      void contents.on("console-message", ({ level, lineNumber, message, sourceId }) => {
        if (level === "error") reaction({ line: lineNumber, message, source: sourceId });
      }),
    onProcessGone: (reaction) => void contents.on("render-process-gone", (_event, details) => reaction(details)),
    onDestroyed: (reaction) => void contents.once("destroyed", () => reaction()),
  };
  pages.set(contents, page);
  return page;
}
