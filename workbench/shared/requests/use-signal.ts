import { useEffect } from "react";

interface Signal<T> {
  subscribe: (listener: (value: T) => void) => () => void;
}

/** Listens while the component is mounted. */
export function useSignal<T>(signal: Signal<T>, listener: (value: T) => void): void {
  useEffect(() => signal.subscribe(listener), [signal, listener]);
}
