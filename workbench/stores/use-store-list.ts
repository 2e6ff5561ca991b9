/*
 * Reads the stores and their environment bindings together and keeps them for the page. Each new
 * reading outdates the one before. Changes made in dialogs are put into the state directly, and if
 * a reading is under way at that moment it is begun again, so that an older answer cannot undo the
 * change.
 */
import { App } from "antd";
import { useCallback, useEffect, useRef, useState } from "react";
import type { StoreCredential, StoreHubBinding } from "../../contracts/core/stores";
import { listSheinStores, listStoreHubBindings } from "../core-api/stores";
import { errorMessageOr } from "../shared/requests/error-message";
import { useLatestRequestController } from "../shared/requests/latest-request";
import { useLostAnswers } from "../shared/requests/use-lost-answers";
import type { StoreScope } from "./store-management-model";

/** The stores of this computer and their browser environments, of the active market or of every site. */
export function useStoreList(scope: StoreScope, activeMarket: string) {
  const { message } = App.useApp();
  // Undefined until the first successful reading, which is different from an empty list. A later
  // failure leaves the known stores in place.
  const [stores, setStores] = useState<readonly StoreCredential[]>();
  const [hubBindings, setHubBindings] = useState<ReadonlyMap<string, StoreHubBinding>>(new Map());
  const [settled, setSettled] = useState<StoreScope>();
  // Derived, so it is true in the very render that changes the scope: with "current" settled and
  // "all" chosen, it stays true until the new reading ends. A repeated reading for the same scope
  // shows loading only if it came through load.
  const loading = settled !== scope;
  const [error, setError] = useState("");
  const requests = useLatestRequestController();
  // A ref, because callbacks need the value of the moment and no render depends on it.
  const isReading = useRef(false);

  const read = useCallback(() => {
    const request = requests.begin();
    isReading.current = true;
    // Only "all" leaves out the market; "current" and "full" both ask for the active one. If
    // either request fails, neither result is applied.
    return Promise.all([listSheinStores(scope === "all" ? undefined : activeMarket), listStoreHubBindings()])
      .then(
        ([listed, bindings]) => {
          if (!request.isCurrent()) return;
          setError("");
          setStores(listed);
          setHubBindings(new Map(bindings.map((binding) => [binding.store_credential_id, binding])));
        },
        (cause: unknown) => {
          const text = errorMessageOr(cause, "服务端店铺加载失败");
          message.error(text);
          if (request.isCurrent()) setError(text);
        },
      )
      .finally(() => {
        // An outdated reading must not clear the flag, since a newer one is still running.
        if (!request.isCurrent()) return;
        isReading.current = false;
        setSettled(scope);
      });
  }, [scope, activeMarket, message, requests]);

  useEffect(() => void read(), [read]);
  useLostAnswers(read);

  const load = useCallback(() => {
    setSettled(undefined);
    return read();
  }, [read]);

  /** A reading begun before the change may still bring the state before it. */
  const readAgain = useCallback(() => void (isReading.current && read()), [read]);

  const replaceStore = useCallback((changed: StoreCredential) => {
    // Replaces by id and adds nothing: a store no longer listed, or a list not yet known, leaves
    // the state as it is.
    setStores((known) => known?.map((store) => (store.id === changed.id ? changed : store)));
    readAgain();
  }, [readAgain]);

  const replaceHubBinding = useCallback((storeId: string, binding: StoreHubBinding | undefined) => {
    setHubBindings((known) => {
      // Copied instead of changed in place, because React compares by identity and would skip the
      // update.
      const next = new Map(known);
      if (binding) next.set(storeId, binding);
      else next.delete(storeId);
      return next;
    });
    readAgain();
  }, [readAgain]);

  return { stores, hubBindings, loading, error, load, replaceStore, replaceHubBinding };
}
