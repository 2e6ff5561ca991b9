/*
 * Adapts electron-updater's NSIS updater to the host's update interface. The caller configures it
 * first, then checks, downloads and installs in separate steps, and hears of the results through
 * the event methods. Cancellations are handed out as small objects, and a weak map leads from each
 * back to the library's token.
 */
import electronUpdater from "electron-updater";
import type { UpdateCancellation, UpdateClient } from "../types";
import { wrapSession } from "./network-session";

/** The update client for Windows installers, with a network session of its own. */
export function createUpdateClient(): UpdateClient {
  const { CancellationToken, NsisUpdater } = electronUpdater;
  const updater = new NsisUpdater();
  const tokens = new WeakMap<UpdateCancellation, InstanceType<typeof CancellationToken>>();
  return {
    session: wrapSession(updater.netSession),
    configure({ feedUrl, isSupported, onError }) {
      // Kept before it is replaced below, so that the library's own test still runs after the
      // caller's.
      const ownTest = updater.isUpdateSupported;
      updater.logger = { info: () => {}, warn: () => {}, error: onError };
      // Nothing is downloaded or installed by itself: each step waits for its own call.
      updater.autoDownload = false;
      updater.autoInstallOnAppQuit = false;
      updater.autoRunAppAfterInstall = true;
      updater.allowPrerelease = false;
      updater.allowDowngrade = false;
      updater.disableDifferentialDownload = true;
      updater.disableWebInstaller = true;
      updater.setFeedURL({ provider: "generic", url: feedUrl, useMultipleRangeRequest: false });
      updater.isUpdateSupported = (release) => {
        // The result is ignored, so the caller can refuse a release only by throwing, which also
        // skips the library's own test.
        isSupported(release);
        return ownTest ? ownTest.call(updater, release) : true;
      };
    },
    check: async () => (await updater.checkForUpdates()) ?? undefined,
    // Only objects from createCancellation have a token here. For another object the lookup gives
    // undefined, and its cancel would not reach the download.
    download: (cancellation) => updater.downloadUpdate(tokens.get(cancellation)),
    createCancellation() {
      const token = new CancellationToken();
      const cancellation: UpdateCancellation = {
        cancel: () => token.cancel(),
        // A getter, because the state must be read from the token at the time of asking and not
        // copied at creation.
        get cancelled() {
          return token.cancelled;
        },
      };
      tokens.set(cancellation, token);
      return cancellation;
    },
    // The first argument asks for a visible installer instead of a silent one.
    quitAndInstall: () => updater.quitAndInstall(false, true),
    onAvailable: (reaction) => void updater.on("update-available", reaction),
    onNotAvailable: (reaction) => void updater.on("update-not-available", reaction),
    onProgress: (reaction) => void updater.on("download-progress", reaction),
    onError: (reaction) => void updater.on("error", reaction),
  };
}
