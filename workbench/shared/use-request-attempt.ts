import { useCallback, useRef } from "react";

/**
 * One request id per order, reused for every retry of that order until it has succeeded, so that the Core
 * recognises a write whose answer was lost.
 */
export function useRequestAttempt() {
  const attempt = useRef<{ hash: string; requestId: string }>(undefined);

  const idFor = useCallback((hash: string) => {
    if (attempt.current?.hash !== hash) attempt.current = { hash, requestId: crypto.randomUUID() };
    return attempt.current.requestId;
  }, []);
  const forget = useCallback(() => {
    attempt.current = undefined;
  }, []);

  return { idFor, forget };
}
