/*
 * Reads and changes material packs and their images. Calls on a single image build on `imagePath`,
 * requests and file addresses alike. Reads and writes of a pack check the answer against the same
 * `PACK` shape, so a caller can put the result of a write in place of its copy. A write whose
 * answer fails that check rejects with an unknown outcome, as the change may have been stored.
 */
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

/** Heat images for many packs, and the eraser, which loads its model first. */
export const LONG_WORK = { timeoutMs: 300_000 };

/** Every write of a pack answers with the whole updated pack. */
const PACK = {
  images: [{ slot_key: "", source_variant_snapshot_ids: [] }],
  variants: [{ images: [] }],
  variant_summary: {},
  localizations: [],
} as const;

/**
 * Holds no origin: `requestCoreApi` adds `API_BASE` itself, while the file addresses below have to
 * add it. Ids go in as they are, so they must not contain `/`, `?` or `#`.
 */
const imagePath = (packId: string, imageId: string) => `/api/packs/${packId}/images/${imageId}`;

/**
 * `[PACK]` is checked against each entry, so one pack without `localizations` rejects the whole
 * list. An empty list passes.
 */
export const listPacks = (productId: string, signal?: AbortSignal) =>
  get<MaterialPack[]>(`/api/packs${queryString({ product_id: productId })}`, [PACK], signal);

export const createPack = (creation: PackCreation) => request<MaterialPack>("/api/packs", "POST", creation, { shape: PACK });

export const getPack = (packId: string, signal?: AbortSignal) => get<MaterialPack>(`/api/packs/${packId}`, PACK, signal);

/**
 * Answers with counts and failures instead of a pack, hence its own shape. The zeros stand for the
 * type: 12 passes as well, a missing count doesn't.
 */
export const generatePackHeatMaps = (heatRequest: PackHeatRequest) =>
  request<PackHeatResult>("/api/packs/heat-maps/generate", "POST", heatRequest, {
    ...LONG_WORK,
    shape: { failures: [], generated_count: 0, skipped_count: 0 },
  });

export const addPackImages = (packId: string, addition: { scope_key: string }) =>
  request<MaterialPack>(`/api/packs/${packId}/images`, "POST", addition, { shape: PACK });

/**
 * The answer has to be the pack that remains. A 204 would give undefined, fail the shape and count
 * as a lost answer.
 */
export const deletePackImage = (packId: string, imageId: string) =>
  request<MaterialPack>(imagePath(packId, imageId), "DELETE", undefined, { shape: PACK });

export const clearPackImage = (packId: string, imageId: string) =>
  request<MaterialPack>(`${imagePath(packId, imageId)}/clear`, "POST", undefined, { shape: PACK });

export const lockPackImage = (packId: string, imageId: string) =>
  request<MaterialPack>(`${imagePath(packId, imageId)}/lock`, "POST", undefined, { shape: PACK });

export const unlockPackImage = (packId: string, imageId: string) =>
  request<MaterialPack>(`${imagePath(packId, imageId)}/unlock`, "POST", undefined, { shape: PACK });

export const replacePackImage = (packId: string, imageId: string, replacement: { asset_id: string }) =>
  request<MaterialPack>(`${imagePath(packId, imageId)}/replace`, "POST", replacement, { shape: PACK });

/**
 * Without an edit `{}` is still sent as JSON. `LONG_WORK` raises the wait from 60 to 300 seconds.
 */
export const maskEditPackImage = (packId: string, imageId: string, edit: Partial<MaskEdit> = {}) =>
  request<MaterialPack>(`${imagePath(packId, imageId)}/mask-edit`, "POST", edit, { ...LONG_WORK, shape: PACK });

export const listPackImageVersions = (packId: string, imageId: string) =>
  get<PackImageVersion[]>(`${imagePath(packId, imageId)}/versions`, []);

export const rollbackPackImageVersion = (packId: string, imageId: string, versionId: string) =>
  request<MaterialPack>(`${imagePath(packId, imageId)}/versions/${versionId}/rollback`, "POST", undefined, { shape: PACK });

export const packImageFileUrl = (packId: string, imageId: string) => `${API_BASE}${imagePath(packId, imageId)}/file`;

export const packImageVersionFileUrl = (packId: string, imageId: string, versionId: string) =>
  `${API_BASE}${imagePath(packId, imageId)}/versions/${versionId}/file`;

export const updatePackCopy = (packId: string, copy: { title: string; description: string }) =>
  request<MaterialPack>(`/api/packs/${packId}/copy`, "PATCH", copy, { shape: PACK });

/**
 * `market_code` picks the address and is sent in the body too. Both come from the same object, so
 * they can't disagree.
 */
export const savePackLocalization = (packId: string, localization: PackLocalization) =>
  request<MaterialPack>(`/api/packs/${packId}/localizations/${localization.market_code}`, "PUT", localization, { shape: PACK });

export const updatePackVariants = (packId: string, change: { variants: PackVariantUpdate[] }) =>
  request<MaterialPack>(`/api/packs/${packId}/variants`, "PATCH", change, { shape: PACK });
