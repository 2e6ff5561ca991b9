/*
 * Keeps the rows that tie stores to members and decides whether a store may be used. All methods
 * work on one live array from the saved state, so a row returned by `find` is the stored one and
 * changes to it last.
 */
import type { BusinessMode } from "../../contracts/bridge";
import { SAMPLE_STORES, type SampleStore } from "../shared/sample-stores";
import { DEMO_ACCOUNT } from "./accounts";
import type { ServiceContext } from "./context";
import { refuse } from "./errors";

export interface BoundStore extends SampleStore {
  memberId: string;
}

export interface Stores {
  of(memberId: string): BoundStore[];
  find(memberId: string, storeId: string): BoundStore | undefined;
  /** A store that SHEIN would answer for, or the refusal that says why not. */
  usable(memberId: string, storeId: string): BoundStore;
  /** Binds a new store, or authorizes a bound one again. */
  bind(store: BoundStore): BoundStore;
  setMode(store: BoundStore, businessMode: BusinessMode, siteCode: string): void;
  unbind(store: BoundStore): void;
}

export function createStores({ state }: ServiceContext): Stores {
  // The samples are only the first content; rows already saved win. Each is copied, so that
  // assigning to a row leaves the shared samples as they are.
  const data = state.section("stores", () => ({ rows: SAMPLE_STORES.map((store): BoundStore => ({ ...store, memberId: DEMO_ACCOUNT.dataId })) }));

  const find = (memberId: string, storeId: string) => data.rows.find((store) => store.memberId === memberId && store.externalStoreId === storeId);

  function setMode(store: BoundStore, businessMode: BusinessMode, siteCode: string) {
    // A mode can be set once and then only repeated, while the site code may still change.
    if (store.businessMode && store.businessMode !== businessMode) refuse("STORE_BUSINESS_MODE_CONFLICT");
    Object.assign(store, { businessMode, siteCode });
  }

  return {
    of: (memberId) => data.rows.filter((store) => store.memberId === memberId),
    find,
    usable(memberId, storeId) {
      const store = find(memberId, storeId);
      // Comes before the status check, so a store that is both unconfigured and inactive is told
      // to authorize again.
      if (store && !store.configured) refuse("STORE_REAUTHORIZATION_REQUIRED");
      if (!store || store.status !== "active") refuse("STORE_UNAVAILABLE");
      return store;
    },
    bind(store) {
      // A store belongs to one member at a time, so the search runs over the rows of all members.
      if (data.rows.some((row) => row.externalStoreId === store.externalStoreId && row.memberId !== store.memberId)) refuse("STORE_ALREADY_BOUND");
      const known = find(store.memberId, store.externalStoreId);
      if (!known) {
        data.rows.push(store);
        return store;
      }
      // A conflicting mode refuses here, before the store is made active again. The known site
      // code is passed back in and so stays.
      if (store.businessMode) setMode(known, store.businessMode, known.siteCode);
      return Object.assign(known, { status: "active", configured: true });
    },
    setMode,
    unbind(store) {
      // Needs the row object itself, as `find` returns it: the search is by identity, and a copy
      // would give -1, which `splice` takes as the last row.
      data.rows.splice(data.rows.indexOf(store), 1);
    },
  };
}
