/*
 * Turns each operation on publication batches into one HTTP call to the Core under a common path.
 * Creating, stopping and resuming are POST requests, while the list and a single batch are read
 * page by page through limit and offset. Nothing is kept here between calls, so following a batch
 * is left to the caller, who holds its id.
 */
import type {
  PublicationBatch,
  PublicationBatchAccepted,
  PublicationBatchPage,
  PublicationBatchRequest,
} from "../../../contracts/core/publication";
import { get, request } from "../../core-api/client";
import { queryString } from "../../core-api/query";

const BATCHES = "/api/shein/publish/batches";
/**
 * Encoding keeps an id that contains "/" or "?" within one path segment, so that "/stop" and
 * "/resume" still attach to the batch itself.
 */
const batchPath = (batchId: string) => `${BATCHES}/${encodeURIComponent(batchId)}`;

/** A request id sent again is answered with the batch that it created. */
export const createPublicationBatch = (batch: PublicationBatchRequest) =>
  request<PublicationBatchAccepted>(BATCHES, "POST", batch, { shape: {} });

export const listPublicationBatches = (page: { limit: number; offset: number }) =>
  get<PublicationBatchPage>(`${BATCHES}${queryString(page)}`, { items: [] });

export const getPublicationBatch = (batchId: string, page: { offset: number; limit: number }) =>
  get<PublicationBatch>(`${batchPath(batchId)}${queryString(page)}`, { items: [] });

export const stopPublicationBatch = (batchId: string) => request(`${batchPath(batchId)}/stop`, "POST", {});

export const resumePublicationBatch = (batchId: string) =>
  request(`${batchPath(batchId)}/resume`, "POST", { confirm_live_submit: true });
