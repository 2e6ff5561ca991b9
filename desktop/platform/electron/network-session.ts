/*
 * Wraps Electron sessions as the host's network interface, either by partition name or from a
 * session that another unit already owns. Both ways end in the same weak map, so one session has
 * one wrapper.
 */
import { session as sessions, type Session } from "electron";
import type { NetworkSession } from "../types";

const known = new WeakMap<Session, NetworkSession>();

/** A name without a prefix keeps the session in memory only. */
export function networkSession(partition?: string): NetworkSession {
  return wrapSession(partition ? sessions.fromPartition(partition) : sessions.defaultSession);
}

export function wrapSession(session: Session): NetworkSession {
  const existing = known.get(session);
  if (existing) return existing;
  const wrapped: NetworkSession = {
    direct: async () => {
      await session.setProxy({ mode: "direct" });
      // Open connections would go on using the earlier proxy, so they are closed after the switch.
      await session.closeAllConnections();
    },
    // The caller's init comes last and can override each of these defaults.
    fetch: (url, init) => session.fetch(url, { redirect: "error", credentials: "omit", cache: "no-store", ...init }),
    setHeaderRule: (pattern, name, value) =>
      session.webRequest.onBeforeSendHeaders({ urls: [pattern] }, ({ requestHeaders }, proceed) => {
        // Header names ignore case: without this filter a page's "x-token" would travel beside a
        // rule's "X-Token".
        const others = Object.entries(requestHeaders).filter(([key]) => key.toLowerCase() !== name.toLowerCase());
        proceed({ requestHeaders: { ...Object.fromEntries(others), [name]: value } });
      }),
    setRequestFilter: (allows) => session.webRequest.onBeforeRequest(({ url }, proceed) => proceed({ cancel: !allows(url) })),
  };
  known.set(session, wrapped);
  return wrapped;
}
