import { useCallback, useEffect, useRef, useState } from "react";
import type { ManualProductPage } from "../../../contracts/core/manual-products";
import { lastSavesDone } from "./draft-saves";
import { listManualProducts } from "./manual-products-api";
import { errorMessageOr } from "../../shared/error-message";
import { readExistingPage } from "../../shared/existing-page";
import { useLatestRequestController } from "../../shared/latest-request";

/** The Core's own page size. */
export const PAGE_SIZE = 20;

export function useDraftList() {
  const requests = useLatestRequestController();
  const [list, setList] = useState<ManualProductPage>({ items: [], total: 0, page: 1 });
  const [loaded, setLoaded] = useState(false);
  const [failure, setFailure] = useState("");
  const [search, setSearch] = useState("");
  const shown = useRef({ page: 1, search: "" });
  useEffect(() => {
    shown.current = { page: list.page, search };
  });

  const load = useCallback(
    async (page = shown.current.page) => {
      const ticket = requests.begin();
      try {
        await lastSavesDone();
        const search = shown.current.search.trim();
        const { reply } = await readExistingPage(page, PAGE_SIZE, (wanted) => listManualProducts(wanted, search, ticket.signal));
        if (!ticket.isCurrent()) return;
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

  return { ...list, loaded, failure, search, setSearch, load };
}
