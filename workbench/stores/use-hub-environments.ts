/*
 * Keeps the state of a picker for local browser environments: the browser chosen, its filters, the
 * page shown, the groups and the selection. Opening reads the store's binding first, because the
 * binding decides which browser is listed. Readings that fill the page pass through one helper
 * that lets only the latest request change the state, so quick changes of filter cannot be
 * overwritten by a slow earlier answer.
 */
import { App } from "antd";
import { useCallback, useEffect, useState } from "react";
import type { HubEnvironment, HubEnvironmentGroup } from "../../contracts/core/hub-environments";
import type { StoreHubBinding } from "../../contracts/core/stores";
import { getStoreHubBinding, listHubEnvironmentGroups, listHubEnvironments } from "../core-api/stores";
import { useLatestRequestController } from "../shared/requests/latest-request";
import { useLostAnswers } from "../shared/requests/use-lost-answers";
import { DEFAULT_PAGE_SIZE } from "../shared/table/table";
import { choiceOf, QNTA_FILTER, QNTA_PROVIDER, type EnvironmentChoice } from "./hub-environment-model";

/** Browsers that are filtered here come in the largest page the Core gives. */
const FILTERED_PAGE_SIZE = 100;

export interface EnvironmentQuery {
  choice: EnvironmentChoice;
  keyword: string;
  /** Empty for every group. */
  group: string;
  page: number;
  pageSize: number;
}

interface EnvironmentPage {
  items: HubEnvironment[];
  total: number;
}

const FIRST_QUERY: EnvironmentQuery = { choice: "hubstudio", keyword: "", group: "", page: 1, pageSize: DEFAULT_PAGE_SIZE };

/**
 * Two ways of paging: for "hubstudio" the server pages and its total is used. For the other
 * choices 100 entries are requested whatever the page size, then filtered here, and the total is
 * what remains: 100 received with 30 fitting gives a total of 30.
 */
async function readPage({ choice, keyword, group, page, pageSize }: EnvironmentQuery): Promise<EnvironmentPage> {
  const isFiltered = choice !== "hubstudio";
  const reply = await listHubEnvironments({
    provider: QNTA_PROVIDER(choice),
    keyword,
    group_name: group,
    page,
    page_size: isFiltered ? FILTERED_PAGE_SIZE : pageSize,
  });
  const items = QNTA_FILTER(reply.items, choice);
  return { items, total: isFiltered ? items.length : reply.total };
}

/**
 * Page and groups succeed or fail together, so a page is not shown beside the groups of another
 * browser.
 */
const readAll = (query: EnvironmentQuery) => Promise.all([readPage(query), listHubEnvironmentGroups(QNTA_PROVIDER(query.choice))]);

/** The browser environments of this computer, beginning with those among which the store's own is. */
export function useHubEnvironments(storeId: string) {
  const { message } = App.useApp();
  const requests = useLatestRequestController();
  const [binding, setBinding] = useState<StoreHubBinding>();
  /** None before the store's own environment is found or the seller looks elsewhere. */
  const [chosenQuery, setQuery] = useState<EnvironmentQuery>();
  const query = chosenQuery ?? FIRST_QUERY;
  const [page, setPage] = useState<EnvironmentPage>({ items: [], total: 0 });
  const [groups, setGroups] = useState<HubEnvironmentGroup[]>([]);
  const [selected, setSelected] = useState("");
  const [loading, setLoading] = useState(true);
  const [failure, setFailure] = useState("");

  /** Applies what was read unless something newer is under way. */
  const follow = useCallback(
    <Answer>(answer: Promise<Answer>, apply: (answer: Answer) => void, told = "浏览器环境加载失败") => {
      // Beginning a request makes the earlier ones outdated. Their answers and failures are then
      // both dropped silently, and the loading flag is left for the newest request to clear.
      const request = requests.begin();
      return answer.then(
        (value) => {
          if (!request.isCurrent()) return;
          apply(value);
          setFailure("");
          setLoading(false);
        },
        (error: unknown) => {
          if (!request.isCurrent()) return;
          console.error("The browser environments could not be read", error);
          message.error(told);
          setFailure(told);
          setLoading(false);
        },
      );
    },
    [message, requests],
  );

  const begin = useCallback(() => {
    const open = async () => {
      const bound = (await getStoreHubBinding(storeId)) ?? undefined;
      setBinding(bound); // Also for a seller who has turned to another browser by now.
      // Starts from the default filters and changes only the browser, so the first page is read
      // without a keyword or group.
      const first = { ...FIRST_QUERY, choice: choiceOf(bound) };
      return { bound, first, answers: await readAll(first) };
    };
    return follow(open(), ({ bound, first, answers: [firstPage, firstGroups] }) => {
      setSelected(bound?.container_code ?? "");
      // Setting the query marks the opening as done; from then on a refresh repeats this query
      // instead of starting over.
      setQuery(first);
      setPage(firstPage);
      setGroups(firstGroups);
    });
  }, [storeId, follow]);
  // The callback changes with the store id, so another store starts the whole opening again.
  useEffect(() => void begin(), [begin]);
  // Nothing else: the seller's choice stays as it is.
  useLostAnswers(() => getStoreHubBinding(storeId).then((bound) => setBinding(bound ?? undefined), () => {}));

  const showAll = ([latestPage, latestGroups]: Awaited<ReturnType<typeof readAll>>) => {
    setPage(latestPage);
    setGroups(latestGroups);
  };

  return {
    binding,
    query,
    page,
    groups,
    selected,
    loading,
    failure,
    select: setSelected,
    choose(choice: EnvironmentChoice) {
      // Only the page size carries over to another browser. Rows, groups and selection are cleared
      // at once, so nothing of the former browser can be picked while the new one loads.
      const next = { ...FIRST_QUERY, choice, pageSize: query.pageSize };
      setQuery(next);
      setPage({ items: [], total: 0 });
      setGroups([]);
      setSelected("");
      setLoading(true);
      void follow(readAll(next), showAll);
    },
    /** Any other filter leads to its first page. */
    show(change: Partial<Omit<EnvironmentQuery, "choice">>) {
      // The order of the spread matters: page 1 is the default and a given page overrides it. On
      // page 4, a change of keyword leads to page 1, while a change to page 3 leads to page 3.
      // Groups and selection stay, since the browser is the same.
      const next = { ...query, page: 1, ...change };
      setQuery(next);
      setLoading(true);
      void follow(readPage(next), setPage);
    },
    refresh() {
      setLoading(true);
      // Until an opening has succeeded or a browser was chosen there is no query to repeat, so the
      // opening runs again, including the reading of the binding.
      void (chosenQuery ? follow(readAll(query), showAll, "浏览器环境刷新失败") : begin());
    },
    shownPageSize: query.choice === "hubstudio" ? query.pageSize : FILTERED_PAGE_SIZE,
  };
}
