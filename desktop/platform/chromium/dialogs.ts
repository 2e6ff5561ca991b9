/*
 * Shows questions and errors as windows with HTML bodies and reports the button pressed. The text
 * is escaped into markup, an open dialog runs a function inside its own document, and the index of
 * the clicked button comes back as the answer. Error boxes take the same path with a single
 * button, and the path chooser shares the opener.
 */
import type { Dialogs, MessageBox } from "../types";
import { escapeHtml } from "./browser-launcher";
import type { OpenDialog } from "./dialog-window";
import { createPathChooser } from "./path-chooser";

export function createDialogs(open: OpenDialog): Dialogs {
  const messageBox = async (box: MessageBox): Promise<number> => {
    const { title, message, detail = "", buttons, defaultId, cancelId, parent } = box;
    const footer = buttons.map((button, index) => `<button class="${index === defaultId ? "default" : ""}">${escapeHtml(button)}</button>`);
    const dialog = await open({
      title,
      parent,
      width: 480,
      height: Math.min(600, 150 + 26 * lineCount(message, 27) + 23 * lineCount(detail, 30)),
      body: `<h1>${escapeHtml(message)}</h1><p>${escapeHtml(detail)}</p><footer>${footer.join("")}</footer>`,
    });
    const chosen = dialog.run(
      (defaultButton: number, cancelButton: number) =>
        new Promise<number>((resolve) => {
          // This function runs in the dialog's document, so it sees only its arguments, not the
          // variables around it. The buttons stand there in the order of the array.
          const all = [...document.querySelectorAll("button")];
          all.forEach((button, index) => button.addEventListener("click", () => resolve(index)));
          document.body.inert = false;
          // An inert body takes no focus, so the line before has to come first.
          all[defaultButton]?.focus();
          addEventListener("keydown", (event) => event.key === "Escape" && resolve(cancelButton));
        }),
      defaultId,
      cancelId,
    );
    // Closing the window counts as the cancel button; the pending question then fails.
    const answer = await Promise.race([chosen.catch(() => cancelId), dialog.closed.then(() => cancelId)]);
    await dialog.close();
    return answer;
  };

  return {
    messageBox,
    errorBox: async (title, text) => {
      await messageBox({ type: "error", title, message: text, buttons: ["确定"], defaultId: 0, cancelId: 0 });
    },
    ...createPathChooser(open),
  };
}

/** How many lines the text takes where so many Chinese characters fit into one. */
function lineCount(text: string, fitting: number): number {
  // A line of 30 Chinese characters has width 30, and 30 Latin letters have 18. With 27 fitting,
  // that makes two lines and one. An empty detail takes none, so the first message alone gives a
  // height of 150 + 52 = 202.
  const width = (line: string) => [...line].reduce((sum, character) => sum + (character > "\u2e80" ? 1 : 0.6), 0);
  return text.split("\n").reduce((sum, line) => sum + Math.ceil(width(line) / fitting), 0);
}
