import type { AppInfo, AuthorizationProfile, CloseSyncMode, InvokeChannel, InvokeChannels, StartupStatus } from "../../contracts/bridge";
import type { ChannelRegistrar, ChannelSender } from "../platform/types";
import type { createStoreChannels, StoreSession } from "./store-channels";

/** What answers the page on each channel. It checks the arguments, which come from the page, and may read `this`, the sender. */
export type PageHandlers<C extends InvokeChannel = InvokeChannel> = {
  [K in C]: (this: ChannelSender, ...args: unknown[]) => InvokeChannels[K]["result"] | Promise<InvokeChannels[K]["result"]>;
};

export type SenderCheck = (sender: ChannelSender) => void;

/**
 * The only way to answer the main window's page: a handler runs after the sender has been checked. Gives the handlers
 * back, for `main` puts those of all units together, and there a channel without one does not compile.
 */
export function registerHandlers<C extends InvokeChannel>(
  channels: Pick<ChannelRegistrar, "handle">,
  assertTrustedIpcSender: SenderCheck,
  handlers: PageHandlers<C>,
): PageHandlers<C> {
  for (const [channel, handler] of Object.entries<(this: ChannelSender, ...args: unknown[]) => unknown>(handlers)) {
    channels.handle(channel, (sender, ...args) => {
      assertTrustedIpcSender(sender);
      return handler.apply(sender, args);
    });
  }
  return handlers;
}

export interface ChannelRegistryOptions {
  channels: ChannelRegistrar;
  assertTrustedIpcSender: SenderCheck;
  appInfo(): AppInfo;
  getAuthorizationProfile(): AuthorizationProfile;
  startupStatus(): StartupStatus;
  /** The account session while the member is signed in. */
  signedInSession(): StoreSession | undefined;
  closeSyncPreference: { read(): CloseSyncMode; write(mode: unknown): Promise<CloseSyncMode> };
  stores: ReturnType<typeof createStoreChannels>;
  copyAuthorizationUrl(url: unknown): Promise<true>;
  logout(): Promise<true>;
  startApiService(): Promise<StartupStatus>;
  openLogs(): Promise<true>;
}

/** Registers the channels of the host itself; other units bring their own. */
export function registerIpcHandlers(host: ChannelRegistryOptions) {
  const { channels, assertTrustedIpcSender, signedInSession, stores, closeSyncPreference } = host;
  return registerHandlers(channels, assertTrustedIpcSender, {
    "app:get-info": host.appInfo,
    "app:get-startup-status": host.startupStatus,
    "app:get-cloud-close-sync-preference": closeSyncPreference.read,
    "app:set-cloud-close-sync-preference": closeSyncPreference.write,
    "app:get-authorization-profile": host.getAuthorizationProfile,
    "app:get-shein-oauth-capabilities": async () => {
      const session = signedInSession();
      if (!session) throw new Error("会员授权暂不可用，请重新登录后重试");
      return session.getSheinOAuthCapabilities();
    },
    "app:create-shein-oauth-authorization": stores.createSheinOAuthAuthorization,
    "app:copy-shein-authorization-url": host.copyAuthorizationUrl,
    "app:unbind-shein-store": stores.unbindSheinStore,
    "app:logout-authorization": host.logout,
    "app:retry-api": () => host.startApiService(),
    "app:open-logs": host.openLogs,
  });
}
