/*
 * Connects the page's export and download channels to the functions that do the work. Downloads,
 * workbooks and Miaoshou exports run through runDataOperation, each with the sentence that refuses
 * them while data is being moved. The jobs of createMiaoshouExport are kept per page, so its two
 * handlers are written as methods and read the page from this.
 */
import { registerHandlers, type SenderCheck } from "../channels/channel-registry";
import type { ChannelRegistrar } from "../platform/types";
import { runDataOperation, type DataOperationsHost } from "./data-operations";
import { downloadFile } from "./download-file";
import { createMiaoshouExport, type MiaoshouHost } from "./miaoshou-export";
import { saveWorkbook } from "./publish-record-export";

export interface ExportChannelsHost extends MiaoshouHost, DataOperationsHost {
  channels: ChannelRegistrar;
  assertTrustedIpcSender: SenderCheck;
}

/** Installs the channels through which the page writes files to the member's disk. */
export function installExportChannels(host: ExportChannelsHost) {
  const miaoshou = createMiaoshouExport(host);
  const exporting = <T>(operation: () => Promise<T>) => runDataOperation(host, "正在迁移数据，暂不能导出", operation);

  return registerHandlers(host.channels, host.assertTrustedIpcSender, {
    "app:download-file": (request) => runDataOperation(host, "正在迁移数据，暂不能下载", () => downloadFile(request, host)),
    "app:export-publish-records": (payload) => exporting(() => saveWorkbook(payload, host)),
    "app:export-miaoshou"(request) {
      return exporting(() => miaoshou.start(this.page, request));
    },
    "app:cancel-miaoshou-export"() {
      // Goes straight to the job, without the wrapper of the other channels.
      return miaoshou.cancel(this.page);
    },
  });
}
