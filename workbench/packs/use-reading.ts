import { useEffect, useRef, useState } from "react";
import { errorMessageOr } from "../shared/requests/error-message";
import { useLostAnswers } from "../shared/requests/use-lost-answers";

interface Answer<T> {
  to: string;
  data?: T;
  error?: string;
}

/** What a dialog reads as it opens. `key` tells one reading from another; nothing is read while it is empty. */
export function useReading<T>(key: string, load: () => Promise<T>, fallback: string) {
  const [attempt, setAttempt] = useState(0);
  const [answer, setAnswer] = useState<Answer<T>>();
  const latestLoad = useRef(load);
  useEffect(() => {
    latestLoad.current = load;
  });

  const asked = key && `${key}|${attempt}`;
  useEffect(() => {
    if (!asked) return undefined;
    let current = true;
    latestLoad.current().then(
      (data) => current && setAnswer({ to: asked, data }),
      (failure: unknown) => current && setAnswer({ to: asked, error: errorMessageOr(failure, fallback) }),
    );
    return () => {
      current = false;
      setAnswer(undefined); // The next opening reads anew.
    };
  }, [asked, fallback]);

  const retry = () => setAttempt((count) => count + 1);
  useLostAnswers(retry);

  const shown = answer?.to === asked ? answer : undefined;
  return { data: shown?.data, error: shown?.error, loading: asked !== "" && !shown, retry };
}
