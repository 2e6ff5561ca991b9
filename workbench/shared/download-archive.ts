import { hostBridge } from "./bridge";
import { startDownload } from "./save-file";

/** Saves a ZIP archive of the Core where the member chooses; a plain browser downloads it its own way. */
export async function downloadArchive(archive: { url: string; filename: string; title: string }): Promise<"saved" | "cancelled" | "started"> {
  const bridge = hostBridge();
  if (!bridge?.downloadFile) {
    startDownload(archive.url, archive.filename);
    return "started";
  }
  const saved = await bridge.downloadFile({
    url: archive.url,
    defaultFilename: archive.filename,
    filters: [{ name: "ZIP 压缩包", extensions: ["zip"] }],
    title: archive.title,
  });
  return saved.canceled ? "cancelled" : "saved";
}
