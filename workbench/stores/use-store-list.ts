import { App } from "antd";
import { useCallback, useEffect, useRef, useState } from "react";
import type { StoreCredential, StoreHubBinding } from "../../contracts/core/stores";
import { listSheinStores, listStoreHubBindings } from "../core-api/stores";
import { errorMessageOr } from "../shared/error-message";

/** The stores of this computer and their browser environments. `market` is absent for the stores of every site. */
export function useStoreList(market: string | undefined) {
  const { message } = App.useApp();
  const [stores, setStores] = useState<readonly StoreCredential[]>([]);
  const [hubBindings, setHubBindings] = useState<ReadonlyMap<string, StoreHubBinding>>(new Map());
  const [settled, setSettled] = useState<{ market: string | undefined }>();
  const loading = !settled || settled.market !== market;
  const [error, setError] = useState("");
  const latestLoad = useRef(0);

  const read = useCallback(() => {
    const number = ++latestLoad.current;
    return Promise.all([listSheinStores(market), listStoreHubBindings()])
      .then(
        ([listed, bindings]) => {
          if (number !== latestLoad.current) return;
          setError("");
          setStores(listed);
          setHubBindings(new Map(bindings.map((binding) => [binding.store_credential_id, binding])));
        },
        (cause: unknown) => {
          const text = errorMessageOr(cause, "服务端店铺加载失败");
          message.error(text);
          if (number === latestLoad.current) setError(text);
        },
      )
      .finally(() => number === latestLoad.current && setSettled({ market }));
  }, [market, message]);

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
