/*
 * Reads the figures for an identity, an account and a set of filters, and returns them with their
 * controller. The controller reports each state through onState; one effect ties its life to the
 * component, and the next configures it for the scope and starts the reads. Cleaning up the second
 * effect cancels the read of the old scope.
 */
import { useEffect, useState } from "react";
import type { DashboardFilters } from "../../../contracts/core/analytics";
import { get } from "../../core-api/client";
import { contextKey, queryPath } from "../analytics-dashboard-model";
import { createDashboardController, type DashboardController, type DashboardState } from "../dashboard-controller";

const REFRESH_MS = 60_000;

/** The figures of the current scope, read anew every minute while somebody can see them. */
export function useSnapshot(
  identity: string,
  filters: DashboardFilters,
  account: string,
): DashboardState & { controller: DashboardController } {
  const [state, setState] = useState<DashboardState>();
  // The initialiser runs once, so the controller outlives changes of scope.
  const [controller] = useState(() =>
    createDashboardController({ read: (scope, signal) => get(queryPath(scope), undefined, signal), onState: setState }));
  const key = contextKey(identity, filters);
  // Single values serve as dependencies, so a new filters object with equal contents does not
  // restart the reads.
  const { start_date, end_date, market, store_key } = filters;

  useEffect(() => {
    controller.activate();
    return () => controller.dispose();
  }, [controller]);

  useEffect(() => {
    controller.configure(identity, { start_date, end_date, market, store_key }, account ? [account] : []);
    const loadWhenVisible = () => {
      if (!document.hidden) void controller.load();
    };
    // Hiding the page cancels the read; showing it again loads at once instead of waiting for the
    // timer.
    const onVisibility = () => (document.hidden ? controller.cancel() : loadWhenVisible());
    loadWhenVisible();
    const timer = setInterval(() => {
      // A read still under way at the tick is left to finish.
      if (!controller.state().loading) loadWhenVisible();
    }, REFRESH_MS);
    document.addEventListener("visibilitychange", onVisibility);
    return () => {
      clearInterval(timer);
      document.removeEventListener("visibilitychange", onVisibility);
      controller.cancel();
    };
  }, [controller, identity, account, start_date, end_date, market, store_key]);

  // Between a change of scope and its first read, the old figures are nobody's.
  const current = state?.key === key ? state : { key, data: null, loading: true, error: "", stale: false };
  return { ...current, controller };
}
