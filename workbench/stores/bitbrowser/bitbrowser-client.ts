/*
 * Carries the panel's requests to the Core's BitBrowser routes and returns only replies that
 * passed the matching check in bitbrowser-records. Calls go out as a plain GET, as a query through
 * ask, or as a write through request. A refused reply surfaces as a thrown Error, so callers need
 * no shape checks of their own. The identifiers that were asked for are handed to the check as
 * well, so that an answer about another profile or store is refused.
 */
import type { BusinessMode } from "../../../contracts/bridge";
import { ask, get, request } from "../../core-api/client";
import {
  checkAuthorization,
  checkBindings,
  checkConfig,
  checkHealth,
  checkOpenResult,
  checkProfilePage,
  checkRemoval,
  checkStartedAuthorization,
  checkVerifiedBinding,
  PROFILE_PAGE_SIZE,
  type BitBrowserAuthorization,
  type BitBrowserStore,
  type OpenPurpose,
} from "./bitbrowser-records";

const BASE = "/api/browser-environments/bitbrowser";
/**
 * Queries and writes get 45 seconds. The plain GETs and the PUT of the settings run without this
 * option.
 */
const LONG = { timeoutMs: 45_000 };

const query = (path: string, body: object) => ask<unknown>(`${BASE}/${path}`, body, undefined, LONG);
const write = (path: string, body: object) => request<object>(`${BASE}/${path}`, "POST", body, { ...LONG, shape: {} });

export const readBitBrowserConfig = async () => checkConfig(await get(`${BASE}/config`, undefined), "比特连接设置返回不完整");

/**
 * The answer to the PUT is not used. The settings are read back, and what the Core now reports is
 * what the caller shows.
 */
export async function saveBitBrowserConfig(settings: { base_url: string; api_key?: string; clear_api_key?: true }) {
  await request(`${BASE}/config`, "PUT", settings);
  return checkConfig(await get(`${BASE}/config`, undefined), "设置保存结果待核对，请重新读取");
}

/**
 * An answer of false is a normal result here; only a failed request or a malformed reply throws.
 */
export const testBitBrowser = async () => checkHealth(await query("health", {})).connected;

export const listBitBrowserProfiles = async (page: number) =>
  checkProfilePage(await query("profiles", { page, page_size: PROFILE_PAGE_SIZE }), page);

export const openBitBrowserProfile = async (profile_id: string, purpose: OpenPurpose, load_collector?: boolean) =>
  checkOpenResult(await write("open", { profile_id, purpose, load_collector }), profile_id);

/**
 * Only the store's id is sent. Its supplierId stays here and is compared with the supplier_id in
 * the reply.
 */
export const verifyBitBrowserBinding = async (store: BitBrowserStore, profile_id: string) =>
  checkVerifiedBinding(await write("binding/verify", { credential_id: store.id, profile_id }), profile_id, store);

export const removeBitBrowserBinding = async (credential_id: string) =>
  checkRemoval(await write("binding/remove", { credential_id, confirmed: true }));

/**
 * The credential_id is undefined when the panel works for the whole account.
 */
export const startBitBrowserAuthorization = async (profile_id: string, business_mode: BusinessMode, credential_id: string | undefined) =>
  checkStartedAuthorization(await write("authorization/start", { profile_id, business_mode, credential_id }), profile_id);

/**
 * Only the operation_id travels. The rest of the operation and the store serve to judge the reply.
 */
export const readBitBrowserAuthorization = async (operation: BitBrowserAuthorization, store: BitBrowserStore | undefined) =>
  checkAuthorization(await query("authorization/status", { operation_id: operation.operation_id }), operation, store);

export const listBitBrowserBindings = async () => checkBindings(await get(`${BASE}/bindings`, undefined));
