/*
 * Holds the state behind the account's store list and decides which reply may write to it. Plain
 * reads happen on mount, on polling, on request and after an authorisation event, and a reply
 * counts only while its request is still the current one. A sync or a mode confirmation runs
 * through one shared promise, cancels the pending read first and holds off polling until it ends.
 * Unless the component has gone by then, `onSynced` follows, so the local stores are read again
 * too.
 */
import { useCallback, useEffect, useRef, useState } from "react";
import type { CloudBindingSnapshot } from "../../contracts/core/stores";
import { useLatestRequestController } from "../shared/requests/latest-request";
import { useVisibilityPolling } from "../shared/requests/visibility-polling";
import { confirmStoreMode, readCloudBindings, syncCloudBindings, type StoreModeConfirmation } from "./cloud-bindings-api";
import { STORE_AUTHORIZED_EVENT, STORE_UNBOUND_EVENT } from "./store-events";
import { externalStoreId } from "./store-management-model";

const POLL_INTERVAL_MS = 15_000;

export type StoreWorkspace = ReturnType<typeof useStoreWorkspace>;

/** Keeps the account's list of stores in step with the Core. `onSynced` reads the stores of this computer again. */
export function useStoreWorkspace(onSynced: () => Promise<void>) {
  const [snapshot, setSnapshot] = useState<Partial<CloudBindingSnapshot>>({ stores: [] });
  const [loading, setLoading] = useState(true);
  const [busy, setBusy] = useState(false);
  const [readingError, setReadingError] = useState("");
  const [syncError, setSyncError] = useState("");
  const [notice, setNotice] = useState("");
  const mounted = useRef(false);
  const syncing = useRef<Promise<void>>(undefined);
  const requests = useLatestRequestController();
  // The callbacks reach the newest `onSynced` through this ref. If they depended on the function
  // itself, a caller passing a new one on each render would rerun the mount effect and with it the
  // first read.
  const latestOnSynced = useRef(onSynced);
  useEffect(() => {
    latestOnSynced.current = onSynced;
  });

  const readStatus = useCallback(() => {
    const request = requests.begin();
    return readCloudBindings(request.signal).then(
      (reply) => {
        // A superseded read leaves everything alone, including `loading`, which then belongs to
        // whatever replaced it.
        if (!request.isCurrent()) return;
        setSnapshot(reply);
        setReadingError(reply.error ?? "");
        setLoading(false);
      },
      (failure: unknown) => {
        if (!request.isCurrent()) return;
        console.warn("The account's stores could not be read", failure);
        setReadingError("账号店铺状态暂时无法刷新，保留已有内容；请稍后同步核对。");
        setLoading(false);
      },
    );
  }, [requests]);

  const follow = useCallback(async () => {
    // During an exchange a poll does nothing, since the reply of the exchange fills the snapshot
    // itself.
    if (syncing.current) return;
    setLoading(true);
    await readStatus();
  }, [readStatus]);

  /** The seller looks for himself: what came of a sync is told by the list. */
  const read = () => {
    setSyncError("");
    return follow();
  };

  const exchange = useCallback(async (confirmation?: StoreModeConfirmation) => {
    // An older read must not overwrite the reply to come. Its handlers will return early, so
    // `loading` has to be cleared here.
    requests.cancel();
    setLoading(false);
    setBusy(true);
    setReadingError("");
    setSyncError("");
    setNotice("");
    try {
      const reply = await (confirmation ? confirmStoreMode(confirmation) : syncCloudBindings());
      if (!mounted.current) return;
      setSnapshot(reply);
      setReadingError(reply.error ?? "");
      if (!reply.error) setNotice(confirmation ? "店铺接入信息已提交" : "账号店铺已同步");
      await latestOnSynced.current();
    } catch (failure) {
      if (!mounted.current) return;
      console.warn("The account's stores could not be synchronised", failure);
      setSyncError("暂时无法确认同步结果，请刷新核对；不会自动重复提交接入操作。");
      // `readStatus` is called directly because `syncing.current` is still set here and `follow`
      // would return at once.
      await Promise.all([readStatus(), latestOnSynced.current()]); // It may have been carried out.
    } finally {
      // Cleared on every way out, even after unmounting; otherwise `sync` would keep handing out
      // this settled promise and start nothing new.
      syncing.current = undefined;
      if (mounted.current) setBusy(false);
    }
  }, [readStatus, requests]);

  // A call that arrives during an exchange gets the running promise, and its own confirmation is
  // not sent.
  const sync = useCallback((confirmation?: StoreModeConfirmation) => (syncing.current ??= exchange(confirmation)), [exchange]);

  useEffect(() => {
    mounted.current = true;
    const onAuthorized = (event: Event) => {
      if (!externalStoreId((event as CustomEvent).detail)) return;
      void follow();
      void latestOnSynced.current();
    };
    const onUnbound = async (event: Event) => {
      if (!externalStoreId((event as CustomEvent).detail)) return;
      // A sync begun before the removal may still bring the store back.
      await syncing.current;
      // The awaited exchange has cleared `syncing.current`, so this starts a fresh one. The
      // component may have gone during the wait.
      if (mounted.current) void sync();
    };
    window.addEventListener(STORE_AUTHORIZED_EVENT, onAuthorized);
    window.addEventListener(STORE_UNBOUND_EVENT, onUnbound);
    void readStatus();
    return () => {
      mounted.current = false;
      window.removeEventListener(STORE_AUTHORIZED_EVENT, onAuthorized);
      window.removeEventListener(STORE_UNBOUND_EVENT, onUnbound);
    };
  }, [follow, readStatus, sync]);
  useVisibilityPolling(follow, { intervalMs: POLL_INTERVAL_MS, runWhenVisible: false });

  // The sync error goes first. A later successful poll clears only `readingError`, so a failed
  // sync stays visible until `read` or the next exchange.
  return { snapshot, loading, busy, error: syncError || readingError, notice, read, sync };
}
