/*
 * Shows a short message as a small dialog window and reports its end through reaction lists. Each
 * shown message settles by whichever comes first: a click, the window closing or the timeout. The
 * window is closed before the reactions run, and a click runs the clicked reactions ahead of the
 * closed ones. An error on this path runs the failed reactions.
 */
import type { Platform } from "../types";
import { escapeHtml } from "./browser-launcher";
import type { OpenDialog } from "./dialog-window";
import { createReactions } from "./reactions";

const SHOWN_MS = 8000;

/** A small window in the corner of the screen that goes away by itself. */
export function createNotifications(open: OpenDialog): Platform["notifications"] {
  return {
    supported: () => true,
    show({ title, body }) {
      const clicked = createReactions();
      const closed = createReactions();
      const failed = createReactions();
      const opened = open({ title, corner: true, width: 360, height: 160, body: `<h1>${escapeHtml(title)}</h1><p>${escapeHtml(body)}</p>` });
      opened
        .then(async (dialog) => {
          // The body has to stop being inert, or no click would reach the listener.
          const click = dialog.run(() => {
            document.body.inert = false;
            return new Promise<true>((resolve) => addEventListener("click", () => resolve(true)));
          });
          // Counted from the opened window; unref keeps a waiting timer from holding the process
          // open.
          const timeout = new Promise<false>((resolve) => setTimeout(resolve, SHOWN_MS, false).unref());
          const wasClicked = await Promise.race([click.catch(() => false), dialog.closed.then(() => false), timeout]);
          await dialog.close();
          if (wasClicked) clicked.run();
          closed.run();
        })
        .catch(() => failed.run());
      return {
        close: () => void opened.then((dialog) => dialog.close()).catch(() => {}),
        onClicked: clicked.add,
        onClosed: closed.add,
        onFailed: failed.add,
      };
    },
  };
}
