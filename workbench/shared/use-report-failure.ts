import { App } from "antd";
import { useCallback } from "react";
import { isOutcomeUnknown } from "../core-api/client";
import { OUTCOME_UNKNOWN } from "./error-message";

/** Tells a failure in the page's own words, unless the write may have been carried out; the Core's go to the console. */
export function useReportFailure(): (text: string, error: unknown) => void {
  const { message } = App.useApp();
  return useCallback(
    (text, error) => {
      console.error(text, error);
      message.error(isOutcomeUnknown(error) ? OUTCOME_UNKNOWN : text);
    },
    [message],
  );
}
