/*
 * Calls to the Core's sample negotiation endpoints, with the shapes of what goes out and comes
 * back. An import takes two calls: the preview answers with a `preview_hash`, and the import sends
 * that hash back with the same store and snapshot. The remaining calls read stores, stored records
 * and the reader archive.
 */
import type { SampleNegotiationRecord } from "../../../../contracts/core/price-negotiation";
import { ask, get, request } from "../../../core-api/client";

const ROOT = "/api/sample-negotiations";
export const SAMPLE_PAGE_SIZE = 20;

export interface SampleNegotiationStore {
  id: string;
  store_name: string;
  market_code: string;
  supplier_id: string;
}

export interface SampleNegotiationList {
  items: SampleNegotiationRecord[];
  total: number;
}

export interface SampleNegotiationPreview extends SampleNegotiationList {
  preview_hash: string;
  store: { store_name: string };
  sku_count: number;
  source_matched: number;
  captured_at: string;
  issues?: string[];
}

/** The reader add-on as it is offered for download. */
export interface SampleReaderArchive {
  content_base64?: unknown;
  sha256?: unknown;
}

export interface SampleImport {
  credential_id: string;
  /** The file's content as it is; the Core checks it. */
  snapshot: unknown;
  preview_hash: string;
}

export async function listSampleStores(): Promise<SampleNegotiationStore[]> {
  // An answer without `items` becomes an empty list, so callers can map and count without a check.
  return (await get<{ items?: SampleNegotiationStore[] }>(`${ROOT}/stores`, { items: [] })).items ?? [];
}

export function listSampleNegotiations(credentialId: string, page: number, keyword: string, signal: AbortSignal) {
  // `page` counts from 0, so page 2 asks for offset 40 with limit 20. `URLSearchParams` escapes
  // the keyword, which may hold any typed text.
  const query = new URLSearchParams({
    credential_id: credentialId,
    limit: String(SAMPLE_PAGE_SIZE),
    offset: String(page * SAMPLE_PAGE_SIZE),
    keyword,
  });
  return get<SampleNegotiationList>(`${ROOT}?${query}`, { items: [] }, signal);
}

export const getSampleReader = () => get<SampleReaderArchive>(`${ROOT}/helper`, {});

/**
 * The order has no hash yet, since this answer is what supplies it.
 */
export const previewSampleImport = (order: Omit<SampleImport, "preview_hash">) =>
  ask<SampleNegotiationPreview>(`${ROOT}/preview`, order, { items: [] });

export const importSamples = (order: SampleImport) =>
  request<{ stored: number; unchanged: number }>(`${ROOT}/import`, "POST", { ...order, confirmed: true }, { shape: { stored: 0, unchanged: 0 } });
