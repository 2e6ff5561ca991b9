/**
 * Pairs each image batch status with its label, for the status select and batchStatusText.
 */
export const BATCH_STATUSES = [
  { value: "all", label: "全部" },
  { value: "queued", label: "排队中" },
  { value: "active", label: "生成中" },
  { value: "review", label: "待验收" },
  { value: "attention", label: "需要处理" },
  { value: "reviewed", label: "已验收" },
  { value: "cancelled", label: "已取消" },
];

/**
 * An unknown status is returned unchanged.
 */
export const batchStatusText = (status: string) => BATCH_STATUSES.find(({ value }) => value === status)?.label ?? status;
