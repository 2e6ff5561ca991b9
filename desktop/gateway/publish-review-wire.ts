/*
 * Turns a request body into a lookup with an optional original command, and later shapes the
 * member service's answer for the caller. The original is tied to the lookup by request id on the
 * way in; on the way out its hash decides wireVerified. Both steps share the request object, so
 * the projection relies on the first step having matched the ids.
 */
import { BrokerInputError } from "./broker-errors";
import { canonicalHash } from "../../contracts/checks/canonical-json";
import { isRecord, type JsonRecord } from "../../contracts/checks/contract-values";
import { normalizePublishReviewInput, normalizePublishReviewResult, type PublishReviewCommand } from "./member/publish-review-command";
import { normalizeSheinCommand, type SheinCommand } from "./operations/shein-gateway-command";

interface PublishReviewRequest {
  lookup: PublishReviewCommand;
  original: SheinCommand | undefined;
}

/** A lookup may bring the original publication, against which the member service's record is compared. */
export function normalizePublishReviewRequest(body: unknown): PublishReviewRequest | null {
  if (!isRecord(body)) return null;
  const { originalCommand, ...rest } = body;
  const lookup = normalizePublishReviewInput(rest);
  // Presence of the key decides, not its value: an explicit null counts as a supplied original and
  // is refused below, while a missing key gives a plain lookup.
  if (!lookup || !Object.hasOwn(body, "originalCommand")) return lookup && { lookup, original: undefined };
  const original = normalizeSheinCommand(originalCommand);
  if (lookup.action !== "request" || original?.operation !== "publish_or_edit" || original.requestId !== lookup.data.id) {
    throw new BrokerInputError(400, "INVALID_REQUEST", "Invalid original publication command.");
  }
  return { lookup, original };
}

export function projectPublishReview(result: unknown, { lookup, original }: PublishReviewRequest): JsonRecord | null {
  const answer = normalizePublishReviewResult(result, lookup);
  if (!answer || lookup.action !== "request") return answer;
  // Only this host can say that record and command agree, whatever the answer claims.
  const { wireVerified: _, ...recorded } = answer.original as JsonRecord;
  if (!original) return { ...answer, original: recorded };
  const { storeId, operation, payload } = original;
  // The request id is not part of the hash. A record without these fields compares as undefined
  // and yields false.
  const wireVerified =
    recorded.userId === lookup.expectedDataId &&
    recorded.storeId === storeId &&
    recorded.requestHash === canonicalHash({ storeId, operation, payload });
  return { ...answer, original: { ...recorded, wireVerified } };
}
