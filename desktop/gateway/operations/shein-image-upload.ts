/*
 * Checks a picture upload for a store and answers a frozen copy or null. The content type that
 * goes on is the one found in the image data, and the caller's own claim must agree with it.
 */
import { base64ImageType } from "../../../contracts/checks/base64-image";
import { hasExactOwnKeys, isOneOf, isRecord, type JsonRecord, matches, STORE_ID } from "../../../contracts/checks/contract-values";
import type { SheinPictureType } from "../../../contracts/checks/shein-picture-types";

/**
 * Three MiB, 3 × 1,048,576, handed to the image check as its size limit.
 */
export const MAX_IMAGE_BYTES = 3_145_728;

/** Main, detail, square and colour-block picture. */
export const SHEIN_IMAGE_TYPES = [1, 2, 5, 6] as const;

export interface SheinImageUpload {
  readonly storeId: string;
  readonly imageType: (typeof SHEIN_IMAGE_TYPES)[number];
  readonly contentType: SheinPictureType;
  readonly dataBase64: string;
}

export function normalizeSheinImageUpload(value: unknown): SheinImageUpload | null {
  if (!isRecord(value) || !hasExactOwnKeys(value, ["storeId", "imageType", "contentType", "dataBase64"])) return null;
  const { storeId, imageType, contentType, dataBase64 } = value;
  if (!matches(storeId, STORE_ID) || !isOneOf(imageType, SHEIN_IMAGE_TYPES)) return null;
  const shownType = base64ImageType(dataBase64, MAX_IMAGE_BYTES);
  if (shownType === undefined || shownType !== contentType) return null;
  // The cast relies on the check above: a type is found only for data that is base64 text.
  return Object.freeze({ storeId, imageType, contentType: shownType, dataBase64: dataBase64 as string });
}

export function normalizeSheinImageUploadResult(value: unknown): JsonRecord | null {
  return isRecord(value) ? value : null;
}
