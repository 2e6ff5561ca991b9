import { extensionArchiveUrl, getExtensionArchiveMetadata } from "../core-api/settings";
import { downloadArchive } from "../shared/download-archive";

const DONE = { saved: "采集插件 ZIP 已保存", started: "已开始下载采集插件 ZIP", cancelled: undefined };

/** The sentence to show, or none when the member cancelled the save dialog. */
export async function downloadCollectorExtension(): Promise<string | undefined> {
  const { filename } = await getExtensionArchiveMetadata();
  return DONE[await downloadArchive({ url: extensionArchiveUrl(), filename, title: "下载采集插件" })];
}
