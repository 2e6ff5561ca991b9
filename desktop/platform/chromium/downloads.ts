import { copyFile, mkdir, rm } from "node:fs/promises";
import { join } from "node:path";
import type { BrowserSession } from "./browser-connection";

interface Host {
  choosePath(name: string): Promise<string | undefined>;
  /** The page has already said that the file was saved. */
  tellFailure(name: string): Promise<void>;
}

/** Keeps every download in the folder until the host has said where it belongs; without a place it is dropped. */
export async function placeDownloads(browser: BrowserSession, folder: string, host: Host): Promise<void> {
  const finished = new Map<string, (completed: boolean) => void>();

  const place = async (guid: string, name: string): Promise<void> => {
    const completed = new Promise<boolean>((resolve) => finished.set(guid, resolve));
    const path = await host.choosePath(name);
    if (!path) await browser.send("Browser.cancelDownload", { guid }).catch(() => {}); // it may be complete already
    else if (await completed) await copyFile(join(folder, guid), path);
    else throw new Error("The download broke off");
  };

  browser.on("Browser.downloadWillBegin", ({ guid, suggestedFilename }) => {
    place(guid, suggestedFilename)
      .catch((error: unknown) => {
        console.error(`下载的文件无法保存：${suggestedFilename}`, error);
        return host.tellFailure(suggestedFilename);
      })
      .finally(() => {
        finished.delete(guid);
        return rm(join(folder, guid), { force: true });
      })
      .catch(() => {}); // the window is gone, and its dialogs and folder with it
  });
  browser.on("Browser.downloadProgress", ({ guid, state }) => {
    if (state !== "inProgress") finished.get(guid)?.(state === "completed");
  });
  await mkdir(folder, { recursive: true });
  await browser.send("Browser.setDownloadBehavior", { behavior: "allowAndName", downloadPath: folder, eventsEnabled: true });
}
