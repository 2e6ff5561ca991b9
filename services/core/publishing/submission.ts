import { canonicalHash } from "../../../contracts/checks/canonical-json";
import type { Core } from "../core";
import { GatewayError, writeFailure } from "../gateway";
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
export async function submitPublication(core: Core, { request_id: requestId, store_id: storeId, payload, ...origin }: Submission): Promise<SubmissionResult> {
  const guard = (action: "begin" | "complete", rest: object) =>
    core.gateway.call("/v1/stores/shein/write", { action, storeId, requestId, fingerprint: canonicalHash(payload), ...rest });
  // The guard only reports what is known already, so a lost report changes nothing about the publication.
  const report = (outcome: "confirmed" | "unknown" | "not_sent", spuName = "") =>
    guard("complete", { outcome, spuName }).catch((error: unknown) => console.error("发布结果未能登记", error));

  try {
    await guard("begin", origin);
  } catch (error) {
    // Nothing has gone to SHEIN yet, whatever went wrong.
    if (!(error instanceof GatewayError)) throw error;
    return writeFailure(error) === "refused" ? refusal(error) : { state: "waiting", retryAfterMs: error.retryAfterMs || SHORT_WAIT_MS };
  }
  try {
    const receipt = await core.gateway.command<PublishReceipt>(storeId, "publish_or_edit", payload, { requestId, ...origin });
    await report("confirmed", receipt.spu_name);
    return { state: "accepted", receipt };
  } catch (error) {
    if (!(error instanceof GatewayError)) throw error;
    // The same request is still under way, sent before a restart.
    if (error.code === "STORE_WRITE_BUSY") return { state: "waiting", retryAfterMs: SHORT_WAIT_MS };
    switch (writeFailure(error)) {
      case "not_sent":
        return { state: "waiting", retryAfterMs: error.retryAfterMs || SHORT_WAIT_MS };
      case "refused":
        await report("not_sent");
        return refusal(error);
      case "unknown":
        await report("unknown");
        return { state: "unknown", message: "提交后没有收到 SHEIN 的明确结果，商品可能已创建。请先到 SHEIN 后台核对，确认前不会再次提交。" };
    }
  }
}

const refusal = ({ detail, code }: GatewayError): SubmissionResult => ({ state: "refused", message: detail, code });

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
