/*
 * Gives components one function, stable while `message` is, that writes to the clipboard and shows
 * the caller's own sentence; a refusal is logged, not rethrown.
 */
import { App } from "antd";
import { useCallback } from "react";

/** Copies a text and says whether it worked. */
export function useCopyText() {
  const { message } = App.useApp();
  return useCallback(
    async (text: string, copied: string, failed: string): Promise<void> => {
      try {
        await navigator.clipboard.writeText(text);
        message.success(copied);
      } catch (error) {
        console.warn("The clipboard refused the text", error);
        message.error(failed);
      }
    },
    [message],
  );
}
