import { App } from "antd";
import { useCallback, useEffect, useRef, useState } from "react";
import type { StoreProductPage } from "../../../contracts/core/store-products";
import { isAbortedRequest } from "../../core-api/client";
import { searchStoreProducts, syncStoreProductReviews } from "../../core-api/store-products";
import { errorMessageOr } from "../../shared/error-message";
import { useLatestRequestController } from "../../shared/latest-request";
import { DEFAULT_PAGE_SIZE } from "../../shared/table";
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
  const [loading, setLoading] = useState(storeId !== "");
  const [failure, setFailure] = useState("");
  const latest = useRef({ filters, shelf });

  const read = useCallback(
    (place: Place) => {
      if (!storeId) return Promise.resolve();
      const request = requests.begin();
      const query = buildStoreProductQuery(latest.current.filters, { ...place, shelf: latest.current.shelf, language });
      return searchStoreProducts(storeId, query, request.signal).then(
        (page) => {
          if (!request.isCurrent()) return;
          setProducts(page);
          setFailure("");
          setSelected((spus) => spus.filter((spu) => page.items.some(({ spu_name }) => spu_name === spu)));
          setLoading(false);
        },
        (error: unknown) => {
          if (!request.isCurrent()) return;
          setLoading(false);
          if (isAbortedRequest(error)) return;
          const text = errorMessageOr(error, "SHEIN 商品列表加载失败");
          message.error(text);
          setFailure(text);
        },
      );
    },
    [storeId, language, message, requests],
  );
  useEffect(() => void read({ page: 1, pageSize: DEFAULT_PAGE_SIZE }), [read]);

  const load = (place: Partial<Place> = {}) => {
    setLoading(storeId !== "");
    return read({ page: 1, pageSize: products.page_size, ...place });
  };
  const reload = () => load({ page: products.page_num });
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
      changeFilters(EMPTY_FILTERS);
      showShelf("all");
    },
    /** Has the Core fetch SHEIN's review results first. */
    async syncReviewsAndReload() {
      if (!storeId) return;
      setLoading(true);
      try {
        const { synced_count, pending_count } = await syncStoreProductReviews(storeId);
        await reload();
        const pending = pending_count ? `，仍有 ${pending_count} 条审核中` : "";
        message.success(synced_count ? `已同步 ${synced_count} 条审核记录${pending}` : "商品与审核状态已刷新");
      } catch (error) {
        message.error(errorMessageOr(error, "SHEIN 商品审核状态刷新失败"));
        await reload();
      }
    },
  };
}
