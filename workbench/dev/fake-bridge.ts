// Development only: stands in for the desktop host when the page is opened in a plain browser with "?host" in its address.
// The console drives it: fakeHost.push("startup-status", {...}), fakeHost.profile.authorized = false, fakeHost.messages.push({...})
import type {
  AuthorizationProfile,
  MemberMessage,
  SoftwareUpdateState,
  StartupStatus,
  WindowBridge,
} from "../../contracts/bridge";

/**
 * Identifies the demo member; message answers repeat it from the profile as their dataId.
 */
const MEMBER = "5f0d3a52-6d1b-4c58-9f0e-2f8a7b1c9d10";

/**
 * Holds the state that the bridge's functions read when they are called. Changing a field from the
 * console therefore shows at the page's next question, but only push also tells the listeners.
 */
class FakeHost {
  startup: StartupStatus = { phase: "ready", message: "", timestamp: new Date().toISOString() };
  update: SoftwareUpdateState = { status: "up_to_date", currentVersion: "2.40.0", autoCheck: true };
  profile: AuthorizationProfile = {
    authorized: true,
    mode: "online",
    connectionStatus: "ready",
    username: "演示账号",
    dataId: MEMBER,
  };
  messages: MemberMessage[] = [];
  /**
   * Listeners by event name. A Set holds the same function once, however often it is registered.
   */
  private readonly listeners = new Map<string, Set<(value: unknown) => void>>();

  /**
   * Works in two steps: the event name gives a subscribe function, and subscribing gives the
   * function that unsubscribes. It is an arrow property, so this stays bound when the result is
   * handed to the page.
   */
  readonly listen = (event: string) => (listener: (value: never) => void) => {
    const listeners = this.listeners.get(event) ?? new Set();
    this.listeners.set(event, listeners.add(listener as (value: unknown) => void));
    return () => void listeners.delete(listener as (value: unknown) => void);
  };

  push(event: "startup-status" | "software-update-status", value: StartupStatus | SoftwareUpdateState) {
    // The state is stored before the listeners run, so one that asks for the status again gets the
    // new value.
    if (event === "startup-status") this.startup = value as StartupStatus;
    else this.update = value as SoftwareUpdateState;
    for (const listener of this.listeners.get(event) ?? []) listener(value);
  }
}

export function installFakeBridge() {
  // A bridge that is already there is never replaced. The parameter only has to be present:
  // "?host" without a value is enough.
  if (window.zarorEzudiro || !new URLSearchParams(window.location.search).has("host")) return;
  const host = new FakeHost();
  const known: Partial<WindowBridge> = {
    getAppInfo: async () => ({
      isPackaged: false,
      platform: "browser",
      version: host.update.currentVersion,
      tenant: {
        appId: "",
        appName: "Corvel ERP",
        appSubtitle: "",
        distributionCode: "",
        logoDataUrl: "",
        logoUrl: "",
        productName: "",
        storageNamespace: "",
        tenantCode: "",
      },
    }),
    getStartupStatus: async () => host.startup,
    onStartupStatus: host.listen("startup-status"),
    // The assignment is also the answer, so the page gets the new status from its call; listeners
    // are not told.
    retryApi: async () => (host.startup = { ...host.startup, phase: "ready" }),
    // Gives a copy, so a later change to a field from the console does not alter the profile the
    // page already holds.
    getAuthorizationProfile: async () => ({ ...host.profile }),
    getSoftwareUpdateStatus: async () => host.update,
    checkForSoftwareUpdate: async () => host.update,
    onSoftwareUpdateStatus: host.listen("software-update-status"),
    // Both the urgent list and the count are worked out from readAt at each call. With one read
    // urgent message, one unread urgent and one unread normal, urgent holds one message and
    // unreadCount is 2.
    listMemberMessages: async () => ({
      ok: true,
      dataId: host.profile.dataId,
      data: {
        items: host.messages,
        urgent: host.messages.filter((message) => message.priority === "urgent" && !message.readAt),
        unreadCount: host.messages.filter((message) => !message.readAt).length,
        nextCursor: "0",
        hasMore: false,
      },
    }),
    readMemberMessage: async ({ payload }) => {
      const readAt = new Date().toISOString();
      // Puts a changed copy in place of the message and builds a new array, so a list handed out
      // earlier keeps its old content. An unknown id changes nothing, yet the answer is still ok.
      host.messages = host.messages.map((item) => (item.id === payload.messageId ? { ...item, readAt } : item));
      return { ok: true, dataId: host.profile.dataId, data: { messageId: payload.messageId, readAt } };
    },
  };
  // Whatever the page asks beyond that fails like a host without the feature.
  const bridge = new Proxy(known, {
    // Known functions win. Another name starting with "on" gives a working subscription under that
    // full name, which push does not serve, and any other name gives a function that rejects. A
    // missing feature thus shows when it is called, not as an absent property.
    get: (target, name: keyof WindowBridge) =>
      target[name] ??
      (String(name).startsWith("on")
        ? host.listen(String(name))
        : () => Promise.reject(new Error(`The development bridge has no ${String(name)}`))),
  });
  Object.assign(window, { zarorEzudiro: bridge, fakeHost: host });
}
