// Notices between areas that know nothing of each other: who has changed something says so, and whoever shows it reads again.

export function createSignal<T = void>() {
  const listeners = new Set<(value: T) => void>();
  return {
    send: (value: T) => {
      for (const listener of listeners) listener(value);
    },
    /** Returns the way to stop listening. */
    subscribe: (listener: (value: T) => void) => {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}

/** The connection of the image models has changed. "cloud" when the account cloud has brought settings, or may have: any of them, the market too. */
export const connectionChanges = createSignal<"cloud" | void>();

/** The providers of texts and product images have changed. */
export const modelChanges = createSignal();
