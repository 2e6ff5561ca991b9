/*
 * Checks the replies about delivery attempts and reduces them to the fields of its tables. A
 * preview reply may turn out to be the receipt of an existing attempt, in which case it takes the
 * receipt path; a history page sends each of its items down that path too. The tables judge single
 * fields, and the functions add the rules that link several fields. A broken rule throws the
 * shared refusal message.
 */
import { isListOf, isRecord, matches, type JsonRecord } from "../../../contracts/checks/contract-values";
import { FULFILLMENT_REFUSAL } from "./full-managed-delivery-payloads";
import { boundedReply, project } from "./full-managed-delivery-results";
import { areDistinct, demand, nullable, optional, text, uuid, type Fields } from "./full-managed-rules";
import { anything, integer, oneOf } from "../../../contracts/checks/record-checks";

/**
 * The rule anything names a field without judging its value. Fields under optional may be missing
 * but not null, while the two links to neighbouring attempts may be either.
 */
const RECEIPT: Fields = {
  attemptId: uuid,
  previewId: uuid,
  orderNo: text(),
  status: oneOf("preview", "pending", "unknown", "succeeded", "rejected"),
  deliveryCode: anything,
  errorCode: anything,
  message: optional((value) => typeof value === "string"),
  batchNumber: optional(integer(1, 1_000_000)),
  quantity: optional(integer(1)),
  remainingAfter: optional(integer(0)),
  partial: optional(oneOf(true, false)),
  canContinue: optional(oneOf(true, false)),
  previousAttemptId: nullable(uuid),
  nextAttemptId: nullable(uuid),
  createdAt: anything,
};

const PREVIEW: Fields = {
  previewId: uuid,
  attemptId: uuid,
  // The pattern fixes the shape and Date.parse rejects impossible dates: 2025-13-01T00:00Z fits
  // the pattern but has no time value.
  expiresAt: (value) => matches(value, /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}(:\d{2}([.,]\d+)?)?(Z|[+-]\d{2}:?\d{2})?$/) && !Number.isNaN(Date.parse(value)),
  summary: isRecord,
  // An empty list passes, as a batch that ships everything carries no warnings.
  warnings: (value) => Array.isArray(value) && value.every(text(2000)),
};

/**
 * The receiver and the items are only known to be a record and a list here; projectPreview puts
 * them through tables of their own. The total has to be at least 1, although a single item may
 * have quantity 0.
 */
const SUMMARY: Fields = {
  schemaVersion: anything,
  orderNo: text(),
  orderType: anything,
  quantity: integer(1),
  remainingBefore: anything,
  remainingAfter: anything,
  packageType: anything,
  packageNumber: integer(1, 999),
  carrier: text(500),
  trackingNumber: text(100),
  senderWarehouse: text(500),
  reserveParcelTime: anything,
  partial: anything,
  batchNumber: anything,
  previousAttemptId: anything,
  receiver: isRecord,
  items: (value) => isListOf(value, 1, 1000),
};

const SUMMARY_RECEIVER: Fields = {
  subWareHouseId: anything,
  subWarehouseName: text(500),
  warehouseAddress: text(2000),
  warehouseContact: anything,
  warehousePhone: anything,
};

const SUMMARY_ITEM: Fields = {
  skuCode: text(),
  quantity: integer(0, 1_000_000),
  ordered: anything,
  deliveredBefore: anything,
  remainingBefore: anything,
  remainingAfter: anything,
};

export function projectReceipt(value: unknown): JsonRecord {
  const receipt = project(boundedReply(value), RECEIPT);
  const succeeded = receipt.status === "succeeded";
  // Only a succeeded attempt must show a delivery code, of 1 to 100 characters; in other states
  // the code is not judged.
  demand(!succeeded || text(100)(receipt.deliveryCode), FULFILLMENT_REFUSAL);
  // An attempt can be continued only if it succeeded, was partial and has no next attempt yet. A
  // pending receipt with canContinue true is refused.
  demand(!receipt.canContinue || (succeeded && receipt.partial && !receipt.nextAttemptId), FULFILLMENT_REFUSAL);
  return receipt;
}

/** A preview, or the receipt of an attempt that the service already knows. */
export function projectPreview(value: unknown): JsonRecord {
  const reply = boundedReply(value);
  // The presence of a status decides the path, because the preview table has no such field.
  if (reply.status !== undefined) return projectReceipt(reply);
  const preview = project(reply, PREVIEW);
  const summary = project(preview.summary, SUMMARY);
  summary.receiver = project(summary.receiver, SUMMARY_RECEIVER);
  summary.items = (summary.items as unknown[]).map((item) => project(item, SUMMARY_ITEM));
  return { ...preview, summary, warnings: [...(preview.warnings as string[])] };
}

/**
 * Pages hold at most 20 receipts of one order, each attempt once.
 */
export function projectHistory(value: unknown): JsonRecord {
  const page = project(value, {
    orderNo: text(),
    items: (items) => isListOf(items, 0, 20),
    hasMore: oneOf(true, false),
    nextCursor: anything,
  });
  const items = (page.items as unknown[]).map((item) => projectReceipt(item));
  demand(items.every((item) => item.orderNo === page.orderNo) && areDistinct(items.map((item) => item.attemptId)), FULFILLMENT_REFUSAL);
  // With more pages to come, the cursor must be the attempt id of the last item; on the last page
  // it must be null. An empty page that claims more yields undefined here and is refused.
  const cursor = page.hasMore ? items.at(-1)?.attemptId : null;
  demand(cursor !== undefined && page.nextCursor === cursor, FULFILLMENT_REFUSAL);
  return { ...page, items };
}
