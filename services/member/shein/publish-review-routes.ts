/*
 * Lets a member collect evidence about a publication with an unknown outcome and later read the
 * receipt of its review. The preview route compares the resubmitted payload with the recorded
 * request and with the listed product, and stores an evidence entry when the supplier codes match.
 * No separate step records the review: an entry counts as reviewed once it is old enough, and both
 * GET routes build the receipt from it. The write ledger is merely read, so the original record
 * keeps its unknown status.
 */
import { randomUUID } from "node:crypto";
import { isRecord, type JsonRecord } from "../../../contracts/checks/contract-values";
import { normalizePublishReviewInput } from "../../../desktop/gateway/member/publish-review-command";
import { type ServiceContext, timeText } from "../context";
import { refuse } from "../errors";
import type { Route } from "../routes";
import type { Stores } from "../stores";
import type { ListedProducts } from "./listed-products";
import { requestHashOf, type WriteLedger, type WriteRecord } from "./write-ledger";

/**
 * Stored when a preview matches. The command and receipt ids are drawn at that moment, before the
 * review is due, so repeated reads return the same ids.
 */
interface Evidence {
  previewId: string;
  /** The administrator's review that follows from this evidence. */
  commandId: string;
  receiptId: string;
  memberId: string;
  requestId: string;
  /**
   * Milliseconds from the service clock; the age of the entry is measured from here.
   */
  observedAt: number;
}

export interface PublishReviewOptions {
  ledger: WriteLedger;
  stores: Stores;
  products: ListedProducts;
}

/** An administrator answers eligible evidence after this time. */
const REVIEW_TIME = 60_000;
/**
 * Added to the observation time to give the expiresAt text of the preview reply.
 */
const PREVIEW_LIFETIME = 15 * 60_000;

/** Finds out what became of a publication whose outcome is unknown; it never sends one again. */
export function publishReviewRoutes({ state, now }: ServiceContext, { ledger, stores, products }: PublishReviewOptions): Route[] {
  const data = state.section("publish-reviews", () => ({ evidence: [] as Evidence[] }));
  // Evaluated anew on each request, so an entry becomes reviewed merely by the clock moving on.
  // Evidence observed at 1,000,000 ms counts from exactly 1,060,000 ms.
  const reviewed = () => data.evidence.filter((entry) => now() - entry.observedAt >= REVIEW_TIME);

  // The fixed flags keep a manual review apart from an answer by the platform: the receipt claims
  // no official success and permits no resend.
  const receiptOf = (entry: Evidence) => ({
    receiptId: entry.receiptId,
    commandId: entry.commandId,
    previewId: entry.previewId,
    userId: entry.memberId,
    source: "administrator_manual_review",
    officialSuccess: false,
    resendAllowed: false,
    accountMigrationExecuted: false,
    original: { requestId: entry.requestId, status: "outcome_unknown", response: null },
  });

  return [
    {
      method: "GET",
      path: "shein/publish-review/requests/:id",
      access: "member",
      handle({ member, params }) {
        const record = publication(ledger.find(member.dataId, params.id ?? ""));
        const { requestId, status, errorCode, storeId, requestHash, updatedAt, response } = record;
        // Entries are searched in the order they were stored, so after several matching previews
        // the earliest reviewed one supplies the receipt. Matching on the member keeps other
        // members' evidence out.
        const entry = reviewed().find((candidate) => candidate.memberId === member.dataId && candidate.requestId === requestId);
        const original = { requestId, status, officialResponseAvailable: status === "succeeded", errorCode, userId: member.dataId, storeId, requestHash, updatedAt, response };
        // The status stays outcome_unknown even after a review; it is the receipt that turns
        // unresolved to false.
        return { original, receipt: entry ? receiptOf(entry) : null, unresolved: status === "outcome_unknown" && !entry, resendAllowed: false };
      },
    },
    {
      method: "GET",
      path: "shein/publish-review/receipts/:id",
      access: "member",
      handle({ member, params }) {
        // The route looks up the commandId and not the receiptId. randomUUID produces lower-case
        // text, so the parameter is lowered before comparing.
        const id = params.id?.toLowerCase();
        const entry = reviewed().find((candidate) => candidate.memberId === member.dataId && candidate.commandId === id);
        return entry ? receiptOf(entry) : refuse("PUBLISH_REVIEW_NOT_FOUND");
      },
    },
    {
      method: "POST",
      path: "shein/publish-review/preview",
      access: "member",
      handle({ member, body }) {
        const command = normalizePublishReviewInput({ expectedDataId: member.dataId, action: "preview", data: body });
        // A refusal does not return, which is why the following lines can rely on a preview
        // command.
        if (command?.action !== "preview") refuse("INVALID_REQUEST");
        const { requestId, storeId, payload, spuName } = command.data;
        const record = publication(ledger.find(member.dataId, requestId));
        const store = stores.find(member.dataId, storeId) ?? refuse("PUBLISH_REVIEW_SCOPE_CHANGED");
        if (record.status !== "outcome_unknown") refuse("PUBLISH_REVIEW_INELIGIBLE");
        // A payload that names a product edits an existing one, and finding that product listed
        // would not prove that this write arrived.
        if (payload.spu_name) refuse("PUBLISH_REVIEW_NOT_NEW");
        // The hash covers operation, payload and store together, so the same payload quoted for
        // another store is a mismatch as well.
        if (record.requestHash !== requestHashOf({ operation: "publish_or_edit", payload, storeId })) refuse("PUBLISH_REVIEW_REQUEST_MISMATCH");
        const codes = supplierCodes(payload);
        // Codes must be present and distinct to identify a product. With A, A the set holds one
        // code against a length of two, and the preview is refused.
        if (codes.includes("") || new Set(codes).size !== codes.length) refuse("PUBLISH_REVIEW_CODES_REQUIRED");

        const found = products.find(store, spuName);
        // Every requested code must be on the listed product; further codes on the product do not
        // prevent a match.
        const identityMatch = found !== undefined && codes.every((code) => found.skcs.some((skc) => skc.supplier_code === code));
        const observedAt = now();
        const previewId = randomUUID();
        // Without a match the reply still describes the findings, but nothing is stored and no
        // receipt can follow.
        if (identityMatch) {
          data.evidence.push({ previewId, commandId: randomUUID(), receiptId: randomUUID(), memberId: member.dataId, requestId, observedAt });
        }
        return {
          previewId,
          userId: member.dataId,
          storeId,
          spuName,
          observedAt: timeText(observedAt),
          expiresAt: timeText(observedAt + PREVIEW_LIFETIME),
          original: { requestId, status: "outcome_unknown", response: null, requestHash: record.requestHash },
          expected: { supplier_codes: codes },
          readback: {
            originalRequestCorrelation: "unproven",
            identityMatch,
            storeIdentityVerified: true,
            findings: [identityMatch ? "平台商品的货号与原请求一致" : "平台商品不存在，或货号与原请求不一致"],
            sourceOperations: ["query_store_info", "query_product_detail"],
          },
          eligibleForManualReview: identityMatch,
          originalRequestsUnchanged: true,
          notice: "核对依据已记录，由管理员人工核对；不会重新提交商品。",
        };
      },
    },
  ];
}

/**
 * An absent record and a record of another operation get the same refusal.
 */
function publication(record: WriteRecord | undefined): WriteRecord {
  return record?.operation === "publish_or_edit" ? record : refuse("PUBLISH_REVIEW_NOT_FOUND");
}

/**
 * Expects skc_list to be an array. An entry without a usable code becomes an empty string instead
 * of being dropped, so that the preview can refuse it.
 */
function supplierCodes(payload: Readonly<JsonRecord>): string[] {
  return (payload.skc_list as unknown[]).map((skc) => (isRecord(skc) && typeof skc.supplier_code === "string" ? skc.supplier_code : ""));
}
