/*
 * Holds one page of a market's products and keeps it in step with the Core. An effect restores the
 * saved view or reads the address, then calls `load`; later calls come from the user, from polling
 * and from lost answers, the last two in the background. `load` picks filters and page, reads,
 * fits the answer to the rows on show and then updates ticks, open product and thumbnails. Applied
 * filters, place and the running state live in a ref, so that `load` needs no new identity when
 * they change. On unmount or a change of market the view is saved.
 */
import { App } from "antd";
import { useCallback, useEffect, useLayoutEffect, useMemo, useRef, useState } from "react";
import { useLocation } from "react-router-dom";
import type { Product } from "../../contracts/core/products";
import { ApiRequestError, isAbortedRequest } from "../core-api/client";
import { getProduct, listProducts } from "../core-api/products";
import { unlessAll } from "../core-api/query";
import { errorMessageOr } from "../shared/requests/error-message";
import { readExistingPage } from "../shared/requests/existing-page";
import { useLatestRequestController, type RequestTicket } from "../shared/requests/latest-request";
import { DEFAULT_PAGE_SIZE } from "../shared/table/table";
import { useLostAnswers } from "../shared/requests/use-lost-answers";
import { useVisibilityPolling } from "../shared/requests/visibility-polling";
import { storedCatalogTag } from "./catalog/tag-choice";
import { keepUnchanged } from "../shared/requests/keep-unchanged";
import { useRowThumbnails } from "./use-row-thumbnails";
import { readLibraryState, restoreLibraryScroll, saveLibraryState, type LibraryViewState } from "../workflow";

/**
 * For the two selects "all" means no filter and is turned into an absent parameter before the
 * request.
 */
export interface LibraryFilters {
  search: string;
  workflowStatus: string;
  sourcePlatform: string;
}

/**
 * What is given here wins over the remembered filters and place. A background load starts from the
 * applied filters, leaves the loading flag alone and only logs a failure.
 */
interface LoadOptions extends Partial<LibraryFilters> {
  background?: boolean;
  page?: number;
  pageSize?: number;
  /** Open the drawer of this product, or of the one made from this trend, when it is on the page. */
  focusProduct?: string | null;
  focusTrend?: string | null;
}

const NO_FILTERS: LibraryFilters = { search: "", workflowStatus: "all", sourcePlatform: "all" };
const FIRST_PLACE = { page: 1, pageSize: DEFAULT_PAGE_SIZE };
const FIRST_PAGE = { items: [] as Product[], total: 0, ...FIRST_PLACE };

/** The library's rows: filters, pages, ticks, the open product, and how they are kept fresh. */
export function useLibraryList(market: string) {
  const { message } = App.useApp();
  const location = useLocation();
  const requests = useLatestRequestController();
  const { thumbnails, loadThumbnails } = useRowThumbnails();

  const [typed, setTyped] = useState(NO_FILTERS);
  const [view, setView] = useState(FIRST_PAGE);
  const [loading, setLoading] = useState(false);
  const [failure, setFailure] = useState("");
  const [tickedIds, setTickedIds] = useState<string[]>([]);
  const [openProduct, setOpenProduct] = useState<Product | null>(null);

  // Callbacks that outlive a render read the newest values here.
  const current = useRef({ typed, view, tickedIds, openProduct, applied: NO_FILTERS, place: FIRST_PLACE, loading: false });
  // It has no dependency list, so it runs after each render. Object.assign touches just these four
  // and leaves what `load` has written.
  useLayoutEffect(() => {
    Object.assign(current.current, { typed, view, tickedIds, openProduct });
  });

  /** A product that the list no longer shows stays open while it exists. */
  const followOpenProduct = useCallback(
    async (open: Product, request: RequestTicket): Promise<void> => {
      // Only a 404 means that the product is gone. After any other failure the open record is kept
      // as it is.
      const fresh = await getProduct(open.id, request.signal).catch((error: unknown) =>
        error instanceof ApiRequestError && error.status === 404 ? null : open,
      );
      // Meanwhile a newer load may have begun, or the user may have closed the drawer or opened
      // another product; this answer must not undo that.
      if (!request.isCurrent() || current.current.openProduct?.id !== open.id) return;
      if (!fresh) message.info("该商品已不存在，详情已关闭");
      setOpenProduct((shown) => newerRecord(shown, fresh));
    },
    [message],
  );

  const load = useCallback(
    async ({ background = false, focusProduct, focusTrend, ...options }: LoadOptions = {}): Promise<void> => {
      const state = current.current;
      // A background read gives way to a running foreground one. If it took over, the foreground
      // request would no longer be current and its `finally` would leave loading on.
      if (background && state.loading) return;
      // A foreground load applies what has been typed, a background one repeats what was applied,
      // so half-typed filters don't slip in with a poll.
      const filters = { ...(background ? state.applied : state.typed), ...options };
      const { workflowStatus, sourcePlatform } = filters;
      const search = filters.search.trim();
      // Without a page in the options the last place is asked for again, even when its load
      // failed.
      const { page, pageSize } = { ...state.place, ...options };
      const request = requests.begin();
      if (!background) {
        state.loading = true;
        // Set before the answer arrives, so that a background read or a save in the meantime goes
        // by the newest request. The search is kept trimmed here, while the input keeps its
        // spaces.
        state.applied = { search, workflowStatus, sourcePlatform };
        // A reading that replaces this one asks for the same page.
        state.place = { page, pageSize };
        setLoading(true);
      }
      // Takes the page as an argument because the answer may have to come from another page than
      // the wanted one: with 40 products left, page 3 ends as page 2.
      const read = (wanted: number) =>
        listProducts(
          {
            search,
            workflow_status: unlessAll(workflowStatus),
            source_platform: unlessAll(sourcePlatform),
            target_market: market,
            tag: storedCatalogTag(market),
            page: wanted,
            page_size: pageSize,
          },
          request.signal,
        );
      try {
        const { reply } = await readExistingPage(page, pageSize, read);
        // An overtaken answer must not touch the view, the ticks or the place.
        if (!request.isCurrent()) return;

        const found = background ? inShownOrder(state.view.items, reply.items, reply.page) : reply.items;
        // isSameView below compares the items by identity, so an unchanged page has to come out as
        // the very array on show.
        const items = keepUnchanged(state.view.items, found);
        // The place follows the answer, not the question: when page 3 was asked for and page 2
        // came, the next load starts from 2.
        state.place = { page: reply.page, pageSize: reply.page_size };
        const next = { items, total: reply.total, ...state.place };
        // Returning the previous object lets React keep the state, so a poll without news causes
        // no change of view.
        setView((previous) => (isSameView(previous, next) ? previous : next));
        setFailure("");
        const ids = new Set(items.map(({ id }) => id));
        // Ticks cover the page on show and nothing else, so ids that left it are dropped. The
        // count comes from the ref for the message; the updater filters the newest ticks.
        const gone = state.tickedIds.filter((id) => !ids.has(id)).length;
        if (gone) setTickedIds((ticked) => ticked.filter((id) => ids.has(id)));
        // Without ticks some tools work on everything: the seller must not miss it.
        if (gone && background) message.info(`${gone} 个勾选的商品已不在本页，已取消勾选`);

        // The product goes before the trend. The truthiness checks keep a missing or empty
        // focusTrend from matching products whose trend id is empty.
        const focused =
          items.find(({ id }) => focusProduct && id === focusProduct) ??
          items.find((product) => focusTrend && product.trend_keyword_id === focusTrend);
        const open = state.openProduct;
        // A focused row replaces whatever is open. Otherwise an open product that is off the page
        // is read by itself under the same ticket, and one on the page takes its fresh row if
        // anything in it changed.
        if (focused) setOpenProduct(focused);
        else if (open && !ids.has(open.id)) void followOpenProduct(open, request);
        else setOpenProduct((shown) => shown && newerRecord(shown, items.find(({ id }) => id === shown.id) ?? shown));
        // Not awaited: the rows are usable before their pictures, and loading ends without them.
        void loadThumbnails(items);
      } catch (error) {
        // A cancelled or overtaken request has a successor or no audience, so its failure is not
        // reported.
        if (isAbortedRequest(error) || !request.isCurrent()) return;
        console.error("The product library could not be loaded", error);
        // The rows on show stay after a failure of either kind. A poll that fails must not raise a
        // message every few seconds.
        if (background) return;
        setFailure(errorMessageOr(error, "采集商品库加载失败"));
        message.error("采集商品库加载失败");
      } finally {
        // A foreground load that was replaced leaves the flag to its successor, which is still
        // running.
        if (!background && request.isCurrent()) {
          state.loading = false;
          setLoading(false);
        }
      }
    },
    [followOpenProduct, loadThumbnails, market, message, requests],
  );

  // Carries the saved view from the effect that reads it to the one that scrolls, which has to
  // wait for rows.
  const toRestore = useRef<LibraryViewState | null>(null);
  // Lets the effect below read the whole location while it depends on its search alone, so another
  // change of the location doesn't start a load.
  const entry = useRef(location);
  useLayoutEffect(() => {
    entry.current = location;
  });
  // For the search the saved view goes before the address, and the address before the empty
  // default. The address gives no status or source.
  useEffect(() => {
    const saved = readLibraryState(market, entry.current);
    toRestore.current = saved;
    const query = new URLSearchParams(location.search);
    const search = saved?.search ?? query.get("search") ?? "";
    const workflowStatus = saved?.workflowStatus ?? "all";
    const sourcePlatform = saved?.sourcePlatform ?? "all";
    // The inputs get what was typed, which may never have been applied; the load below gets the
    // applied values.
    setTyped({
      search: saved?.inputSearch ?? query.get("search") ?? "",
      workflowStatus: saved?.inputWorkflow ?? workflowStatus,
      sourcePlatform: saved?.inputSource ?? sourcePlatform,
    });
    // The filters are passed along because the ref still holds the old typed values until the
    // render that setTyped asks for.
    void load({
      search,
      workflowStatus,
      sourcePlatform,
      page: saved?.page ?? 1,
      pageSize: saved?.pageSize ?? DEFAULT_PAGE_SIZE,
      focusProduct: query.get("product_id"),
      focusTrend: query.get("trend_id"),
    });
  }, [load, location.search, market]);

  // Before the first answer loading is false too, so the row count is what holds this back.
  // Cleared afterwards, the saved position is used once and later pages don't jump to it.
  useEffect(() => {
    if (loading || !view.items.length) return;
    restoreLibraryScroll(toRestore.current);
    toRestore.current = null;
  }, [loading, view.items]);

  // Stores both sets of filters, the applied under their own names and the typed under the input
  // names. It reads the ref, so its identity changes with the market alone and the cleanup below
  // doesn't run on each keystroke.
  const saveView = useCallback(() => {
    const { applied, typed, place } = current.current;
    return saveLibraryState(market, {
      ...applied,
      inputSearch: typed.search,
      inputWorkflow: typed.workflowStatus,
      inputSource: typed.sourcePlatform,
      ...place,
    });
  }, [market]);
  // In a layout effect, because the table with its scroll position is gone in a later one.
  useLayoutEffect(() => () => void saveView(), [saveView]);

  const refresh = () => load({ background: true });
  useVisibilityPolling(refresh, { intervalMs: 4000 });
  useLostAnswers(refresh);

  // A getter, because a change of the ref renders nothing and a value in the result could be out
  // of date.
  const appliedFilters = useCallback(() => current.current.applied, []);
  return useMemo(
    () => ({
      ...view,
      typed, setTyped, loading, failure, thumbnails, load, saveView, appliedFilters,
      tickedIds, setTickedIds, openProduct, setOpenProduct,
    }),
    [view, typed, loading, failure, thumbnails, load, saveView, appliedFilters, tickedIds, openProduct],
  );
}

export type LibraryList = ReturnType<typeof useLibraryList>;

/** The record as it was while nothing in it has changed, so that nothing that shows it starts over. */
const newerRecord = (shown: Product | null, fresh: Product | null) =>
  JSON.stringify(fresh) === JSON.stringify(shown) ? shown : fresh;

/**
 * The seller aims at rows while the list reads itself again: those on show keep their places. What is new stands first;
 * what only moved here from a neighbouring page stands last.
 */
function inShownOrder(shown: readonly Product[], found: readonly Product[], page: number): Product[] {
  const places = new Map(shown.map(({ id }, index) => [id, index]));
  // The last found row that was already on show, or -1 when there is none. A newcomer ahead of it
  // was put in between known rows; one after it moved up from the next page.
  const lastShown = found.findLastIndex(({ id }) => places.has(id));
  found.forEach(({ id }, index) => {
    // Shown 1, 2, 3 and found new, 3, 1, 2: lastShown is 3, new gets -1 and the others 2, 0, 1,
    // which gives new, 1, 2, 3. Beyond page 1 a newcomer goes last wherever it was found.
    if (!places.has(id)) places.set(id, page === 1 && index < lastShown ? -1 : shown.length);
  });
  // The sort is stable, so several newcomers with the same place keep the Core's order among
  // themselves. toSorted copies and leaves the answer untouched.
  return found.toSorted((left, right) => places.get(left.id)! - places.get(right.id)!);
}

type View = typeof FIRST_PAGE;
/**
 * Identity is enough for the items, as `load` passes them through keepUnchanged first.
 */
const isSameView = (left: View, right: View) =>
  left.items === right.items && left.total === right.total && left.page === right.page && left.pageSize === right.pageSize;
