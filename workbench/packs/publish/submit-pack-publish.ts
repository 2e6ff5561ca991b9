// One pack to several stores: checked first, then one draft after another.
import type { StoreCredential } from "../../../contracts/core/stores";
import { isOutcomeUnknown } from "../../core-api/client";
import { createPublishDraft, queuePublishDraftPipeline, type DraftCreation } from "../../core-api/publication";
import { storeDisplayName } from "../../publishing/dialog/store-display-name";
import { preflightPublishStores, type BlockedStore, type SubmittedStore } from "../../publishing/dialog/store-preflight";
import { errorMessageOr } from "../../shared/requests/error-message";

export interface PackPublishOrder {
  packId: string;
  skcCount: number;
  stores: readonly StoreCredential[];
  storeIds: readonly string[];
  /** Absent when the stock of the source is published. */
  inventory: number | undefined;
  priceMultiplier: number;
}

export interface PackPublishResult {
  submitted: SubmittedStore[];
  blocked: BlockedStore[];
  /** Stores that already publish the pack, or have published it. */
  repeated: number;
  failures: string[];
  /** Stores whose answer was lost: the task may have been made. */
  unanswered: number;
}

const isRepeatedPublishError = (text: string) => text.includes("不能重复发布") || text.includes("正在发布");

export async function publishPack(order: PackPublishOrder): Promise<PackPublishResult> {
  const { allowedStoreIds, blockedStores } = await preflightPublishStores(order.stores, order.storeIds, 1, order.skcCount);
  const result: PackPublishResult = { submitted: [], blocked: blockedStores, repeated: 0, failures: [], unanswered: 0 };
  for (const storeId of allowedStoreIds) {
    try {
      await publishToStore(storeId, order);
      const store = order.stores.find(({ id }) => id === storeId);
      result.submitted.push({ storeId, storeName: store ? storeDisplayName(store) : storeId, submittedCount: 1 });
    } catch (error) {
      const text = errorMessageOr(error, "发布任务创建失败");
      if (isOutcomeUnknown(error)) result.unanswered += 1;
      else if (isRepeatedPublishError(text)) result.repeated += 1;
      else result.failures.push(text);
    }
  }
  return result;
}

async function publishToStore(storeId: string, { packId, inventory, priceMultiplier }: PackPublishOrder): Promise<void> {
  const creation: DraftCreation = {
    pack_id: packId,
    store_credential_id: storeId,
    publish_price_multiplier: priceMultiplier,
    ...(inventory !== undefined && { publish_inventory: inventory }),
  };
  const draft = await createPublishDraft(creation);
  await queuePublishDraftPipeline(draft.id, { auto_fill: true, upload_images: true, submit: true, confirm_live_submit: true });
}

interface Outcome {
  kind: "success" | "warning" | "info" | "error";
  text: string;
}

/** What the seller is told about a submission that no store has blocked. */
export function publishOutcome({ submitted, repeated, failures, unanswered }: PackPublishResult): Outcome {
  const count = submitted.length;
  if (unanswered) {
    return { kind: "warning", text: `已提交 ${count} 个任务，${unanswered} 个店铺没有收到处理结果，请先在发布商品记录中核对` };
  }
  if (!count) {
    const [failure] = failures;
    return failure ? { kind: "error", text: failure } : { kind: "info", text: "所选店铺均已发布或正在发布，无需重复提交" };
  }
  if (failures.length) return { kind: "warning", text: `已提交 ${count} 个任务，${failures.length} 个店铺失败` };
  if (repeated) return { kind: "success", text: `已提交 ${count} 个任务，跳过 ${repeated} 个重复店铺` };
  return { kind: "success", text: `已提交 ${count} 个 SHEIN 发布任务` };
}

/** The Core's texts use an older name of this way to publish. */
export const opportunityText = (text: string) => text.replaceAll("魔法发布", "机会商品发布");
