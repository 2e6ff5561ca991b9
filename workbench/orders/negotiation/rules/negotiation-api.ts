/*
 * Wraps the HTTP endpoints for listing, preparing, submitting, reconciling and syncing
 * negotiations, and for a store's quote rules. Control runs from prepared plans to a submission
 * that names them by id, and an attempt with an open outcome can then be looked up by its attempt
 * id. Functions that read one order or one store's rules compare the identity in the reply with
 * the one they asked for and throw when they differ.
 */
import type {
  NegotiationFailure,
  NegotiationItem,
  NegotiationListPage,
  NegotiationPlan,
  NegotiationRow,
  NegotiationState,
  NegotiationStore,
  NegotiationStoreSync,
  QuoteRule,
} from "../../../../contracts/core/price-negotiation";
import { ask, get, request } from "../../../core-api/client";
import type { NegotiationResult, SubmissionRequest } from "./price-negotiation-model";

const ROOT = "/api/price-negotiations";
export const PAGE_SIZE = 20;

export interface NegotiationFilters {
  credential_ids: string[];
  keyword: string;
}

export async function listNegotiationStores(): Promise<NegotiationStore[]> {
  const { stores } = await get<{ stores?: NegotiationStore[] }>(`${ROOT}/stores`, { stores: [] });
  // A store whose flag is missing counts as not eligible, since the value must be exactly true.
  return (stores ?? []).filter((store) => store.eligible === true);
}

/** Only what waits for the seller's word on a new product. */
export function listNegotiations({ credential_ids, keyword }: NegotiationFilters, page: number, signal: AbortSignal) {
  const query = new URLSearchParams({
    credential_ids: credential_ids.join(","),
    status: "1",
    type: "",
    keyword,
    pending_new_only: "true",
    page: String(page),
    page_size: String(PAGE_SIZE),
  });
  return get<NegotiationListPage>(`${ROOT}?${query}`, { items: [], stores: [{ sync: {} }], errors: [] }, signal);
}

export async function getNegotiation(row: Pick<NegotiationRow, "credential_id" | "discuss_sn">, signal?: AbortSignal): Promise<NegotiationRow> {
  // Each part is encoded by itself, so a slash inside an id cannot add a path segment.
  const path = [row.credential_id, row.discuss_sn].map(encodeURIComponent).join("/");
  const detail = await get<NegotiationRow>(`${ROOT}/${path}`, { skus: [] }, signal);
  if (detail.credential_id !== row.credential_id || detail.discuss_sn !== row.discuss_sn) {
    throw new Error("详情归属与所选店铺或单号不一致，已停止");
  }
  return detail;
}

export const prepareNegotiations = (items: readonly NegotiationItem[]) =>
  ask<{ plans?: NegotiationPlan[]; errors?: NegotiationFailure[] }>(`${ROOT}/prepare`, { items }, {});

/**
 * The results come back as the server sent them; submissionResults pairs them with the plans and
 * decides which of them count.
 */
export const submitNegotiations = (submission: SubmissionRequest) =>
  request<{ results?: NegotiationResult[] }>(`${ROOT}/submit`, "POST", submission, { shape: { results: [] } });

/**
 * withOutcome copies this onto the matching row, but takes official_status over only when
 * statusNames knows the number.
 */
export interface ReconcileReply {
  credential_id: string;
  attempt_id: string;
  state: NegotiationState;
  message: string;
  official_status?: number;
}

export const reconcileNegotiation = (credential_id: string, attempt_id: string) =>
  request<ReconcileReply>(`${ROOT}/reconcile`, "POST", { credential_id, attempt_id }, { shape: { state: "" } });

export interface SyncReply {
  stores?: NegotiationStoreSync[];
  errors?: NegotiationFailure[];
}

/** Reads the platform's queue; it never submits anything. */
export const syncNegotiations = (credential_ids: string[]) =>
  ask<SyncReply>(`${ROOT}/sync`, { credential_ids, status: 1 }, {});

const rulesPath = (credentialId: string) => `${ROOT}/assistant/rules/${encodeURIComponent(credentialId)}`;

export async function getQuoteRules(credentialId: string): Promise<QuoteRule[]> {
  const { credential_id, rules } = await get<{ credential_id?: string; rules?: QuoteRule[] }>(rulesPath(credentialId), {});
  // An empty list is a valid answer for a store without rules; a missing list is an error and is
  // not read as "no rules".
  if (credential_id !== credentialId || !Array.isArray(rules)) throw new Error("店铺规则返回不一致");
  return rules;
}

export async function saveQuoteRule(credentialId: string, { mode, adjustment, currency }: QuoteRule): Promise<void> {
  const { credential_id, rule } = await request<{ credential_id?: string; rule?: QuoteRule }>(
    rulesPath(credentialId),
    "PUT",
    { mode, adjustment, currency },
    { shape: {} },
  );
  // The texts are compared as they stand, so an adjustment sent as "5" and echoed as "5.0" fails.
  // The error comes after the PUT and therefore does not prove that nothing was stored.
  const isEcho =
    credential_id === credentialId && rule?.currency === currency && rule.mode === mode && rule.adjustment === adjustment;
  if (!isEcho) throw new Error("规则保存回执不一致");
}
