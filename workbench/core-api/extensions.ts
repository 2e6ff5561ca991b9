/*
 * Calls for extension providers, trends, stores and publish records. The lists pass `[]` as their
 * shape, which asks for an array without null entries and checks no field. Creating and syncing a
 * record need a string `id` in the answer, while deleting passes no shape, so the content of its
 * answer goes unchecked.
 */
import type {
  ExtensionProvider,
  ExtensionPublishRecord,
  ExtensionPublishRequest,
  ExtensionStore,
  TrendDiscovery,
} from "../../contracts/core/extensions";
import { get, request } from "./client";
import { queryString } from "./query";

export const listExtensionProviders = () => get<ExtensionProvider[]>("/api/extensions/providers", []);

export const discoverTrends = (discovery: TrendDiscovery) =>
  request<{ discovered_count: number }>("/api/extensions/trends/discover", "POST", discovery, { shape: { discovered_count: 0 } });

export const listExtensionStores = () => get<ExtensionStore[]>("/api/extensions/stores", []);

/**
 * Without `pack_id` only the limit is sent, because `queryString` drops undefined values: `{
 * limit: 20 }` gives `?limit=20`.
 */
export const listExtensionPublishRecords = (filter: { pack_id?: string; limit: number }) =>
  get<ExtensionPublishRecord[]>(
    `/api/extensions/publish/records${queryString({ pack_id: filter.pack_id, limit: filter.limit })}`,
    [],
  );

export const createExtensionPublishRecord = (publication: ExtensionPublishRequest) =>
  request<ExtensionPublishRecord>("/api/extensions/publish/records", "POST", publication, { shape: { id: "" } });

export const syncExtensionPublishRecord = (recordId: string) =>
  request<ExtensionPublishRecord>(`/api/extensions/publish/records/${recordId}/sync`, "POST", undefined, { shape: { id: "" } });

export const deleteExtensionPublishRecord = (recordId: string) =>
  request(`/api/extensions/publish/records/${recordId}`, "DELETE");
