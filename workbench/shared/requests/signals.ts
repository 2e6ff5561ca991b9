// Notices between the redesign screens, the connection of its image models and the account cloud.

function createSignal<T = void>() {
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

/** Redesign data have changed: every reader reads again. */
export const changes = createSignal();
export const notify = () => changes.send();

/** The connection of the image models has changed; "cloud" when the account cloud brought the change. */
export const connectionChanges = createSignal<"cloud" | void>();

/** The providers of texts and product images have changed. */
export const modelChanges = createSignal();

/** The account cloud has brought settings, or may have. */
export function notifyOfCloud(): void {
  connectionChanges.send("cloud");
  notify();
}

export const cloudChanges = createSignal();
