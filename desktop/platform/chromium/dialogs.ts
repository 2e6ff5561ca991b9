import type { Dialogs, MessageBox } from "../types";
import { escapeHtml } from "./browser-launcher";
import type { OpenDialog } from "./dialog-window";
import { createPathChooser } from "./path-chooser";

export function createDialogs(open: OpenDialog): Dialogs {
  const messageBox = async (box: MessageBox): Promise<number> => {
    const { title, message, detail = "", buttons, defaultId, cancelId, parent } = box;
    const lines = detail.split("\n").length + Math.ceil(detail.length / 30) + Math.ceil(message.length / 26);
    const footer = buttons.map((button, index) => `<button class="${index === defaultId ? "default" : ""}">${escapeHtml(button)}</button>`);
    const dialog = await open({
      title,
      parent,
      width: 480,
      height: Math.min(600, 170 + lines * 22),
      body: `<h1>${escapeHtml(message)}</h1><p>${escapeHtml(detail)}</p><footer>${footer.join("")}</footer>`,
    });
    const chosen = dialog.run(
      (defaultButton: number, cancelButton: number) =>
        new Promise<number>((resolve) => {
          const all = [...document.querySelectorAll("button")];
          all.forEach((button, index) => button.addEventListener("click", () => resolve(index)));
          document.body.inert = false;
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
