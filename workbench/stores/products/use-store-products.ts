/*
 * Keeps the state of a store's product list and loads it page by page. What the next request
 * should ask for lives in a ref beside the React state: setters write the ref first, so a load
 * started in the same handler sees the new values before a render. All loads go through read,
 * which lets just the newest request touch the state. Syncing reviews wraps such a load and
 * reports the outcome.
 */
import { App } from "antd";
import { useCallback, useEffect, useRef, useState } from "react";
import type { StoreProductPage } from "../../../contracts/core/store-products";
import { searchStoreProducts, syncStoreProductReviews } from "../../core-api/store-products";
import { errorMessageOr } from "../../shared/requests/error-message";
import { readExistingPage } from "../../shared/requests/existing-page";
import { useLatestRequestController } from "../../shared/requests/latest-request";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { DEFAULT_PAGE_SIZE } from "../../shared/table/table";
import { buildStoreProductQuery, EMPTY_FILTERS, type ShelfFilter, type StoreProductFilters } from "./store-product-query";

interface Place {
  page: number;
  pageSize: number;
}

const NO_PRODUCTS: StoreProductPage = { items: [], total: 0, page_num: 1, page_size: DEFAULT_PAGE_SIZE };

/** One page of the products that a store has at SHEIN. Every load takes the filters as they stand. */
export function useStoreProducts(storeId: string, language: string) {
  const { message } = App.useApp();
  const requests = useLatestRequestController();
  const [products, setProducts] = useState(NO_PRODUCTS);
  const [selected, setSelected] = useState<string[]>([]);
  const [filters, setFilters] = useState(EMPTY_FILTERS);
  const [shelf, setShelf] = useState<ShelfFilter>("all");
  // Starts as loading when there is a store, so the first render does not show an empty list
  // before the effect has run.
  const [loading, setLoading] = useState(storeId !== "");
  const [failure, setFailure] = useState("");
  const syncing = useGuardedOperation();
  /** What the next load goes by, however long ago it was asked for. */
  const latest = useRef({ filters, shelf, place: { page: 1, pageSize: DEFAULT_PAGE_SIZE } });

  /** Tells whether it went well; a newer load answers for itself. */
  const read = useCallback(
    (): Promise<boolean> => {
      // Without a store there is nothing to read, and that counts as success.
      if (!storeId) return Promise.resolve(true);
      const request = requests.begin();
      // Taken once per request, so every page that readPage asks for uses the same filters even if
      // they change meanwhile.
      const { filters: wanted, shelf: wantedShelf, place } = latest.current;
      const readPage = (page: number) =>
        searchStoreProducts(storeId, buildStoreProductQuery(wanted, { ...place, page, shelf: wantedShelf, language }), request.signal);
      return readExistingPage(place.page, place.pageSize, readPage).then(
        ({ reply: page }) => {
          // A newer request has taken over. Nothing is written, and true keeps the caller from
          // treating this as a failure.
          if (!request.isCurrent()) return true;
          // The reply's page is kept, as it may differ from the one asked for; the next reload
          // then starts from the page on show.
          latest.current.place = { page: page.page_num, pageSize: page.page_size };
          setProducts(page);
          setFailure("");
          // Selected products that are not on the new page are dropped, so a batch action can't
          // reach rows the user no longer sees.
          setSelected((spus) => spus.filter((spu) => page.items.some(({ spu_name }) => spu_name === spu)));
          setLoading(false);
          return true;
        },
        (error: unknown) => {
          // Loading stays on here, because the newer request will end it.
          if (!request.isCurrent()) return true;
          setLoading(false);
          const text = errorMessageOr(error, "SHEIN 商品列表加载失败");
          message.error(text);
          // The products already shown are left in place beside the error.
          setFailure(text);
          return false;
        },
      );
    },
    [storeId, language, message, requests],
  );
  // Runs at the start and when the store or language changes. The place goes back to page 1 before
  // read looks at it; filters and shelf are kept.
  useEffect(() => {
    latest.current.place = { page: 1, pageSize: DEFAULT_PAGE_SIZE };
    void read();
  }, [read]);

  const reload = () => {
    setLoading(storeId !== "");
    return read();
  };
  // Goes to page 1 unless told otherwise: from page 4 at size 50, load() asks for page 1 at size
  // 50, while load({ page: 3, pageSize: 50 }) asks for page 3.
  const load = (place: Partial<Place> = {}) => {
    latest.current.place = { ...latest.current.place, page: 1, ...place };
    return reload();
  };
  // Changes the form without loading; the new filters take effect with the next load of any kind.
  const changeFilters = (changes: Partial<StoreProductFilters>) => {
    latest.current.filters = { ...latest.current.filters, ...changes };
    setFilters(latest.current.filters);
  };
  const showShelf = (next: ShelfFilter) => {
    latest.current.shelf = next;
    setShelf(next);
    void load();
  };

  return {
    products,
    loading,
    failure,
    filters,
    changeFilters,
    shelf,
    showShelf,
    selected,
    setSelected,
    load,
    reload,
    reset() {
      // Must come before showShelf, which starts the one load and needs the emptied filters in the
      // ref.
      changeFilters(EMPTY_FILTERS);
      showShelf("all");
    },
    /** Has the Core fetch SHEIN's review results first. */
    syncReviewsAndReload: () =>
      syncing.run(async (isCurrent) => {
        if (!storeId) return;
        setLoading(true);
        try {
          const { synced_count, pending_count } = await syncStoreProductReviews(storeId);
          // A failed reload has already shown its own error, so no success message follows. The
          // second check is needed because the operation may have been replaced during the reload.
          if (!isCurrent() || !(await reload()) || !isCurrent()) return;
          const pending = pending_count ? `，仍有 ${pending_count} 条审核中` : "";
          message.success(synced_count ? `已同步 ${synced_count} 条审核记录${pending}` : "商品与审核状态已刷新");
        } catch (error) {
          if (!isCurrent()) return;
          message.error(errorMessageOr(error, "SHEIN 商品审核状态刷新失败"));
          // The list is read even though the sync failed, which also ends the loading state set
          // above.
          await reload();
        }
      }),
  };
}
