/*
 * Renders a button that first asks for the archive's metadata, because the download needs its file
 * name, and then fetches the archive itself. The button shows its loading state until both steps
 * have ended, whichever way they end.
 */
import { App, Button } from "antd";
import { useState } from "react";
import { getZhanfuBridgeArchiveMetadata, zhanfuBridgeArchiveUrl } from "../core-api/stores";
import { downloadArchive } from "../shared/download-archive";
import { errorMessageOr } from "../shared/requests/error-message";

export function ZhanfuAssistantButton() {
  const { message } = App.useApp();
  const [downloading, setDownloading] = useState(false);

  const download = async () => {
    setDownloading(true);
    try {
      const { filename } = await getZhanfuBridgeArchiveMetadata();
      const outcome = await downloadArchive({ url: zhanfuBridgeArchiveUrl(), filename, title: "下载站斧会话助手" });
      // Any outcome other than "saved" ends without a message; only a thrown error is reported as
      // a failure.
      if (outcome === "saved") message.success("站斧会话助手 ZIP 已保存");
    } catch (error) {
      message.error(errorMessageOr(error, "站斧会话助手下载失败"));
    } finally {
      setDownloading(false);
    }
  };

  return (
    <Button loading={downloading} onClick={() => void download()}>
      下载站斧会话助手
    </Button>
  );
}
