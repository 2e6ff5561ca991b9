/*
 * Asks for a folder, a file or a save path in a dialog window whose page holds a path field and a
 * clickable list. The three choosers differ only in what they hand to one shared question: the
 * start path, the names to list and the objection to a path. The page script calls back into the
 * host for each listing and each check, so the file system is read on this side alone. A path
 * comes back only after its objection is empty; cancelling or closing gives undefined.
 */
import { type Dirent, existsSync, mkdirSync, readdirSync, statSync } from "node:fs";
import { homedir } from "node:os";
import { basename, dirname, extname, isAbsolute, join } from "node:path";
import type { Dialogs, FileFilter, HostWindow } from "../types";
import { escapeHtml } from "./browser-launcher";
import type { OpenDialog } from "./dialog-window";

interface PathQuestion {
  parent?: HostWindow | undefined;
  title: string;
  start: string;
  /** Names shown in the list beside the folders. */
  shows: (name: string) => boolean;
  /** The name of the file to be stays in the path from folder to folder. */
  keepsName?: boolean;
  /** A finished sentence when the path cannot be taken. */
  objection: (path: string) => string | undefined;
}

/** Folder, file and save dialogs: one list to walk through, one field with the path. */
export function createPathChooser(open: OpenDialog): Pick<Dialogs, "chooseFolder" | "chooseFile" | "chooseSavePath"> {
  const ask = async ({ parent, title, start, shows, keepsName = false, objection }: PathQuestion): Promise<string | undefined> => {
    const dialog = await open({
      title,
      parent,
      width: 600,
      height: 480,
      body: `<h1>${escapeHtml(title)}</h1><input aria-label="路径" value="${escapeHtml(start)}"><ul></ul><p role="alert"></p>
        <footer><button>取消</button><button class="default">确定</button></footer>`,
    });
    // Both functions are offered before the page script runs, because that script asks for a list
    // at once.
    await dialog.offer("list", (path) => listFolder(path, shows, keepsName));
    // No objection crosses to the page as an empty text, which choosePath takes as consent.
    await dialog.offer("objection", (path) => objection(path) ?? "");
    const chosen = dialog.run(choosePath).catch(() => undefined);
    // A closed window, like a failed page script, counts as a cancelled choice.
    const path = await Promise.race([chosen, dialog.closed.then(() => undefined)]);
    await dialog.close();
    return path;
  };

  return {
    chooseFolder: ({ parent, title, createFolder }) =>
      ask({
        parent,
        title,
        start: homedir(),
        shows: () => false,
        objection(path) {
          if (!isAbsolute(path)) return "请填写完整路径。";
          try {
            // Runs only when the member accepts, so typing or browsing creates nothing. A folder
            // that exists already passes, since a recursive mkdir accepts it.
            if (createFolder) mkdirSync(path, { recursive: true });
          } catch {
            return "该文件夹无法创建。";
          }
          return isFolder(path) ? undefined : "该文件夹不存在。";
        },
      }),
    chooseFile: ({ parent, title, filters }) =>
      ask({
        parent,
        title,
        start: homedir(),
        shows: (name) => fits(name, filters),
        objection: (path) => (existsSync(path) && !isFolder(path) && fits(path, filters) ? undefined : "请选择一个符合要求的文件。"),
      }),
    chooseSavePath: ({ parent, title, defaultPath, filters }) =>
      ask({
        parent,
        title,
        start: isAbsolute(defaultPath) ? defaultPath : join(homedir(), defaultPath),
        shows: (name) => fits(name, filters),
        keepsName: true,
        objection(path) {
          if (!isAbsolute(path) || basename(path) === "" || isFolder(path)) return "请填写完整的文件路径。";
          // The file itself may exist already: that raises no objection here. Only its folder has
          // to be there.
          return isFolder(dirname(path)) ? undefined : "该文件夹不存在。";
        },
      }),
  };
}

function fits(name: string, filters: FileFilter[] | undefined): boolean {
  const extensions = filters?.flatMap((filter) => filter.extensions) ?? [];
  // Compares without the dot and in lower case: "Photo.PNG" becomes "png", so filters must list
  // "png". No filters, an empty list or "*" lets every name through. Whole paths work too, as
  // chooseFile passes them.
  return extensions.length === 0 || extensions.includes("*") || extensions.includes(extname(name).slice(1).toLowerCase());
}

function isFolder(path: string): boolean {
  // A missing path yields undefined and so false, instead of an exception.
  return statSync(path, { throwIfNoEntry: false })?.isDirectory() ?? false;
}

/** None when the folder is closed to the member. */
function entriesOf(folder: string): Dirent[] {
  try {
    return readdirSync(folder, { withFileTypes: true });
  } catch {
    return [];
  }
}

/** The folder at the path, or the one around it, with a way up first. */
function listFolder(path: string, shows: (name: string) => boolean, keepsName: boolean): { label: string; path: string }[] {
  const folder = isFolder(path) ? path : dirname(path);
  // The kept name is the last part of a path that is not a folder. With /home/a/x.txt still to be
  // made, the list shows /home/a; the way up leads to /home/x.txt and the folder docs to
  // /home/a/docs/x.txt. Otherwise it is empty, and join drops it.
  const keptName = keepsName && folder !== path ? basename(path) : "";
  if (!isFolder(folder)) return [];
  const entries = entriesOf(folder).filter((entry) => !entry.name.startsWith("."));
  const shown = entries.filter((entry) => entry.isDirectory() || shows(entry.name));
  return [
    { label: "↑ 上一级", path: join(dirname(folder), keptName) },
    ...shown.map((entry) =>
      entry.isDirectory()
        ? { label: `${entry.name}/`, path: join(folder, entry.name, keptName) }
        : { label: entry.name, path: join(folder, entry.name) },
    ),
  ];
}

/** Runs in the dialog's page. */
function choosePath(): Promise<string | undefined> {
  const host = window as unknown as {
    list(path: string): Promise<{ label: string; path: string }[]>;
    objection(path: string): Promise<string>;
  };
  const field = document.querySelector("input") as HTMLInputElement;
  const list = document.querySelector("ul") as HTMLUListElement;
  const complaint = document.querySelector("p") as HTMLParagraphElement;
  const [cancel, accept] = document.querySelectorAll("button");
  const show = async (path: string): Promise<void> => {
    const entries = await host.list(path);
    list.replaceChildren(
      ...entries.map((entry) => {
        const item = document.createElement("li");
        // Set as text, so a file name with markup in it is shown literally.
        item.textContent = entry.label;
        item.addEventListener("click", () => {
          field.value = entry.path;
          // Choosing a file entry lists its surrounding folder again, while a folder entry opens
          // that folder.
          void show(entry.path);
        });
        return item;
      }),
    );
  };
  void show(field.value);
  return new Promise((resolve) => {
    const take = async (): Promise<void> => {
      // The objection doubles as the visible complaint; the promise stays open until one check
      // comes back empty.
      complaint.textContent = await host.objection(field.value);
      if (!complaint.textContent) resolve(field.value);
    };
    accept?.addEventListener("click", () => void take());
    cancel?.addEventListener("click", () => resolve(undefined));
    field.addEventListener("input", () => void show(field.value));
    field.addEventListener("keydown", (event) => event.key === "Enter" && void take());
    addEventListener("keydown", (event) => event.key === "Escape" && resolve(undefined));
    // Lifted after the listeners are in place, and before the focus, which an inert field cannot
    // take.
    document.body.inert = false;
    field.focus();
  });
}
