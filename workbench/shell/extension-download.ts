import { extensionArchiveUrl, getExtensionArchiveMetadata } from "../core-api/settings";
import { hostBridge } from "../shared/bridge";
import { startDownload } from "../shared/save-file";

/** The sentence to show, or none when the member cancelled the save dialog. */
export async function downloadCollectorExtension(): Promise<string | undefined> {
  const url = extensionArchiveUrl();
  const { filename } = await getExtensionArchiveMetadata();
  const bridge = hostBridge();
  if (!bridge) {
    startDownload(url, filename);
    return "已开始下载采集插件 ZIP";
  }
  const saved = await bridge.downloadFile({
    url,
    defaultFilename: filename,
    filters: [{ name: "ZIP 压缩包", extensions: ["zip"] }],
    title: "下载采集插件",
  });
  return saved.canceled ? undefined : "采集插件 ZIP 已保存";
}
