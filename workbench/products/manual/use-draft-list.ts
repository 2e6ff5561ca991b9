/*
 * Loads pages of the product list and keeps them fresh while a shown product is being published.
 * Each load takes a ticket, and only the current one may change the state, so a slow older reply
 * can't overwrite a newer one. Refs hold the page and search that load and polling need, which
 * keeps load itself stable while the user types.
 */
import { useCallback, useEffect, useRef, useState } from "react";
import type { ManualProductPage } from "../../../contracts/core/manual-products";
import { lastSavesDone } from "./draft-saves";
import { listManualProducts } from "./manual-products-api";
import { errorMessageOr } from "../../shared/requests/error-message";
import { readExistingPage } from "../../shared/requests/existing-page";
import { useLatestRequestController } from "../../shared/requests/latest-request";
import { useVisibilityPolling } from "../../shared/requests/visibility-polling";

/** The Core's own page size. */
export const PAGE_SIZE = 20;

const ON_THE_WAY = ["排队中", "发布中"];

/** While it is shown, the list follows its products' publications to their end. */
export function useDraftList(isShown: boolean) {
  const requests = useLatestRequestController();
  const [list, setList] = useState<ManualProductPage>({ items: [], total: 0, page: 1 });
  const [loaded, setLoaded] = useState(false);
  const [failure, setFailure] = useState("");
  const [search, setSearch] = useState("");
  const shown = useRef({ page: 1, search: "" });
  useEffect(() => {
    shown.current = { page: list.page, search };
  });

  // What was last asked for, which is neither what is shown yet nor what is being typed.
  const asked = useRef({ page: 1, search: "" });
  // Called without arguments, it repeats the shown page with the search as now typed, trimmed.
  const load = useCallback(
    async (page = shown.current.page, search = shown.current.search.trim()) => {
      asked.current = { page, search };
      const ticket = requests.begin();
      try {
        // Waits for outstanding draft saves first, so that the list is read after them.
        await lastSavesDone();
        const { reply } = await readExistingPage(page, PAGE_SIZE, (wanted) => listManualProducts(wanted, search, ticket.signal));
        if (!ticket.isCurrent()) return;
        // The reply may be for a different page than the one asked for; polling must go on with
        // the page actually received.
        asked.current.page = reply.page;
        setList(reply);
        setLoaded(true);
        setFailure("");
      } catch (cause) {
        if (ticket.isCurrent()) setFailure(errorMessageOr(cause, "自主商品列表加载失败"));
      }
    },
    [requests],
  );

  useEffect(() => void load(1), [load]);

  // Looks only at each product's first publication; a product with none gives "" and doesn't
  // match.
  const isPublishing = list.items.some(({ publications }) => ON_THE_WAY.includes(publications[0]?.status ?? ""));
  // Polls what was last asked for, so a tick during a page change doesn't pull the list back to
  // the old page.
  useVisibilityPolling(() => load(asked.current.page, asked.current.search), { enabled: isShown && isPublishing, intervalMs: 2000 });

  return { ...list, loaded, failure, search, setSearch, load };
}
