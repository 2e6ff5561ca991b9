import { App } from "antd";
import { useCallback, useEffect, useState } from "react";
import type { StoreCredential, StoreHubBinding } from "../../contracts/core/stores";
import { listSheinStores, listStoreHubBindings } from "../core-api/stores";
import { errorMessageOr } from "../shared/error-message";
import { useLatestRequestController } from "../shared/latest-request";

/** The stores of this computer and their browser environments. `market` is absent for the stores of every site. */
export function useStoreList(market: string | undefined) {
  const { message } = App.useApp();
  const [stores, setStores] = useState<readonly StoreCredential[]>([]);
  const [hubBindings, setHubBindings] = useState<ReadonlyMap<string, StoreHubBinding>>(new Map());
  const [settled, setSettled] = useState<{ market: string | undefined }>();
  const loading = !settled || settled.market !== market;
  const [error, setError] = useState("");
  const requests = useLatestRequestController();

  const read = useCallback(() => {
    const request = requests.begin();
    return Promise.all([listSheinStores(market), listStoreHubBindings()])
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
      .finally(() => request.isCurrent() && setSettled({ market }));
  }, [market, message, requests]);

  useEffect(() => void read(), [read]);

  const load = useCallback(() => {
    setSettled(undefined);
    return read();
  }, [read]);

  const replaceStore = useCallback((changed: StoreCredential) => {
    setStores((known) => known.map((store) => (store.id === changed.id ? changed : store)));
  }, []);

  const replaceHubBinding = useCallback((storeId: string, binding: StoreHubBinding | undefined) => {
    setHubBindings((known) => {
      const next = new Map(known);
      if (binding) next.set(storeId, binding);
      else next.delete(storeId);
      return next;
    });
  }, []);

  return { stores, hubBindings, loading, error, load, replaceStore, replaceHubBinding };
}
