import { useCallback, useState } from "react";
import { errorMessageOr } from "../../shared/requests/error-message";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";

/** One action of a dialog at a time, with its failure to be shown in the dialog. */
export function useDialogAction() {
  const { busy, run } = useGuardedOperation();
  const [error, setError] = useState("");
  const act = useCallback(
    (fallback: string, action: () => Promise<void>) =>
      void run(async () => {
        setError("");
        try {
          await action();
        } catch (failure) {
          setError(errorMessageOr(failure, fallback));
        }
      }),
    [run],
  );
  return { busy, error, setError, act };
}

export type DialogAct = ReturnType<typeof useDialogAction>["act"];
