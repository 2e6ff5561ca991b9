import type { Dialogs } from "../types";

/** Without a display nobody can answer: the terminal shows what would be asked, and every question is cancelled. */
export const unattendedDialogs: Dialogs = {
  async messageBox({ title, message, cancelId }) {
    console.error(`${title}：${message}`);
    return cancelId;
  },
  errorBox: async (title, text) => console.error(`${title}：${text}`),
  chooseFolder: async () => undefined,
  chooseFile: async () => undefined,
  chooseSavePath: async () => undefined,
};
