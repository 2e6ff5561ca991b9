import { ensureDirectSession } from "../shared/direct-network";
import type { Platform } from "../platform/types";
import type { AccountFetch } from "./types";

/** The road of all member-service traffic: a partition of its own, without proxy, cookies, cache and redirects. */
export function createAuthorizationFetch(platform: Pick<Platform, "session">): AccountFetch {
  const session = platform.session("authorization-network");
  return async (url, init) => {
    await ensureDirectSession(session);
    return session.fetch(url, { ...init, credentials: "omit", cache: "no-store", redirect: "error" });
  };
}
