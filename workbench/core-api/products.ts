/*
 * Reads and changes products, their assets, import sources and variants. The reads take an
 * optional signal, so a screen can cancel them; the writes take none and run until an answer, a
 * failure or the time-out. Most shapes ask for little, an `id` or a plain list, so other fields
 * may be missing without an error here.
 */
import type {
  ImportSource,
  ManualVariant,
  Product,
  ProductAsset,
  ProductListQuery,
  ProductListReply,
  ProductThumbnailMap,
  ProductUpdate,
  ProductVariant,
  VariantUpdate,
} from "../../contracts/core/products";
import { API_BASE, get, request, upload } from "./client";
import { queryString, unlessAll } from "./query";

/** Parameters in the order the Core's own links use, so that equal filters give equal addresses. */
function productListQuery(filter: ProductListQuery): string {
  // "all" becomes undefined and is then dropped: `{ status: "all", page: 1 }` gives `?page=1`. A
  // page of 0 would be kept, since only null, undefined and "" are left out.
  return queryString({
    search: filter.search,
    status: unlessAll(filter.status),
    workflow_status: filter.workflow_status,
    source_platform: filter.source_platform,
    source_market: filter.source_market,
    target_market: filter.target_market,
    category: unlessAll(filter.category),
    tag: filter.tag,
    page: filter.page,
    page_size: filter.page_size,
  });
}

export function listProducts(filter: ProductListQuery, signal?: AbortSignal) {
  // An empty tag counts as none here and in `queryString`, so the plain address never gets a `tag`
  // parameter.
  const path = filter.tag ? "/api/catalog-management/products" : "/api/products";
  return get<ProductListReply>(`${path}${productListQuery(filter)}`, { items: [], total: 0, page: 0, page_size: 0 }, signal);
}

export const getProduct = (productId: string, signal?: AbortSignal) =>
  get<Product>(`/api/products/${productId}`, { id: "" }, signal);

/**
 * Repeats the key for each product: `["a", "b"]` gives `?product_id=a&product_id=b`. An empty list
 * leaves the query out altogether, so the request then names no product.
 */
export const listProductThumbnails = (productIds: readonly string[], signal?: AbortSignal) =>
  get<ProductThumbnailMap>(`/api/products/thumbnails${queryString({ product_id: productIds })}`, {}, signal);

export const updateProduct = (productId: string, changes: ProductUpdate) =>
  request<Product>(`/api/products/${productId}`, "PATCH", changes, { shape: { id: "" } });

export const deleteProduct = (productId: string) => request(`/api/products/${productId}`, "DELETE");

export const listProductAssets = (productId: string, signal?: AbortSignal) =>
  get<ProductAsset[]>(`/api/products/${productId}/assets`, [], signal);

/**
 * Only the file counts towards the upload limit; `usage` is a text field and adds 0.
 */
export function uploadProductAsset(productId: string, file: File, usage = "reference") {
  const form = new FormData();
  form.append("file", file);
  form.append("usage", usage);
  return upload<ProductAsset>(`/api/products/${productId}/assets`, form, { shape: { id: "" } });
}

export const productAssetFileUrl = (productId: string, assetId: string) =>
  `${API_BASE}/api/products/${productId}/assets/${assetId}/file`;

export const productAssetThumbnailUrl = (productId: string, assetId: string) =>
  `${API_BASE}/api/products/${productId}/assets/${assetId}/thumbnail`;

export const listImportSources = (productId: string, signal?: AbortSignal) =>
  get<ImportSource[]>(`/api/imports/sources?product_id=${encodeURIComponent(productId)}`, [], signal);

/**
 * Escapes the id, so callers pass it raw. Escaped beforehand, `a/b` would arrive as `a%252Fb`
 * instead of `a%2Fb`.
 */
const variantsPath = (productId: string) => `/api/products/${encodeURIComponent(productId)}/variants`;

export const getProductVariants = (productId: string, signal?: AbortSignal) =>
  get<ProductVariant[]>(variantsPath(productId), [], signal);

export const updateProductVariants = (productId: string, change: { variants: VariantUpdate[] }) =>
  request<ProductVariant[]>(variantsPath(productId), "PATCH", change, { shape: [] });

export const saveManualVariants = (productId: string, change: { variants: ManualVariant[] }) =>
  request<ProductVariant[]>(`${variantsPath(productId)}/manual`, "PUT", change, { shape: [] });
