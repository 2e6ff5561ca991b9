/*
 * Keeps the state of the software update and moves it from check to download to installation. The
 * updater's events and the controller's own operations both change that state, and each change of
 * status is sent out as a copy. One `running` marker keeps operations from overlapping; a call
 * that does not fit the present state returns that state unchanged. A download needs the release
 * found by a check, and an installation needs the installer that a download verified. After
 * disposal no status changes any more.
 */
import { readFileSync } from "node:fs";
import type { SoftwareUpdateState, SoftwareUpdateStatus } from "../../contracts/bridge";
import type { UpdateCancellation, UpdateClient } from "../platform/types";
import { replaceFile } from "../shared/atomic-file";
import { friendlyError } from "./friendly-error";
import { isNewerVersion, UpdateError, validateRelease, verifyInstaller, type ReleaseSummary } from "./release-metadata";

const AUTO_CHECK_DELAY_MS = 8_000;

export interface WorkbenchUpdatesOptions {
  /** Nothing where this build cannot update itself. */
  updater: UpdateClient | undefined;
  currentVersion: string;
  preferencesPath: string;
  send(state: SoftwareUpdateState): void;
  confirmInstall(version: string): Promise<boolean>;
  /** Asked right before the installer starts: it needs an application that really ends. */
  mayQuit(): boolean;
  prepareNetwork(): Promise<void>;
}

export interface WorkbenchUpdates {
  getState(): SoftwareUpdateState;
  check(): Promise<SoftwareUpdateState>;
  download(): Promise<SoftwareUpdateState>;
  cancel(): SoftwareUpdateState;
  install(): Promise<SoftwareUpdateState>;
  setAutoCheck(value: unknown): Promise<SoftwareUpdateState>;
  start(): void;
  /** For the moment in which a quit has been accepted. */
  dispose(): void;
}

function readAutoCheck(path: string): boolean {
  try {
    // Only a stored `false` switches the check off; a file holding null or lacking the field
    // leaves it on.
    return (JSON.parse(readFileSync(path, "utf8")) as { autoCheck?: unknown } | null)?.autoCheck !== false;
  } catch {
    // Without a readable preference the check is on.
    return true;
  }
}

/**
 * NaN, missing and negative values become 0, so progress figures are never below zero.
 */
const amount = (value: number) => Math.max(0, Number(value) || 0);

export function createWorkbenchUpdates(options: WorkbenchUpdatesOptions): WorkbenchUpdates {
  const { updater, currentVersion, preferencesPath } = options;
  let state: SoftwareUpdateState = {
    currentVersion,
    autoCheck: readAutoCheck(preferencesPath),
    status: updater ? "idle" : "disabled",
  };
  // `metadata` is the complete announcement, kept to verify the installer against; `summary` is
  // the part that is shown.
  let release: { metadata: unknown; summary: ReleaseSummary } | undefined;
  let installer: string | undefined;
  let running: "check" | "download" | "install" | undefined;
  let cancellation: UpdateCancellation | undefined;
  let autoCheckTimer: NodeJS.Timeout | undefined;
  let isDisposed = false;

  // A copy, so a receiver cannot alter the controller's state through it.
  const getState = () => structuredClone(state);

  function setStatus(status: SoftwareUpdateStatus, fields: Partial<SoftwareUpdateState> = {}): void {
    if (isDisposed) return;
    // Builds the state anew: a message, percentage or version from the previous status disappears
    // unless it is passed again. The automatic check setting alone is carried over.
    state = { currentVersion, autoCheck: state.autoCheck, status, ...fields };
    options.send(getState());
  }

  const fail = (error: unknown) => setStatus("error", { ...release?.summary, message: friendlyError(error) });

  // Reached through the updater's event. The old release is dropped first, so an announcement that
  // fails validation leaves nothing to download. A valid but older one also fails: 2.1.274 offered
  // to 2.2.0 ends as an error.
  function announce(metadata: unknown): void {
    release = undefined;
    try {
      const summary = validateRelease(metadata);
      if (!isNewerVersion(summary.version, currentVersion)) throw new UpdateError();
      // Copied, so a later change to the updater's object cannot alter what the installer is
      // verified against.
      release = { metadata: structuredClone(metadata), summary };
      setStatus("available", { ...summary });
    } catch (error) {
      fail(error);
    }
  }

  function announceNone(metadata: unknown): void {
    try {
      // Even the news that nothing is newer must come with a valid release, otherwise the check
      // ends as an error.
      validateRelease(metadata);
      release = undefined;
      installer = undefined;
      setStatus("up_to_date", { checkedAt: new Date().toISOString() });
    } catch (error) {
      fail(error);
    }
  }

  updater?.onAvailable(announce);
  updater?.onNotAvailable(announceNone);
  updater?.onProgress(({ percent, transferred, bytesPerSecond }) => {
    // Progress can still arrive after a cancellation or once verification has begun; it must not
    // set the status back to "downloading".
    if (!release || !cancellation || cancellation.cancelled || state.status !== "downloading") return;
    setStatus("downloading", {
      ...release.summary,
      percent: Math.min(100, amount(percent)),
      transferred: amount(transferred),
      bytesPerSecond: amount(bytesPerSecond),
    });
  });
  updater?.onError((error) => {
    // An operation under way reports its own failure.
    if (running !== "check" && running !== "download") fail(error);
  });

  async function check(): Promise<SoftwareUpdateState> {
    // These states hold a transfer or a verified installer that a new check would throw away.
    const isSettled = ["downloading", "downloaded", "installing"].includes(state.status);
    if (!updater || isDisposed || running || isSettled) return getState();
    running = "check";
    release = undefined;
    installer = undefined;
    setStatus("checking");
    try {
      await options.prepareNetwork();
      // The updater's events set "available" or "up_to_date"; this method sets no status of
      // success itself. It only turns a missing or invalid result into an error.
      const result = await updater.check();
      if (!result) throw new UpdateError();
      validateRelease(result.updateInfo);
    } catch (error) {
      fail(error);
    } finally {
      running = undefined;
    }
    return getState();
  }

  async function download(): Promise<SoftwareUpdateState> {
    const isSettled = ["downloaded", "installing"].includes(state.status);
    if (!updater || isDisposed || running || isSettled || !release) return getState();
    const { metadata, summary } = release;
    // Kept in a local constant as well, since the shared variable is cleared at the end while this
    // run must still ask its own token.
    const token = updater.createCancellation();
    const reportCancelled = () => setStatus("available", { ...summary, message: "下载已取消，可以稍后重新下载。" });
    running = "download";
    cancellation = token;
    installer = undefined;
    setStatus("downloading", { ...summary, percent: 0 });
    try {
      await options.prepareNetwork();
      const files = await updater.download(token);
      // The updater may finish although it was cancelled, so a completed download is not taken as
      // proof that the member still wants it.
      if (token.cancelled) {
        reportCancelled();
        return getState();
      }
      // From here on `cancel` has no effect, because it acts only while the status is
      // "downloading".
      setStatus("verifying", { ...summary });
      if (files.length !== 1) throw new UpdateError();
      await verifyInstaller(files[0], metadata);
      // Set only after verification, so `installer` never names a file that failed it.
      installer = files[0];
      setStatus("downloaded", { ...summary });
    } catch (error) {
      // A cancelled transfer may also end as a rejection. The release stays known, so the status
      // returns to "available" and the download can be repeated.
      if (token.cancelled) reportCancelled();
      else fail(error);
    } finally {
      running = undefined;
      cancellation = undefined;
    }
    return getState();
  }

  function cancel(): SoftwareUpdateState {
    if (state.status === "downloading" && cancellation) {
      // Only signals the wish. "cancelling" lasts until the running download ends and reports the
      // release as available again.
      cancellation.cancel();
      setStatus("cancelling", { ...release?.summary });
    }
    return getState();
  }

  async function install(): Promise<SoftwareUpdateState> {
    if (!updater || isDisposed || running || state.status !== "downloaded" || !installer || !release) return getState();
    const { metadata, summary } = release;
    running = "install";
    try {
      // Declining leaves the status at "downloaded", so the member can be asked again later.
      if (!(await options.confirmInstall(summary.version)) || isDisposed) return getState();
      setStatus("verifying", { ...summary });
      // Verified a second time, because the file may have changed on disk since the download.
      await verifyInstaller(installer, metadata);
      // Asked after the verification, which takes time in which the application may have become
      // unable to quit.
      if (isDisposed || !options.mayQuit()) {
        setStatus("downloaded", { ...summary });
        return getState();
      }
      setStatus("installing", { ...summary });
      updater.quitAndInstall();
    } catch (error) {
      // The file is forgotten, but the release is kept: a new download can follow without another
      // check.
      installer = undefined;
      fail(error);
    } finally {
      running = undefined;
    }
    return getState();
  }

  function stopAutoCheck(): void {
    clearTimeout(autoCheckTimer);
    autoCheckTimer = undefined;
  }

  return {
    getState,
    check,
    download,
    cancel,
    install,

    async setAutoCheck(value) {
      if (typeof value !== "boolean") throw new UpdateError();
      // Written before the state changes, so a failed write rejects the call and leaves the old
      // setting in force.
      await replaceFile(preferencesPath, `${JSON.stringify({ autoCheck: value })}\n`);
      // Unlike `setStatus`, this keeps the present status and its fields, so a change during a
      // download does not hide the progress.
      state = { ...state, autoCheck: value };
      if (!value) stopAutoCheck();
      if (!isDisposed) options.send(getState());
      return getState();
    },

    start() {
      // A second call while the timer is pending does nothing, so there is at most one automatic
      // check waiting.
      if (!updater || !state.autoCheck || autoCheckTimer || isDisposed) return;
      autoCheckTimer = setTimeout(() => {
        autoCheckTimer = undefined;
        void check();
      }, AUTO_CHECK_DELAY_MS);
      // The waiting timer alone does not keep the process alive.
      autoCheckTimer.unref();
    },

    dispose() {
      // Set before the cancellation, so the download that this ends can no longer send a status.
      isDisposed = true;
      stopAutoCheck();
      cancellation?.cancel();
    },
  };
}
