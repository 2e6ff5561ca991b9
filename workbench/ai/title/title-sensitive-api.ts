/*
 * Wraps the endpoints of the title check in typed functions for the dialog, the task list and the
 * status store. Stores and statuses come back as arrays even when the answer has no items.
 */
import type { TitleSensitiveSettings, TitleSensitiveStatus } from "../../../contracts/core/title-sensitive";
import { ask, get, request } from "../../core-api/client";

const TITLES = "/api/title-sensitive";

export const getTitleSettings = () => get<TitleSensitiveSettings>(`${TITLES}/settings`, { words: [] });

export const saveTitleSettings = (settings: TitleSensitiveSettings) => request(`${TITLES}/settings`, "PUT", settings);

export interface LengthCheckStore {
  id: string;
  store_name: string;
  market_code: string;
}

export const listLengthCheckStores = async () => (await get<{ items?: LengthCheckStore[] }>(`${TITLES}/stores`, { items: [] })).items ?? [];

interface TitleJobOrder {
  /** The same for a repeated start, so that it makes no second job. */
  request_id: string;
  product_ids: readonly string[];
  pack_id?: string;
  /**
   * Left out when only words are to be removed.
   */
  store_credential_id?: string;
}

export const startTitleJob = (order: TitleJobOrder) => request<{ total: number }>(`${TITLES}/jobs`, "POST", order, { shape: { total: 0 } });

/**
 * Typed as unknown, so whoever uses the answer has to narrow it first.
 */
export const listTitleJobs = () => get<unknown>(`${TITLES}/jobs`, undefined);

/**
 * Encoded because the id is a path segment, where a slash would change the route.
 */
export const stopTitleJob = (jobId: string) => request(`${TITLES}/jobs/${encodeURIComponent(jobId)}/stop`, "POST", {});

/**
 * Does not split long lists itself; the status store does that before calling.
 */
export const getTitleStatuses = async (productIds: readonly string[]) =>
  (await ask<{ items?: TitleSensitiveStatus[] }>(`${TITLES}/status`, { product_ids: productIds }, { items: [] })).items ?? [];
