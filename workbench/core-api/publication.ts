/*
 * Checks stores, keeps publish drafts and runs their pipeline, lists publish records and handles
 * opportunity tasks. Calls on one existing draft build on `draftPath`, those on one task on
 * `opportunityPath`. The preflight is asked as a question that changes nothing; creating,
 * changing, queueing, cancelling, retrying and deleting are writes, whose lost answers reach the
 * `onLostAnswer` listeners.
 */
import type {
  DraftForm,
  OpportunityPublishTask,
  PipelineQueued,
  PipelineReport,
  PublicationBatchOptions,
  PublicationRecordPage,
  PublicationRecordQuery,
  PublishDraft,
} from "../../contracts/core/publication";
import { ask, get, request } from "./client";
import { queryString } from "./query";

/** A record can't be shown without its form. */
const DRAFT = { id: "", form: {} };
/**
 * Reading the pipeline checks the answer itself against this; queueing finds the same report one
 * level down, under `pipeline`.
 */
const PIPELINE = { draft: DRAFT, steps: [] } as const;

const draftPath = (draftId: string) => `/api/shein/publish/drafts/${draftId}`;
const opportunityPath = (taskId: string) => `/api/shein/opportunity-publish/tasks/${taskId}`;

export interface StorePreflight {
  store_credential_id: string;
  required_product_count: number;
  required_skc_count: number;
}

/**
 * `true` only stands for a boolean, so an answer with `allowed: false` resolves normally and the
 * caller has to look at it. `reason` isn't checked.
 */
export const runStorePreflight = (preflight: StorePreflight) =>
  ask<{ allowed: boolean; reason: string }>("/api/shein/publish/stores/preflight", preflight, { allowed: true });

export interface DraftCreation {
  pack_id: string;
  store_credential_id: string;
  /**
   * Undefined is left out of the JSON, null is sent as null, so the Core can tell the two apart.
   */
  publish_inventory?: number | null;
  publish_price_multiplier: number | null;
}

/**
 * Needs only an `id` back, less than `updatePublishDraft`, which also needs the `form`.
 */
export const createPublishDraft = (creation: DraftCreation) =>
  request<PublishDraft>("/api/shein/publish/drafts", "POST", creation, { shape: { id: "" } });

export const updatePublishDraft = (
  draftId: string,
  changes: { category_id: string; product_type_id: string; form: DraftForm },
) => request<PublishDraft>(draftPath(draftId), "PATCH", changes, { shape: DRAFT });

export const deletePublishDraft = (draftId: string) => request(draftPath(draftId), "DELETE");

export const getPublishDraftPipeline = (draftId: string, signal?: AbortSignal) =>
  get<PipelineReport>(`${draftPath(draftId)}/pipeline`, PIPELINE, signal);

export interface PipelineOrder {
  auto_fill?: boolean;
  upload_images?: boolean;
  submit?: boolean;
  confirm_live_submit?: boolean;
}

export const queuePublishDraftPipeline = (draftId: string, order: PipelineOrder = {}) =>
  request<PipelineQueued>(`${draftPath(draftId)}/pipeline/queue`, "POST", order, { shape: { pipeline: PIPELINE } });

export const cancelPublishDraftPipeline = (draftId: string) =>
  request(`${draftPath(draftId)}/pipeline/cancel`, "POST");

export function listPublishRecords(filter: PublicationRecordQuery, signal?: AbortSignal) {
  // `slice(1)` removes the "?" of `queryString`, as the address brings its own. Without any filter
  // a bare "?" remains at the end.
  return get<PublicationRecordPage>(`/api/shein/publish/records?${queryString({ ...filter }).slice(1)}`, { items: [] }, signal);
}

export type OpportunityPublication = Omit<PublicationBatchOptions, "mode" | "publish_inventory"> & {
  /** Absent when the stock of the source is published. */
  publish_inventory?: number | null;
  /**
   * The literal type makes each caller state the confirmation: leaving it out or passing false
   * doesn't compile.
   */
  confirm_live_submit: true;
};

export const createOpportunityPublishTask = (publication: OpportunityPublication) =>
  request<{ tasks: OpportunityPublishTask[]; skipped: { reason: string }[] }>(
    "/api/shein/opportunity-publish/tasks",
    "POST",
    publication, { shape: { tasks: [], skipped: [] } },
  );

/**
 * The flag changes the address and not the body, which stays empty. `{}` asks for a record of any
 * content, so a 204 would count as a lost answer.
 */
export const retryOpportunityPublishTask = (taskId: string, cleanSensitiveWords = false) =>
  request<OpportunityPublishTask>(
    `${opportunityPath(taskId)}/${cleanSensitiveWords ? "clean-sensitive-and-retry" : "retry"}`,
    "POST",
    undefined,
    { shape: {} },
  );

export const deleteOpportunityPublishTask = (taskId: string) => request(opportunityPath(taskId), "DELETE");
