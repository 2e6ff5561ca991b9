/*
 * Keeps a React copy of the host's update state and offers the calls that change it. Pushed
 * states, the first answer and call results all pass through accept, which drops unknown ones and
 * announces new versions. Calls run one at a time behind a lock, apart from cancelling. Without a
 * host bridge the state stays idle and calls do nothing.
 */
import { useCallback, useEffect, useRef, useState } from "react";
import { hostBridge } from "../shared/bridge";
import { isKnownState, type UpdateState } from "./update-texts";

type HostCall = () => Promise<{ status?: string }> | undefined;

/** Follows the host's update controller; `onFound` runs once for each new version. */
export function useSoftwareUpdate(onFound: () => void) {
  const [state, setState] = useState<UpdateState>({ status: "idle", autoCheck: true });
  const [calling, setCalling] = useState(false);
  // A ref, because a second click can come before the calling state has been rendered.
  const locked = useRef(false);
  const mounted = useRef(true);
  const accepted = useRef(0);
  const announcedVersion = useRef("");
  // Holding the callback in a ref keeps accept stable, so a new onFound on each render doesn't
  // cause a new subscription.
  const announce = useRef(onFound);
  useEffect(() => {
    announce.current = onFound;
  });

  // A version equal to the last announced one updates the state without another announcement:
  // 1.2.3, 1.2.3, 1.2.4 announces twice.
  const accept = useCallback((next: { status?: string } | undefined) => {
    if (!mounted.current || !isKnownState(next)) return;
    accepted.current += 1;
    setState(next);
    if (next.status === "available" && next.version && next.version !== announcedVersion.current) {
      announcedVersion.current = next.version;
      announce.current();
    }
  }, []);

  useEffect(() => {
    // Set again here because the cleanup clears it and React's strict mode runs the effect a
    // second time on the same refs.
    mounted.current = true;
    const bridge = hostBridge();
    if (!bridge) return undefined;
    const unsubscribe = bridge.onSoftwareUpdateStatus(accept);
    // Noted before asking; any state accepted meanwhile raises the counter and makes the answer
    // stale.
    const before = accepted.current;
    bridge.getSoftwareUpdateStatus().then(
      // A pushed state is newer than the answer to a question asked before it.
      (current) => accepted.current === before && accept(current),
      (error: unknown) => console.error("The update state could not be read", error),
    );
    return () => {
      mounted.current = false;
      unsubscribe();
    };
  }, [accept]);

  const call = async (send: HostCall) => {
    if (locked.current) return;
    locked.current = true;
    setCalling(true);
    try {
      // With no bridge the result is undefined, which accept ignores.
      accept(await send());
    } catch (error) {
      console.error("The update call failed", error);
      if (mounted.current) {
        // The other fields survive, so a known version can still be offered for download.
        setState((current) => ({ ...current, status: "error", message: "暂时无法完成更新，请稍后重试。" }));
      }
    } finally {
      // Released on success and failure alike; otherwise one failed call would block the later
      // ones.
      locked.current = false;
      setCalling(false);
    }
  };

  return {
    state,
    calling,
    check: () => call(() => hostBridge()?.checkForSoftwareUpdate()),
    download: () => call(() => hostBridge()?.downloadSoftwareUpdate()),
    install: () => call(() => hostBridge()?.installSoftwareUpdate()),
    setAutoCheck: (enabled: boolean) => call(() => hostBridge()?.setSoftwareUpdateAutoCheck(enabled)),
    // Not behind the lock: a running download call must not keep the member from stopping it.
    cancelDownload: () => hostBridge()?.cancelSoftwareUpdate().then(accept, () => undefined),
  };
}
