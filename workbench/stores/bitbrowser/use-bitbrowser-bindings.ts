/*
 * Keeps the list of bindings for components outside the panel. It reads once on mounting and again
 * on the window event that announces a change, and the caller can also refresh by hand. All paths
 * go through the one refresh, so the request controller can tell old answers from the current one.
 */
import { useCallback, useEffect, useState } from "react";
import { useLatestRequestController } from "../../shared/requests/latest-request";
import { useLostAnswers } from "../../shared/requests/use-lost-answers";
import { BITBROWSER_BINDINGS_CHANGED_EVENT } from "../store-events";
import { listBitBrowserBindings } from "./bitbrowser-client";
import { safeError, type BitBrowserBinding } from "./bitbrowser-records";

/** The stores' BitBrowser profiles, read again whenever one changes anywhere on the page. */
export function useBitBrowserBindings() {
  const requests = useLatestRequestController();
  const [items, setItems] = useState<readonly BitBrowserBinding[]>([]);
  const [error, setError] = useState("");

  const refresh = useCallback(() => {
    const request = requests.begin();
    return listBitBrowserBindings().then(
      (bindings) => {
        // An answer that is no longer current is dropped, or a slow older list could replace a
        // newer one.
        if (!request.isCurrent()) return;
        setItems(bindings);
        setError("");
      },
      (failure: unknown) => {
        // The items stay as they were; a caller that shows them should look at error too.
        if (request.isCurrent()) setError(safeError(failure));
      },
    );
  }, [requests]);

  useEffect(() => {
    const onChanged = () => void refresh();
    void refresh();
    window.addEventListener(BITBROWSER_BINDINGS_CHANGED_EVENT, onChanged);
    return () => window.removeEventListener(BITBROWSER_BINDINGS_CHANGED_EVENT, onChanged);
  }, [refresh]);

  useLostAnswers(refresh);

  return { items, error, refresh };
}
