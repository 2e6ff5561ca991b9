import type {
  MaskEdit,
  MaterialPack,
  PackCreation,
  PackHeatRequest,
  PackHeatResult,
  PackImageVersion,
  PackLocalization,
  PackVariantUpdate,
} from "../../contracts/core/packs";
import { API_BASE, get, request } from "./client";
import { queryString } from "./query";

const HEAT_GENERATION_TIMEOUT_MS = 300_000;

const imagePath = (packId: string, imageId: string) => `/api/packs/${packId}/images/${imageId}`;

export const listPacks = (productId: string, signal?: AbortSignal) =>
  get<MaterialPack[]>(`/api/packs${queryString({ product_id: productId })}`, signal);

export const createPack = (creation: PackCreation) => request<MaterialPack>("/api/packs", "POST", creation);

export const getPack = (packId: string, signal?: AbortSignal) => get<MaterialPack>(`/api/packs/${packId}`, signal);

export const generatePackHeatMaps = (heatRequest: PackHeatRequest) =>
  request<PackHeatResult>("/api/packs/heat-maps/generate", "POST", heatRequest, {
    timeoutMs: HEAT_GENERATION_TIMEOUT_MS,
  });

// Every write of a pack answers with the whole updated pack.

export const addPackImages = (packId: string, addition: { scope_key: string }) =>
  request<MaterialPack>(`/api/packs/${packId}/images`, "POST", addition);

export const deletePackImage = (packId: string, imageId: string) =>
  request<MaterialPack>(imagePath(packId, imageId), "DELETE");

export const clearPackImage = (packId: string, imageId: string) =>
  request<MaterialPack>(`${imagePath(packId, imageId)}/clear`, "POST");

export const lockPackImage = (packId: string, imageId: string) =>
  request<MaterialPack>(`${imagePath(packId, imageId)}/lock`, "POST");

export const unlockPackImage = (packId: string, imageId: string) =>
  request<MaterialPack>(`${imagePath(packId, imageId)}/unlock`, "POST");

export const replacePackImage = (packId: string, imageId: string, replacement: { asset_id: string }) =>
  request<MaterialPack>(`${imagePath(packId, imageId)}/replace`, "POST", replacement);

export const maskEditPackImage = (packId: string, imageId: string, edit: Partial<MaskEdit> = {}) =>
  request<MaterialPack>(`${imagePath(packId, imageId)}/mask-edit`, "POST", edit);

export const listPackImageVersions = (packId: string, imageId: string) =>
  get<PackImageVersion[]>(`${imagePath(packId, imageId)}/versions`);

export const rollbackPackImageVersion = (packId: string, imageId: string, versionId: string) =>
  request<MaterialPack>(`${imagePath(packId, imageId)}/versions/${versionId}/rollback`, "POST");

export const packImageFileUrl = (packId: string, imageId: string) => `${API_BASE}${imagePath(packId, imageId)}/file`;

export const packImageVersionFileUrl = (packId: string, imageId: string, versionId: string) =>
  `${API_BASE}${imagePath(packId, imageId)}/versions/${versionId}/file`;

export const updatePackCopy = (packId: string, copy: { title: string; description: string }) =>
  request<MaterialPack>(`/api/packs/${packId}/copy`, "PATCH", copy);

export const savePackLocalization = (packId: string, localization: PackLocalization) =>
  request<MaterialPack>(`/api/packs/${packId}/localizations/${localization.market_code}`, "PUT", localization);

export const updatePackVariants = (packId: string, change: { variants: PackVariantUpdate[] }) =>
  request<MaterialPack>(`/api/packs/${packId}/variants`, "PATCH", change);
