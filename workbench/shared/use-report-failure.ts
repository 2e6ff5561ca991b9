import { App } from "antd";
import { useCallback } from "react";

/** Tells a failure in the page's own words; the Core's go to the console. */
export function useReportFailure(): (text: string, error: unknown) => void {
  const { message } = App.useApp();
  return useCallback(
    (text, error) => {
      console.error(text, error);
      message.error(text);
    },
    [message],
  );
}
