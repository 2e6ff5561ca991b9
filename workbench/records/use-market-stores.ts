/*
 * Loads the stores of a market and offers them as a list and by id. A change of market begins a
 * new request, and an answer is stored only while its request is the current one.
 */
import { useCallback, useEffect, useMemo, useState } from "react";
import type { StoreCredential } from "../../contracts/core/stores";
import { isAbortedRequest } from "../core-api/client";
import { listSheinStores } from "../core-api/stores";
import { useLatestRequestController } from "../shared/requests/latest-request";

/** The stores of a market, for names and modes that a record does not carry itself. */
export function useMarketStores(market: string) {
  const requests = useLatestRequestController();
  const [stores, setStores] = useState<StoreCredential[]>([]);

  useEffect(() => {
    const request = requests.begin();
    listSheinStores(market, request.signal).then(
      (listed) => request.isCurrent() && setStores(listed),
      (error: unknown) => {
        // An aborted request is expected and stays silent; other failures are logged and leave the
        // stores unchanged.
        if (!isAbortedRequest(error)) console.error("SHEIN publish store lookup failed", error);
      },
    );
  }, [market, requests]);

  const byId = useMemo(() => new Map(stores.map((store) => [store.id, store])), [stores]);
  // Gives undefined for an unknown id, and keeps its identity until the stores change.
  const storeOf = useCallback((storeId: string) => byId.get(storeId), [byId]);
  return { stores, storeOf };
}
