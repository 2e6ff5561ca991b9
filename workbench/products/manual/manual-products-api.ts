/*
 * Wraps the endpoints for manual products in typed calls: reads use `get`, changes `request` and
 * images `upload`. Saving, archiving and preparing send the `revision` of the draft they are
 * given. Publishing comes last in the order, since it needs the preview that
 * `prepareManualProduct` returns.
 */
import type {
  ManualCategoryRules,
  ManualPreview,
  ManualProductDraft,
  ManualProductPage,
  ManualStoreCatalog,
} from "../../../contracts/core/manual-products";
import type { StoreCredential } from "../../../contracts/core/stores";
import { get, request, upload } from "../../core-api/client";

const BASE = "/api/manual-products";
/**
 * Nested in DRAFT with one SKU inside, so that the sample also covers the lists within a style and
 * within a SKU.
 */
const SKC = { sale_attribute: {}, pictures: [], skus: [{ attributes: [], measurements: [] }] } as const;
const DRAFT = { data: { title: "", description: "", attributes: [], skcs: [SKC] }, assets: [], publications: [] } as const;
/** A check or a publication goes through the platform. */
const PLATFORM = { timeoutMs: 120_000 };

/**
 * The search text is encoded because a title may contain characters with a meaning in a query:
 * "A&B" is sent as "A%26B" and not cut at the "&".
 */
export const listManualProducts = (page: number, search: string, signal?: AbortSignal) =>
  get<ManualProductPage>(`${BASE}?page=${page}&search=${encodeURIComponent(search)}`, { items: [], total: 0, page: 1 }, signal);

export const listManualProductStores = () => get<{ items: StoreCredential[] }>(`${BASE}/stores`, { items: [] });

export const createManualProduct = () => request<ManualProductDraft>(BASE, "POST", undefined, { shape: DRAFT });

export const getManualProduct = (id: string) => get<ManualProductDraft>(`${BASE}/${id}`, DRAFT);

/**
 * Sends just the revision and the data, without assets or publications. An older draft object
 * means an older revision, so callers should pass on the latest answer.
 */
export const saveManualProduct = ({ id, revision, data }: ManualProductDraft) =>
  request<ManualProductDraft>(`${BASE}/${id}`, "PUT", { revision, data }, { shape: DRAFT });

export const archiveManualProduct = ({ id, revision }: ManualProductDraft) =>
  request(`${BASE}/${id}?revision=${revision}`, "DELETE");

export const copyManualProduct = (id: string) => request<ManualProductDraft>(`${BASE}/${id}/copy`, "POST", undefined, { shape: DRAFT });

export const getManualStoreCatalog = (storeId: string, refresh = false) =>
  get<ManualStoreCatalog>(`${BASE}/stores/${storeId}/catalog${refresh ? "?refresh=true" : ""}`, { categories: [] });

export const getManualCategoryRules = (storeId: string, categoryId: string) =>
  get<ManualCategoryRules>(`${BASE}/stores/${storeId}/categories/${categoryId}`, { attributes: [] });

/**
 * The image goes as form data under the name "file".
 */
export function uploadManualProductImage(id: string, file: File) {
  const form = new FormData();
  form.append("file", file);
  return upload<{ asset_id: string; reused: boolean }>(`${BASE}/${id}/images`, form, { shape: { asset_id: "" } });
}

/**
 * No data goes along, only the id and revision, so edits have to be saved before they can be part
 * of the check.
 */
export const prepareManualProduct = ({ id, revision }: ManualProductDraft) =>
  request<ManualPreview>(`${BASE}/${id}/prepare?revision=${revision}`, "POST", undefined, {
    ...PLATFORM,
    shape: { draft: { form: { skc_list: [] }, validation: { issues: [] } } },
  });

/**
 * Two ids are involved: `id` in the path is the product's, `draft.id` the one in the preview.
 * `confirmed` is fixed to true, so asking the seller is left to the caller.
 */
export const publishManualProduct = (id: string, { draft, fingerprint }: ManualPreview) =>
  request(`${BASE}/${id}/publish`, "POST", { draft_id: draft.id, fingerprint, confirmed: true }, PLATFORM);
