/*
 * Loads the basis of a publish dialog for the active market and offers a retry. The effect starts
 * a read on mounting and whenever one of `load`'s dependencies changes. Each read asks `isCurrent`
 * before it touches state or shows a message, so a superseded answer is dropped.
 */
import { App } from "antd";
import { useCallback, useEffect, useState } from "react";
import { useActiveMarket } from "../../market/active-market";
import { useLatestRequestController } from "../../shared/requests/latest-request";
import { useReportFailure } from "../../shared/requests/use-report-failure";
import { storesForMode, type PublishBasis } from "./publish-options";

interface Texts {
  noStore: string;
  failed: string;
}

/** Reads stores and defaults once for each opening of a publish dialog. `read` and `texts` are constants, not made anew. */
export function usePublishBasis<Basis extends PublishBasis>(read: (market: string) => Promise<Basis>, texts: Texts) {
  const { message } = App.useApp();
  const report = useReportFailure();
  const { activeMarket } = useActiveMarket();
  const [basis, setBasis] = useState<Basis>();
  // True from the start, because the effect begins the first read right after the first render.
  const [loading, setLoading] = useState(true);
  const requests = useLatestRequestController();

  // Returns nothing on purpose of its use as an effect: React would take a returned value for a
  // cleanup. `read` and `texts` are dependencies, so passing new ones on each render would start a
  // new read each time.
  const load = useCallback(() => {
    const { isCurrent } = requests.begin();
    read(activeMarket)
      .then(
        (loaded) => {
          if (!isCurrent()) return;
          setBasis(loaded);
          // Stores for opportunity products are a subset of the normal ones, so an empty normal
          // list means that neither mode has a store.
          if (!storesForMode(loaded, "normal").length) message.warning(texts.noStore);
        },
        (error: unknown) => {
          if (!isCurrent()) return;
          report(texts.failed, error);
        },
      )
      .finally(() => isCurrent() && setLoading(false));
  }, [activeMarket, message, read, report, requests, texts]);
  useEffect(load, [load]);

  const retry = () => {
    setLoading(true);
    load();
  };
  return { basis, loading, retry };
}
