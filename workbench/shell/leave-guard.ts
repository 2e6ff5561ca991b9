import { useEffect } from "react";
import { useBlocker } from "react-router-dom";
import { hasUnsavedInput, useLossQuestion } from "../shared/page/unsaved-input";

/** Whoever leaves a screen is asked before input is lost with it: by the menu, a link, a notice or the way back. */
export function useLeaveQuestion(): void {
  const ask = useLossQuestion();
  const blocker = useBlocker(
    ({ currentLocation, nextLocation }) => currentLocation.pathname !== nextLocation.pathname && hasUnsavedInput(),
  );
  useEffect(() => {
    if (blocker.state !== "blocked") return undefined;
    return ask("离开", blocker.proceed, blocker.reset).destroy;
  }, [ask, blocker]);
}
