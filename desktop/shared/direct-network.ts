import type { NetworkSession } from "../platform/types";

type DirectSession = Pick<NetworkSession, "direct">;

const setups = new WeakMap<DirectSession, Promise<void>>();

/** Switches a session to connections without a proxy, once; a failed switch is tried again at the next call. */
export function ensureDirectSession(session: DirectSession | undefined): Promise<void> {
  if (!session) return Promise.reject(new Error("ERP 直连网络初始化失败"));
  const known = setups.get(session);
  if (known) return known;
  const setup = session.direct().catch((error: unknown) => {
    setups.delete(session);
    throw error;
  });
  setups.set(session, setup);
  return setup;
}

// The last one makes the runtime's own network client honour the others.
const PROXY_VARIABLES = new Set(["http_proxy", "https_proxy", "all_proxy", "node_use_env_proxy"]);

export const directChildEnvironment = (env: NodeJS.ProcessEnv): NodeJS.ProcessEnv =>
  Object.fromEntries(Object.entries(env).filter(([name]) => !PROXY_VARIABLES.has(name.toLowerCase())));
