/*
 * Reads and saves the picture layout of a pack over one Core path: the read carries the scope in
 * the query, the save posts the operation as its body.
 */
import type { ImageLayoutOperation, ImageLayoutPlan, ImageLayoutResult } from "../../../contracts/core/packs";
import { get, request } from "../../core-api/client";

/**
 * Two minutes, passed with the save; the read sets no limit of its own.
 */
const SAVE_TIMEOUT_MS = 120_000;

/**
 * Encoding keeps the id a single path segment: a/b becomes a%2Fb.
 */
const layoutPath = (packId: string) => `/api/packs/${encodeURIComponent(packId)}/image-layout`;

/** `scopeKey` is always sent; "" is the default scope. */
export const getImageLayout = (packId: string, scopeKey: string) =>
  get<ImageLayoutPlan>(`${layoutPath(packId)}?scope_key=${encodeURIComponent(scopeKey)}`, { issues: [], slots: [], sources: [] });

export const saveImageLayout = (packId: string, operation: ImageLayoutOperation) =>
  request<ImageLayoutResult>(layoutPath(packId), "POST", operation, { timeoutMs: SAVE_TIMEOUT_MS, shape: {} });
