// The library as the seller left it, per market, for the way back from the pack page.
import type { Location } from "react-router-dom";

export interface LibraryView {
  /** The filters of the shown rows. */
  search: string;
  workflowStatus: string;
  sourcePlatform: string;
  /** What stood in the fields, applied or not. */
  inputSearch: string;
  inputWorkflow: string;
  inputSource: string;
  page: number;
  pageSize: number;
}

export interface LibraryViewState extends LibraryView {
  market: string;
  top: number;
  left: number;
  windowTop: number;
}

/** Navigation state between the library and the pack page. */
export interface LibraryNavigation {
  returnTo?: { pathname: string; search: string; library: LibraryViewState };
  restoreLibrary?: LibraryViewState;
}

const storageKey = (market: string) => `library-state-v32-${market}`;
const tableBody = () => document.querySelector(".table-page-card .ant-table-body");

export function readLibraryState(market: string, { search, state }: Pick<Location, "search" | "state">): LibraryViewState | null {
  const returned = (state as LibraryNavigation | null)?.restoreLibrary;
  // An address with a query says itself what to show, unless the seller comes back to it.
  if (search && !returned) return null;
  try {
    const saved = returned ?? (JSON.parse(sessionStorage.getItem(storageKey(market)) ?? "null") as LibraryViewState | null);
    return saved?.market === market ? saved : null;
  } catch {
    return null; // An unreadable state is no state.
  }
}

export function saveLibraryState(market: string, view: LibraryView): LibraryViewState {
  const body = tableBody();
  const state = { ...view, market, top: body?.scrollTop ?? 0, left: body?.scrollLeft ?? 0, windowTop: window.scrollY };
  try {
    sessionStorage.setItem(storageKey(market), JSON.stringify(state));
  } catch {
    // Without storage the library opens fresh next time.
  }
  return state;
}

/** Waits for the table to have its height. */
export function restoreLibraryScroll(state: LibraryViewState | null): void {
  if (!state) return;
  requestAnimationFrame(() =>
    requestAnimationFrame(() => {
      tableBody()?.scrollTo(state.left || 0, state.top || 0);
      window.scrollTo(window.scrollX, state.windowTop || 0);
    }),
  );
}
