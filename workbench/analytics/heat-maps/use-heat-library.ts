import { App } from "antd";
import { useCallback, useEffect, useRef, useState } from "react";
import type { HeatMapItem, HeatMapStatus } from "../../../contracts/core/heat-maps";
import { listHeatMaps, listHeatMapTags } from "../../core-api/heat-maps";
import { errorMessageOr } from "../../shared/requests/error-message";
import { useLatestRequestController } from "../../shared/requests/latest-request";
import { useLostAnswers } from "../../shared/requests/use-lost-answers";
import { DEFAULT_TAG } from "./library-rules";

/** Both empty for no restriction: no tag is empty, while "all" is a name that a seller may give one. */
export interface LibraryFilter {
  status: HeatMapStatus | "";
  tag: string;
}

const NO_ITEMS: HeatMapItem[] = [];

/** The heat images of one market as the Core filters them, and the tags of the library. */
export function useHeatLibrary(market: string) {
  const { message } = App.useApp();
  const requests = useLatestRequestController();
  const tagRequests = useLatestRequestController();
  /** With the filter that it was read by. */
  const [list, setList] = useState<LibraryFilter & { found: HeatMapItem[] }>({ status: "", tag: "", found: [] });
  const [tags, setTags] = useState([DEFAULT_TAG]);
  const [filter, setFilter] = useState<LibraryFilter>({ status: "", tag: "" });
  const { status, tag } = filter;
  /** The filter whose list has arrived. */
  const [settled, setSettled] = useState<LibraryFilter>();
  const [failure, setFailure] = useState("");

  const readItems = useCallback(() => {
    const { isCurrent } = requests.begin();
    return listHeatMaps({ status, targetMarket: market, tag })
      .then(
        (found) => {
          if (!isCurrent()) return;
          setList({ status, tag, found });
          setFailure("");
        },
        (error: unknown) => {
          if (!isCurrent()) return;
          const text = errorMessageOr(error, "热图列表加载失败");
          setFailure(text);
          void message.error(text);
        },
      )
      .finally(() => isCurrent() && setSettled({ status, tag }));
  }, [market, message, requests, status, tag]);

  const readTags = useCallback(() => {
    const { isCurrent } = tagRequests.begin();
    return listHeatMapTags().then(
      (found) => {
        if (!isCurrent()) return;
        setTags(found);
        setFilter((current) => (current.tag && !found.includes(current.tag) ? { ...current, tag: "" } : current));
      },
      (error: unknown) => void (isCurrent() && message.error(errorMessageOr(error, "热图标签加载失败"))),
    );
  }, [message, tagRequests]);

  /** By the filter of now: a reload is often asked for by a write that began under another. */
  const readLatest = useRef(readItems);
  useEffect(() => {
    readLatest.current = readItems;
    void readItems();
  }, [readItems]);
  useEffect(() => void readTags(), [readTags]);

  const readBoth = useCallback(() => Promise.all([readLatest.current(), readTags()]), [readTags]);
  useLostAnswers(readBoth);
  const reload = useCallback(async () => {
    setSettled(undefined);
    await readBoth();
  }, [readBoth]);

  const loading = settled?.status !== status || settled.tag !== tag;
  // While another filter's list is read the old one stays, out of reach. It must not stand in for one that failed.
  const isOwn = list.status === status && list.tag === tag;
  const items = loading || isOwn ? list.found : NO_ITEMS;
  return { items, tags, loading, failure, filter, setFilter, reload };
}
