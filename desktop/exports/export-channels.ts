import type { ChannelRegistrar, ChannelSender } from "../platform/types";
import { runDataOperation, type DataOperationsHost } from "./data-operations";
import { downloadFile } from "./download-file";
import { createMiaoshouExport, type MiaoshouHost } from "./miaoshou-export";
import { saveWorkbook } from "./publish-record-export";

export interface ExportChannelsHost extends MiaoshouHost, DataOperationsHost {
  channels: ChannelRegistrar;
  assertTrustedIpcSender(sender: ChannelSender): void;
}

/** Installs the channels through which the page writes files to the member's disk. */
export function installExportChannels(host: ExportChannelsHost): void {
  const { channels, assertTrustedIpcSender } = host;
  const miaoshou = createMiaoshouExport(host);
  const handle = (channel: string, refusal: string, operation: (value: unknown, sender: ChannelSender) => Promise<unknown>) =>
    channels.handle(channel, (sender, value) => {
      assertTrustedIpcSender(sender);
      return runDataOperation(host, refusal, () => operation(value, sender));
    });

  handle("app:download-file", "正在迁移数据，暂不能下载", (request) => downloadFile(request, host));
  handle("app:export-publish-records", "正在迁移数据，暂不能导出", (payload) => saveWorkbook(payload, host));
  handle("app:export-miaoshou", "正在迁移数据，暂不能导出", (request, { page }) => miaoshou.start(page, request));
  channels.handle("app:cancel-miaoshou-export", (sender) => {
    assertTrustedIpcSender(sender);
    return miaoshou.cancel(sender.page);
  });
}
