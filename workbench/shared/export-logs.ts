/*
 * Downloads the log archive under the given name and passes on how `downloadArchive` ended.
 */
import { logArchiveUrl } from "../core-api/settings";
import { downloadArchive } from "./download-archive";

export const exportLogs = (filename: string) => downloadArchive({ url: logArchiveUrl(), filename, title: "导出日志" });
