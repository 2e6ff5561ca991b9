import { App } from "antd";
import { useCallback } from "react";
import { failureText } from "./error-message";

/** Tells a failure in the page's own words, with its reason. Answers what it said, for a place where it stays. */
export function useReportFailure(): (words: string, error: unknown) => string {
  const { message } = App.useApp();
  return useCallback(
    (words, error) => {
      console.error(words, error);
      const text = failureText(words, error);
      message.error(text);
      return text;
    },
    [message],
  );
}
