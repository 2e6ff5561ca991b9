import { useLossQuestion, useUnsavedInput } from "./unsaved-input";

export interface CloseGuard {
  /** While true nothing closes it. */
  busy?: boolean;
  /** Asked on closing, and on leaving the screen: whether something was entered that would be lost. The seller is then asked first. */
  hasChanges?: () => boolean;
}

/** The way out of a dialog or drawer, whichever mark, button or key is used. `deed` names another action that gives the input up. */
export function useCloseGuard<Event>({ busy, hasChanges }: CloseGuard, close: ((event: Event) => void) | undefined, deed = "关闭") {
  const ask = useLossQuestion();
  const isAtRisk = () => hasChanges?.() ?? false;
  useUnsavedInput(isAtRisk, { busy });
  return (event: Event) => {
    if (busy) return;
    if (isAtRisk()) ask(deed, () => close?.(event));
    else close?.(event);
  };
}
