/*
 * Supplies the quota readings for the listed stores. Each distinct list opens a session that loads
 * the stored readings and then probes the stale stores one after another. State changes go through
 * the session, which ignores them once it has ended, so answers for a former list cannot reach the
 * present one. A manual refresh uses the same probing loop but covers every store that can be
 * probed.
 */
import { useCallback, useEffect, useRef, useState } from "react";
import type { StoreQuotaReadings } from "../../contracts/core/stores";
import { isAbortedRequest } from "../core-api/client";
import { listQuotaReadings, refreshQuotaReading } from "./store-quotas-api";
import { errorMessageOr } from "../shared/requests/error-message";
import { QUOTAS_UPDATED_EVENT } from "./store-events";
import type { LocalStoreRow } from "./store-management-model";

const STALE_AFTER_MS = 60_000;

export type QuotaStore = Pick<LocalStoreRow, "id" | "available" | "auth_status" | "last_synced_at" | "quota_synced_at">;

interface QuotaState {
  /** The state of the store list that all this belongs to. */
  listKey: string;
  items: ReadonlyMap<string, StoreQuotaReadings>;
  /** The store being probed. */
  pending: string;
  busy: boolean;
  error: string;
}

/** Lasts as long as the store list stays as it is; what is still under way when it ends changes nothing any more. */
interface Session {
  ended: boolean;
  refreshing: boolean;
  update(change: Partial<QuotaState> | ((state: QuotaState) => Partial<QuotaState>)): void;
}

const canBeProbed = (store: QuotaStore) => store.available && store.auth_status === "已授权";

/** Whether no reading of the store was checked within the last minute. */
export function isStale(item: StoreQuotaReadings | undefined, now = Date.now()): boolean {
  // One recent reading of the two is enough to count as fresh. A check 60,000 ms ago is still
  // recent, one 60,001 ms ago is not. A missing item, a missing time or an unreadable date all
  // count as stale, since the comparison with NaN is false.
  return [item?.readings.product, item?.readings.shelf].every(
    (reading) => !(reading?.checked_at && now - Date.parse(reading.checked_at) <= STALE_AFTER_MS),
  );
}

const emptyState = (listKey: string): QuotaState => ({ listKey, items: new Map(), pending: "", busy: false, error: "" });

/** The stored readings at once, then fresh ones store by store where they are old. */
export function useStoreQuotas(stores: readonly QuotaStore[]) {
  // Compares the list by content: a new array with the same stores keeps the session, while a
  // changed order, status or sync time starts another.
  const listKey = JSON.stringify(
    stores.map((store) => [store.id, store.available, store.auth_status, store.last_synced_at, store.quota_synced_at]),
  );
  const [stored, setStored] = useState(() => emptyState(listKey));
  // State that belongs to another list is replaced by an empty one during the render itself,
  // before the effect has had a chance to run.
  const { items, pending, busy, error } = stored.listKey === listKey ? stored : emptyState(listKey);
  const session = useRef<Session>(undefined);
  const latestStores = useRef(stores);
  // Declared ahead of the session effect on purpose: effects run in order, so the session finds
  // the new list in the ref.
  useEffect(() => {
    latestStores.current = stores;
  });

  /** Gives back the last failure, or "". */
  const probe = useCallback(async (selection: readonly QuotaStore[], force: boolean): Promise<string> => {
    // The session is captured once, so a loop that outlives it keeps writing to the ended session
    // and not to its successor. A call made while probing is under way returns "" at once and
    // probes nothing.
    const own = session.current;
    if (!own || own.refreshing) return "";
    let failed = "";
    own.refreshing = true;
    own.update({ busy: true, error: "" });
    // One after another: SHEIN limits how often an account may ask.
    for (const { id } of selection) {
      // Checked before each store, so the rest of the selection is not asked for once the list has
      // changed.
      if (own.ended) return "";
      own.update({ pending: id });
      try {
        const item = await refreshQuotaReading(id, force);
        // Built from the state of the moment, which keeps readings that arrived while this request
        // was running.
        own.update((state) => ({ items: new Map(state.items).set(id, item) }));
      } catch (failure) {
        // A failure does not stop the loop; the remaining stores are still probed, and a later
        // failure replaces this text.
        failed = errorMessageOr(failure, "额度读取失败，请重试");
        own.update({ error: failed });
      }
    }
    own.refreshing = false;
    own.update({ pending: "", busy: false });
    return own.ended ? "" : failed;
  }, []);

  // Takes the stores from the ref, so the function stays the same across renders yet acts on the
  // latest list.
  const refresh = useCallback(() => probe(latestStores.current.filter(canBeProbed), true), [probe]);

  useEffect(() => {
    const cancellation = new AbortController();
    const own: Session = {
      ended: false,
      refreshing: false,
      update(change) {
        if (own.ended) return;
        setStored((latest) => {
          // The first update of a session usually finds state of the former list; it then starts
          // from an empty state, so no old readings are mixed in.
          const state = latest.listKey === listKey ? latest : emptyState(listKey);
          return { ...state, ...(typeof change === "function" ? change(state) : change) };
        });
      },
    };
    session.current = own;

    const listed = latestStores.current;
    const readAll = async () => {
      // An empty list sends no request but still stores an empty result.
      const readings = listed.length ? await listQuotaReadings(listed.map(({ id }) => id), cancellation.signal) : [];
      const items = new Map(readings.map((item) => [item.credential_id, item]));
      own.update({ items });
      return items;
    };
    const start = async () => {
      try {
        const readings = await readAll();
        const stale = listed.filter((store) => canBeProbed(store) && isStale(readings.get(store.id)));
        // Not forced, unlike the button. The loop handles its own failures, so the catch below
        // serves the reading of the stored values.
        if (!own.ended && stale.length) await probe(stale, false);
      } catch (failure) {
        if (!isAbortedRequest(failure)) own.update({ error: errorMessageOr(failure, "额度读取失败") });
      }
    };
    // Only reads the stored values again and probes nothing. A failure is merely logged, and the
    // readings already shown remain.
    const onUpdated = () => {
      readAll().catch((failure: unknown) => {
        if (!isAbortedRequest(failure)) console.warn("The quota readings could not be read again", failure);
      });
    };
    void start();
    window.addEventListener(QUOTAS_UPDATED_EVENT, onUpdated);
    return () => {
      // Ending the session silences the probe under way, which the abort does not reach: the
      // signal is passed only to the reading of stored values.
      own.ended = true;
      cancellation.abort();
      window.removeEventListener(QUOTAS_UPDATED_EVENT, onUpdated);
    };
  }, [listKey, probe]);

  return { items, pending, busy, error, refresh };
}
