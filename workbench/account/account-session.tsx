/*
 * Keeps the member's identity for all components under the provider. On mount and at every refresh
 * the host bridge is asked for the authorization profile, which becomes a session and is shared
 * through the context along with a loading flag. A logout also goes through the bridge and then
 * sets the signed-out session itself; only a failed one reads the identity again.
 */
import { createContext, useCallback, useContext, useEffect, useMemo, useRef, useState, type ReactNode } from "react";
import type { AuthorizationProfile } from "../../contracts/bridge";
import { hostBridge } from "../shared/bridge";

export interface PageAccountSession {
  authenticated: boolean;
  user?: { id: string; data_id: string | undefined; display_name: string };
  /** The host has let the member go, but could not finish the logout: only a restart leads back to a sign-in. */
  needsRestart?: boolean;
}

interface Account {
  /** Absent until the first read has finished, and after a failed one. */
  session: PageAccountSession | undefined;
  loading: boolean;
  refresh(): Promise<void>;
  logout(): Promise<PageAccountSession>;
}

/**
 * One shared object: readIdentity recognises a signed-out profile by comparing with this very
 * reference.
 */
const SIGNED_OUT: PageAccountSession = { authenticated: false };

export function sessionOf(profile: AuthorizationProfile): PageAccountSession {
  if (!profile.authorized || profile.mode !== "online") return SIGNED_OUT;
  // An empty dataId leaves data_id undefined, and the username then serves as id.
  const { dataId, username } = profile;
  return {
    authenticated: true,
    user: { id: dataId || username, data_id: dataId || undefined, display_name: username },
  };
}

const AccountContext = createContext<Account | undefined>(undefined);

export function useAccount(): Account {
  const context = useContext(AccountContext);
  if (!context) throw new Error("useAccount 必须在 AccountProvider 中使用");
  return context;
}

export function AccountProvider({ children }: { children: ReactNode }) {
  const [session, setSession] = useState<PageAccountSession>();
  const [loading, setLoading] = useState(true);
  const mounted = useRef(true);

  const readIdentity = useCallback(async () => {
    // Without a bridge the profile stays undefined, so the session is signed out but asks for no
    // restart.
    let next: PageAccountSession | undefined = SIGNED_OUT;
    let needsRestart = false;
    try {
      const profile = await hostBridge()?.getAuthorizationProfile();
      if (profile) next = sessionOf(profile);
      // The workbench opens for a member only.
      needsRestart = profile !== undefined && next === SIGNED_OUT;
    } catch (error) {
      console.error("The member's identity could not be read", error);
      next = undefined;
    }
    if (!mounted.current) return;
    // The current user is kept beside the restart flag, so the panel can still name the member. A
    // later read that finds a member replaces the whole session and drops the flag.
    setSession((current) => (needsRestart ? { ...(current ?? SIGNED_OUT), needsRestart } : next));
    setLoading(false);
  }, []);

  const refresh = useCallback(() => {
    setLoading(true);
    return readIdentity();
  }, [readIdentity]);

  const logout = useCallback(async () => {
    try {
      await hostBridge()?.logoutAuthorization();
    } catch (error) {
      // The host may have changed its state before it failed, so the session is read again.
      // readIdentity catches its own errors, which leaves the logout's error to reach the caller.
      await readIdentity();
      throw error;
    }
    setSession(SIGNED_OUT);
    return SIGNED_OUT;
  }, [readIdentity]);

  useEffect(() => {
    // Set here and not only at creation, because an effect that runs again follows a cleanup that
    // cleared it.
    mounted.current = true;
    void readIdentity();
    return () => {
      mounted.current = false;
    };
  }, [readIdentity]);

  const context = useMemo(() => ({ session, loading, refresh, logout }), [session, loading, refresh, logout]);
  return <AccountContext value={context}>{children}</AccountContext>;
}
