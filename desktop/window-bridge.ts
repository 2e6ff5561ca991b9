/*
 * Gives the page a fixed set of functions in place of direct access to the transport. Three small
 * factories make nearly all of them: one for channels without arguments, one for channels with a
 * single argument and one for pushed values. Each binds its channel name when the object is built,
 * so the page can't choose a channel. Requests return the transport's promise, and listeners
 * return what `subscribe` returns. The finished object is frozen before it is handed out.
 */
import type { BridgeTransport, InvokeChannel, InvokeChannels, PushChannel, PushChannels, WindowBridge } from "../contracts/bridge";

/**
 * Picks the channels whose argument tuple fits `Args`: a channel that doesn't fit maps to never,
 * which vanishes from the union when the map is indexed. With `[]`, a channel declared as
 * `[string]` drops out, so giving it to `call` is a type error; with `[unknown]` it stays.
 */
type ChannelsWith<Args extends unknown[]> = {
  [C in InvokeChannel]: InvokeChannels[C]["args"] extends Args ? C : never;
}[InvokeChannel];

/** Builds the object that the main window's page finds under `name` before its first script runs. */
export function expose(transport: BridgeTransport): { name: "zarorEzudiro"; object: WindowBridge } {
  // Handlers count their arguments, so a call sends exactly what it declares, whatever the page passes.
  const call = <C extends ChannelsWith<[]>>(channel: C) =>
    () => transport.invoke(channel) as Promise<InvokeChannels[C]["result"]>;
  // Forwards the first argument and ignores the rest. It goes along even when it is undefined, so
  // the handler sees one argument in every case.
  const callWith = <C extends ChannelsWith<[unknown]>>(channel: C) =>
    (value: InvokeChannels[C]["args"][0]) => transport.invoke(channel, value) as Promise<InvokeChannels[C]["result"]>;
  // Each subscription gets a wrapper of its own, so adding the same function twice makes two
  // separate subscriptions. The wrapper hands on the value alone, and the result of `subscribe`
  // goes back to the caller as the way to end it.
  const listen = <C extends PushChannel>(channel: C) =>
    (listener: (value: PushChannels[C]) => void) =>
      transport.subscribe(channel, (value) => listener(value as PushChannels[C]));

  // The type annotation ties this list to the contract: a missing member, or a channel whose
  // arguments or result don't match, fails to compile.
  const object: WindowBridge = {
    downloadFile: callWith("app:download-file"),
    exportPublishedRecords: callWith("app:export-publish-records"),
    exportMiaoshou: callWith("app:export-miaoshou"),
    cancelMiaoshouExport: call("app:cancel-miaoshou-export"),
    onMiaoshouExportProgress: listen("app:miaoshou-export-progress"),
    getAppInfo: call("app:get-info"),
    getDataLocation: call("app:data-location-info"),
    chooseDataLocation: call("app:data-location-choose"),
    executeDataLocation: callWith("app:data-location-execute"),
    onDataLocationProgress: listen("app:data-location-progress"),
    checkForSoftwareUpdate: call("app:check-software-update"),
    getSoftwareUpdateStatus: call("app:get-software-update-status"),
    downloadSoftwareUpdate: call("app:download-software-update"),
    cancelSoftwareUpdate: call("app:cancel-software-update"),
    installSoftwareUpdate: call("app:install-software-update"),
    setSoftwareUpdateAutoCheck: callWith("app:set-software-update-auto-check"),
    onSoftwareUpdateStatus: listen("app:software-update-status"),
    getAuthorizationProfile: call("app:get-authorization-profile"),
    listMemberMessages: callWith("app:list-member-messages"),
    readMemberMessage: callWith("app:read-member-message"),
    getSheinOAuthCapabilities: call("app:get-shein-oauth-capabilities"),
    onSheinOAuthResult: (listener) => {
      // Checked before subscribing, so a wrong value fails at the caller's line. Otherwise null
      // would be wrapped without complaint and would throw only when the first result arrives.
      if (typeof listener !== "function") throw new TypeError("Authorization result listener must be a function");
      return listen("app:shein-oauth-result")(listener);
    },
    reviewOriginalPublish: callWith("app:original-publish-review"),
    createSheinOAuthAuthorization: callWith("app:create-shein-oauth-authorization"),
    copySheinAuthorizationUrl: callWith("app:copy-shein-authorization-url"),
    unbindSheinStore: callWith("app:unbind-shein-store"),
    getStartupStatus: call("app:get-startup-status"),
    getCloudCloseSyncPreference: call("app:get-cloud-close-sync-preference"),
    setCloudCloseSyncPreference: callWith("app:set-cloud-close-sync-preference"),
    getOrderAlertStatus: call("app:get-order-alert-status"),
    setOrderAlertPreferences: callWith("app:set-order-alert-preferences"),
    testOrderAlert: call("app:test-order-alert"),
    selectOrderAlertAudio: call("app:select-order-alert-audio"),
    resetOrderAlertAudio: call("app:reset-order-alert-audio"),
    previewOrderAlertAudio: call("app:preview-order-alert-audio"),
    onOrderAlertStatus: listen("app:order-alert-status"),
    onNewOrderAlert: listen("app:new-order-alert"),
    onOrdersSynced: listen("app:orders-synced"),
    // Written out instead of using `listen`, so that the listener is called with no argument at
    // all, even if the transport supplies a value.
    onOpenOrders: (listener) => transport.subscribe("app:open-orders", () => listener()),
    onStartupStatus: listen("app:startup-status"),
    openLogs: call("app:open-logs"),
    logoutAuthorization: call("app:logout-authorization"),
    retryApi: call("app:retry-api"),
  };
  // Freezing is shallow, which is enough to keep page scripts from replacing, adding or removing
  // functions, as the members are functions and not nested objects.
  return { name: "zarorEzudiro", object: Object.freeze(object) };
}
