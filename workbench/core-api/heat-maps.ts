/*
 * Lists, changes, uploads and imports heat maps through the shared client. Files travel as form
 * data through `upload`, which checks their size before sending; image addresses travel as JSON
 * through `request`. Writes that return one item need its `id` and `images`, the two batches with
 * files or addresses need a `failures` list.
 */
import type { HeatMapBatchResult, HeatMapItem, HeatMapStatus } from "../../contracts/core/heat-maps";
import { API_BASE, get, request, upload } from "./client";
import { queryString } from "./query";

/**
 * The whole options argument, so that `request` and `upload` both take it. It sets no time-out:
 * the first then waits 60 seconds, the second 120.
 */
const ITEM = { shape: { id: "", images: [] } } as const;

export interface HeatMapPlacement {
  status: HeatMapStatus;
  target_market: string;
  tag: string;
}

export const listHeatMaps = (filter: { status?: string; targetMarket?: string; tag?: string } = {}) =>
  get<HeatMapItem[]>(
    `/api/heat-maps${queryString({ status: filter.status, target_market: filter.targetMarket, tag: filter.tag })}`,
    [{ images: [] }],
  );

export const listHeatMapTags = () => get<string[]>("/api/heat-maps/tags", []);

export const updateHeatMapStatuses = (change: HeatMapPlacement) =>
  request<{ updated_count: number }>("/api/heat-maps/batch/status", "PATCH", change, { shape: { updated_count: 0 } });

export const updateHeatMap = (heatMapId: string, changes: { status?: HeatMapStatus; tag?: string }) =>
  request<HeatMapItem>(`/api/heat-maps/${heatMapId}`, "PATCH", changes, ITEM);

export const deleteHeatMap = (heatMapId: string) => request(`/api/heat-maps/${heatMapId}`, "DELETE");

/**
 * Repeats the field `files` for each file, so their sizes count together against the upload limit.
 * No Content-Type is set, because fetch has to add the multipart boundary itself.
 */
export function uploadHeatMaps(files: readonly File[], placement: HeatMapPlacement) {
  const form = new FormData();
  for (const file of files) form.append("files", file);
  form.append("status", placement.status);
  form.append("target_market", placement.target_market);
  form.append("tag", placement.tag);
  return upload<HeatMapBatchResult>("/api/heat-maps/batch/uploads", form, { shape: { failures: [] } });
}

export const importHeatMaps = (urls: readonly string[], placement: HeatMapPlacement) =>
  request<HeatMapBatchResult>("/api/heat-maps/batch/imports", "POST", { urls, ...placement }, { shape: { failures: [] } });

export function replaceHeatMapImage(heatMapId: string, file: File) {
  const form = new FormData();
  form.append("file", file);
  return upload<HeatMapItem>(`/api/heat-maps/${heatMapId}/image`, form, ITEM);
}

export const importHeatMapImage = (heatMapId: string, url: string) =>
  request<HeatMapItem>(`/api/heat-maps/${heatMapId}/image/import`, "POST", { url }, ITEM);

/**
 * Only builds the address. With `thumbnail` left out it ends in `/file`.
 */
export const heatMapImageUrl = (heatMapId: string, imageId: string, thumbnail = false) =>
  `${API_BASE}/api/heat-maps/${heatMapId}/images/${imageId}/${thumbnail ? "thumbnail" : "file"}`;
