import type {
  FullManagedAttemptStatus,
  FullManagedDeliveryHistory,
  FullManagedDeliveryPreview,
  FullManagedDeliveryReceipt,
} from "../../../contracts/core/full-managed";

export const ATTEMPT_STATES: Record<FullManagedAttemptStatus, string> = {
  preview: "预览待确认，尚未提交",
  pending: "正在处理，请查询结果",
  unknown: "结果待核对，已停止重复提交",
  succeeded: "创建成功",
  rejected: "本次未创建，请核对原因",
};

/** Something was, or may have been, created from the draft: it must not be sent again. */
export const locksDraft = (receipt: FullManagedDeliveryReceipt | undefined) =>
  receipt !== undefined && ["pending", "unknown", "succeeded"].includes(receipt.status);

/** Ids of attempts leave version and variant free. */
export const isAttemptId = (value: unknown): value is string =>
  typeof value === "string" && /^[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}$/i.test(value);

export function assertReceipt(reply: Partial<FullManagedDeliveryReceipt> | undefined): asserts reply is FullManagedDeliveryReceipt {
  if (!reply?.status) throw new Error("尚未取得可确认的发货回执，请查询结果");
  if (!isAttemptId(reply.attemptId) || !isAttemptId(reply.previewId) || !Object.hasOwn(ATTEMPT_STATES, reply.status)) {
    throw new Error("发货状态待核对");
  }
}

export function assertPreview(reply: FullManagedDeliveryPreview, orderNo: string): void {
  const isComplete =
    isAttemptId(reply.previewId) && isAttemptId(reply.attemptId) && !Number.isNaN(Date.parse(reply.expiresAt)) && reply.summary?.orderNo === orderNo;
  if (!isComplete) throw new Error("发货预览返回不完整");
}

/** Stands for a confirmation whose answer never came. */
export const unknownReceipt = ({ attemptId, previewId, summary }: FullManagedDeliveryPreview): FullManagedDeliveryReceipt => ({
  attemptId,
  previewId,
  orderNo: summary.orderNo,
  ...(summary.batchNumber !== undefined && { batchNumber: summary.batchNumber }),
  status: "unknown",
  message: "连接中断或回执未确认，请查询发货结果；不会自动重新发送",
});

export function assertHistory(history: FullManagedDeliveryHistory, orderNo: string): void {
  const isComplete =
    history.orderNo === orderNo &&
    Array.isArray(history.items) &&
    typeof history.hasMore === "boolean" &&
    history.items.every((item) => item.orderNo === orderNo && isAttemptId(item.attemptId));
  if (!isComplete) throw new Error("批次历史返回不完整，请重新查询");
}

export function withOlder(history: FullManagedDeliveryHistory, older: FullManagedDeliveryHistory): FullManagedDeliveryHistory {
  const listed = new Set(history.items.map((item) => item.attemptId));
  return { ...older, items: [...history.items, ...older.items.filter((item) => !listed.has(item.attemptId))] };
}

/** The history as it stands once an attempt's outcome has been looked up. */
export const withReceipt = (history: FullManagedDeliveryHistory, receipt: FullManagedDeliveryReceipt): FullManagedDeliveryHistory => ({
  ...history,
  items: history.items.map((item) => (item.attemptId === receipt.attemptId ? { ...item, ...receipt } : item)),
});

const storageKey = (credentialId: string) => `corvel-full-delivery-attempt:${credentialId}`;

/** The store's last attempt, to be looked up after a lost connection or a restart. */
export function rememberedAttempt(credentialId: string): string {
  try {
    const stored = credentialId && localStorage.getItem(storageKey(credentialId));
    return isAttemptId(stored) ? stored : "";
  } catch {
    return "";
  }
}

export function rememberAttempt(credentialId: string, attemptId: string): void {
  try {
    localStorage.setItem(storageKey(credentialId), attemptId);
  } catch {
    // The id also stands in its field.
  }
}
