import type { Core } from "../core";
import { GatewayError } from "../gateway";
import { sendWrite } from "../stores/store-writes";
import type { Submission } from "./publication-store";

export interface PublishReceipt {
  spu_name: string;
  info: { skc_list: { skc_name: string; sku_list: { sku_code: string; supplier_sku: string }[] }[] };
}

export type SubmissionResult =
  | { state: "accepted"; receipt: PublishReceipt }
  /** Not sent; the same submission may go out again after the wait. */
  | { state: "waiting"; retryAfterMs: number }
  | { state: "refused"; message: string; code: string }
  /** SHEIN may have the product. Nothing more is sent for it until that is settled. */
  | { state: "unknown"; message: string };

const SHORT_WAIT_MS = 3_000;

/**
 * Sends a publication under its own request id. However often that happens (after a wait, after a restart),
 * SHEIN and the member service know it as one.
 */
export async function submitPublication(core: Core, submission: Submission, isWanted = () => true): Promise<SubmissionResult> {
  const { request_id, store_id, payload, ...origin } = submission;
  const write = { request_id, store_id, payload, origin, subject: `发布商品 ${String(payload.supplier_code)}` };
  const outcome = await sendWrite(core, write, () => {
    // The seller may have cancelled it while the guard was asked.
    if (!isWanted()) throw new GatewayError(409, "REQUEST_CANCELLED", "发布已取消");
    return core.gateway.command<PublishReceipt>(store_id, "publish_or_edit", payload, { requestId: request_id, ...origin });
  });
  switch (outcome.state) {
    case "accepted":
      return { state: "accepted", receipt: outcome.reply };
    case "not_sent":
      return { state: "waiting", retryAfterMs: outcome.error.retryAfterMs || SHORT_WAIT_MS };
    case "barred":
    case "refused":
      return { state: "refused", message: outcome.error.detail, code: outcome.error.code };
    case "unknown":
      return { state: "unknown", message: "提交后没有收到 SHEIN 的明确结果，商品可能已创建。请先到 SHEIN 后台核对，确认前不会再次提交。" };
  }
}

/** Asks the member service what became of a submission; never sends it again. */
export async function findReceipt(core: Core, { request_id: requestId, store_id: storeId, payload }: Submission): Promise<PublishReceipt | undefined> {
  try {
    const { original } = await core.gateway.call<{ original: { status: string; response?: PublishReceipt | null; wireVerified?: boolean } }>("/v1/publish/review", {
      expectedDataId: core.environment.accountId,
      action: "request",
      data: { id: requestId },
      originalCommand: { storeId, operation: "publish_or_edit", payload, requestId },
    });
    return original.status === "succeeded" && original.wireVerified === true && original.response ? original.response : undefined;
  } catch (error) {
    // A request that the account does not know has no receipt either, which says nothing of its result.
    if (error instanceof GatewayError && error.code === "PUBLISH_REVIEW_NOT_FOUND") return undefined;
    throw error;
  }
}
