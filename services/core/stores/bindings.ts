/*
 * Joins the account's list of bound stores with the store records kept on this computer. A reply
 * from the gateway goes through apply inside one transaction, which replaces the saved list, binds
 * stores that have no current record and retires records the list lacks. snapshot stores nothing:
 * it matches externalStoreId against supplier_id anew at each call. sync keeps an ApiError as text
 * beside the old list, while confirm lets it reach the caller.
 */
import type { BusinessMode } from "../../../contracts/bridge";
import { type CloudBindingSnapshot, type CloudStoreBinding, STORE_UNBOUND_MESSAGE } from "../../../contracts/core/stores";
import { SAMPLE_STORES } from "../../shared/sample-stores";
import { ApiError } from "../api-error";
import type { Core } from "../core";
import { recordsOf } from "../records";
import { bindStore, isRetired, SITE_CURRENCIES } from "./credentials";

type AccountStore = Pick<CloudStoreBinding, "externalStoreId" | "displayName" | "siteCode" | "status" | "configured" | "businessMode">;

interface AccountStores {
  stores: AccountStore[];
  synced_at: string;
  error: string;
}

export interface ConfirmedStore {
  externalStoreId: string;
  businessMode: BusinessMode;
  siteCode: string;
}

/** The member account's list of stores, and how it lies beside the stores of this computer. */
export function createBindings(core: Core) {
  // The sample stores stand as the list until something is first set.
  const list = core.store.value<AccountStores>("account-stores", {
    stores: SAMPLE_STORES.map((store) => ({ ...store, businessMode: store.businessMode ?? null })), synced_at: "", error: "",
  });
  const { stores } = recordsOf(core.store);

  function snapshot(): CloudBindingSnapshot {
    const { synced_at, error, stores: bound } = list.get();
    const local = stores.all();
    return {
      stores: bound.map((binding) => {
        // Several records can share one supplier_id. With three, one of them retired, current
        // holds two: the binding is marked ambiguous, names the first stored and reports
        // localRetiredCount 1.
        const same = local.filter((store) => store.supplier_id === binding.externalStoreId);
        const current = same.filter((store) => !isRetired(store));
        return {
          ...binding,
          bindingStatus: "bound",
          platformAuthorization: { status: binding.configured ? "configured" : "missing" },
          ...(current[0] && { localName: current[0].store_name, localStoreId: current[0].id }),
          ...(current.length > 1 && { localMatchKind: "ambiguous" as const, localMatchAmbiguous: true, localMatchReason: "本机存在多条当前店铺记录，请核对后再操作。" }),
          localRetiredCount: same.length - current.length,
        };
      }),
      ...(synced_at && { synced_at }),
      ...(error && { error }),
    };
  }

  function apply(bound: AccountStore[]): void {
    list.set({ stores: bound, synced_at: core.now(), error: "" });
    // Taken before the binding loop and without retired records, so a listed store with only a
    // retired record is bound again.
    const local = stores.all().filter((store) => !isRetired(store));
    for (const { externalStoreId, displayName, siteCode, businessMode, status, configured } of bound) {
      // An incomplete binding still shows in the snapshot; it just gets no local record.
      const isComplete = configured && status === "active" && businessMode && siteCode in SITE_CURRENCIES;
      if (!isComplete || local.some((store) => store.supplier_id === externalStoreId)) continue;
      bindStore(core, externalStoreId, displayName, siteCode, businessMode);
    }
    for (const store of local) {
      // A store that still waits for its first authorization has no binding yet.
      if (store.auth_status === "待授权" || bound.some((binding) => binding.externalStoreId === store.supplier_id)) continue;
      // The record stays, and either its status or its message is enough for isRetired.
      stores.put({ ...store, auth_status: "已停用", available: false, error_message: STORE_UNBOUND_MESSAGE });
    }
  }

  async function read(confirmed: ConfirmedStore[]): Promise<void> {
    const reply = await core.gateway.call<{ stores: AccountStore[] }>("/v1/stores/shein/bindings", { stores: confirmed });
    // The reply is awaited before the transaction opens, because a transaction commits as soon as
    // its action returns; apply must stay synchronous.
    core.store.transaction(() => apply(reply.stores.map((store) => ({ ...store, businessMode: store.businessMode ?? null }))));
  }

  return {
    snapshot,
    /** Reads the account's list again; a failure leaves the last one standing and says why. */
    async sync(): Promise<CloudBindingSnapshot> {
      try {
        await read([]);
      } catch (error) {
        if (!(error instanceof ApiError)) throw error;
        // synced_at keeps the time of the last success, and the next success empties the error.
        list.set({ ...list.get(), error: error.detail });
      }
      return snapshot();
    },
    async confirm(store: ConfirmedStore): Promise<CloudBindingSnapshot> {
      await read([store]);
      return snapshot();
    },
  };
}
