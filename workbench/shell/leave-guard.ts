import { useEffect } from "react";
import { useBlocker } from "react-router-dom";
import { hasUnsavedInput, setShellLeaving, useLeaving } from "../shared/page/unsaved-input";

/** Whoever leaves a screen is asked before input is lost with it: by the menu, a link, a notice, the way back or a reload. */
export function useScreenGuard(): void {
  const startLeaving = useLeaving();
  useEffect(() => setShellLeaving(startLeaving), [startLeaving]);
  const blocker = useBlocker(
    ({ currentLocation, nextLocation }) => currentLocation.pathname !== nextLocation.pathname && hasUnsavedInput(),
  );
  useEffect(() => {
    if (blocker.state !== "blocked") return undefined;
    return startLeaving({ deed: "离开", leave: blocker.proceed, stay: blocker.reset });
  }, [startLeaving, blocker]);

  useEffect(() => {
    let isGivenUp = false;
    const holdPage = (event: BeforeUnloadEvent) => {
      // Prevented already: the window's close button, about which the host asks.
      if (isGivenUp || event.defaultPrevented || !hasUnsavedInput(true)) return;
      event.preventDefault();
      const reload = () => {
        isGivenUp = true;
        window.location.reload();
      };
      startLeaving({ deed: "刷新", leave: reload, endsPage: true });
    };
    window.addEventListener("beforeunload", holdPage);
    return () => window.removeEventListener("beforeunload", holdPage);
  }, [startLeaving]);
}
