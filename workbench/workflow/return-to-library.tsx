/*
 * Navigates to the library and hands the saved view over as restoreLibrary, which readLibraryState
 * prefers to the stored one.
 */
import type { Location, NavigateFunction } from "react-router-dom";
import type { LibraryNavigation } from "./library-view-state";
import "./workflow.css";

/** Back to the library as it was left. */
export function ReturnToLibrary({ location, navigate }: { location: Location; navigate: NavigateFunction }) {
  const goBack = () => {
    const { returnTo } = (location.state ?? {}) as LibraryNavigation;
    // Another or missing pathname leads to plain "/products", and its query is dropped.
    const address = returnTo?.pathname === "/products" ? returnTo.pathname + (returnTo.search || "") : "/products";
    void navigate(address, { state: { restoreLibrary: returnTo?.library } });
  };
  return (
    <button type="button" className="wu-back" onClick={goBack}>
      ← 返回采集商品库
    </button>
  );
}
