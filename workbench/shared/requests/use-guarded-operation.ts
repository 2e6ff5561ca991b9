import { useCallback, useEffect, useRef, useState } from "react";

/**
 * One action at a time: a second call while one runs does nothing, and an answer that arrives after
 * `invalidate` (or after the screen has gone) is dropped.
 *
 *   const { busy, run, invalidate } = useGuardedOperation();
 *   run(async (isCurrent) => { const answer = await …; if (isCurrent()) setData(answer); });
 */
export function useGuardedOperation() {
  const [busy, setBusy] = useState(false);
  const locked = useRef(false);
  const generation = useRef(0);

  const invalidate = useCallback(() => {
    generation.current += 1;
    locked.current = false;
    setBusy(false);
  }, []);

  const run = useCallback(async (operation: (isCurrent: () => boolean) => Promise<void>): Promise<void> => {
    // The lock is taken before the first await; state alone would let a double click through.
    if (locked.current) return;
    locked.current = true;
    setBusy(true);
    const number = generation.current;
    const isCurrent = () => generation.current === number;
    try {
      await operation(isCurrent);
    } finally {
      if (isCurrent()) {
        locked.current = false;
        setBusy(false);
      }
    }
  }, []);

  useEffect(
    () => () => {
      generation.current += 1;
    },
    [],
  );

  return { busy, run, invalidate };
}
