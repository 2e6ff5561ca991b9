import { lazy, useState, type ComponentType } from "react";
import { useLocation } from "react-router-dom";

type Load = () => Promise<{ default: ComponentType }>;

export interface LoadedScreen {
  Screen: ComponentType;
  /** Loads the screen before its route is entered, which then shows it without a placeholder. Never fails: the route tells. */
  prefetch(): Promise<void>;
}

/** A lazy component keeps a failed load for good; here the next visit to the screen asks again. */
export function loadedScreen(load: Load): LoadedScreen {
  let failedVisit: string | undefined;
  let visit = "";
  let Ready: ComponentType | undefined;
  const fetchScreen = async () => {
    const module = await load();
    Ready = module.default;
    return module;
  };
  const attempt = () =>
    lazy(() =>
      fetchScreen().catch((error: unknown) => {
        failedVisit = visit;
        throw error;
      }),
    );
  let Loaded = attempt();

  function Screen() {
    const { key } = useLocation();
    if (failedVisit !== undefined && failedVisit !== key) {
      failedVisit = undefined;
      Loaded = attempt();
    }
    visit = key;
    // Even a finished load makes a lazy component wait, and React then holds its placeholder for 300 ms.
    const [Content] = useState<ComponentType>(() => Ready ?? Loaded);
    return <Content />;
  }

  return {
    Screen,
    prefetch: () => fetchScreen().then(() => undefined, () => undefined),
  };
}
