/*
 * Turns the status codes and replies of fulfilment attempts into the texts the seller reads. The
 * label tables feed the notices, and success alone becomes a plain notice while every other status
 * becomes a warning.
 */
import type { AttemptReply, AttemptStatus, ExecutionReply, FulfillmentAction } from "../../../contracts/core/order-fulfillment";
import type { Notice } from "../shared/page-messages";

/**
 * The satisfies clause demands a label for each known action, while the wider declared type makes
 * lookups allow for a code without one.
 */
export const fulfillmentActionLabels: Readonly<Partial<Record<string, string>>> = {
  prepare: "接单并获取地址",
  label: "获取官方面单",
  tracking: "上传物流单号",
  place: "申请平台物流",
  switch: "切换为商家自发货",
} satisfies Record<FulfillmentAction, string>;

export const attemptStatusLabels: Readonly<Partial<Record<string, string>>> = {
  prepared: "待确认",
  processing: "提交中，待核对",
  pending: "物流商确认中",
  succeeded: "已完成",
  partial: "部分成功",
  failed: "未完成",
  unknown: "结果待核对",
} satisfies Record<AttemptStatus, string>;

const OPEN_STATUSES: readonly string[] = ["processing", "pending", "unknown"] satisfies AttemptStatus[];

/** The write may still have taken effect, so its outcome is worth asking for. */
export const isOpenAttempt = (status: string): boolean => OPEN_STATUSES.includes(status);

const joined = (...parts: (string | undefined)[]) => parts.filter(Boolean).join(" · ");

const statusText = (status: string) => attemptStatusLabels[status] ?? status;

const noticeOf = (status: string, text: string): Notice => (status === "succeeded" ? text : { warning: text });

/**
 * Takes the first text there is. Without any message, pending and a refresh notice "x" give
 * "物流商确认中 · x".
 */
export const executionNotice = ({ status, message, result }: ExecutionReply): Notice =>
  noticeOf(status, message || result?.message || joined(statusText(status), result?.refresh_notice));

/**
 * Joins all three parts, so the status is named even when a message came along.
 */
export const checkNotice = ({ status, message, result }: AttemptReply): Notice =>
  noticeOf(status, joined(statusText(status), message, result?.placeStateFailReasonDesc));

/**
 * Gives an empty string when no item failed.
 */
export function failedItemsText({ result }: AttemptReply): string {
  return (result?.failed_items ?? [])
    .map(({ goodsId, errorMsg }) => `商品 ${goodsId}：${errorMsg || "平台未接受此单号"}`)
    .join("；");
}
