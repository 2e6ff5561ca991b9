import type { NetworkSession } from "../types";
import type { HeaderRule } from "./header-rules";

/** The host's own requests go through Node: it keeps no cookies and no cache, and uses no proxy by itself. */
export function createNetworkSessions(): {
  session: (partition?: string) => NetworkSession;
  /** The rules of a session's pages; filled while the host starts, applied by every window created later. */
  headerRules: (partition?: string) => HeaderRule[];
} {
  const entries = new Map<string, { rules: HeaderRule[]; session: NetworkSession }>();
  const entry = (partition = ""): { rules: HeaderRule[]; session: NetworkSession } => {
    const known = entries.get(partition);
    if (known) return known;
    const rules: HeaderRule[] = [];
    let allows: (url: string) => boolean = () => true;
    const session: NetworkSession = {
      direct: async () => {},
      fetch: async (url, init) => {
        if (!allows(url)) throw new TypeError(`The session refuses requests to ${new URL(url).origin}`);
        return fetch(url, { redirect: "error", credentials: "omit", cache: "no-store", ...init });
      },
      setHeaderRule: (pattern, name, value) => void rules.push({ pattern, name, value }),
      setRequestFilter: (filter) => {
        allows = filter;
      },
    };
    const created = { rules, session };
    entries.set(partition, created);
    return created;
  };
  return { session: (partition) => entry(partition).session, headerRules: (partition) => entry(partition).rules };
}
