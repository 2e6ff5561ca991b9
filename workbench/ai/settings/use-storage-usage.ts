/*
 * Holds the last storage usage that was read and whether a reading is to be shown as under way. It
 * reads on mount, on refresh and through useLostAnswers; the last of these does not turn the
 * loading state on.
 */
import { App } from "antd";
import { useCallback, useEffect, useState } from "react";
import type { StorageUsage } from "../../../contracts/core/settings";
import { getStorageUsage } from "../../core-api/settings";
import { errorMessageOr } from "../../shared/requests/error-message";
import { useLostAnswers } from "../../shared/requests/use-lost-answers";

/** A failed reading keeps the one before it. */
export function useStorageUsage() {
  const { message } = App.useApp();
  const [usage, setUsage] = useState<StorageUsage>();
  const [reading, setReading] = useState(true);

  // Reports its own failure and still resolves, so a caller that awaits refresh simply goes on.
  const read = useCallback(
    () =>
      getStorageUsage()
        .then(setUsage, (error: unknown) => void message.error(errorMessageOr(error, "存储占用加载失败")))
        .finally(() => setReading(false)),
    [message],
  );

  useEffect(() => void read(), [read]);
  useLostAnswers(read);

  const refresh = useCallback(() => {
    setReading(true);
    return read();
  }, [read]);

  return { usage, reading, refresh };
}
