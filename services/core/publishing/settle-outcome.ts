import type { Core } from "../core";
import { closeWrite, discardWrite } from "../stores/store-writes";
import type { Submission } from "./publication-store";

const SELLER_CHECKED = "卖家已在 SHEIN 后台核对这次提交的结果";

/**
 * Frees a store whose next publications wait for the outcome of this one: with the product that SHEIN made of it,
 * or on the seller's word.
 */
export async function settleOutcome(core: Core, submission: Submission | undefined, spuName = ""): Promise<void> {
  if (!submission) return;
  if (spuName) return closeWrite(core, submission, spuName);
  const guard = <T>(body: object) => core.gateway.call<T>("/v1/stores/shein/write", { storeId: submission.store_id, ...body });
  const { reviewRequired, reviewFingerprint } = await guard<{ reviewRequired: boolean; reviewFingerprint: string }>({ action: "inspect" });
  if (reviewRequired) await guard({ action: "review", confirmed: true, fingerprint: reviewFingerprint, reason: SELLER_CHECKED });
  await discardWrite(core, submission.store_id, submission.request_id);
}
