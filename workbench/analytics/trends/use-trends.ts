/*
 * Holds the state behind the trend page: the keywords, the search text and the providers. Every
 * load passes through read, which drops answers that a newer load has overtaken. The search text
 * is kept twice, as state for the input and as a ref for callbacks that outlive a render.
 */
import { useCallback, useEffect, useRef, useState } from "react";
import type { ExtensionProvider } from "../../../contracts/core/extensions";
import type { TrendKeyword } from "../../../contracts/core/trends";
import { listExtensionProviders } from "../../core-api/extensions";
import { listTrendKeywords } from "./trends-api";
import { useLatestRequestController } from "../../shared/requests/latest-request";
import { useLostAnswers } from "../../shared/requests/use-lost-answers";
import { useReportFailure } from "../../shared/requests/use-report-failure";

const DEFAULT_PROVIDER = "mock-google-trends";

/** The keywords of the last search, and the providers that discover new ones. */
export function useTrends() {
  const requests = useLatestRequestController();
  const [keywords, setKeywords] = useState<TrendKeyword[]>([]);
  // True from the start, as the first read begins only after the first render; the table would
  // otherwise show its empty state for a moment.
  const [loading, setLoading] = useState(true);
  const [failure, setFailure] = useState("");
  const [providers, setProviders] = useState<ExtensionProvider[]>([]);
  const [provider, setProvider] = useState(DEFAULT_PROVIDER);
  const [search, setSearch] = useState("");
  /** What the search box says now, for what began when it said something else. */
  const latestSearch = useRef("");

  const report = useReportFailure();

  const read = useCallback(
    (search: string) => {
      const { isCurrent } = requests.begin();
      return listTrendKeywords({ search: search.trim() })
        .then(
          (found) => {
            if (!isCurrent()) return;
            setKeywords(found);
            setFailure("");
          },
          (error: unknown) => {
            // A failure of an overtaken read is not even reported. For a current one the earlier
            // keywords stay in place beside the message.
            if (!isCurrent()) return;
            setFailure(report("趋势关键词加载失败", error));
          },
        )
        .finally(() => isCurrent() && setLoading(false));
    },
    [report, requests],
  );

  useEffect(() => {
    // Read handles its own failure, so the providers are asked for even when the keywords could
    // not be loaded.
    void read("")
      .then(listExtensionProviders)
      .then(
        (found) => {
          const sources = found.filter(({ provider_type }) => provider_type === "trend");
          setProviders(sources);
          setProvider(sources[0]?.name ?? DEFAULT_PROVIDER);
        },
        (error: unknown) => report("扩展 Provider 加载失败", error),
      );
  }, [read, report]);

  // Reads without setting loading, and through the ref, so that it asks for the present text.
  useLostAnswers(() => read(latestSearch.current));

  const changeSearch = (text: string) => {
    // The ref changes at once, the state only with the next render; a load in the same event
    // already uses the new text.
    latestSearch.current = text;
    setSearch(text);
  };

  /** By default what the search box asks for. */
  const load = (text = latestSearch.current) => {
    setLoading(true);
    return read(text);
  };

  return { keywords, loading, failure, search, changeSearch, load, providers, provider, setProvider, report };
}
