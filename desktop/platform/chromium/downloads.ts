import { copyFile, mkdir, rm } from "node:fs/promises";
import { join } from "node:path";
import type { BrowserSession } from "./browser-connection";

/** Keeps every download in the folder until the host has said where it belongs; without a place it is dropped. */
export async function placeDownloads(browser: BrowserSession, folder: string, choosePath: (name: string) => Promise<string | undefined>): Promise<void> {
  const finished = new Map<string, (completed: boolean) => void>();

  const place = async (guid: string, name: string): Promise<void> => {
    const completed = new Promise<boolean>((resolve) => finished.set(guid, resolve));
    const path = await choosePath(name);
    if (!path) await browser.send("Browser.cancelDownload", { guid }).catch(() => {}); // it may be complete already
    else if (await completed) await copyFile(join(folder, guid), path);
    finished.delete(guid);
    await rm(join(folder, guid), { force: true });
  };

  browser.on("Browser.downloadWillBegin", ({ guid, suggestedFilename }) => {
    place(guid, suggestedFilename).catch((error: unknown) => console.error(`下载的文件无法保存：${suggestedFilename}`, error));
  });
  browser.on("Browser.downloadProgress", ({ guid, state }) => {
    if (state !== "inProgress") finished.get(guid)?.(state === "completed");
  });
  await mkdir(folder, { recursive: true });
  await browser.send("Browser.setDownloadBehavior", { behavior: "allowAndName", downloadPath: folder, eventsEnabled: true });
}
