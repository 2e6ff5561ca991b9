import { useEffect, useState, type ReactNode } from "react";
import { createHashRouter } from "react-router-dom";

/** The router of the page. `content` holds the routes. */
export function useScreenRouter(content: ReactNode) {
  const [{ router, dispose }] = useState(() => createScreenRouter(content));
  useEffect(() => dispose, [dispose]);
  return router;
}

/**
 * Links and the layers beside the screens set the address themselves. The router can hold back only a step whose entry
 * in the history has a number like those of its own, so such an entry gets one before the router hears of the step.
 */
function createScreenRouter(content: ReactNode) {
  let number: number;
  const numberStep = () => {
    const state = window.history.state as { idx?: number } | null;
    number = state?.idx ?? number + 1;
    if (state?.idx === undefined) window.history.replaceState({ ...state, idx: number }, "");
  };
  window.addEventListener("popstate", numberStep);
  const router = createHashRouter([{ path: "*", element: content }]);
  const follow = () => {
    number = (window.history.state as { idx: number }).idx;
  };
  follow();
  const stopFollowing = router.subscribe(follow);
  return {
    router,
    dispose: () => {
      window.removeEventListener("popstate", numberStep);
      stopFollowing();
      router.dispose();
    },
  };
}
