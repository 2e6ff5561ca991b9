import { useCallback, useEffect, useState } from "react";
import { get, request, type Shape } from "../../core-api/client";
import { errorMessageOr } from "../../shared/requests/error-message";
import { useLatestRequestController } from "../../shared/requests/latest-request";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { useLostAnswers } from "../../shared/requests/use-lost-answers";

interface FailureTexts {
  reading: string;
  saving: string;
}

export interface PolicyState<Policy> {
  /** As the Core last confirmed it; absent until its first answer. */
  data: Policy | undefined;
  busy: boolean;
  error: string;
  reload(): void;
  clearError(): void;
  /** Resolves with true once the Core has stored the change. */
  save(change: object): Promise<boolean>;
}

/** One rule that the Core keeps. What is shown changes only with an answer of the Core. `shape` is a constant, not made anew. */
export function usePolicy<Policy>(path: string, shape: Shape<Policy>, failure: FailureTexts): PolicyState<Policy> {
  const [data, setData] = useState<Policy>();
  const [error, setError] = useState("");
  const { busy, run } = useGuardedOperation();
  const requests = useLatestRequestController();
  const readingFailed = failure.reading;

  const read = useCallback(() => {
    const { signal, isCurrent } = requests.begin();
    get<Policy>(path, shape, signal).then(
      (policy) => isCurrent() && setData(policy),
      (cause: unknown) => isCurrent() && setError(errorMessageOr(cause, readingFailed)),
    );
  }, [path, shape, readingFailed, requests]);
  useEffect(read, [read]);
  useLostAnswers(read);

  return {
    data,
    busy,
    error,
    reload() {
      setError("");
      read();
    },
    clearError: () => setError(""),
    async save(change) {
      let saved = false;
      await run(async (isCurrent) => {
        requests.cancel("superseded");
        setError("");
        try {
          const policy = await request<Policy>(path, "PUT", change, { shape });
          if (!isCurrent()) return;
          setData(policy);
          saved = true;
        } catch (cause) {
          if (isCurrent()) setError(errorMessageOr(cause, failure.saving));
        }
      });
      return saved;
    },
  };
}
