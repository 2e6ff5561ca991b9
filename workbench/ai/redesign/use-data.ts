/*
 * Keeps data fresh by calling a caller's load function again and again, one request at a time. The
 * hook holds the last answer together with its key, while a reader owns the request, the timer and
 * the repeat mark for one key and interval. A change of either stops the old reader and starts a
 * new one. Notices, refreshes and lost answers all lead to the current reader's run.
 */
import { useCallback, useEffect, useRef, useState } from "react";
import { errorMessageOr } from "../../shared/requests/error-message";
import { useLostAnswers } from "../../shared/requests/use-lost-answers";
import { changes } from "./redesign-signals";

type Load<T> = (signal: AbortSignal) => Promise<T>;

interface Reading<T> {
  data: T | undefined;
  error: string;
}

interface DataReader<T> extends Reading<T> {
  /** Until the first run of this key has ended. */
  loading: boolean;
  refresh: () => void;
}

export const errorText = (error: unknown) => errorMessageOr(error, "操作未完成，请重试");

/**
 * Reads at mount, every `intervalMs` (0: never) and on each notice of changed redesign data.
 * Unlike `useVisibilityPolling`, it goes on at half the rate while the page is hidden:
 * runs of the image models end there as well.
 */
export function useData<T>(load: Load<T>, key: string, intervalMs = 0): DataReader<T> {
  const [answered, setAnswered] = useState<Reading<T> & { key: string }>();
  const latestLoad = useRef(load);
  const run = useRef<() => void>(() => undefined);
  // Declared before the effect that starts the reader, since effects run in order: a new key must
  // find its own load here, not the previous one.
  useEffect(() => {
    latestLoad.current = load;
  });

  useEffect(() => {
    const reader = startReader({
      load: (signal) => latestLoad.current(signal),
      intervalMs,
      onData: (data) => setAnswered({ key, data, error: "" }),
      // A failed refresh keeps the data on show, but only if it belongs to the same key.
      onError: (error) =>
        setAnswered((last) => ({ key, data: last?.key === key ? last.data : undefined, error: errorText(error) })),
    });
    run.current = reader.run;
    const unsubscribe = changes.subscribe(reader.run);
    return () => {
      unsubscribe();
      reader.stop();
    };
  }, [key, intervalMs]);

  // Its identity stays the same across renders; the ref leads it to whichever reader is current.
  const refresh = useCallback(() => run.current(), []);
  useLostAnswers(refresh);
  // An answer to an earlier key is not this key's.
  const reading = answered?.key === key ? answered : undefined;
  return { data: reading?.data, error: reading?.error ?? "", loading: !reading, refresh };
}

interface ReaderOptions<T> {
  load: Load<T>;
  intervalMs: number;
  onData: (data: T) => void;
  onError: (error: unknown) => void;
}

function startReader<T>({ load, intervalMs, onData, onError }: ReaderOptions<T>) {
  let live = true;
  let again = false;
  let request: AbortController | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;

  async function run(): Promise<void> {
    if (!live) return;
    // Requests made during a flight fold into one mark, so five of them still cause a single
    // further run.
    if (request) {
      again = true;
      return;
    }
    // A run asked for early replaces the scheduled one.
    clearTimeout(timer);
    const { signal } = (request = new AbortController());
    try {
      const data = await load(signal);
      if (live) onData(data);
    } catch (error) {
      if (live) onError(error);
    }
    // Must be cleared before the repeat below, which would otherwise see a request in flight and
    // only set the mark again.
    request = undefined;
    if (!live) return;
    if (again) {
      again = false;
      void run();
    } else if (intervalMs) {
      // The wait begins after the answer: with 1000 ms and a load of 400 ms, starts lie about 1400
      // ms apart.
      timer = setTimeout(tick, intervalMs);
    }
  }

  function tick(): void {
    if (document.visibilityState === "visible") void run();
    else timer = setTimeout(() => void run(), intervalMs);
  }

  void run();
  return {
    run: () => void run(),
    stop: () => {
      // Abort alone is not enough, as a load may ignore its signal; this mark holds back its
      // answer and any further timer.
      live = false;
      clearTimeout(timer);
      request?.abort();
    },
  };
}
