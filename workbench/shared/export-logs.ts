import { logArchiveUrl } from "../core-api/settings";
import { hostBridge } from "./bridge";
import { startDownload } from "./save-file";

/** "started": the browser downloads by itself and tells nothing about the end. */
export async function exportLogs(defaultFilename: string): Promise<"saved" | "canceled" | "started"> {
  const url = logArchiveUrl();
  const bridge = hostBridge();
  if (!bridge?.downloadFile) {
    startDownload(url, defaultFilename);
    return "started";
  }
  const filters = [{ name: "ZIP 压缩包", extensions: ["zip"] }];
  const { canceled } = await bridge.downloadFile({ url, defaultFilename, filters, title: "导出日志" });
  return canceled ? "canceled" : "saved";
}
