/*
 * Wraps each catalog operation in one call of the core client. `post` adds the common path and
 * sends the body, reads go through `get`, and the phrase preview goes through `ask`; each passes a
 * sample reply as its shape. The calls that change something do not tell the cloud sync
 * themselves, so the caller runs `announceCatalogChange` once they have succeeded.
 */
import type { CatalogTag, HotKeywordPreview, HotKeywordResult } from "../../../contracts/core/products";
import { queueCloudSync } from "../../core-api/account-cloud";
import { ask, get, request, type Shape } from "../../core-api/client";

const post = <T>(operation: string, body: object, shape: Shape<T>) =>
  request<T>(`/api/catalog-management/${operation}`, "POST", body, { shape });

type Changed = { changed_products: number };
/**
 * Shared by the three tag calls and spread into `applyHotKeyword`, so a field added here joins all
 * four shapes.
 */
const CHANGED = { changed_products: 0 };
type Phrases = { items: string[] };
type Ids = readonly string[];

/**
 * The market goes into the query string, where an unencoded "&" would start another parameter.
 */
export const listCatalogTags = (market: string) =>
  get<{ items: CatalogTag[] }>(`/api/catalog-management/tags?target_market=${encodeURIComponent(market)}`, { items: [{ tag: "", count: 0 }] });

export const addCatalogTags = (productIds: Ids, tags: readonly string[]) =>
  post<Changed>("batch-tags", { product_ids: productIds, tags }, CHANGED);

export const removeCatalogTag = (productIds: Ids, tag: string) =>
  post<Changed>("batch-remove-tags", { product_ids: productIds, tags: [tag] }, CHANGED);

/**
 * Goes by market and not by product ids, so the ticks play no part in it.
 */
export const deleteCatalogTag = (tag: string, market: string) =>
  post<Changed>("delete-tag", { tag, target_market: market }, CHANGED);

export const listHotKeywords = () => get<Phrases>("/api/catalog-management/hot-keywords", { items: [] });

/**
 * The reply carries the phrase list, which the dialog takes over without reading it again.
 */
export const saveHotKeyword = (keyword: string) => post<Phrases>("hot-keywords", { keyword }, { items: [] });

export const deleteHotKeyword = (keyword: string) => post<Phrases>("delete-hot-keyword", { keyword }, { items: [] });

export const previewHotKeyword = (productIds: Ids, keyword: string) =>
  ask<HotKeywordPreview>("/api/catalog-management/hot-keyword-preview", { product_ids: productIds, keyword }, { items: [] });

export const applyHotKeyword = (productIds: Ids, keyword: string) =>
  post<HotKeywordResult>("batch-hot-keyword", { product_ids: productIds, keyword }, { ...CHANGED, skipped_items: [] });

export const repairSourceTitles = () => post<{ changed: number }>("repair-source-titles", {}, { changed: 0 });

/** Tells the account's cloud sync of a change; without it the next change does. */
export const announceCatalogChange = (): Promise<unknown> =>
  queueCloudSync().catch(() => undefined);
