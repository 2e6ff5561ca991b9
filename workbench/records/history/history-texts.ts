/*
 * Turns the codes of a record into the Chinese texts for its status and for the place it is kept.
 * The status filter is built from the same table of names, so filter and rows use the same words.
 */
import type { HistoryRecord } from "../../../contracts/core/publication-history";

const STATUS_NAMES: Readonly<Record<HistoryRecord["status"], string>> = {
  success: "发布成功",
  failed: "发布失败",
  publishing: "处理中",
  pending: "待发布",
  partial: "部分成功",
  cancelled: "已取消",
};

export const HISTORY_STATUS_OPTIONS = [
  { value: "", label: "全部状态" },
  ...Object.entries(STATUS_NAMES).map(([value, label]) => ({ value, label })),
];

export const isConfirmedByHand = ({ errorCode }: HistoryRecord): boolean =>
  errorCode === "LOCAL_MANUAL_CONFIRMED" || errorCode === "LOCAL_MANUAL_PENDING_ID";

export const historyStatus = (record: HistoryRecord): string =>
  isConfirmedByHand(record) ? "发布成功（人工确认）" : (STATUS_NAMES[record.status] ?? record.status);

/** Where the record is kept. */
export function historyLocation(record: HistoryRecord): string {
  // The first match wins, so the order matters: a record both imported and cloudOnly reads as a
  // file import.
  if (record.errorCode === "LOCAL_MANUAL_PENDING_ID") return "待补全平台编号 · 点击同步历史";
  if (record.imported) return "文件导入（本机）";
  if (record.cloudOnly) return "仅云端";
  return record.cloudSynced ? "本机及云端" : "本机 · 待同步";
}
