import { get, request } from "../../core-api/client";

const outcomePath = (draftId: string, part: string) => `/api/shein/publish/drafts/${encodeURIComponent(draftId)}/${part}`;

/** What the seller is about to confirm; a draft that has changed since is refused by its fingerprint. */
export interface ManualConfirmation {
  group_count: number;
  fingerprint: string;
}

export interface OutcomeReading {
  /** The request as it went out, when the Core kept it. */
  original?: { request_id: string; store_id: string; payload: Record<string, unknown> };
  /** For older records: what the request may have been. */
  candidate?: { requestId: string; storeId: string; payload: Record<string, unknown> };
}

export const getManualConfirmation = (draftId: string) => get<ManualConfirmation>(outcomePath(draftId, "manual-confirmation"), { group_count: 0 });

export const confirmPublished = (draftId: string, fingerprint: string) =>
  request(outcomePath(draftId, "manual-confirmation"), "POST", { confirmed: true, fingerprint });

export const getOutcomeReading = (draftId: string) => get<OutcomeReading>(outcomePath(draftId, "outcome"), {});

export const checkOutcome = (draftId: string) =>
  request<{ state: "accepted" | "unknown" }>(outcomePath(draftId, "outcome/check"), "POST", {}, { shape: { state: "" } });
