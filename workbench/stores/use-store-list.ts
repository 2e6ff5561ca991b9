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
  const latestLoad = useRef(0);

  const read = useCallback(async () => {
    const number = ++latestLoad.current;
    try {
      const [listed, bindings] = await Promise.all([listSheinStores(market), listStoreHubBindings()]);
      if (number !== latestLoad.current) return;
      setStores(listed);
      setHubBindings(new Map(bindings.map((binding) => [binding.store_credential_id, binding])));
    } catch (error) {
      message.error(errorMessageOr(error, "服务端店铺加载失败"));
    } finally {
      if (number === latestLoad.current) setSettled({ market });
    }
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

  const loading = !settled || settled.market !== market;
  return { stores, hubBindings, loading, load, replaceStore, replaceHubBinding };
}
