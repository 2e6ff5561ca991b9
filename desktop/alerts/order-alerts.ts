/*
 * Joins the notifier, which polls for orders, with the audio controller, which plays their sound,
 * for a single signed-in member. Both get their permissions as functions that are evaluated at
 * each call, so a logout, a quit or a reloading window takes effect without rebuilding anything.
 * The result offers start, stop and dispose to the member services and registers the channels for
 * the window.
 */
import { registerHandlers, type SenderCheck } from "../channels/channel-registry";
import type { ChannelRegistrar, HostWindow, Platform } from "../platform/types";
import type { QuitSequence } from "../quit/quit-sequence";
import type { RunState } from "../run/run-state";
import { LOCAL_API_BASE_URL, type RunValues } from "../run/run-values";
import type { StartupStatusHolder } from "../run/startup-status";
import { createOrderNotifier } from "./order-notifications";
import { createOrderAudioController } from "./order-sound";
import { installOrderAudioIpc } from "./order-sound-ipc";

export interface OrderAlertsOptions {
  platform: Pick<Platform, "dialogs" | "notifications">;
  run: RunValues;
  state: RunState;
  status: StartupStatusHolder;
  quit: QuitSequence;
  openMainWindow(): HostWindow | undefined;
}

export type OrderAlerts = ReturnType<typeof createOrderAlerts>;

/** The new-order alerts of the member who has just signed in. */
export function createOrderAlerts({ platform, run, state, status, quit, openMainWindow }: OrderAlertsOptions) {
  // Fixed at creation: the files belong to this member even if another one signs in later.
  const accountId = state.member()?.dataId ?? "";
  const isSignedIn = () => !quit.isQuitting() && state.authorizationProfile().authorized;
  const audioChanged = (message?: string) => {
    // `notifier` is declared further down because it needs `audio` first. That works as long as
    // this callback is not run before both exist.
    if (isSignedIn()) notifier.audioChanged(message);
  };

  const audio = createOrderAudioController({
    directory: run.userDataDir,
    accountId,
    // Being signed in is not enough; after a change of member this controller must not alter
    // settings for the former one.
    canConfigure: () => isSignedIn() && state.member()?.dataId === accountId,
    async chooseFile(dialog) {
      const parent = state.openWindow();
      if (!parent) throw new Error("请先打开软件主窗口");
      return platform.dialogs.chooseFile({ ...dialog, parent });
    },
    onChange: audioChanged,
    onFallback: audioChanged,
  });
  const notifier = createOrderNotifier({
    directory: run.userDataDir,
    accountId,
    baseUrl: LOCAL_API_BASE_URL,
    localToken: run.localApiToken,
    push: state.push,
    notifications: platform.notifications,
    // Comparing with `false` matters: without a window the chain gives `undefined`, which must not
    // count as loaded.
    canRun: () => isSignedIn() && status.current().phase === "ready" && state.openWindow()?.page.isLoading() === false,
    speaker: audio,
    audioState: audio.state,
    onOpenOrders() {
      // A notification can outlive the session, so a click after logout opens nothing.
      const window = isSignedIn() ? openMainWindow() : undefined;
      window?.show();
      window?.page.send("app:open-orders");
    },
  });

  return {
    start: notifier.start,
    stop: notifier.stop,
    dispose() {
      // The notifier goes first, since it speaks through `audio`.
      notifier.stop();
      audio.dispose();
    },
    register: (channels: ChannelRegistrar, assertTrustedIpcSender: SenderCheck) => ({
      ...registerHandlers(channels, assertTrustedIpcSender, {
        "app:get-order-alert-status": notifier.state,
        "app:set-order-alert-preferences": notifier.configure,
        "app:test-order-alert": notifier.test,
      }),
      ...installOrderAudioIpc({ channels, assertTrustedIpcSender, audio, notifier }),
    }),
  };
}
