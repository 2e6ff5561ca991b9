import type { QuotaReading } from "../../contracts/core/stores";

export const hasFailed = ({ status }: QuotaReading): boolean => status === "failed" || status === "missing";

/** A failed reading may still hold the figures of an earlier success. */
export function quotaText(reading: QuotaReading | undefined): string {
  if (!reading) return "尚未探测";
  return `${hasFailed(reading) && reading.valid ? "上次：" : ""}${reading.display_text ?? "额度未知"}`;
}
