/*
 * Shows the system's dialogs through Electron. Each dialog with a parent is attached to that
 * parent's browser window; without one it is opened on its own. Cancelled choosers answer
 * undefined, while a message box answers with the index of the pressed button.
 */
import { dialog, type MessageBoxOptions, type OpenDialogOptions, type SaveDialogOptions } from "electron";
import type { Dialogs, FileFilter, HostWindow } from "../types";
import { browserWindowOf } from "./host-window";

export function createDialogs(): Dialogs {
  const open = async (parent: HostWindow | undefined, options: OpenDialogOptions): Promise<string | undefined> => {
    const owner = browserWindowOf(parent);
    const { canceled, filePaths } = await (owner ? dialog.showOpenDialog(owner, options) : dialog.showOpenDialog(options));
    // Multiple selection is not requested, so the first path is the whole choice.
    return canceled ? undefined : filePaths[0];
  };
  return {
    async messageBox({ parent, ...box }) {
      const owner = browserWindowOf(parent);
      // Keeps Windows from turning the buttons into large command links.
      const options: MessageBoxOptions = { ...box, noLink: true };
      return (await (owner ? dialog.showMessageBox(owner, options) : dialog.showMessageBox(options))).response;
    },
    errorBox: async (title, text) => dialog.showErrorBox(title, text),
    chooseFolder: ({ parent, title, createFolder }) =>
      open(parent, { title, properties: createFolder ? ["openDirectory", "createDirectory"] : ["openDirectory"] }),
    chooseFile: ({ parent, title, filters }) => open(parent, { title, properties: ["openFile"], ...withFilters(filters) }),
    async chooseSavePath({ parent, title, defaultPath, filters }) {
      const owner = browserWindowOf(parent);
      const options: SaveDialogOptions = { title, defaultPath, ...withFilters(filters) };
      const { canceled, filePath } = await (owner ? dialog.showSaveDialog(owner, options) : dialog.showSaveDialog(options));
      return canceled ? undefined : filePath;
    },
  };
}

/**
 * Leaves the key out altogether when there are no filters, instead of passing it as undefined.
 */
const withFilters = (filters: FileFilter[] | undefined): { filters?: FileFilter[] } => (filters ? { filters } : {});
