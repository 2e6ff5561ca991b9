/*
 * Validates what a page sends about a store before anything is started or unbound. An
 * authorization request needs a known business mode, then a signed-in session, then a ready local
 * service, and only after that is the address created. An unbind request goes straight to the
 * session and doesn't start the service. Both take an unknown payload and reject with an error at
 * the first check that fails.
 */
import type { SheinOAuthCapabilities, SheinStoreUnbindResult, StartupStatus } from "../../contracts/bridge";

const BUSINESS_MODES = new Set<unknown>(["SEMI_MANAGED", "SELF_OPERATED", "FULL_MANAGED"]);
/**
 * Five to 32 digits without a leading zero: "12345" passes, "01234" and "1234" do not.
 */
const STORE_ID = /^[1-9]\d{4,31}$/;
const DEFAULT_REASON = "用户在桌面客户端主动解绑店铺";

/** What the store channels ask of the account session. */
export interface StoreSession {
  getSheinOAuthCapabilities(): Promise<SheinOAuthCapabilities>;
  unbindSheinStore(unbind: { storeId: string; reason: string }): Promise<SheinStoreUnbindResult>;
}

export interface StoreChannelOptions {
  /** The account session while the member is signed in. */
  signedInSession(): StoreSession | undefined;
  startApiService(): Promise<StartupStatus>;
  createAuthorization(businessMode: string): Promise<{ authorizationUrl: string }>;
}

/** What the page may ask for a store: an authorization through the running Core, and the end of a binding. */
export function createStoreChannels({ signedInSession, startApiService, createAuthorization }: StoreChannelOptions) {
  return {
    async createSheinOAuthAuthorization(payload: unknown): Promise<{ authorizationUrl: string }> {
      // A null or missing payload becomes an empty object, so it fails the mode check instead of
      // the destructuring.
      const { businessMode } = (payload ?? {}) as { businessMode?: unknown };
      if (!BUSINESS_MODES.has(businessMode)) throw new Error("Unsupported SHEIN business mode.");
      if (!signedInSession()) throw new Error("Authorization is unavailable.");
      const { phase, message } = await startApiService();
      // A failed start can come back as a status whose phase is "error" rather than as a
      // rejection, so the phase has to be checked here.
      if (phase !== "ready") throw new Error(message || "本地服务尚未就绪，请稍后重试");
      return createAuthorization(businessMode as string);
    },

    async unbindSheinStore(payload: unknown): Promise<SheinStoreUnbindResult> {
      const record = (payload ?? {}) as { storeId?: unknown; reason?: unknown };
      // A numeric ID is accepted through String; a missing one, or 0, becomes "" and fails the
      // pattern.
      const storeId = String(record.storeId || "").trim();
      if (!STORE_ID.test(storeId)) throw new Error("Invalid SHEIN store ID.");
      const session = signedInSession();
      if (!session) throw new Error("Authorization is unavailable.");
      // Trimmed first, then cut to 200 UTF-16 units; a blank or non-string reason ends up as the
      // default one.
      const reason = typeof record.reason === "string" ? record.reason.trim().slice(0, 200) : "";
      return session.unbindSheinStore({ storeId, reason: reason || DEFAULT_REASON });
    },
  };
}
