/*
 * Searches and changes the products of one SHEIN store through the Core. Each address grows from
 * the store's product path, and calls on one product add its SPU, so a caller always names the
 * store first. Reads that need criteria go through ask with the criteria beside the path, and
 * changes go through request or, for a picture file, upload. Reads of products accept an
 * AbortSignal, which lets a page drop an answer it no longer needs.
 */
import type {
  ImageGroupEdit,
  PriceChangeReason,
  PriceUpdateItem,
  SourceReference,
  StoreProductDetail,
  StoreProductPage,
  StoreProductQuery,
} from "../../contracts/core/store-products";
import { ask, get, request, upload } from "./client";

/**
 * Ids are encoded so that each stays a single path segment: an id of "a/b" becomes "a%2Fb" instead
 * of adding a level.
 */
const productsPath = (storeId: string) => `/api/shein/stores/${encodeURIComponent(storeId)}/products`;
const productPath = (storeId: string, spu: string) => `${productsPath(storeId)}/${encodeURIComponent(spu)}`;

export const searchStoreProducts = (storeId: string, query: StoreProductQuery, signal?: AbortSignal) =>
  ask<StoreProductPage>(`${productsPath(storeId)}/search`, query, { items: [], total: 0, page_num: 0, page_size: 0 }, { signal });

export const syncStoreProductReviews = (storeId: string) =>
  request<{ synced_count: number; pending_count: number }>(`${productsPath(storeId)}/reviews/sync`, "POST", undefined, { shape: { synced_count: 0 } });

/**
 * The language comes before the signal, so a caller that wants English and a signal passes
 * undefined for the language.
 */
export const getStoreProductDetail = (storeId: string, spu: string, language = "en", signal?: AbortSignal) =>
  ask<StoreProductDetail>(`${productPath(storeId, spu)}/detail`, { language }, { image_scopes: [{ images: [] }], price_rows: [] }, { signal });

export const editStoreProduct = (storeId: string, spu: string, edit: ImageGroupEdit) =>
  request(`${productPath(storeId, spu)}/edit`, "POST", edit);

export interface TransformedImage {
  image_type: number;
  image_url: string;
}
/**
 * Serves as the sample answer for both transforming and uploading, since both give back an image
 * type with an address.
 */
const IMAGE: TransformedImage = { image_type: 0, image_url: "" };

export const transformStoreProductImages = (storeId: string, image: { source_url: string; image_type: number }) =>
  request<TransformedImage>(`${productsPath(storeId)}/images/transform`, "POST", image, { shape: IMAGE });

/**
 * Sends the picture as a form because it is a File, not JSON. Form fields hold text, hence the
 * conversion of the image type: 2 travels as "2".
 */
export function uploadStoreProductImage(storeId: string, imageType: number, file: File) {
  const form = new FormData();
  form.append("image_type", String(imageType));
  form.append("file", file);
  return upload<TransformedImage>(`${productsPath(storeId)}/images/upload`, form, { shape: IMAGE });
}

/**
 * The confirmation is typed as the literal true, so a caller holding a plain boolean has to narrow
 * it before this compiles.
 */
export const disableStoreProductSkc = (
  storeId: string,
  spu: string,
  skc: string,
  confirmation: { confirm_live_edit: true },
) => request(`${productPath(storeId, spu)}/skcs/${encodeURIComponent(skc)}/disable`, "POST", confirmation);

export const updatePrices = (
  storeId: string,
  spu: string,
  change: { items: PriceUpdateItem[]; confirm_live_edit: true },
) => request<{ pending_count: number }>(`${productPath(storeId, spu)}/prices`, "POST", change, { shape: {} });

export const getPriceChangeReasons = (
  storeId: string,
  spu: string,
  scope: { skc_names: string[] },
  signal?: AbortSignal,
) =>
  ask<{ items: PriceChangeReason[] }>(`${productPath(storeId, spu)}/prices/reasons`, scope, { items: [] }, { signal });

export const getSourceReference = (storeId: string, spu: string, signal?: AbortSignal) =>
  get<SourceReference>(`${productPath(storeId, spu)}/source-reference`, { matches: [] }, signal);
