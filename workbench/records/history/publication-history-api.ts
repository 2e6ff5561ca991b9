/*
 * The calls to the history endpoints of the core: list, export, import preview and import
 * confirmation. Each one only shapes its request and leaves sending and failures to the shared
 * client. An import needs the preview first, because the confirmation carries the hash that the
 * preview returned.
 */
import type {
  HistoryExport,
  HistoryFilters,
  HistoryImportPreview,
  HistoryImportResult,
  HistoryPage,
} from "../../../contracts/core/publication-history";
import { ask, get, request } from "../../core-api/client";

const HISTORY = "/api/account-cloud/history";
/** These work through the whole history, or wait for the account cloud. */
const LONG = { timeoutMs: 120_000 };

/**
 * A file travels as its name and decoded text inside the request body, not as an upload.
 */
export interface HistoryFile {
  name: string;
  content: string;
}

/** Every filter is always sent, an unused one as an empty value. */
export const listPublicationHistory = (filters: HistoryFilters, page: { limit: number; offset: number }, signal: AbortSignal) => {
  const { search, source_filter, status, store, market } = filters;
  // URLSearchParams works on strings, so the numbers are converted here. The search is trimmed
  // only for the request; the input field keeps its spaces.
  const query = { search: search.trim(), source_filter, status, store, market, limit: String(page.limit), offset: String(page.offset) };
  return get<HistoryPage>(`${HISTORY}?${new URLSearchParams(query)}`, { items: [], stores: [] }, signal);
};

/**
 * The trimmed search must come after the spread filters, or the untrimmed one would replace it.
 * The filters go along with the scope "all" too.
 */
export const exportPublicationHistory = (scope: "all" | "filtered", filters: HistoryFilters) =>
  ask<HistoryExport>(`${HISTORY}/export`, { scope, ...filters, search: filters.search.trim() }, { content: "", filename: "", total: 0 }, LONG);

export const previewHistoryImport = (files: readonly HistoryFile[]) =>
  ask<HistoryImportPreview>(`${HISTORY}/import-preview`, { files }, { errors: [] }, LONG);

/**
 * The full files are sent again with the hash, so the caller must keep the contents it previewed.
 */
export const confirmHistoryImport = (files: readonly HistoryFile[], previewHash: string) =>
  request<HistoryImportResult>(`${HISTORY}/import-confirm`, "POST", { files, preview_hash: previewHash, confirmed: true }, {
    ...LONG,
    shape: { imported: 0, duplicates: 0, conflicts: 0, invalid: 0 },
  });
