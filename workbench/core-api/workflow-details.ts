/*
 * Reads workflow details and publish failures for many ids in one request, answered as a record
 * keyed by id.
 */
import type { PublishFailure, WorkflowDetail } from "../../contracts/core/products";
import { get } from "./client";
import { queryString } from "./query";

type ById<T> = { items: Record<string, T> };

/** Without ids there is nothing to ask. */
async function readDetails<T>(kind: string, ids: Record<string, readonly string[]>, signal: AbortSignal): Promise<ById<T>> {
  // An empty query string is falsy, so the next line then gives an empty record without a request,
  // in the same form as a real answer.
  const query = queryString(ids);
  return query ? get<ById<T>>(`/api/workflow-details/${kind}${query}`, { items: {} }, signal) : { items: {} };
}

export const readWorkflowDetails = (productIds: readonly string[], signal: AbortSignal) =>
  readDetails<WorkflowDetail>("products", { product_id: productIds }, signal);

export const readPublishFailures = (recordIds: readonly string[], signal: AbortSignal) =>
  readDetails<PublishFailure>("publish-records", { record_id: recordIds }, signal);
