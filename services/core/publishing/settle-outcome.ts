import { canonicalHash } from "../../../contracts/checks/canonical-json";
import type { Core } from "../core";
import type { Submission } from "./publication-store";

const SELLER_CHECKED = "卖家已在 SHEIN 后台核对这次提交的结果";

/**
 * Frees a store whose next publications wait for the outcome of this one: with the product that SHEIN made of it,
 * or on the seller's word.
 */
export async function settleOutcome(core: Core, submission: Submission | undefined, spuName = ""): Promise<void> {
  if (!submission) return;
  const { store_id: storeId, request_id: requestId, payload } = submission;
  const guard = <T>(body: object) => core.gateway.call<T>("/v1/stores/shein/write", { storeId, ...body });
  if (spuName) {
    await guard({ action: "complete", requestId, fingerprint: canonicalHash(payload), outcome: "confirmed", spuName });
    return;
  }
  const { reviewRequired, reviewFingerprint } = await guard<{ reviewRequired: boolean; reviewFingerprint: string }>({ action: "inspect" });
  if (reviewRequired) await guard({ action: "review", confirmed: true, fingerprint: reviewFingerprint, reason: SELLER_CHECKED });
}
