import { lazy, type ComponentType } from "react";
import { useLocation } from "react-router-dom";

type Load = () => Promise<{ default: ComponentType }>;

/** A lazy component keeps a failed load for good; here the next visit to the screen asks again. */
export function loadedScreen(load: Load): ComponentType {
  let failedVisit: string | undefined;
  let visit = "";
  const attempt = () =>
    lazy(() =>
      load().catch((error: unknown) => {
        failedVisit = visit;
        throw error;
      }),
    );
  let Loaded = attempt();

  return function LoadedScreen() {
    const { key } = useLocation();
    if (failedVisit !== undefined && failedVisit !== key) {
      failedVisit = undefined;
      Loaded = attempt();
    }
    visit = key;
    return <Loaded />;
  };
}
