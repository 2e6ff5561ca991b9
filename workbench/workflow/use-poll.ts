import { useCallback, useEffect, useRef, useState } from "react";
import { errorMessageOr } from "../shared/requests/error-message";

interface Loaded<T> {
  key: string;
  value: T | null;
  error: string;
}

/**
 * Loads while the page is visible, one request at a time. A new key starts over at once.
 * Other than the shared poller, a refresh asked for during a run is followed by one more run.
 */
export function usePoll<T>(load: (signal: AbortSignal) => Promise<T>, key: string, interval = 4000) {
  const [loaded, setLoaded] = useState<Loaded<T>>({ key, value: null, error: "" });
  const latestLoad = useRef(load);
  const manualRun = useRef<() => Promise<void>>(async () => {});
  useEffect(() => {
    latestLoad.current = load;
  });

  useEffect(() => {
    let disposed = false;
    let again = false;
    let running: Promise<void> | undefined;
    let controller: AbortController | undefined;
    let timer: ReturnType<typeof setTimeout> | undefined;

    const arm = () => {
      timer = setTimeout(() => (document.hidden ? arm() : void run()), interval);
    };
    const loadOnce = async () => {
      if (disposed) return;
      clearTimeout(timer);
      const own = new AbortController();
      controller = own;
      try {
        const value = await latestLoad.current(own.signal);
        if (!disposed) setLoaded({ key, value, error: "" });
      } catch (error) {
        if (disposed || own.signal.aborted) return;
        const message = errorMessageOr(error, "操作未完成，请重试");
        setLoaded((previous) => ({ key, value: previous.key === key ? previous.value : null, error: message }));
      }
    };
    const run = (): Promise<void> => {
      if (disposed) return Promise.resolve();
      running ??= (async () => {
        do {
          again = false;
          await loadOnce();
        } while (again);
        running = undefined;
        if (!disposed) arm();
      })();
      return running;
    };
    const refresh = () => {
      if (running) again = true;
      return run();
    };
    const onVisibilityChange = () => {
      if (!document.hidden) void refresh();
    };

    manualRun.current = refresh;
    document.addEventListener("visibilitychange", onVisibilityChange);
    void run();
    return () => {
      disposed = true;
      clearTimeout(timer);
      controller?.abort();
      document.removeEventListener("visibilitychange", onVisibilityChange);
    };
  }, [key, interval]);

  const refresh = useCallback(() => manualRun.current(), []);
  // What was loaded for another key is gone at once, not only when the new answer arrives.
  const current = loaded.key === key ? loaded : { value: null, error: "" };
  return { value: current.value, error: current.error, refresh };
}
